import { TransactionType } from '@core/state/transaction-type';
import { type Dayjs, dayjs } from '@core/utilities/dates';
import { countedMethod } from '@model/payment-method/store-methods';
import type { Store } from '@model/store/store';
import { type Action, type ActionExtraData, ActionType } from '@model/templates/action';
import { TriggerAction as Trigger } from '@model/templates/trigger-action';
import { type MessageTimes, timesOf } from '@model/transaction/told';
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

const STATUS_OF: Partial<Record<Trigger, Status>> = {
  [Trigger.PAYMENT_IN_FULL]: Status.PAID,
  [Trigger.TRANSACTION_DONE]: Status.DONE,
  [Trigger.ALL_ITEMS_COLLECTION]: Status.COLLECTEDBYCUSTOMER,
  [Trigger.TRANSACTION_COMPLETION]: Status.COMPLETED,
  [Trigger.TRANSACTION_CONFIRMATION]: Status.CONFIRMED,
  [Trigger.TRANSACTION_CONVERSION]: Status.CONVERTED,
  [Trigger.EDIT_CONTINUE_TRANSACTION]: Status.EDITED,
};

/** Of those that an order has. None for a message that goes by the time of the sale. */
export function sendAt<T>(options: ActionExtraData, times: Partial<Record<keyof MessageTimes, T>>): T | undefined {
  const name = SEND_AT[options.TransactionType]?.[options.ActionEvent];
  return name && times[name];
}

export function sendAtBase(options: ActionExtraData, transaction: Transaction): Dayjs {
  return sendAt(options, timesOf(transaction)) ?? dayjs();
}

/** Whether the event that runs an action lies behind an order, as far as its history tells. */
export function hasHappened({ TriggerAction: trigger }: Action, order: Transaction): boolean {
  const status = STATUS_OF[trigger];
  return trigger === Trigger.ADD_NEW_TRANSACTION || (!!status && order.hasStatus(status));
}

/** A reminder of an appointment that was voided or refunded. */
export function remindsInVain(options: ActionExtraData, { isWithdrawn }: Transaction): boolean {
  return isWithdrawn && !!SEND_AT[options.TransactionType]?.[options.ActionEvent];
}

export function appliesTo(options: ActionExtraData, transaction: Transaction): boolean {
  if (remindsInVain(options, transaction)) return false;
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
