/*
 * Answers the customer reports of a store: how many customers joined, visits of new against
 * returning ones, a list by kind of search, and what is owed on account. For each interval two GET
 * routes are made, which turn the query into a time range and a grouping and hand both to a
 * helper. The two POST routes take store ids in their body instead, and pass them on to the list
 * or to the receivables.
 */
import { ContactType } from '@model/contact/contact-type';
import { z } from 'zod';
import type { StoreContext } from '../frame/context';
import { route } from '../frame/route';
import { dayRange, dayRangeParams, type TimeRange } from '../lists/day-range';
import { customersList, SEARCH_KINDS } from './customers-list';
import { newOrReturning, newOrReturningParams } from './new-or-returning';
import { byPeriod, type Grouping, groupingOf, INTERVALS, periodParams } from './periods';
import { accountsOf, receivablesOf, receivablesQuery } from './receivables';

/**
 * Ids may repeat here. The receivables route puts them through a Set first, or a store named twice
 * would have its debts added twice.
 */
const storeIds = z.array(z.string());
/**
 * An index into SEARCH_KINDS, coerced from the text of the query. A number past the end is refused
 * before customersList runs.
 */
const searchKind = z.coerce.number().int().min(0).lt(SEARCH_KINDS.length);

/** Leads, suppliers and the like are contacts, but not customers. */
function newCustomers(context: StoreContext, range: TimeRange, grouping: Grouping) {
  // BETWEEN takes in both ends of the range, so whoever joined at its very first or last instant
  // counts.
  const joined = context.db.all<{ at: string }>(
    `SELECT joined_at AS at FROM contacts
     WHERE company_id = ? AND store_id = ? AND joined_at BETWEEN ? AND ? AND NOT deleted
       AND type IN (${ContactType.Customer}, ${ContactType.Group})
     ORDER BY joined_at`,
    context.companyId,
    context.storeId,
    ...range,
  );
  // Five contacts who joined in one week give that week a row with a Total of 5.
  return byPeriod(context, grouping, joined).map(([period, rows]) => ({ ...period, Total: rows.length }));
}

export const customersReportRoutes = [
  ...INTERVALS.flatMap((interval) => [
    route(`GET CustomersReport/${interval}NewCustomers`, { params: periodParams }, (context, query) =>
      newCustomers(context, dayRange(context, query), groupingOf(context, interval, query.firstDayOfWeek)),
    ),
    route(
      `GET CustomersReport/${interval}NewVsReturningCustomerTransactions`,
      { params: { ...periodParams, ...newOrReturningParams } },
      (context, query) =>
        newOrReturning(context, dayRange(context, query), groupingOf(context, interval, query.firstDayOfWeek), query),
    ),
  ]),

  route(
    'POST CustomersReport/GetCustomersList',
    { params: { ...dayRangeParams, reportType: searchKind }, body: storeIds },
    (context, query) => customersList(context, query.body, query.reportType, dayRange(context, query)),
  ),

  route(
    'POST CustomersReport/QueryAccountsReceivable',
    { body: receivablesQuery.extend({ StoreIds: storeIds }) },
    (context, { body }) =>
      accountsOf([...new Set(body.StoreIds)].flatMap((storeId) => receivablesOf({ ...context, storeId }, body))),
  ),
];
