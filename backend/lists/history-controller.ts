import { TransactionType } from '@core/state/transaction-type';
import { TransactionStatusCode } from '@model/transaction/status-code';
import { isWithdrawn } from '@model/transaction/what-is-left';
import { z } from 'zod';
import { route } from '../frame/route';
import { categories } from '../settings/settings-records';
import { EMPTY_GUID, type Fields, textOf } from '../storage/fields';
import type { StoredTransaction } from '../transactions/transaction-schema';
import { hasStatus, workOf } from '../transactions/transaction-state';
import { wholeTransaction, wholeTransactions } from '../transactions/transactions';
import { dayRange, dayRangeParams } from './day-range';
import { byColumn, byDate, pageParams, selectTransactions, transactionPage, transactionRows } from './transaction-page';

const text = z.string().trim().default('');
const { DONE, COLLECTEDBYCUSTOMER } = TransactionStatusCode;
const OUTSOURCING_DATES = { History: undefined, ByInsertDate: 't.made_at', ByDueDate: 't.due_at' };

/** Refunds, exchanges and free goods never become completed, although nobody has to come for them or to pay. */
function isOver(sale: StoredTransaction): boolean {
  const isInvoice = sale.TransactionType === TransactionType.Invoice;
  return isWithdrawn(sale) || (isInvoice && workOf(sale) === 'untracked' && sale.Calc_TotalDue <= 0);
}

function prefixOf(category: Fields | undefined): string | undefined {
  return category && textOf(category['Prefix']).toLowerCase();
}

/** The lists of the transaction history. */
export const historyRoutes = [
  route('GET Transactions/GetByInsertDate', { params: dayRangeParams }, (context, days) =>
    transactionRows(context, byColumn(context, 'made_at', dayRange(context, days))),
  ),

  route('GET Transactions/GetByDueDate', { params: dayRangeParams }, (context, days) =>
    transactionRows(context, byColumn(context, 'due_at', dayRange(context, days))),
  ),

  route('GET Transactions/GetByBookingDate', { params: dayRangeParams }, (context, days) =>
    transactionRows(context, byDate(context, 'booking', dayRange(context, days))),
  ),

  // Sales made on those days whose work is past its due time.
  route('GET Transactions/GetOverdueTransactions', { params: dayRangeParams }, (context, days) => {
    const { where, values } = byColumn(context, 'made_at', dayRange(context, days));
    const late = {
      where: `${where} AND t.state = 'sale' AND t.completed = 0 AND t.due_at < ?`,
      values: [...values, context.now],
    };
    return selectTransactions(context, late)
      .filter((row) => !hasStatus(row, DONE) && !hasStatus(row, COLLECTEDBYCUSTOMER) && !isOver(row))
      .map((row) => wholeTransaction(context, row));
  }),

  route(
    'GET Transactions/GetTransactionsByStatusDate',
    { params: { status: z.coerce.number().int(), ...dayRangeParams } },
    (context, { status, ...days }) =>
      transactionRows(context, byDate(context, `status ${status}`, dayRange(context, days))),
  ),

  // A category that has a prefix but no sequence of its own takes its numbers from the shared one. Where one has lost its
  // prefix, the numbers of its own sequence look like those too. A till names its own store's category also where it means that
  // of another store, which has the same prefix.
  route(
    'GET Transactions/GetByTransactionNumber',
    { params: { categoryId: text, transactionNumber: text, prefix: text, originStoreId: text } },
    (context, { categoryId, transactionNumber, prefix, originStoreId }) => {
      if (!/^\d+$/.test(transactionNumber)) return [];
      const storeId = originStoreId || context.storeId;
      const named = categoryId ? prefixOf(categories.find(context, categoryId)) : '';
      const alike = categories.list({ ...context, storeId }).filter((category) => prefixOf(category) === named);
      const sequences = JSON.stringify([EMPTY_GUID, categoryId, ...alike.map(({ CategoryId }) => CategoryId)]);
      const selection = {
        through: 'transaction_lines l INDEXED BY lines_by_number',
        where: `l.store_id = ? AND l.sequence IN (SELECT value FROM json_each(?)) AND l.number = ? AND l.offline_prefix = ?
          AND (? = '' OR l.category_id IN (SELECT value FROM json_each(?)))`,
        values: [storeId, sequences, Number(transactionNumber), prefix, categoryId, sequences],
      };
      return wholeTransactions(context, selectTransactions(context, selection));
    },
  ),

  // A blank store stands for all of them.
  route(
    'GET Outsourcing/GetOutsourcedTransactions',
    {
      params: {
        reportType: z.enum(['History', 'ByInsertDate', 'ByDueDate']),
        fromStoreId: text,
        toStoreId: text,
        ...dayRangeParams,
        ...pageParams,
      },
    },
    (context, params) => {
      const dateColumn = OUTSOURCING_DATES[params.reportType];
      const selection = {
        through: 'outsourced_transactions o',
        where: `? IN ('', o.store_id) AND ? IN ('', o.to_store_id) ${dateColumn ? `AND ${dateColumn} BETWEEN ? AND ?` : ''}`,
        values: [params.fromStoreId, params.toStoreId, ...(dateColumn ? dayRange(context, params) : [])],
      };
      return transactionPage(context, selection, params);
    },
  ),
];
