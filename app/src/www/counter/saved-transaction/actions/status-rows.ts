/*
 * Takes status rows off a transaction in memory and saves nothing. One function removes a single
 * row in place and leaves later duplicates; the other assigns a new array without any row of that
 * code.
 */
import type { Transaction } from '@model/transaction/transaction';
import type { TransactionStatusCode } from '@model/transaction/transaction-status';

/** Answers whether the transaction had that status. */
export function removeFirstStatus({ TransactionStatuses: rows }: Transaction, code: TransactionStatusCode): boolean {
  const index = rows.findIndex(({ Status }) => Status === code);
  // Without the check, an index of -1 would make `splice` remove the last row.
  if (index >= 0) rows.splice(index, 1);
  return index >= 0;
}

export function removeEveryStatus(transaction: Transaction, code: TransactionStatusCode): void {
  transaction.TransactionStatuses = transaction.TransactionStatuses.filter(({ Status }) => Status !== code);
}
