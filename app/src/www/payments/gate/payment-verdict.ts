import { isCardMethod, type PaymentMethod, spendsBalance } from '@model/payment-method/payment-method';
import { isBeingPlaced, isSold } from '@model/transaction/debts';
import { numeric, roundToCents, sumOf } from '@model/transaction/line-amounts';
import { isCharge, type Payment } from '@model/transaction/payment';
import type { Transaction } from '@model/transaction/transaction';
import { heldOf } from '../charging/refundable-payments';

/** What the rules need to know of one transaction, or of several that are paid together. */
export interface Debt {
  /** Negative when the shop owes the customer. */
  due: number;
  isVoided: boolean;
  /** It has to be converted first, unless it is being sold right now. */
  isUnsold?: boolean;
  /** It was sold earlier, so paying it is marking it paid. */
  needsRight: boolean;
  /** The shop owes the customer something: for one of several also when the others come to more. */
  givesBack: boolean;
  /** More is to be given back than the shop still holds of what was paid. */
  isOverReturn?: boolean;
}

export interface Proposal {
  debt: Debt;
  /** Negative for a refund. */
  amount: number;
  method: PaymentMethod;
  mayMarkPaid: boolean;
  mayRefund: boolean;
  /** Taken from a list or by scanning, where no payment is at hand to refund against. */
  inBulk?: boolean;
  /** The method's processor refunds only against an earlier payment. */
  refundsThroughProcessor?: boolean;
}

/** Why a payment is refused, in the words of the till. A screen with texts of its own maps the same keys. */
export const REFUSALS = {
  noRight: 'You do not have permission to mark transactions paid.',
  noRefundRight: 'You do not have permission to give money back. Please ask your manager.',
  voided: 'A voided transaction cannot be paid.',
  unsoldInBulk: 'A quote, an unconfirmed booking or a parked sale is not owed yet.',
  pointsInBulk: 'Cannot claim loyalty points upon batch payment.',
  cardRefundInBulk: 'A card refund must be taken from Refund/Return on the original transaction.',
  noRefundDue: 'Nothing is owed to the customer, so the amount cannot be negative.',
  refundTooLarge: 'A refund cannot exceed what is owed to the customer.',
  overReturn: 'A return cannot give back more than was paid. Please check its quantities and prices.',
  missingMinus: 'Money is owed to the customer. Enter the amount with a minus to give it back.',
  nothingOwing: 'Nothing is owing, so nothing was charged.',
} as const;

export type Refusal = keyof typeof REFUSALS;

/** `amount` is what may be taken, which can be less than was proposed. */
export type Verdict = { refusal: Refusal } | { refusal?: undefined; amount: number };

type Rules = [Refusal, isBroken: unknown][];

/** Why nothing can be paid on it, whatever the amount and the method. */
export function judgeDebt({
  debt,
  inBulk,
  mayMarkPaid,
  mayRefund,
}: Pick<Proposal, 'debt' | 'inBulk' | 'mayMarkPaid' | 'mayRefund'>): Refusal | undefined {
  return firstBroken([
    ['noRight', (debt.needsRight || inBulk) && !mayMarkPaid],
    // In whatever way it has come about: a return, an edit, or a new sale that comes to less than nothing.
    ['noRefundRight', debt.givesBack && !mayRefund],
    ['voided', debt.isVoided],
    ['unsoldInBulk', inBulk && debt.isUnsold],
  ]);
}

/** Whether this amount may be taken by this method. The first rule that is broken is the answer. */
export function judgePayment(proposal: Proposal): Verdict {
  const { debt, method, inBulk } = proposal;
  const [amount, due] = [roundToCents(proposal.amount), roundToCents(debt.due)];
  const rules: Rules = [
    ['pointsInBulk', inBulk && method.LoyaltyPointClaimRatio],
    ['cardRefundInBulk', inBulk && amount < 0 && proposal.refundsThroughProcessor],
    ['noRefundDue', amount < 0 && due >= 0],
    ['refundTooLarge', amount < 0 && amount < due],
    ['overReturn', amount < 0 && debt.isOverReturn],
    // Whoever means to give 12 back would be told to hand out 24 in change.
    ['missingMinus', amount > 0 && due < 0],
    ['nothingOwing', amount > 0 && due === 0 && !isHandedOver(method)],
  ];
  const refusal = judgeDebt(proposal) ?? firstBroken(rules);
  return refusal ? { refusal } : { amount: exceedsCap(method, amount, due) ? due : amount };
}

function firstBroken(rules: Rules): Refusal | undefined {
  return rules.find(([, isBroken]) => isBroken)?.[0];
}

export function exceedsCap(method: PaymentMethod, amount: number, due: number): boolean {
  return !isHandedOver(method) && roundToCents(due) > 0 && roundToCents(amount) > roundToCents(due);
}

/**
 * Cash, or a terminal that the till knows nothing of: the cashier gives back by hand. Change on a linked card, on points or
 * on credit would turn them into cash.
 */
export function isHandedOver(method: PaymentMethod): boolean {
  return !isCardMethod(method) && !spendsBalance(method);
}

/** What the sale's customer has left to pay with by a method that spends a balance: money, and the points behind it. */
export function balanceLeft(sale: Transaction, method: PaymentMethod): { money: number; points?: number } {
  const { Customer, TotalInStoreCreditSpent, TotalPointsSpent } = sale;
  const ratio = Math.abs(numeric(method.LoyaltyPointClaimRatio));
  if (!ratio) return { money: roundToCents(numeric(Customer?.InStoreCredits) - TotalInStoreCreditSpent) };
  const points = roundToCents(numeric(Customer?.TotalPoints) - TotalPointsSpent);
  return { money: points / ratio, points };
}

export function debtOf(sale: Transaction): Debt {
  return {
    due: sale.TotalDue,
    isVoided: sale.IsVoided,
    isUnsold: !isSold(sale),
    needsRight: !isBeingPlaced(sale),
    givesBack: roundToCents(sale.TotalDue) < 0 && !isAgreed(sale),
    isOverReturn: roundToCents(-sale.TotalDue) > heldFor(sale, sale.returnedSale?.paid),
  };
}

/** A return is begun by somebody with the right. The next user may pay out what that came to, and no more. */
function isAgreed({ returnedSale, TotalCalculatedIncludingTax: total }: Transaction): boolean {
  return returnedSale?.agreed !== undefined && roundToCents(total) >= roundToCents(returnedSale.agreed);
}

/** Of sales that are paid together. */
export function jointDebtOf(sales: readonly Transaction[]): Debt {
  const debts = sales.map(debtOf);
  const some = (fact: keyof Debt) => debts.some((debt) => debt[fact]);
  return {
    due: roundToCents(sumOf(debts, ({ due }) => due)),
    isVoided: some('isVoided'),
    isUnsold: some('isUnsold'),
    needsRight: some('needsRight'),
    givesBack: some('givesBack'),
    isOverReturn: some('isOverReturn'),
  };
}

/**
 * Whether the sale would leave the customer more credit than they gave up for it. Goods that were not paid for can come
 * back on account all the same: their price goes off the debt.
 */
export function creditsTooMuch(sale: Transaction): boolean {
  const { total, paid } = sale.returnedSale ?? {};
  return roundToCents(-sale.TotalDue) > heldFor(sale, total === undefined ? paid : Math.max(total, numeric(paid)));
}

/** Goods that the shop buys in were never paid for, so nothing limits what it gives for them. */
function heldFor({ Payments, TotalPaid }: Transaction, ofReturned: number | undefined): number {
  if (ofReturned !== undefined) return roundToCents(ofReturned + TotalPaid);
  return Payments.some(isSavedPayment) ? heldOf(Payments) : Infinity;
}

function isSavedPayment({ Id, Amount }: Payment): boolean {
  return !!Id && Amount > 0;
}

/** Money that a processor has moved and that is recorded nowhere else yet. */
export function isUnsavedCharge(payment: Payment): boolean {
  return !payment.Id && isCharge(payment);
}
