import { TransactionType } from '@core/state/transaction-type';
import type { Transaction } from '@model/transaction/transaction';
import type { EventType } from '../calendar-request';
import { isReady, sideOf } from '../trip/trip-side';

const { Invoice, DropDelivery, PickupDelivery } = TransactionType;

/** The switches of the "Filter transactions" choice. */
export type Switches = Record<
  'excludeDone' | 'excludeConverted' | 'doneOnly' | 'excludeDelivered' | 'excludeOutsourced',
  boolean
>;

/** One column for each of the staff, one for the whole day, or one for each day of the week. */
export type Layout = 'staff' | 'store' | 'week';

export interface KeepRules extends Switches {
  eventType: EventType;
  layout: Layout;
  /** The store whose calendar this is: what is outsourced to it counts as its own. */
  outsourceStoreId: string | undefined;
}

interface Card {
  done: boolean;
  transaction: Pick<
    Transaction,
    'Id' | 'TransactionType' | 'IsDone' | 'ProgressTracking' | 'IsCollectedByCustomer' | 'OutsourcedStoreId'
  >;
}

export function isKept({ done, transaction }: Card, rules: KeepRules): boolean {
  const { eventType, layout } = rules;
  const { TransactionType: type, OutsourcedStoreId } = transaction;
  const isUnsaved = !transaction.Id;
  const passesConverted = !(rules.excludeConverted && type === Invoice);
  const passesDone = !(rules.excludeDone && done);

  if (eventType === 'booking') return passesConverted && passesDone;
  if (eventType === 'due') {
    const isOwn = !rules.excludeOutsourced || !OutsourcedStoreId || OutsourcedStoreId === rules.outsourceStoreId;
    return isOwn && (passesDone || (isUnsaved && layout === 'week'));
  }
  if (eventType === 'pickup & delivery' && layout === 'week') {
    return !transaction.IsCollectedByCustomer && (isUnsaved || isReady(transaction) || passesConverted);
  }
  if (sideOf(eventType, transaction) === 'pickup') return passesConverted || (isUnsaved && layout !== 'staff');

  const passesType =
    type === Invoice ||
    type === DropDelivery ||
    (layout === 'store' ? !rules.excludeConverted : type === PickupDelivery);
  const passesDelivered = !(rules.excludeDelivered && transaction.IsCollectedByCustomer);
  return isUnsaved || (passesType && passesDelivered && (isReady(transaction) || !rules.doneOnly));
}
