import { InjectionToken } from '@angular/core';
import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';

/** The edited line, which is for the caller to save; or the transaction as the dialog has saved it already. */
export type BookingEdit = { transactionDetail: TransactionDetail } | { refresh: true; transaction: Transaction };

/** The dates that are chosen in a calendar. Each operation is given copies, which it may change. */
export interface TransactionCalendar {
  /** Sets `OutsourcedStoreId` and `DueDateTime` from a slot of that store; false when none was chosen. */
  pickOutsourcingSlot(transaction: Transaction, storeId: string): Promise<boolean>;
  /** The line with its booking; nothing when the user gave up. */
  book(transaction: Transaction, line: TransactionDetail): Promise<TransactionDetail | undefined>;
  editBooking(transaction: Transaction, line: TransactionDetail): Promise<BookingEdit | undefined>;
}

/** Where no calendar is provided, outsourcing and booking are not offered. */
export const TRANSACTION_CALENDAR = new InjectionToken<TransactionCalendar | null>('TransactionCalendar', {
  factory: () => null,
});
