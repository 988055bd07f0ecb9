import type { Transaction } from '@model/transaction/transaction';

/** Recalculates the sale, publishes it to every screen and writes its local copy. */
export function saveLocally(sale: Transaction): void {
  sale.keepLocally();
}

/** A saved sale that was opened only to be paid has its lines locked. */
export function hasLockedLine(sale: Transaction): boolean {
  return sale.TransactionDetails.some((line) => !line.isEditable);
}
