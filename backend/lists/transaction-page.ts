import { z } from 'zod';
import type { CompanyContext, StoreContext } from '../frame/context';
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
  Total: `t.body ->> 'Calc_TotalPriceXQuantityXAmount'`,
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
