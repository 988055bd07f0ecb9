/*
 * Builds the bodies of the three batch calls from what was added to the transactions in memory, so
 * the transactions must be marked first. Rows are gathered per transaction or per line, and both
 * ways end in the same filter, which drops stored rows and writes the owner's id into the new
 * ones.
 */
import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';

// A batch call carries only the rows that have no id yet, each linked to its transaction or line.

export function markPaidBody(sales: readonly Transaction[]) {
  return {
    Payments: newRows(sales, (sale) => sale.Payments, 'Id'),
    Statuses: newStatuses(sales),
    InStoreCredits: newRows(sales, (sale) => sale.InStoreCredits, 'InStoreCreditId'),
    LoyaltyPoints: newRows(sales, (sale) => sale.LoyaltyPoints, 'LoyaltyPointId'),
    TransactionIds: sales.map(({ TransactionIds }) => TransactionIds),
  };
}

export function markCollectedBody(sales: readonly Transaction[]) {
  return {
    Collections: newLineRows(sales, (line) => line.Collections, 'CollectionId'),
    Statuses: newStatuses(sales),
  };
}

/**
 * The averages cover each transaction passed in, even one that has no new process row.
 */
export function markDoneBody(sales: readonly Transaction[]) {
  return {
    Processes: newLineRows(sales, (line) => line.Processes, 'ProcessId'),
    Statuses: newStatuses(sales),
    TransactionAveragePercentages: sales.map((sale) => ({
      Key: sale.TransactionId,
      Value: sale.Calc_AveragePercentProcessed,
    })),
  };
}

function newStatuses(sales: readonly Transaction[]) {
  return newRows(sales, (sale) => sale.TransactionStatuses, 'TransactionStatusId');
}

function newRows<Row extends object>(
  sales: readonly Transaction[],
  rowsOf: (sale: Transaction) => Row[],
  id: keyof Row,
) {
  return sales.flatMap((sale) => linked(rowsOf(sale), id, { TransactionId: sale.TransactionId }));
}

function newLineRows<Row extends object>(
  sales: readonly Transaction[],
  rowsOf: (line: TransactionDetail) => Row[],
  id: keyof Row,
) {
  return sales
    .flatMap((sale) => sale.TransactionDetails)
    .flatMap((line) => linked(rowsOf(line), id, { TransactionDetailId: line.TransactionDetailId }));
}

/**
 * An id that is undefined, 0 or empty marks a row as new. Of payments { Id: 9, Amount: 5 } and {
 * Amount: 20.2 } only the second is sent. The link is written into the row itself, so the
 * transaction in memory carries it too.
 */
function linked<Row extends object>(rows: Row[], id: keyof Row, link: object): Row[] {
  return rows.filter((row) => !row[id]).map((row) => Object.assign(row, link));
}
