import { autoAddedIds, type PaymentMethod } from '../payment-method/payment-method';
import { isOfReturnedSale } from './add-line';
import { roundToCents } from './line-amounts';
import { keepPrice, type Offer, offerBy, setOffer, type SurchargeDiscountChoice } from './offers';
import { giveLinesOwnPrices } from './own-prices';
import { calculateTotals } from './totals';
import type { Transaction } from './transaction';
import type { TransactionDetail } from './transaction-detail';
import { TransactionStatusCode as Status } from './transaction-status';

/**
 * What was agreed stays: coming back from another page, the lock, parking, a quote, a reload or "Edit" changes no price.
 * What is rung up today gets the terms that the sale's customer has today, whichever way the sale came into the cart.
 */

/** The line is locked, or being given back: no choice that is made for the sale changes its price. */
export function isFixed(sale: Transaction, line: TransactionDetail): boolean {
  return !line.isEditable || isOfReturnedSale(sale, line);
}

/** Nor does the till do so by itself once somebody has agreed to it. Parking is no agreement. */
export function isAgreed(sale: Transaction, line: TransactionDetail): boolean {
  const wasPlaced = sale.TransactionStatuses.some(({ Status: code }) => code !== Status.CONVERTED);
  return isFixed(sale, line) || (!!line.Id && wasPlaced && !isUnseen(sale));
}

export function hasAgreedLine(sale: Transaction): boolean {
  return sale.TransactionDetails.some((line) => isAgreed(sale, line));
}

/** Ordered by a customer online, who signs nothing, and neither paid for nor saved at a till since. */
export function isUnseen({ TransactionStatuses: [first], Payments }: Transaction): boolean {
  return first?.Status === Status.BOOKED && !first.StatusBy && !Payments.some(({ Id }) => Id);
}

/**
 * Whether a label for whole sales goes to the new goods alone, as their share: on the sale it would change what was agreed, or
 * raise what was shown, too.
 */
export function isForNewGoods(label: SurchargeDiscountChoice, sale: Transaction): boolean {
  return hasAgreedLine(sale) || !mayCome(label, sale);
}

/** What a payment method has added, such as a card fee. It follows from what is paid alone. */
export function isFee({ Payments }: Transaction, { ItemId = '' }: TransactionDetail): boolean {
  return Payments.some(({ PaymentMethod }) => autoAddedIds(PaymentMethod).includes(ItemId));
}

/** Without what any method adds: another one does not change it, nor does a fee that stays when the method is corrected. */
export function paidForGoods(sale: Transaction, methods: readonly PaymentMethod[] = []): number {
  const fees = methods.flatMap((method) => autoAddedIds(method));
  const TransactionDetails = sale.TransactionDetails.filter(({ ItemId = '' }) => !fees.includes(ItemId));
  const { Calc_TotalCalculatedIncludingTax: worth } = calculateTotals({ ...sale, TransactionDetails });
  return roundToCents(roundToCents(worth) - sale.TotalDue);
}

/** Whoever ordered online was shown a price, and pays no more for that. */
export function mayCome(
  { Amount, Percentage }: SurchargeDiscountChoice,
  sale: Transaction,
  line?: TransactionDetail,
): boolean {
  const isSurcharge = Amount > 0 || Percentage > 0;
  return !(line && isFee(sale, line)) && (!isSurcharge || !isUnseen(sale) || (!!line && !line.Id));
}

/** From here on, what was agreed is the goods' own price: whoever is chosen by mistake takes only their own discount along. */
export function keepAgreedPrices(sale: Transaction): void {
  const agreed = sale.TransactionDetails.filter((line) => isAgreed(sale, line));
  for (const holder of agreed.length ? [sale, ...agreed] : []) keepPrice(holder);
}

/**
 * Takes off what the customer before was given, and says how the next one's discount comes. A discount that was agreed is not
 * joined by it: on the same lines, or both on the sale, the greater of the two holds.
 */
export function replaceOffers<Label extends Omit<Offer, 'by'>>(sale: Transaction, label?: Label): Label | undefined {
  for (const holder of [sale, ...sale.TransactionDetails]) setOffer(holder, 'customer');
  if (!label || label.Percentage >= 0 || !hasAgreedLine(sale)) return label;
  const isDiscounted = sale.SurchargeDiscountAmount < 0 || sale.SurchargeDiscountPercentage < 0;
  if (isDiscounted && !label.isShare) giveLinesOwnPrices(sale);
  return { ...label, isShare: label.isShare && isDiscounted };
}

/** What is given once for each customer does not go on to the next one. "Pay" judges it anew. */
export function dropOffersPerCustomer(sale: Transaction): void {
  const open = sale.TransactionDetails.filter((line) => !isFixed(sale, line));
  const holders = open.length < sale.TransactionDetails.length ? open : [sale, ...open];
  for (const holder of holders) if (offerBy('rule', holder)?.isPerCustomer) setOffer(holder, 'rule');
}
