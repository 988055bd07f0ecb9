/*
 * Reports what employees sold, what work they did and when they logged in, by period, by store or
 * step by step. The figures come from the staff module; the code here chooses stores and time
 * ranges, then merges the rows by person or period. Ranges come in two forms: day strings, which
 * dayRange turns into instants for each store, and ready instants in a body, which comparedIn
 * shifts to each store's clock. The productivity report is exported because the multi-store
 * reports include it too.
 */
import { roundTo } from '@core/utilities/numbers';
import { shiftsBegunIn } from '@model/staff/shifts-begun';
import { sumOf } from '@model/transaction/line-amounts';
import { displayId } from '@model/transaction/order-numbers';
import { z } from 'zod';
import { fullNameOf } from '../catalogue/item-names';
import { findContact } from '../contacts/contacts';
import type { CompanyContext, StoreContext } from '../frame/context';
import { route } from '../frame/route';
import { dayRange, dayRangeParams, sameHoursIn } from '../lists/day-range';
import { categories, processLabels } from '../settings/settings-records';
import {
  type Figures,
  figuresByUser,
  figuresOfUser,
  type Output,
  salesWorkedOn,
  type Selection,
  workOn,
} from '../staff/employee-figures';
import { type TimeLog, timeLogs } from '../staff/time-logs';
import { dateTime, listOf, optionalText } from '../storage/fields';
import { stores, users } from '../stores/store-records';
import { byPeriod, groupingOf, INTERVALS, periodParams } from './periods';
import { reportRoute, reportScope } from './report-scope';

/**
 * Each name serves twice: as the end of a route path and as the argument that selects which
 * figures to read.
 */
const OUTPUTS: Output[] = ['Transactions', 'Processes'];

/**
 * The two times of the body become the range as they stand, without dayRange. What comes out is a
 * Selection, so the handlers can pass the body straight on.
 */
const storesQuery = z
  .object({ FromDate: dateTime, ToDate: dateTime, UserId: optionalText, StoreIds: listOf(z.string()) })
  .transform(({ FromDate, ToDate, UserId, StoreIds }): Selection & { userId?: string | null } => ({
    storeIds: StoreIds,
    range: [FromDate, ToDate],
    userId: UserId,
  }));

function timeLogsOf({ db, companyId }: CompanyContext, { storeIds, range }: Selection): TimeLog[] {
  // The store ids go in as one JSON text that json_each unfolds, so the SQL needs the same
  // placeholders for any number of stores. An empty list matches no log.
  const sql = `SELECT body FROM records WHERE company_id = ? AND kind = ?
    AND store_id IN (SELECT value FROM json_each(?)) AND body ->> 'LogDateTime' BETWEEN ? AND ?`;
  return db.bodies(sql, companyId, timeLogs.controller, JSON.stringify(storeIds), ...range);
}

/**
 * shiftsBegunIn gets the logs of all the listed stores in order of time, and is told separately
 * which stores are asked for. Reading only those stores would hide from it what a person logged
 * elsewhere.
 */
function shiftsOf(store: StoreContext, { storeIds, range }: Selection): TimeLog[] {
  const everywhere = stores.list(store).map(({ StoreId }) => StoreId);
  const logs = timeLogsOf(store, { storeIds: everywhere, range });
  return shiftsBegunIn(
    storeIds,
    logs.sort((a, b) => a.LogDateTime.localeCompare(b.LogDateTime)),
  );
}

/** Of these stores, each by its own days, which are in the reader's culture. */
export function productivityIn(reported: StoreContext[], days: Parameters<typeof dayRange>[1], reader: StoreContext) {
  // Runs one query for each store with a range of its own, since the same day begins at another
  // instant in another time zone. The rows come back as one flat list, in which a person who
  // worked in two stores has two rows until byUser adds them up.
  const ofEach = <Row>(read: (store: StoreContext, own: Selection) => Row[]) =>
    reported.flatMap((store) => read(store, { storeIds: [store.storeId], range: dayRange(store, days, reader) }));
  return {
    Transactions: byUser(ofEach((store, own) => figuresByUser(store, 'Transactions', own))),
    Processes: byUser(ofEach((store, own) => figuresByUser(store, 'Processes', own))),
    TimeLogs: ofEach(shiftsOf),
  };
}

/** The highest total first. The range is the reader's, and each store counts its own hours. */
function comparedIn(reader: StoreContext, output: Output, { storeIds, range }: Selection) {
  const rows = storeIds.flatMap((storeId) => {
    // The range holds instants of the reader's clock. With a reader in Tokyo and a store in Perth,
    // midnight to midnight must move one hour later to cover the same day there.
    const own = sameHoursIn({ ...reader, storeId }, range, reader);
    return figuresByUser(reader, output, { storeIds: [storeId], range: own });
  });
  return byUser(rows).sort((a, b) => b.Total - a.Total);
}

/** One row for each person, whichever stores they worked in. */
function byUser(rows: (Figures & { UserId: string })[]) {
  return Array.from(
    Map.groupBy(rows, ({ UserId }) => UserId),
    ([UserId, ofUser]) => ({ UserId, ...sums(ofUser) }),
  );
}

/**
 * Rounding to six decimals removes the noise of adding floats, so 0.1 + 0.2 gives 0.3, while
 * fractions of a cent are kept for later sums.
 */
export function sums(rows: Figures[]): Figures {
  const sum = (figure: keyof Figures) =>
    roundTo(
      sumOf(rows, (row) => row[figure]),
      6,
    );
  return {
    Total: sum('Total'),
    TotalBeforeSurchargeDiscount: sum('TotalBeforeSurchargeDiscount'),
    Duration: sum('Duration'),
  };
}

/** The client puts the store's prefix in front of the order number. */
function processesOf(context: StoreContext, selection: Selection, employeeId: string) {
  const [first, last] = selection.range;
  // One sale can hold steps of several people, stores and days. Its steps are therefore filtered
  // again by user, store and time, with both ends of the range included.
  return salesWorkedOn(context, selection, employeeId).flatMap((sale) => {
    const { StoreId, CustomerId } = sale;
    // A customer who is not found leaves both fields undefined, and the row then has null as its
    // Customer. A missing label is treated the same way below, so the step itself is still listed.
    const { ContactId, DisplayName } = findContact(context, CustomerId) ?? {};
    return workOn(sale)
      .filter(({ userId, storeId }) => userId === employeeId && selection.storeIds.includes(storeId))
      .filter(({ DateTimeProcessed: at }) => first <= at && at <= last)
      .map(({ line, labelId, ItemPrice, OriginalPrice, Duration, PercentageProcessed, DateTimeProcessed }) => {
        const label = processLabels.find(context, labelId);
        const categoryPrefix = categories.find(context, line.CategoryId)?.['Prefix'] as string | undefined;
        return {
          TransactionId: displayId({ Id: line.Id ?? 0, OfflinePrefix: line.OfflinePrefix }, '', categoryPrefix),
          StoreId,
          CustomerId,
          Customer: ContactId ? { ContactId, DisplayName } : null,
          ItemText: line.Item ? fullNameOf(line.Item) : '',
          ItemPrice,
          OriginalPrice,
          Duration,
          PercentageProcessed,
          DateTimeProcessed,
          ProcessLabel: label ? { ProcessLabelId: labelId, Name: label['Name'] } : null,
        };
      });
  });
}

const employeeId = z.string();

const periodRoutes = OUTPUTS.flatMap((output) =>
  INTERVALS.map((interval) =>
    route(
      `GET EmployeesReport/Get${interval}Employee${output}`,
      { params: { ...periodParams, employeeId } },
      (context, query) => {
        // Only the caller's own store counts here, unlike in the list of processes below.
        const ownStore = { storeIds: [context.storeId], range: dayRange(context, query) };
        const rows = figuresOfUser(context, output, ownStore, query.employeeId);
        const grouping = groupingOf(context, interval, query.firstDayOfWeek);
        return byPeriod(context, grouping, rows).map(([period, ofPeriod]) => ({ ...period, ...sums(ofPeriod) }));
      },
    ),
  ),
);

export const employeesReportRoutes = [
  ...periodRoutes,

  // Oldest first, in all the stores of the employee's company that the caller may read, each by its own days.
  reportRoute(
    'GET EmployeesReport/GetEmployeeProcesses',
    { params: { ...dayRangeParams, employeeId } },
    (context, query) => {
      const { reader, reported } = reportScope(context);
      // A store is a workplace if the employee is found among its users, so an unknown id leaves
      // no workplace and gives an empty list.
      const workplaces = reported.filter((store) => users.find(store, query.employeeId));
      // Customers, labels and categories are looked up through this one store, whichever store did
      // the work. It is the reader's own if the employee is known there, otherwise the first
      // workplace.
      const home = workplaces.find(({ storeId }) => storeId === reader.storeId) ?? workplaces.at(0);
      if (!home) return [];
      return workplaces
        .flatMap((store) => {
          // The reader's culture decides how the date strings are read, and this store's clock
          // decides when those days begin and end.
          const own = { storeIds: [store.storeId], range: dayRange(store, query, reader) };
          return processesOf(home, own, query.employeeId);
        })
        .sort((a, b) => a.DateTimeProcessed.localeCompare(b.DateTimeProcessed));
    },
  ),

  route(
    'POST EmployeesReport/EmployeesProductivity',
    { params: dayRangeParams, body: listOf(z.string()) },
    (context, query) =>
      productivityIn(
        query.body.map((storeId) => ({ ...context, storeId })),
        query,
        context,
      ),
  ),

  route('POST EmployeesReport/QueryTimeLogsByStoreIds', { body: storesQuery }, (context, { body }) =>
    timeLogsOf(context, body).filter(({ UserId }) => !body.userId || UserId === body.userId),
  ),

  route('POST EmployeesReport/QueryEmployeeTransactionsByStoreIds', { body: storesQuery }, (context, { body }) =>
    comparedIn(context, 'Transactions', body),
  ),

  route('POST EmployeesReport/QueryGetAllEmployeesProcessesByStoreIds', { body: storesQuery }, (context, { body }) =>
    comparedIn(context, 'Processes', body),
  ),
];
