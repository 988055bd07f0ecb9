/*
 * Serves reports over several stores at once: sales, payments, new against returning customers,
 * receivables and productivity. Each handler first asks reportScope which of the wanted stores may
 * be reported and who the reader is. It then runs the single-store helpers once for each store,
 * with dates read in the reader's culture and days cut by that store's clock, and marks most rows
 * with their StoreId. Stores outside the scope are left out without an error, so an answer can be
 * empty or null.
 */
import { roundTo } from '@core/utilities/numbers';
import { roundToCents, sumOf } from '@model/transaction/line-amounts';
import { z } from 'zod';
import { findContact } from '../contacts/contacts';
import type { StoreContext } from '../frame/context';
import { dayRange, dayRangeParams } from '../lists/day-range';
import { paymentMethods } from '../settings/settings-records';
import { dateTime, listOf, pick } from '../storage/fields';
import { companyOf, stores, users } from '../stores/store-records';
import { productivityIn } from './employees-report-controller';
import { newOrReturning, newOrReturningParams } from './new-or-returning';
import { takingsByPeriod } from './payments-report-controller';
import { groupingOf, INTERVALS, periodParams } from './periods';
import { accountsOf, receivablesOf } from './receivables';
import { reportRoute, reportScope } from './report-scope';
import { money, type SaleRow, salesOfPeriods, sumsOfSales, typeParam } from './sales';

/**
 * Only these fields of a user leave the server. The records hold more, and the specs check that no
 * pin or password appears in the answer, so a field added here becomes visible to the reader.
 */
const USER_FIELDS = [
  'UserId',
  'DisplayName',
  'JobTitle',
  'EmployeeRef',
  'IsActive',
  'HourlyRate',
  'PayStructure',
  'TransactionsCommissionRate',
  'ProcessesCommissionRate',
];

const nameOfCompany = (store: StoreContext) => pick(companyOf(store), ['CompanyId', 'Name']);

/** By id and name only, because a method's record holds its processor's credentials. */
function methodsOf(reported: StoreContext[]) {
  return reported
    .flatMap((store) => paymentMethods.list(store))
    .map((method) => pick(method, ['PaymentMethodId', 'Name']));
}

/**
 * Needs at least one row, because the average divides by their number.
 */
function salesFigures(rows: SaleRow[]) {
  const sum = (column: Exclude<keyof SaleRow, 'at'>) =>
    roundTo(
      sumOf(rows, (row) => row[column]),
      3,
    );
  // These come from the shared helper, so totals agree with other reports that use it. The
  // subtotal is then the total less tax: 6.5 with 0.59 tax gives 5.91.
  const { Total, TotalTax, Quantity, ItemsQuantity } = sumsOfSales(rows);
  return {
    Total,
    TotalTax,
    Subtotal: roundToCents(Total - TotalTax),
    Transactions: Quantity,
    ItemQuantity: ItemsQuantity,
    SubItemQuantity: sum('sub_items'),
    PiecesQuantity: sum('pieces'),
    Duration: sum('minutes'),
    Collected: sum('collected'),
    Supply: money(sum('supply')),
    Due: money(sumOf(rows, (row) => row.is_debt * (row.total - row.paid))),
    AverageProcessed: roundTo(sum('processed') / rows.length, 2),
  };
}

const body = listOf(z.string());

const periodRoutes = INTERVALS.flatMap((interval) =>
  (['Transactions', 'Payments'] as const).map((report) =>
    reportRoute(
      `POST MultiStoreReports/Get${interval}${report}`,
      { params: { ...periodParams, transactionType: typeParam }, body },
      (context, query) => {
        // The scope is the only source of stores from here on. Looping over query.body instead
        // would bypass the choice that reportScope makes.
        const { reader, reported } = reportScope(context, query.body);
        // One grouping, made for the reader, serves all the stores, so that their periods are of
        // the same kind and can be set side by side. The range, by contrast, is worked out anew
        // for each store.
        const grouping = groupingOf(reader, interval, query.firstDayOfWeek);
        const list = reported.flatMap((store) => {
          const range = dayRange(store, query, reader);
          const rows: object[] =
            report === 'Payments'
              ? takingsByPeriod(store, range, grouping)
              : salesOfPeriods(store, range, grouping, query.transactionType).map(([period, sales]) => ({
                  ...period,
                  ...salesFigures(sales),
                }));
          // The rows of all stores end up in one flat list, and this id alone tells them apart.
          return rows.map((row) => ({ StoreId: store.storeId, ...row }));
        });
        // The methods are those of the reported stores, whether or not they took any money in the
        // range, and are sent with the sales report as well.
        return { list, paymentMethods: methodsOf(reported) };
      },
    ),
  ),
);

/**
 * Unlike the other routes, this one takes two instants and a single store id, so no culture or
 * time zone is applied to its range.
 */
const receivableParams = {
  fromDate: dateTime,
  toDate: dateTime,
  excludePaid: z.stringbool().default(false),
  contactType: typeParam,
  transactionType: typeParam,
  storeId: z.string(),
};

export const multiStoreRoutes = [
  ...periodRoutes,

  reportRoute(
    'POST MultiStoreReports/GetNewVsReturningCustomers',
    { params: { ...dayRangeParams, ...newOrReturningParams, reportType: z.coerce.number().int().min(0).max(2) }, body },
    (context, query) => {
      const { reader, reported } = reportScope(context, query.body);
      // The report type is an index into INTERVALS, and its limits of 0 and 2 keep it to the first
      // three. The first day of the week is not passed on here.
      const grouping = groupingOf(reader, INTERVALS[query.reportType]);
      const Data = reported.flatMap((store) =>
        newOrReturning(store, dayRange(store, query, reader), grouping, query).map((row) => ({
          StoreId: store.storeId,
          ...row,
        })),
      );
      // The company named is that of the first reported store, hence null when there is none.
      return reported.length ? { Company: nameOfCompany(reported[0]), Data } : null;
    },
  ),

  reportRoute('GET MultiStoreReports/GetAccountsReceivable', { params: receivableParams }, (context, query) =>
    reportScope(context, [query.storeId]).reported.flatMap((store) => {
      const receivables = receivablesOf(store, {
        FromDate: query.fromDate,
        ToDate: query.toDate,
        ExcludePaid: query.excludePaid,
        ContactType: query.contactType,
        TransactionType: query.transactionType,
      });
      // Accounts are added up within each store. A customer who owes money in two stores would get
      // a row for each.
      return accountsOf(receivables).map(({ CustomerId, Total, TotalPaid }) => ({
        StoreId: store.storeId,
        CompanyId: store.companyId,
        Customer: findContact(store, CustomerId),
        Total,
        TotalPaid,
        Outstanding: roundToCents(Total - TotalPaid),
      }));
    }),
  ),

  reportRoute(
    'POST MultiStoreReports/GetProductivityByStoreIds',
    { params: dayRangeParams, body },
    (context, query) => {
      const { reader, reported } = reportScope(context, query.body);
      if (!reported.length) return null;
      // The answer names one company and lists the users of its first store, so stores of another
      // company are dropped here. Otherwise their figures would be added under the wrong name.
      const ofCompany = reported.filter(({ companyId }) => companyId === reported[0].companyId);
      return {
        Company: nameOfCompany(reported[0]),
        StoreNames: ofCompany.map((store) => stores.find(store, store.storeId)?.Name).join(', '),
        Users: users.list(reported[0]).map((user) => pick(user, USER_FIELDS)),
        ...productivityIn(ofCompany, query, reader),
      };
    },
  ),
];
