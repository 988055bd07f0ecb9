import { numeric, priceAtPercentage, withShare } from '@model/transaction/line-amounts';
import type { DiscountOffer, DiscountTerms } from '@model/transaction/discount-offer';
import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { hasDiscount, type SurchargeDiscountChoice } from './apply-label';

/**
 * Labels that come by themselves, from the customer or by their rules. Each can be taken back, and then leaves what was
 * there before, such as the price in a bundle. What a person has changed since is theirs.
 */

type Holder = Transaction | TransactionDetail;

/** A discount that comes by itself takes the place of no greater one. */
export function offerLabel(to: Holder, by: DiscountOffer['by'], label: SurchargeDiscountChoice): void {
  beneathShare(to, () => offerTerms(to, by, termsWith(to, label)));
}

/**
 * A label for whole sales goes to what is taken in exchange as a sale would share it out, or an even exchange would cost
 * something. It takes the place of another such label.
 */
export function offerShare(to: TransactionDetail, by: DiscountOffer['by'], label: SurchargeDiscountChoice): void {
  const standing = standingOffer(to);
  const price = numeric(standing?.isShare ? standing.before.Price : to.Price);
  const Price = withShare(price, { percentage: label.Percentage, amount: 0, base: 0 });
  offerTerms(to, by, { Price, SurchargeDiscountLabelId: label.SurchargeDiscountLabelId }, true);
}

/** Also in place of a greater discount, since somebody was asked. */
export function giveLabel(to: Holder, by: DiscountOffer['by'], label: SurchargeDiscountChoice): void {
  give(to, by, termsWith(to, label));
}

/** @returns what was there, for `give` */
export function takeBack(from: Holder, by: DiscountOffer['by']): DiscountTerms | undefined {
  if (by === 'rule') return beneathShare(from, () => takeOff(from, by));
  return takeOff(from, by);
}

export function give(to: Holder, by: DiscountOffer['by'], given: DiscountTerms): void {
  beneathShare(to, () => put(to, by, given));
}

/** Whether the line has a discount besides its share of the customer's on whole sales. */
export function hasOwnDiscount(line: TransactionDetail): boolean {
  const own = customerShare(line)?.before;
  return own ? !!own.SurchargeDiscountLabelId || own.Price !== line.OriginalPrice : hasDiscount(line);
}

/**
 * What the customer before has brought gives way, also to a smaller discount or to none, unless it was agreed. What came
 * by rule stays.
 */
export function bringLabel(
  to: Holder,
  label: SurchargeDiscountChoice | undefined,
  { isAgreed }: { isAgreed: boolean },
): void {
  const byRule = isAgreed ? undefined : takeBack(to, 'rule');
  if (!isAgreed) takeBack(to, 'customer');
  if (label) offerLabel(to, 'customer', label);
  if (byRule) offerTerms(to, 'rule', byRule);
}

function offerTerms(to: Holder, by: DiscountOffer['by'], terms: DiscountTerms, isShare?: boolean): void {
  const surcharge = surchargeOf(to, terms);
  if (surcharge > 0 || surcharge <= surchargeOf(to, termsOf(to))) put(to, by, terms, isShare);
}

function put(to: Holder, by: DiscountOffer['by'], given: DiscountTerms, isShare?: boolean): void {
  const before = termsOf(to);
  if (isSame(before, given)) return;
  to.discountOffer = { by, given, before, isShare, beneath: standingOffer(to) };
  Object.assign(to, given);
}

function takeOff(from: Holder, by: DiscountOffer['by']): DiscountTerms | undefined {
  const last = standingOffer(from);
  if (last?.by !== by) return undefined;
  for (let offer: DiscountOffer | undefined = last; offer?.by === by; offer = offer.beneath) {
    Object.assign(from, offer.before, { discountOffer: offer.beneath });
  }
  return last.given;
}

/** Changes the line's own discount. The customer's on whole sales stays on top of it, as it would on any other sale. */
function beneathShare<T>(holder: Holder, change: () => T): T {
  const share = isLine(holder) ? customerShare(holder) : undefined;
  if (!share) return change();
  const { before, given, beneath } = share;
  Object.assign(holder, before, { discountOffer: beneath });
  const result = change();
  const own = termsOf(holder);
  const Price = numeric(own.Price) * (numeric(given.Price) / (numeric(before.Price) || 1));
  const SurchargeDiscountLabelId = own.SurchargeDiscountLabelId ?? given.SurchargeDiscountLabelId;
  put(holder, share.by, { Price, SurchargeDiscountLabelId }, true);
  return result;
}

function customerShare(line: TransactionDetail): DiscountOffer | undefined {
  const offer = standingOffer(line);
  return offer?.isShare && offer.by === 'customer' ? offer : undefined;
}

function standingOffer(on: Holder): DiscountOffer | undefined {
  return on.discountOffer && isSame(termsOf(on), on.discountOffer.given) ? on.discountOffer : undefined;
}

function isLine(holder: Holder): holder is TransactionDetail {
  return 'OriginalPrice' in holder;
}

function termsOf(holder: Holder): DiscountTerms {
  const { SurchargeDiscountLabelId = null } = holder;
  if (isLine(holder)) return { Price: holder.Price, SurchargeDiscountLabelId };
  const { SurchargeDiscountAmount, SurchargeDiscountPercentage } = holder;
  return { SurchargeDiscountAmount, SurchargeDiscountPercentage, SurchargeDiscountLabelId };
}

function termsWith(holder: Holder, label: SurchargeDiscountChoice): DiscountTerms {
  const { Amount, Percentage, SurchargeDiscountLabelId } = label;
  if (isLine(holder)) return { Price: priceAtPercentage(holder, Percentage), SurchargeDiscountLabelId };
  return { SurchargeDiscountAmount: Amount, SurchargeDiscountPercentage: Percentage, SurchargeDiscountLabelId };
}

function isSame(terms: DiscountTerms, others: DiscountTerms): boolean {
  return JSON.stringify(Object.values(terms)) === JSON.stringify(Object.values(others));
}

/** Negative for a discount. */
function surchargeOf(holder: Holder, terms: DiscountTerms): number {
  if (isLine(holder)) return (terms.Price ?? 0) - holder.OriginalPrice;
  const base = holder.TotalCalculatedIncludingTaxBeforeSurchargeDiscount;
  return (terms.SurchargeDiscountAmount ?? 0) + (base * (terms.SurchargeDiscountPercentage ?? 0)) / 100;
}
