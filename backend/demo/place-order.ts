/*
 * Builds a complete transaction for a requested state and saves it through the same
 * saveTransaction that takes its reversal. STATES drives the work: it fixes the share paid, the
 * processing done and the statuses passed through, while HOURS_AFTER_ORDER spreads those statuses
 * over time. Lines are made first, then given their processing and collection rows, and only then
 * are totals, payments and points worked out from them. A voided order is saved twice, once as the
 * sale and once negated, and the caller gets the first.
 */
import { randomUUID } from 'node:crypto';
import { priceAtPercentage, roundToCents } from '@model/transaction/line-amounts';
import { averageProcessed } from '@model/transaction/progress';
import { TransactionStatusCode } from '@model/transaction/status-code';
import { calculateTotals, categoryTotals, taxTotals } from '@model/transaction/totals';
import dayjs from 'dayjs';
import { z } from 'zod';
import { findContact } from '../contacts/contacts';
import type { StoreContext } from '../frame/context';
import { type Fields, parseList } from '../storage/fields';
import type { OrderRequest, OrderState } from '../testing/controls-types';
import { saveTransaction } from '../transactions/save-transaction';
import { type StoredTransaction, transactionSchema } from '../transactions/transaction-schema';
import type { Counter } from './counter';
import { planOf } from './order-plan';

/**
 * The customer is given here by id, already looked up. A caller that needs to know the
 * transaction's id beforehand can pass one; otherwise it is random.
 */
type Order = Omit<OrderRequest, 'customer'> & { customerId?: string; labelsWork?: boolean; transactionId?: string };
type Line = ReturnType<typeof makeLine>;

const { PARKED, QUOTE, BOOKED, ONACCOUNT, PAID, PROGRESSED, DONE, VOIDED, COLLECTEDBYCUSTOMER, COMPLETED } =
  TransactionStatusCode;

/** For each state: the share that is paid, the percentage that is processed, and the statuses that followed the first. */
const STATES: Record<OrderState, { paid: number; processed: number; first?: number; later: number[] }> = {
  parked: { paid: 0, processed: 0, first: PARKED, later: [] },
  quote: { paid: 0, processed: 0, first: QUOTE, later: [] },
  unpaid: { paid: 0, processed: 0, later: [] },
  partPaid: { paid: 0.5, processed: 0, later: [] },
  paid: { paid: 1, processed: 0, later: [] },
  inProgress: { paid: 1, processed: 50, later: [PROGRESSED] },
  ready: { paid: 1, processed: 100, later: [PROGRESSED, DONE] },
  collected: { paid: 1, processed: 100, later: [PROGRESSED, DONE, COLLECTEDBYCUSTOMER, COMPLETED] },
  voided: { paid: 1, processed: 0, later: [VOIDED] },
};

/**
 * A status without an entry counts as zero hours and so carries the time of the order itself.
 * VOIDED comes 12 minutes after it.
 */
const HOURS_AFTER_ORDER: Record<number, number> = {
  [VOIDED]: 0.2,
  [PROGRESSED]: 23,
  [DONE]: 47,
  [COLLECTEDBYCUSTOMER]: 72,
  [COMPLETED]: 72,
};

/** Saves an order as a till would have by the time that it reached its state. */
export function placeOrder(context: StoreContext, counter: Counter, order: Order): StoredTransaction {
  // A quote defaults to type 1 and the other states to 0. The type matters further down: a nonzero
  // one gets no due date, and starts as BOOKED unless its state names a first status.
  const { state = 'unpaid', at = context.now, type = state === 'quote' ? 1 : 0, confirmed = true } = order;
  const stage = STATES[state];
  const timeOf = (status: number) => {
    const time = dayjs(at)
      .add(HOURS_AFTER_ORDER[status] ?? 0, 'hours')
      .toISOString();
    // Nothing may happen after the context's present: an order placed 10 hours ago has its
    // PROGRESSED, due at 23 hours, pulled back to now. The comparison is between strings, which
    // works only while both are ISO times in the same UTC form.
    return time < context.now ? time : context.now;
  };
  const status = (Status: number) => ({ Status, StatusDateTime: timeOf(Status), StatusBy: context.userId, Notes: '' });

  const label = order.discount ? counter.label(order.discount) : undefined;
  const steps = stepsOf(counter, stage.processed, order.labelsWork);
  const lines = makeLines(counter, order).map((line) => withWork(line, state, steps, context.userId, timeOf));
  const sale = {
    TransactionDetails: lines,
    SurchargeDiscountPercentage: label?.Percentage ?? 0,
    SurchargeDiscountAmount: 0,
  };
  // Paying on collection takes the payment away only while the goods are still in the shop. A
  // collected order has been paid in full, whatever this flag says.
  const paidShare = order.payOnCollection && (state === 'inProgress' || state === 'ready') ? 0 : stage.paid;
  // A zero share gives no payment at all, not a payment of 0, and therefore no loyalty points
  // either.
  const Payments = paidShare
    ? [{ ...makePayment(counter, order, sale, paidShare), PaymentDateTime: at, ReceivedByUserId: context.userId }]
    : [];
  // One tracked line is enough to give the order a due date. Without any, a paid order has nothing
  // left to wait for and goes straight from PAID to COMPLETED.
  const needsWork = lines.some((line) => line.ProgressTracking);

  // The first status comes from the state if it names one, else from the type, else from the
  // payment. A ready order to be paid on collection thus runs ONACCOUNT, PROGRESSED, DONE, and a
  // part-paid one stays at ONACCOUNT. The totals are calculated with the payments included. The 0
  // in LastGroupId covers an order without lines, for which Math.max would give minus infinity.
  const transaction = {
    ...sale,
    ...calculateTotals({ ...sale, Payments }),
    Calc_AveragePercentProcessed: averageProcessed(lines),
    TransactionId: order.transactionId ?? randomUUID(),
    TransactionType: type,
    TransactionDateTime: at,
    DueDateTime:
      needsWork && !type ? (order.dueAt ?? dayjs(at).add(3, 'days').hour(16).startOf('hour').toISOString()) : null,
    ExpirationDateTime: state === 'quote' ? dayjs(at).add(14, 'days').toISOString() : null,
    ...planOf(order),
    CustomerId: order.customerId,
    CustomerGroupContactId: findContact(context, order.customerId)?.['ContactGroupId'],
    SurchargeDiscountLabelId: label?.SurchargeDiscountLabelId,
    Notes: '',
    Memo: '',
    EditHistory: '',
    Confirmed: confirmed,
    LastGroupId: Math.max(0, ...lines.map((line) => line.GroupId)),
    Payments,
    LoyaltyPoints:
      state === 'voided' ? [] : Payments.flatMap((payment) => pointsFor(counter, order, payment.Amount, at)),
    TransactionStatuses: [
      stage.first ?? (type ? BOOKED : paidShare === 1 ? PAID : ONACCOUNT),
      ...(state === 'paid' && !needsWork ? [COMPLETED] : stage.later),
    ].map(status),
  };
  // The reversal below needs the record as it was saved, with the ids of its lines, so this has to
  // come first.
  const saved = saveTransaction(context, transactionSchema.parse(transaction));
  if (state === 'voided') saveCounterTransaction(context, saved, lines, status(VOIDED));
  return saved;
}

function makeLines(counter: Counter, order: Order): Line[] {
  return order.lines.flatMap(({ item, quantity = 1, amount, addOns = [], notes = '', discount, ...booking }, index) => {
    // Items with add-ons share a group number, the line's position plus one; 0 means ungrouped. If
    // the second of two items has an add-on, both it and the add-on get group 2. Add-ons directly
    // follow their item and take over its quantity, but not its discount, notes or fixed amount.
    const GroupId = addOns.length > 0 ? index + 1 : 0;
    return [
      {
        ...makeLine(counter, item, quantity, discount),
        Amount: amount,
        Notes: notes,
        GroupId,
        BookingDateTime: booking.bookedAt,
        BookingWith: booking.bookedWith,
      },
      ...addOns.map((addOn) => ({ ...makeLine(counter, addOn, quantity), GroupId, IsGrouped: true })),
    ];
  });
}

function makeLine(counter: Counter, name: string, Quantity: number, discount?: string) {
  const Item = counter.item(name);
  const label = discount ? counter.label(discount) : undefined;
  const OriginalPrice = Item.RetailPrice;
  // OriginalPrice stays at the retail price, so a discounted line still shows what was taken off.
  const Price = label ? priceAtPercentage({ OriginalPrice }, label.Percentage) : OriginalPrice;
  return {
    Item,
    ItemId: Item.ItemId,
    CategoryId: Item.CategoryId,
    SeparateSequence: Item.CategoryId ? counter.category(Item.CategoryId).SeparateSequence : false,
    SurchargeDiscountLabelId: label?.SurchargeDiscountLabelId,
    Price,
    OriginalPrice,
    Quantity,
    GroupId: 0,
    IsGrouped: false,
    Notes: '',
    TurnaroundTimeMinutes: Number(Item['TurnaroundTimeMinutes'] ?? 0),
    ProgressTracking: Item.ProgressTracking === true,
    CollectionTracking: Item['CollectionTracking'] === true,
    TransactionDetailTaxes: parseList(Item.Taxes, z.string())
      .map(counter.tax)
      .map(({ TaxId, Rate, IsInclusive }) => ({ TaxId, Rate, IsInclusive })),
  };
}

/** How each unit came to be processed this far: in one go, or by the store's labelled steps. */
function stepsOf(counter: Counter, processed: number, labelsWork = false): Fields[] {
  // No processing gives no steps, and withWork then leaves the list of processes empty even for
  // tracked lines.
  if (processed === 0) return [];
  if (!labelsWork) return [{ PercentageProcessed: processed }];
  // With the percentages that shop.ts gives these labels, Cleaned alone makes 50, and all three
  // make 50 + 30 + 20 = 100, which are the figures in STATES. Change them together. The lookup is
  // passed on detached from the counter, so it must not rely on `this`.
  const labels = (processed < 100 ? ['Cleaned'] : ['Cleaned', 'Pressed', 'Checked and bagged']).map(
    counter.processLabel,
  );
  return labels.map((label) => ({ ProcessLabelId: label['ProcessLabelId'], PercentageProcessed: label['Percentage'] }));
}

function withWork(line: Line, state: OrderState, steps: Fields[], userId: string, timeOf: (status: number) => string) {
  const { processed } = STATES[state];
  // Work is recorded per unit, numbered from 1. A tracked line of 2 shirts with three labelled
  // steps gets 6 process rows, and all of them carry the same time.
  const units = Array.from({ length: line.Quantity }, (_, index) => ({ Id: index + 1, Notes: '' }));
  const process = {
    ProcessedByUserId: userId,
    DateTimeProcessed: timeOf(processed < 100 ? PROGRESSED : DONE),
  };
  const collection = { UserId: userId, DateTimeCollected: timeOf(COLLECTEDBYCUSTOMER) };
  return {
    ...line,
    Processes: line.ProgressTracking
      ? units.flatMap((unit) => steps.map((step) => ({ ...unit, ...process, ...step })))
      : [],
    Collections:
      line.CollectionTracking && state === 'collected' ? units.map((unit) => ({ ...unit, ...collection })) : [],
  };
}

function makePayment(
  counter: Counter,
  { paidBy = 'Cash' }: Order,
  sale: { TransactionDetails: Line[] },
  share: number,
) {
  // The parameter's type names only the lines, but placeOrder passes its whole sale, including the
  // percentage for the entire order. Keep it that way, or the total is worked out without that
  // percentage.
  const total = calculateTotals(sale).Calc_TotalCalculatedIncludingTax;
  const Amount = roundToCents(total * share);
  // Spreads the payment over taxes and categories in proportion: if 20 is paid of a total of 40, a
  // tax of 4 becomes 2. A total of 0 is replaced by 1, since dividing by it would give NaN.
  const shareOf = <Part extends { Amount: number }>(part: Part) => ({
    ...part,
    Amount: (part.Amount * Amount) / (total || 1),
  });
  return {
    Amount,
    PaymentMethodId: counter.paymentMethod(paidBy).PaymentMethodId,
    RegisterId: counter.registerId,
    PaymentTaxes: taxTotals(sale).map(shareOf),
    PaymentCategories: categoryTotals(sale).map(shareOf),
  };
}

function pointsFor(counter: Counter, { paidBy = 'Cash', customerId }: Order, amount: number, at: string): Fields[] {
  // Fractions of a point are dropped: 45.90 at a ratio of 1 earns 45. A method without a ratio
  // earns nothing, and neither does a sale without a customer.
  const Points = Math.floor(amount * Number(counter.paymentMethod(paidBy)['LoyaltyPointCollectionRatio'] ?? 0));
  return Points && customerId ? [{ ContactId: customerId, Points, Notes: 'Points collected', DateTimeAdded: at }] : [];
}

/** A void is the sale again with the same order numbers and everything negated. */
function saveCounterTransaction(context: StoreContext, voided: StoredTransaction, lines: Line[], status: Fields): void {
  const negated = <Row extends Fields>(row: Row) => ({ ...row, Amount: -Number(row['Amount']) });
  // Each line takes the id of the saved line at the same position, so the lines must still be in
  // the order in which they were saved. Prices stay positive and only the quantity changes sign: 2
  // becomes -2.
  const reversed = {
    ...voided,
    TransactionId: randomUUID(),
    TransactionStatuses: [status],
    TransactionDetails: lines.map((line, index) => ({
      ...line,
      Id: voided.TransactionDetails[index]?.Id,
      Quantity: -line.Quantity,
    })),
    Payments: voided.Payments.map((payment) => ({
      ...negated(payment),
      PaymentTaxes: payment.PaymentTaxes.map(negated),
      PaymentCategories: payment.PaymentCategories.map(negated),
    })),
  };
  // The totals copied from the voided sale are still positive, so the recalculated ones must be
  // spread last to replace them.
  saveTransaction(context, transactionSchema.parse({ ...reversed, ...calculateTotals(reversed) }));
}
