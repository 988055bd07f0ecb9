import { z } from 'zod';
import type { CompanyContext, StoreContext } from '../frame/context';
import { JsonRows } from '../frame/json-rows';
import type { Database } from '../storage/database';
import { SALES_FIGURES } from '../transactions/customer-summary';
import type { StoredTransaction } from '../transactions/transaction-schema';
import { wholeTransaction } from '../transactions/transactions';
import type { TimeRange } from './day-range';
import type { DateKind } from './list-indexes';

const SORT_COLUMNS = {
  TransactionDateTime: 't.made_at',
  DueDate: 't.due_at',
  CustomerName:
    '(SELECT display_name FROM contacts WHERE company_id = t.company_id AND contact_id = t.customer_id) COLLATE NOCASE',
  Total: `t.body ->> 'Calc_TotalCalculatedIncludingTax'`,
  TotalDue: 't.total_due',
};

export const pageParams = {
  skip: z.coerce.number().int().min(0).default(0),
  pageSize: z.coerce.number().int().positive().catch(10),
  sortBy: z.enum(Object.keys(SORT_COLUMNS) as (keyof typeof SORT_COLUMNS)[]).catch('TransactionDateTime'),
  isDecending: z.stringbool().default(true),
};

/** Which of the company's transactions, called `t`, a list holds. */
export interface Selection {
  /** A table that is searched first, for a condition that it has the index for. */
  through?: string;
  where: string;
  values: (string | number)[];
}

export function byColumn({ storeId }: StoreContext, column: 'made_at' | 'due_at', range: TimeRange): Selection {
  return { where: `t.store_id = ? AND t.${column} BETWEEN ? AND ?`, values: [storeId, ...range] };
}

export function byDate({ storeId }: StoreContext, kind: DateKind, range: TimeRange): Selection {
  return {
    through: 'transaction_dates d',
    where: 'd.store_id = ? AND d.kind = ? AND d.at BETWEEN ? AND ?',
    values: [storeId, kind, ...range],
  };
}

const ledgerRows = (kind: string) =>
  `SELECT json_group_array(json(body) ORDER BY id) FROM ledger
   WHERE company_id = t.company_id AND kind = '${kind}' AND transaction_id = t.transaction_id`;

const WHOLE_ROW = `
  SELECT substr(t.body, 1, length(t.body) - 1)
    || ',"Customer":' || ifnull((SELECT body FROM contacts WHERE company_id = t.company_id AND contact_id = t.customer_id), 'null')
    || ',"LoyaltyPoints":' || (${ledgerRows('LoyaltyPoints')})
    || ',"InStoreCredits":' || (${ledgerRows('InStoreCredits')}) || '}' AS json
  FROM transactions t WHERE company_id = ? AND transaction_id = ?`;

function source({ through, where }: Selection): string {
  const tables = through ? `${through} CROSS JOIN transactions t USING (company_id, transaction_id)` : 'transactions t';
  return `FROM ${tables} WHERE company_id = ? AND t.state <> 'deleted' AND ${where}`;
}

/** Every selected transaction once, newest first. */
export function selectTransactions(context: CompanyContext, selection: Selection): StoredTransaction[] {
  const rows = context.db.bodies<StoredTransaction>(
    `SELECT t.body ${source(selection)}`,
    context.companyId,
    ...selection.values,
  );
  // Sorted here: asked for an order, SQLite would rather walk the index that gives it than the one that narrows.
  return [...new Map(rows.map((row) => [row.TransactionId, row])).values()].sort(
    (a, b) => Date.parse(b.TransactionDateTime) - Date.parse(a.TransactionDateTime) || b.Id - a.Id,
  );
}

/**
 * The same as clients get them, put together from the stored texts: to parse and write thousands takes seconds. The lines
 * have the stock of their sale, and name their categories, which the store's own clients hold.
 */
export function transactionRows({ db, companyId }: StoreContext, selection: Selection): JsonRows {
  const selected = db.all<{ key: string; at: string; id: number }>(
    `SELECT t.transaction_id AS key, t.made_at AS at, t.id ${source(selection)}`,
    companyId,
    ...selection.values,
  );
  const newestFirst = selected.sort((a, b) => Date.parse(b.at) - Date.parse(a.at) || b.id - a.id);
  return new JsonRows(wholeRows(db, companyId, new Set(newestFirst.map(({ key }) => key))));
}

function* wholeRows(db: Database, companyId: string, keys: Iterable<string>): Generator<string> {
  for (const key of keys) for (const { json } of db.all<{ json: string }>(WHOLE_ROW, companyId, key)) yield json;
}

/** One page of a list that the client loads page by page, and the length of the whole list. */
export function transactionPage(
  context: CompanyContext,
  selection: Selection,
  { skip, pageSize, sortBy, isDecending }: z.output<z.ZodObject<typeof pageParams>>,
) {
  const values = [context.companyId, ...selection.values];
  const direction = isDecending ? 'DESC' : 'ASC';
  const order = `ORDER BY ${SORT_COLUMNS[sortBy]} ${direction}, t.id ${direction}`;
  const sql = `SELECT t.body ${source(selection)} ${order} LIMIT ? OFFSET ?`;
  return {
    Transactions: context.db
      .bodies<StoredTransaction>(sql, ...values, pageSize, skip)
      .map((row) => wholeTransaction(context, row)),
    Count: context.db.number(`SELECT count(*) ${source(selection)}`, ...values),
  };
}

/** The figures of the contact page, over the whole selection. Only sales count in them. */
export function salesSummary({ db, companyId }: CompanyContext, selection: Selection) {
  const sql = `SELECT ${SALES_FIGURES} ${source(selection)} AND t.state = 'sale'`;
  return db.first<Record<string, number>>(sql, companyId, ...selection.values);
}
