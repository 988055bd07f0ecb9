import { z } from 'zod';
import type { StoreContext } from '../frame/context';
import { route } from '../frame/route';
import { dateTime, EMPTY_GUID } from '../storage/fields';
import { hasStatus, STATUS } from '../transactions/transaction-state';
import { wholeTransaction } from '../transactions/transactions';
import { dayRange, dayRangeParams, type TimeRange } from './day-range';
import type { DateKind } from './list-indexes';
import { pageParams, type Selection, selectTransactions, transactionPage } from './transaction-page';

const text = z.string().trim().default('');
const OUTSOURCING_DATES = { History: undefined, ByInsertDate: 't.made_at', ByDueDate: 't.due_at' };

function list(context: StoreContext, selection: Selection) {
  return selectTransactions(context, selection).map((row) => wholeTransaction(context, row));
}

function byColumn({ storeId }: StoreContext, column: 'made_at' | 'due_at', range: TimeRange): Selection {
  return { where: `t.store_id = ? AND t.${column} BETWEEN ? AND ?`, values: [storeId, ...range] };
}

function byDate({ storeId }: StoreContext, kind: DateKind, range: TimeRange): Selection {
  return {
    through: 'transaction_dates d',
    where: 'd.store_id = ? AND d.kind = ? AND d.at BETWEEN ? AND ?',
    values: [storeId, kind, ...range],
  };
}

/** The lists of the transaction history. */
export const historyRoutes = [
  route('GET Transactions/GetByInsertDate', { params: dayRangeParams }, (context, days) =>
    list(context, byColumn(context, 'made_at', dayRange(context, days))),
  ),

  route('GET Transactions/GetByDueDate', { params: dayRangeParams }, (context, days) =>
    list(context, byColumn(context, 'due_at', dayRange(context, days))),
  ),

  route('GET Transactions/GetByBookingDate', { params: dayRangeParams }, (context, days) =>
    list(context, byDate(context, 'booking', dayRange(context, days))),
  ),

  // Sales made on those days whose work is past its due time.
  route('GET Transactions/GetOverdueTransactions', { params: dayRangeParams }, (context, days) => {
    const { where, values } = byColumn(context, 'made_at', dayRange(context, days));
    const late = {
      where: `${where} AND t.state = 'sale' AND t.completed = 0 AND t.due_at < ?`,
      values: [...values, context.now],
    };
    return selectTransactions(context, late)
      .filter((row) => !hasStatus(row, STATUS.DONE) && !hasStatus(row, STATUS.COLLECTEDBYCUSTOMER))
      .map((row) => wholeTransaction(context, row));
  }),

  route(
    'GET Transactions/GetTransactionsByStatusDate',
    { params: { status: z.coerce.number().int(), ...dayRangeParams } },
    (context, { status, ...days }) => list(context, byDate(context, `status ${status}`, dayRange(context, days))),
  ),

  route(
    'GET Transactions/ByPickupDeliveryDate',
    { params: { fromDate: dateTime, toDate: dateTime, isPickup: z.stringbool() } },
    (context, { fromDate, toDate, isPickup }) => ({
      Transactions: list(context, byDate(context, isPickup ? 'pickup' : 'delivery', [fromDate, toDate])),
    }),
  ),

  // A category that has a prefix but no sequence of its own takes its numbers from the shared one.
  route(
    'GET Transactions/GetByTransactionNumber',
    { params: { categoryId: text, transactionNumber: text, prefix: text, originStoreId: text } },
    (context, { categoryId, transactionNumber, prefix, originStoreId }) => {
      if (!/^\d+$/.test(transactionNumber)) return [];
      const number = Number(transactionNumber);
      return list(context, {
        through: 'transaction_lines l INDEXED BY lines_by_number',
        where: `l.store_id = ? AND l.sequence IN (?, ?) AND l.number = ? AND l.offline_prefix = ?
          AND (? = '' OR l.category_id = ?)`,
        values: [originStoreId || context.storeId, EMPTY_GUID, categoryId, number, prefix, categoryId, categoryId],
      });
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
