/*
 * Works out where a transaction stands from its statuses, type and lines, without changing it.
 * stateOf sorts it into one state, on which isReported builds, while takesStock looks at type and
 * parking alone. workOf and uncollectedUnits judge the lines that linesLeft returns.
 */
import { TransactionType } from '@core/state/transaction-type';
import { isSold, neverLeftParking } from '@model/transaction/debts';
import { averageProcessed, collectedCount, unitsToCollect } from '@model/transaction/progress';
import { TransactionStatusCode } from '@model/transaction/status-code';
import type { Work } from '@model/transaction/statuses/earned-when-paid';
import { linesLeft } from '@model/transaction/what-is-left';
import type { StoredTransaction } from './transaction-schema';

export function hasStatus(transaction: StoredTransaction, code: TransactionStatusCode): boolean {
  return transaction.TransactionStatuses.some(({ Status }) => Status === code);
}

/** Only a 'sale' counts in totals. */
export function stateOf(transaction: StoredTransaction): 'deleted' | 'voided' | 'parked' | 'quote' | 'sale' {
  // The first match wins, so the order matters: a parked transaction that was deleted is
  // 'deleted', not 'parked'. A quote that has been sold falls through to 'sale'.
  if (hasStatus(transaction, TransactionStatusCode.DELETED)) return 'deleted';
  if (hasStatus(transaction, TransactionStatusCode.VOIDED)) return 'voided';
  if (neverLeftParking(transaction)) return 'parked';
  return transaction.TransactionType === TransactionType.Quote && !isSold(transaction) ? 'quote' : 'sale';
}

/** A sale or a quote: what the reports add up. */
export function isReported(transaction: StoredTransaction): boolean {
  return ['sale', 'quote'].includes(stateOf(transaction));
}

/** A voided sale keeps what it took from stock: its counter transaction puts that back. */
export function takesStock(transaction: StoredTransaction): boolean {
  return transaction.TransactionType !== TransactionType.Quote && !neverLeftParking(transaction);
}

export function workOf(sale: StoredTransaction): Work {
  const lines = linesLeft(sale);
  // One line with a tracked item is enough to make the whole sale tracked.
  const tracks = (field: string) => lines.some(({ Item }) => Item?.[field]);
  if (!tracks('ProgressTracking') && !tracks('CollectionTracking')) return 'untracked';
  const isDone = !tracks('ProgressTracking') || averageProcessed(lines) === 100;
  // Both parts must be done: at 100 percent processed with 1 of 3 units collected, 2 remain and
  // the work is 'open'. Should more be collected than is due, the negative count still passes as
  // finished.
  return isDone && uncollectedUnits(sale) <= 0 ? 'finished' : 'open';
}

export function uncollectedUnits(sale: StoredTransaction): number {
  const lines = linesLeft(sale);
  return unitsToCollect(lines) - collectedCount(lines);
}
