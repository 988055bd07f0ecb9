/*
 * Keeps the side tables by which lists find a transaction through its dates, the store it is
 * outsourced to or its employee figures. A write clears what the transaction had there and builds
 * it anew from its present contents, so a changed or dropped date leaves no stale row. The
 * history's date lists search `transaction_dates` by store, kind and time, then join back to the
 * transactions.
 */
import type { CompanyContext } from '../frame/context';
import { indexEmployeeFigures } from '../staff/employee-figures';
import { keyOrNull, optionalDateTime } from '../storage/fields';
import type { StoredTransaction } from '../transactions/transaction-schema';

export type DateKind = 'booking' | 'line booking' | 'pickup' | 'delivery' | `status ${number}`;

/** Keeps in step what the history finds a transaction by, besides its own columns. */
export function writeListIndexes(context: CompanyContext, transaction: StoredTransaction): void {
  const { db, companyId } = context;
  const owners = { company_id: companyId, transaction_id: transaction.TransactionId, store_id: transaction.StoreId };
  // Has to come before `indexEmployeeFigures`: it empties `employee_figures` too and would wipe
  // what that call writes.
  removeListIndexes(context, transaction);
  indexEmployeeFigures(context, transaction);

  for (const [kind, value] of datesOf(transaction)) {
    // A date that is missing or does not parse gets no row: the transaction stays off that list,
    // and its other dates still count.
    const at = value ? optionalDateTime.safeParse(value).data : undefined;
    if (at) db.put('transaction_dates', { ...owners, kind, at });
  }
  const outsourcedTo = keyOrNull(transaction['OutsourcedStoreId']);
  if (outsourcedTo) db.put('outsourced_transactions', { ...owners, to_store_id: outsourcedTo });
}

export function removeListIndexes({ db, companyId }: CompanyContext, { TransactionId }: StoredTransaction): void {
  for (const table of ['transaction_dates', 'outsourced_transactions', 'employee_figures']) {
    db.run(`DELETE FROM ${table} WHERE company_id = ? AND transaction_id = ?`, companyId, TransactionId);
  }
}

function datesOf(transaction: StoredTransaction): [DateKind, unknown][] {
  return [
    ['booking', transaction['BookingDateTime']],
    ...transaction.TransactionDetails.map((line): [DateKind, unknown] => ['line booking', line['BookingDateTime']]),
    ['pickup', transaction['PickupDateTime']],
    ['delivery', transaction['DeliveryDateTime']],
    ...transaction.TransactionStatuses.map((row): [DateKind, unknown] => [`status ${row.Status}`, row.StatusDateTime]),
  ];
}
