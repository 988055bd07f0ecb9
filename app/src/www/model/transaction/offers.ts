import { linePercentage, lineTotalIncludingTax, numeric, priceAtPercentage, sumOf, withShare } from './line-amounts';
import { spreadOf } from './totals';
import type { Transaction } from './transaction';
import type { TransactionDetail } from './transaction-detail';

/** A label of the store, or a value entered by hand, which has no id. Negative for a discount. */
export interface SurchargeDiscountChoice {
  Amount: number;
  Percentage: number;
  SurchargeDiscountLabelId: string | null;
}

/** A label that comes by itself: with the customer or their group, or by its own rules. */
export interface Offer extends SurchargeDiscountChoice {
  by: 'customer' | 'rule';
  /** On a line, of a label for whole sales. */
  isShare?: boolean;
  /** How often the customer may have it is limited, or who may. */
  isPerCustomer?: boolean;
}

/** On a line its price, on the sale what is taken off or put on; and the label behind it. */
interface Terms {
  Price?: number;
  OriginalPrice?: number;
  SurchargeDiscountAmount?: number;
  SurchargeDiscountPercentage?: number;
  SurchargeDiscountLabelId?: string | null;
}

/** What a line or the sale costs by itself, what the offers have made of that, and these: at most one by each. */
export interface Offered {
  own: Terms;
  given: Terms;
  offers: Offer[];
}

type Holder = Transaction | TransactionDetail;

/**
 * Puts an offer in the place of the one before by the same giver, or takes that back. The price is worked out anew from
 * what the goods cost by themselves, so nothing has to be undone.
 */
export function setOffer(on: Holder, by: Offer['by'], label?: Omit<Offer, 'by'>): void {
  const { own, offers } = offeredOn(on);
  const others = offers.filter((offer) => offer.by !== by);
  if (!label) return others.length < offers.length ? put(on, own, others) : undefined;
  const { Amount, Percentage, SurchargeDiscountLabelId, isShare, isPerCustomer } = label;
  put(on, own, [...others, { by, Amount, Percentage, SurchargeDiscountLabelId, isShare, isPerCustomer }]);
}

export function offerBy(by: Offer['by'], on: Holder): Offer | undefined {
  return offeredOn(on).offers.find((offer) => offer.by === by);
}

/** Takes a label off that is over, whoever gave it. What it had taken the place of comes back. */
export function takeBack(labelId: string | null | undefined, from: Holder): void {
  const { own, offers } = offeredOn(from);
  const others = offers.filter((offer) => offer.SurchargeDiscountLabelId !== labelId);
  put(from, own.SurchargeDiscountLabelId === labelId ? undiscounted(from) : own, others);
}

/**
 * Goods or a discount have come or gone. What holds on the sale may be another one now, and it covers all goods: a line's share
 * of one besides counts again once the sale has none.
 */
export function judgeOffers(sale: Transaction): void {
  const { own, offers } = offeredOn(sale);
  const isFixed = !!own.SurchargeDiscountLabelId && numeric(own.SurchargeDiscountAmount) < 0;
  if (isFixed || offers.length) put(sale, own, offers);
  const isCovered = hasDiscount(sale);
  for (const line of sale.TransactionDetails) {
    const { own, offers } = offeredOn(line);
    if (offers.some(({ isShare }) => isShare)) put(line, own, offers, { isCovered });
  }
}

/** What it costs now is its own price from here on, as after a change by hand. */
export function keepPrice(of: Holder): void {
  of.offered = undefined;
}

export function carries(labelId: string, holder: Holder): boolean {
  const { own, offers } = offeredOn(holder);
  return [own, ...offers].some((terms) => terms.SurchargeDiscountLabelId === labelId);
}

/** A price that was changed by hand counts too. */
export function hasDiscount(holder: {
  SurchargeDiscountLabelId?: string | null;
  SurchargeDiscountPercentage: number;
  SurchargeDiscountAmount?: number;
}): boolean {
  return !!(holder.SurchargeDiscountLabelId || holder.SurchargeDiscountPercentage || holder.SurchargeDiscountAmount);
}

/** Whether the line has a discount besides its share of one on whole sales. */
export function hasOwnDiscount(line: TransactionDetail): boolean {
  const { own, offers } = offeredOn(line);
  const withoutShare = lineTerms(line, own, offers, { isCovered: true });
  const { SurchargeDiscountLabelId } = withoutShare;
  return hasDiscount({ SurchargeDiscountLabelId, SurchargeDiscountPercentage: linePercentage(withoutShare) });
}

/** When the price or the label is no longer as given, a person has changed it, and it is their own price now. */
function offeredOn(holder: Holder): Omit<Offered, 'given'> {
  const now = termsOf(holder);
  const { offered } = holder;
  const isAsGiven = !!offered && JSON.stringify(offered.given) === JSON.stringify(now);
  return isAsGiven ? offered : { own: now, offers: [] };
}

function put(on: Holder, own: Terms, offers: Offer[], options?: { isCovered: boolean }): void {
  Object.assign(on, isLine(on) ? lineTerms(on, own, offers, options) : saleTerms(on, own, offers));
  const given = termsOf(on);
  const isLimited = given.SurchargeDiscountAmount !== own.SurchargeDiscountAmount;
  on.offered = offers.length || isLimited ? { own, given, offers } : undefined;
}

/** The lowest price holds, but a surcharge always counts. A share of a discount on whole sales comes on top, unrounded. */
function lineTerms(line: TransactionDetail, own: Terms, offers: readonly Offer[], { isCovered = false } = {}): Terms {
  const [byCustomer, byRule] = (['customer', 'rule'] as const).map((by) => offers.find((offer) => offer.by === by));
  let terms = own;
  for (const offer of [byCustomer, byRule]) {
    if (!offer || offer.isShare) continue;
    const Price = priceAtPercentage(line, offer.Percentage);
    // A price that was raised by hand is meant for this customer. A promotion asks before it replaces one.
    const isRaised = offer === byCustomer && numeric(own.Price) > line.OriginalPrice;
    const counts = offer.Percentage > 0 || (!isRaised && Price <= numeric(terms.Price));
    if (counts) terms = { ...own, Price, SurchargeDiscountLabelId: offer.SurchargeDiscountLabelId };
  }
  const share = [byRule, byCustomer].find((offer) => offer?.isShare);
  if (!share || isCovered) return terms;
  const Price = withShare(numeric(terms.Price), { percentage: share.Percentage, amount: 0, base: 0 });
  // A promotion may be for once, and is counted by its label.
  const ownLabel = share === byRule ? null : terms.SurchargeDiscountLabelId;
  return { ...terms, Price, SurchargeDiscountLabelId: ownLabel ?? share.SurchargeDiscountLabelId };
}

/**
 * A promotion takes the place of any other discount, since somebody was asked; the customer's, of no greater one. A label's
 * fixed amount comes to no more than the goods, or the till would pay it out. An amount that was typed stands.
 */
function saleTerms(sale: Transaction, own: Terms, offers: readonly Offer[]): Terms {
  const goods = sumOf(sale.TransactionDetails, (line) => Math.max(lineTotalIncludingTax(line), 0));
  const limited = (terms: Terms): Terms => {
    const SurchargeDiscountAmount = Math.max(numeric(terms.SurchargeDiscountAmount), -goods);
    return terms.SurchargeDiscountLabelId ? { ...terms, SurchargeDiscountAmount } : terms;
  };
  const offer = offers.find(({ by }) => by === 'rule') ?? offers.at(0);
  const present = limited(own);
  if (!offer) return present;
  const offered = limited({
    SurchargeDiscountAmount: offer.Amount,
    SurchargeDiscountPercentage: offer.Percentage,
    SurchargeDiscountLabelId: offer.SurchargeDiscountLabelId,
  });
  const { base } = spreadOf(sale);
  const [before, after] = [present, offered].map((terms) => surchargeOf(base || 1, terms));
  return offer.by === 'rule' || after > 0 || (before <= 0 && after <= before) ? offered : present;
}

function surchargeOf(base: number, terms: Terms): number {
  return numeric(terms.SurchargeDiscountAmount) + (base * numeric(terms.SurchargeDiscountPercentage)) / 100;
}

function termsOf(holder: Holder): Terms {
  const { SurchargeDiscountLabelId = null } = holder;
  if (isLine(holder)) return { Price: holder.Price, OriginalPrice: holder.OriginalPrice, SurchargeDiscountLabelId };
  const { SurchargeDiscountAmount, SurchargeDiscountPercentage } = holder;
  return { SurchargeDiscountAmount, SurchargeDiscountPercentage, SurchargeDiscountLabelId };
}

function undiscounted(holder: Holder): Terms {
  if (!isLine(holder))
    return { SurchargeDiscountAmount: 0, SurchargeDiscountPercentage: 0, SurchargeDiscountLabelId: null };
  return { ...termsOf(holder), Price: holder.OriginalPrice, SurchargeDiscountLabelId: null };
}

function isLine(holder: Holder): holder is TransactionDetail {
  return 'OriginalPrice' in holder;
}
