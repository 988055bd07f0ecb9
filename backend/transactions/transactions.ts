/*
 * Stores, finds and removes transactions, and enriches them for clients. The JSON body in the
 * transactions table is what gets read back; the other columns, the line and payment rows, the
 * list indexes and the report rows are derived from it for searching. Writing therefore computes
 * the totals and the revision first and then passes that one finished object to each writer, and
 * removal clears the same places. Customer, ledger rows, category and stock are looked up at
 * reading time, so they can change without the transaction being written again.
 */
import { countsAsOwed } from '@model/transaction/debts';
import { roundToCents, sumOf } from '@model/transaction/line-amounts';
import { collectedCount } from '@model/transaction/progress';
import { TransactionStatusCode } from '@model/transaction/status-code';
import { readReturns } from '@model/transaction/what-is-left';
import { findStoreItem } from '../catalogue/items';
import { noteDeletedPayments } from '../closures/deleted-payments';
import { findContact } from '../contacts/contacts';
import type { CompanyContext, Context, StoreContext } from '../frame/context';
import { ledgerRowsOf } from '../ledgers/ledger';
import { removeListIndexes, writeListIndexes } from '../lists/list-indexes';
import { removeReportRows, writeReportRows } from '../reports/report-rows';
import { categories, registers } from '../settings/settings-records';
import { lastNumber, nextNumber } from '../storage/counters';
import { keyOrNull } from '../storage/fields';
import { sequenceOf } from './order-numbers';
import type { Line, StoredTransaction } from './transaction-schema';
import { hasStatus, stateOf, uncollectedUnits } from './transaction-state';

const revisionCounter = (storeId: string) => `Transactions.Revision.${storeId}`;

/**
 * Reads the counter of the caller's store, whereas writeTransaction advances that of the store
 * which owns the transaction. An edit made from another store thus shows up in the owner's
 * revision.
 */
export function transactionsRevision(context: StoreContext): number {
  return lastNumber(context, revisionCounter(context.storeId));
}

export function findTransaction(
  { db, companyId }: CompanyContext,
  transactionId: string,
): StoredTransaction | undefined {
  const sql = 'SELECT body FROM transactions WHERE company_id = ? AND transaction_id = ?';
  return db.bodies<StoredTransaction>(sql, companyId, transactionId)[0];
}

/** For links, which name no company. */
export function companyOfTransaction({ db }: Context, transactionId: string): string | undefined {
  const sql = 'SELECT company_id AS id FROM transactions WHERE transaction_id = ?';
  return db.first<{ id: string }>(sql, transactionId)?.id;
}

/** The other transactions with its order numbers: a void and a return keep those of their sale. */
export function numberedAlike({ db, companyId }: CompanyContext, { TransactionId }: StoredTransaction) {
  // Matches on all five columns, so equal numbers in another store or sequence do not count. A
  // line without a number is stored as null, which equals nothing in SQL and so links to nothing.
  // The transaction's own line rows must still exist, so this finds nothing once removeTransaction
  // has run.
  const sql = `SELECT body FROM transactions WHERE company_id = ?1 AND transaction_id <> ?2 AND transaction_id IN (
      SELECT other.transaction_id FROM transaction_lines own
      JOIN transaction_lines other USING (company_id, store_id, sequence, number, offline_prefix)
      WHERE own.company_id = ?1 AND own.transaction_id = ?2
    )`;
  return db.bodies<StoredTransaction>(sql, companyId, TransactionId);
}

/** The transaction as clients get it: with its customer, ledger rows, categories and stock as they are now. */
export function wholeTransaction(context: CompanyContext, transaction: StoredTransaction) {
  return wholeTransactions(context, [transaction])[0];
}

/** Thousands of transactions share a few items and categories, so each of those is looked up once. */
export function wholeTransactions(context: CompanyContext, transactions: StoredTransaction[]) {
  const categoryOf = once((id: Line['CategoryId']) => categories.find(context, id) ?? null);
  // Cached by store first and by item second, because the same item has a separate stock in each
  // store.
  const itemsOf = once((storeId: string) => once((itemId: string) => findStoreItem({ ...context, storeId }, itemId)));
  // The ledger rows are spread after the transaction and so replace fields of the same name in the
  // stored body.
  return transactions.map((transaction) => ({
    ...transaction,
    ...ledgerRowsOf(context, transaction.TransactionId),
    Customer: findContact(context, transaction.CustomerId) ?? null,
    TransactionDetails: transaction.TransactionDetails.map((line) => {
      const storeItem = itemsOf(transaction.StoreId)(line.ItemId ?? '');
      // The line keeps the item as it was saved with the sale, and only Stock is refreshed. If the
      // item can no longer be found, the saved copy goes out unchanged.
      const Item = line.Item && storeItem ? { ...line.Item, Stock: storeItem.Stock } : line.Item;
      return { ...line, Item, Category: categoryOf(line.CategoryId) };
    }),
  }));
}

function once<Key, Value>(find: (key: Key) => Value): (key: Key) => Value {
  const found = new Map<Key, Value>();
  return (key) => {
    // Tests for the key and not for the value, so that a lookup which found nothing is remembered
    // too. The map lives as long as the returned function, here a single wholeTransactions call,
    // so stock is read anew for the next one.
    if (!found.has(key)) found.set(key, find(key));
    return found.get(key) as Value;
  };
}

/** Stores the transaction under its store's next revision, and keeps what lists and reports search by in step. */
export function writeTransaction(context: CompanyContext, draft: StoredTransaction): StoredTransaction {
  // Rounded for each payment and once more for the sum, since adding cents in floating point
  // drifts: 0.1 + 0.2 gives 0.30000000000000004.
  const paid = roundToCents(sumOf(draft.Payments, (payment) => roundToCents(payment.Amount)));
  readReturns(draft);
  // The computed fields come after the draft and override whatever totals or revision it carries.
  // With 11 charged and 5.5 paid, Calc_TotalDue is 5.5. The draft's revision survives as
  // PreviousRevision.
  const transaction = {
    ...draft,
    Calc_TotalPaid: paid,
    Calc_TotalDue: roundToCents(roundToCents(draft.Calc_TotalCalculatedIncludingTax) - paid),
    Calc_TotalItemCollected: collectedCount(draft.TransactionDetails),
    PreviousRevision: draft.Revision,
    Revision: nextNumber(context, revisionCounter(draft.StoreId)),
    LastModified: context.now,
  };
  writeHead(context, transaction);
  writeLinesAndPayments(context, transaction);
  writeListIndexes(context, transaction);
  writeReportRows(context, transaction);
  return transaction;
}

export function removeTransaction(context: CompanyContext, transaction: StoredTransaction): void {
  removeListIndexes(context, transaction);
  removeReportRows(context, transaction);
  // With both lists empty, the old line and payment rows are deleted and none are inserted, and
  // noteDeletedPayments sees a transaction without payments.
  writeLinesAndPayments(context, { ...transaction, TransactionDetails: [], Payments: [] });
  const sql = 'DELETE FROM transactions WHERE company_id = ? AND transaction_id = ?';
  context.db.run(sql, context.companyId, transaction.TransactionId);
}

function ownerColumns({ companyId }: CompanyContext, { TransactionId, StoreId }: StoredTransaction) {
  return { company_id: companyId, transaction_id: TransactionId, store_id: StoreId };
}

function writeHead(context: CompanyContext, transaction: StoredTransaction): void {
  // The columns beside body exist for queries; findTransaction reads body alone. A new searchable
  // field needs a column here, and rows already stored get it only when they are written again.
  context.db.put('transactions', {
    ...ownerColumns(context, transaction),
    id: transaction.Id,
    type: transaction.TransactionType,
    state: stateOf(transaction),
    completed: Number(hasStatus(transaction, TransactionStatusCode.COMPLETED)),
    customer_id: transaction.CustomerId,
    group_id: keyOrNull(transaction['CustomerGroupContactId']),
    referrer_id: keyOrNull(transaction['ReferrerContactId']),
    label_id: keyOrNull(transaction['SurchargeDiscountLabelId']),
    made_at: transaction.TransactionDateTime,
    due_at: transaction.DueDateTime ?? null,
    // As it is charged, so that a customer's sales add up.
    total: roundToCents(transaction.Calc_TotalCalculatedIncludingTax),
    total_due: transaction.Calc_TotalDue,
    owed: countsAsOwed(transaction) ? transaction.Calc_TotalDue : 0,
    uncollected: uncollectedUnits(transaction),
    body: JSON.stringify(transaction),
  });
}

/**
 * Replaces the rows instead of comparing them, so writing the same transaction twice leaves the
 * same rows.
 */
function writeLinesAndPayments(context: CompanyContext, transaction: StoredTransaction): void {
  const { db, companyId } = context;
  const owners = ownerColumns(context, transaction);
  // Has to come before the loop below, while the previously stored payment rows are still in the
  // table.
  noteDeletedPayments(context, transaction);
  for (const table of ['transaction_lines', 'payments']) {
    db.run(`DELETE FROM ${table} WHERE company_id = ? AND transaction_id = ?`, companyId, transaction.TransactionId);
  }
  for (const line of transaction.TransactionDetails) {
    // A missing offline prefix is stored as an empty string, because null would never match in the
    // join of numberedAlike.
    db.put('transaction_lines', {
      ...owners,
      line_id: line.TransactionDetailId ?? null,
      sequence: sequenceOf(line),
      number: line.Id ?? null,
      offline_prefix: line.OfflinePrefix ?? '',
      item_id: keyOrNull(line.ItemId),
      category_id: keyOrNull(line.CategoryId),
      label_id: keyOrNull(line['SurchargeDiscountLabelId']),
    });
  }
  for (const payment of transaction.Payments) {
    // An order of one store can be paid at another, which then has the money.
    const register = registers.find(context, payment['RegisterId']);
    // The store_id here overrides the one from owners and falls back to the transaction's store if
    // the register is unknown. Tax shares that are not numeric count as 0.
    db.put('payments', {
      ...owners,
      store_id: keyOrNull(register?.['StoreId']) ?? transaction.StoreId,
      id: payment.Id ?? null,
      register_id: keyOrNull(payment['RegisterId']),
      method_id: payment.PaymentMethodId,
      amount: payment.Amount,
      tax: sumOf(payment.PaymentTaxes, (share) => Number(share['Amount']) || 0),
      paid_at: payment.PaymentDateTime ?? null,
    });
  }
}
