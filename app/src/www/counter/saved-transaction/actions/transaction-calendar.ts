import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';

/** The edited line, which is for the caller to save; or the transaction as the dialog has saved it already. */
export type BookingEdit = { transactionDetail: TransactionDetail } | { refresh: true; transaction: Transaction };

/** The dates that are chosen in the calendar, whose area supplies it. Each operation is given copies, which it may change. */
export abstract class TransactionCalendar {
  /** Sets `OutsourcedStoreId` and `DueDateTime` from a slot of that store; false when none was chosen. */
  abstract pickOutsourcingSlot(transaction: Transaction, storeId: string): Promise<boolean>;
  /** The line with its booking; nothing when the user gave up. */
  abstract book(transaction: Transaction, line: TransactionDetail): Promise<TransactionDetail | undefined>;
  abstract editBooking(transaction: Transaction, line: TransactionDetail): Promise<BookingEdit | undefined>;
}
