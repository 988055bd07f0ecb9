import type { Dayjs } from '@core/utilities/dates';
import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';

export type EventType = 'booking' | 'pickup' | 'delivery' | 'pickup & delivery' | 'due';
export type CalendarView = 'day' | 'week';

/** What the calendars screen is opened on. */
export interface CalendarRequest {
  eventType: EventType;
  /** Default the day. */
  view?: CalendarView;
  /** Default today. */
  selectedDate?: Dayjs | null;
  /** The sale to place. The screen changes this very object. */
  currentTransaction?: Transaction;
  /** The one line of it that is to be booked. */
  currentTransactionDetail?: TransactionDetail;
  /** Default the signed-in store. */
  selectedStoreId?: string;
}

/** True when a due date was set, the line when one was booked, and otherwise nothing. */
export type CalendarResult = true | TransactionDetail | undefined;

/** How a card's dialog ends when it has saved the transaction itself. */
export interface Refreshed {
  refresh: true;
  transaction: Transaction;
}
