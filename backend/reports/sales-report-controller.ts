/*
 * Serves sums of sales by day, week or month, a page of one store's transactions, and sums by
 * item. The sums are for the store of the caller's context, while the page takes its store from
 * the body and is open to the portal too. All of them select their rows by company, store and
 * time.
 */
import { z } from 'zod';
import { route } from '../frame/route';
import { dayRange, dayRangeParams } from '../lists/day-range';
import { transactionPage } from '../lists/transaction-page';
import { dateTime } from '../storage/fields';
import { groupingOf, INTERVALS, periodParams } from './periods';
import { reportRoute, reportScope } from './report-scope';
import { counted, salesByItem, salesByPeriod, typeParam } from './sales';

const pageOfSales = {
  fromDate: dateTime,
  toDate: dateTime,
  skip: z.coerce.number().int().min(0).default(0),
  take: z.coerce.number().int().positive(),
  transactionType: typeParam,
};

/** The id, bare or as its JSON text. */
const storeIdBody = z.string().transform((text) => text.replaceAll('"', ''));

export const salesReportRoutes = [
  ...INTERVALS.map((interval) =>
    route(
      `GET TransactionsReport/Get${interval}Transactions`,
      { params: { ...periodParams, transactionType: typeParam } },
      (context, query) => {
        const grouping = groupingOf(context, interval, query.firstDayOfWeek);
        return salesByPeriod(context, dayRange(context, query), grouping, query.transactionType);
      },
    ),
  ),

  reportRoute(
    'POST TransactionsReport/GetStoreTransactions',
    { params: pageOfSales, body: storeIdBody },
    (context, query) => {
      // The context found here names the store's own company, which in the portal depends on the
      // client. An id that the caller may not read finds no store, and gets an empty page instead
      // of an error.
      const store = reportScope(context, [query.body]).reported.at(0);
      if (!store) return { Transactions: [], Count: 0 };
      const { where, values } = counted(store, [query.fromDate, query.toDate], query.transactionType);
      return transactionPage(
        store,
        { through: 'sales s', where, values },
        { skip: query.skip, pageSize: query.take, sortBy: 'TransactionDateTime', isDecending: true },
      );
    },
  ),

  route('GET ItemsReport/TransactionsByItems', { params: dayRangeParams }, (context, days) =>
    salesByItem(context, dayRange(context, days)),
  ),
];
