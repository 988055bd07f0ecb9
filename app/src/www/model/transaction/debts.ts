import { TransactionType } from '@core/state/transaction-type';
import { TransactionStatusCode as Status } from './status-code';

export interface Sale {
  TransactionType?: TransactionType | number;
  Confirmed?: unknown;
  /** Some lists come without them. */
  TransactionStatuses?: readonly { Status?: Status | number }[];
}

/** Statuses that can follow PARKED without the sale having been made. */
const STILL_UNSOLD: unknown[] = [Status.PARKED, Status.EDITED, Status.VOIDED, Status.DELETED];
const WHILE_PARKED: unknown[] = [Status.PARKED, Status.EDITED];
const UNDONE: unknown[] = [Status.VOIDED, Status.DELETED];

export function neverLeftParking({ TransactionStatuses: rows = [] }: Sale): boolean {
  return rows.some((row) => row.Status === Status.PARKED) && rows.every((row) => STILL_UNSOLD.includes(row.Status));
}

/**
 * Not yet: a quote, an unconfirmed booking and a parked sale are converted before they are billed or paid in a batch.
 * Once the customer has taken the goods home, they are owed for all the same.
 */
export function isSold(sale: Sale): boolean {
  if (sale.TransactionStatuses?.some((row) => row.Status === Status.COLLECTEDBYCUSTOMER)) return true;
  return sale.TransactionType !== TransactionType.Quote && sale.Confirmed !== false && !neverLeftParking(sale);
}

interface Draft {
  Id?: number;
  isExisting?: boolean;
  wasSent?: boolean;
  TransactionStatuses: readonly { TransactionStatusId?: string; Status?: Status }[];
}

/** A new sale, a parked one and one that is being converted. Any cashier may take its money, and decides where it goes. */
export function isBeingPlaced({ Id, isExisting, wasSent, TransactionStatuses: rows }: Draft): boolean {
  // It has its `Id` from a save that was not heard, and is still in the cart.
  const isNew = !Id || (!!wasSent && !isExisting);
  const wasPlaced = rows.some((row) => row.TransactionStatusId && !WHILE_PARKED.includes(row.Status));
  return isNew || !wasPlaced || rows.some((row) => !row.TransactionStatusId && row.Status === Status.CONVERTED);
}

/** Whether what is due on a transaction is a debt. Every list of debts, and every batch that bills or pays them, asks. */
export function countsAsOwed(sale: Sale): boolean {
  return isSold(sale) && !sale.TransactionStatuses?.some((row) => UNDONE.includes(row.Status));
}

/** What a list of several transactions asks the customer to pay for one of them. */
export function owedOn(sale: Sale & { TotalDue: number }): number {
  return countsAsOwed(sale) ? sale.TotalDue : 0;
}
