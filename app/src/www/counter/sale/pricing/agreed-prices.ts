import { isOfReturnedSale } from '@model/transaction/add-line';
import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';

/**
 * A price changes only when somebody changes it: an item is added, a customer or a price book is chosen, a line or the
 * sale is edited. Coming back from another page, the lock, parking, a quote, a reload or "Edit" changes nothing.
 */

/** The line is locked, or being given back: no choice that is made for the sale changes its price. */
export function isSettled(sale: Transaction, line: TransactionDetail): boolean {
  return !line.isEditable || isOfReturnedSale(sale, line);
}

/** Nor does the till do so by itself once the line was saved, unless that was only to park it. */
export function isAgreed(sale: Transaction, line: TransactionDetail): boolean {
  const wasPlaced = !!line.Id && sale.TransactionStatuses.some(({ Status: code }) => code !== Status.CONVERTED);
  return wasPlaced || isSettled(sale, line);
}

export function hasAgreedLine(sale: Transaction): boolean {
  return sale.TransactionDetails.some((line) => isAgreed(sale, line));
}
