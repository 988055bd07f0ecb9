import { TransactionType } from '@core/state/transaction-type';
import { type Dayjs, dayjs } from '@core/utilities/dates';
import { getDelay, hasDelay, isAhead } from '@core/utilities/times';
import { countedMethod } from '@model/payment-method/store-methods';
import type { Store } from '@model/store/store';
import { type Action, type ActionExtraData, ActionType } from '@model/templates/action';
import { isMessage } from '@model/templates/action-type';
import { PAYMENT_TRIGGERS, TriggerAction as Trigger } from '@model/templates/trigger-action';
import { neverLeftParking } from '@model/transaction/debts';
import { type MessageTimes, timesOf, type Told } from '@model/transaction/told';
import type { Transaction } from '@model/transaction/transaction';
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';

const ANY_OUTSOURCING = -1;
const OUTSOURCED = 1;

/** The time from which a message's delay counts, by the action's transaction type and its send-at code. */
const SEND_AT: Partial<Record<TransactionType, Partial<Record<number, keyof MessageTimes>>>> = {
  [TransactionType.Invoice]: { 1: 'due', 2: 'booking' },
  [TransactionType.Quote]: { 1: 'expiry' },
  [TransactionType.Booking]: { 1: 'appointment' },
  [TransactionType.PickupDelivery]: { 1: 'pickup', 2: 'delivery' },
  [TransactionType.DropDelivery]: { 1: 'delivery', 2: 'delivery' },
};

/** What follows these thanks the customer or asks for a review, also when it counts from the due date. */
const FOLLOW_UPS: Trigger[] = [
  ...PAYMENT_TRIGGERS,
  Trigger.ITEM_COLLECTION,
  Trigger.ALL_ITEMS_COLLECTION,
  Trigger.TRANSACTION_COMPLETION,
];

function sendAt({ TransactionType: type, ActionEvent: code }: ActionExtraData): keyof MessageTimes | undefined {
  return SEND_AT[type]?.[code];
}

/** None for a message that only follows some event of the order. */
function countsFrom({ Type, TriggerAction, ActionExtraData: options }: Action): keyof MessageTimes | undefined {
  const waitsUponDone = isMessage(Type) && TriggerAction === Trigger.TRANSACTION_DONE && hasDelay(options.Delay);
  return sendAt(options) ?? (waitsUponDone ? 'done' : undefined);
}

/** Whether it asks for the goods to be collected, or announces their delivery. What comes after that may ask how it was. */
function awaitsHandOver(action: Action, time?: Dayjs | number | null): boolean {
  if (FOLLOW_UPS.includes(action.TriggerAction)) return false;
  const start = countsFrom(action);
  if (start === 'delivery') return !!time && getDelay(action.ActionExtraData.Delay, time).isBefore(time);
  return start === 'done' || start === 'due';
}

/** The time from which the delay counts. None when there is nothing to remind of. */
export function startOf(action: Action, { times, isCollected }: Told): number | undefined {
  const start = countsFrom(action);
  const time = start && times[start];
  return isCollected && awaitsHandOver(action, time) ? undefined : time;
}

/** The order does not tell when exactly such a message was written. */
export function waitsUponDone(action: Action): boolean {
  return countsFrom(action) === 'done';
}

export function sendAtBase(options: ActionExtraData, transaction: Transaction): Dayjs {
  const start = sendAt(options);
  return (start && timesOf(transaction)[start]) ?? dayjs();
}

/** Whether the event that runs an action lies behind an order for good. The others come again with each edit or payment. */
export function hasHappened({ TriggerAction: trigger }: Action, order: Transaction): boolean {
  if (trigger === Trigger.ADD_NEW_TRANSACTION) return !neverLeftParking(order);
  if (trigger === Trigger.TRANSACTION_CONFIRMATION) return order.hasStatus(Status.CONFIRMED);
  return trigger === Trigger.TRANSACTION_DONE && order.hasStatus(Status.DONE);
}

/** What it reminds of was taken back or handed over, or it comes too late for that. */
export function remindsInVain(action: Action, order: Transaction): boolean {
  const start = countsFrom(action);
  if (!start || order.isWithdrawn) return !!start;
  if (!isMessage(action.Type)) return false;
  const { Delay } = action.ActionExtraData;
  const time = timesOf(order)[start];
  // What was sold from the shelf is never late.
  const isNeverLate = start === 'due' && !time && hasDelay(Delay);
  if ((order.IsCollectedByCustomer || isNeverLate) && awaitsHandOver(action, time)) return true;
  return isAhead(Delay) && !(time && getDelay(Delay, time).isAfter(dayjs()));
}

export function appliesTo(action: Action, transaction: Transaction): boolean {
  if (remindsInVain(action, transaction)) return false;
  const options = action.ActionExtraData;
  const isOfType = [TransactionType.All, transaction.TransactionType].includes(options.TransactionType);
  const outsourcing = transaction.OutsourcedStoreId ? OUTSOURCED : 0;
  return isOfType && [ANY_OUTSOURCING, outsourcing].includes(options.OutsourcingStatus);
}

export function isPaidByItsMethod(
  { PaymentMethodId }: ActionExtraData,
  { Payments }: Transaction,
  store: Store | undefined,
): boolean {
  return !PaymentMethodId || Payments.some((payment) => countedMethod(payment, store) === PaymentMethodId);
}

export function isMarking({ Type }: Action): boolean {
  return Type === ActionType.MARKALLDONE || Type === ActionType.MARKALLCOLLECTED;
}

/** An unconfirmed mark-all action changes the transaction in memory only. */
export function leavesSavingToCaller(action: Action): boolean {
  return isMarking(action) && !action.Confirmation;
}
