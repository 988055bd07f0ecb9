/*
 * Answers what a store's calendar shows for a period: the transactions that fall in it and the
 * shifts of its days. Each route turns the two ends of the query into a `Period`, selects
 * transactions by the date that matters to it, and hands both to `calendarOf`. Times are compared
 * in UTC, while shifts go by the till's own dates, so a period carries both. The last route moves
 * the booking of a single line.
 */
import { TransactionType } from '@core/state/transaction-type';
import { unitsLeft } from '@model/transaction/progress';
import { z } from 'zod';
import type { StoreContext } from '../frame/context';
import { Refusal } from '../frame/errors';
import { route } from '../frame/route';
import type { TimeRange } from '../lists/day-range';
import { byColumn, byDate, type Selection, selectTransactions } from '../lists/transaction-page';
import { schedulesBetween } from '../staff/schedules';
import { stores } from '../stores/store-records';
import type { StoredTransaction } from '../transactions/transaction-schema';
import { wholeTransactions } from '../transactions/transactions';
import { lineBooking, rebookLine } from './rebook-line';

const DAY_MS = 86_400_000;
/** The shifts are looked up day by day. */
const MOST_DAYS = 366;

/** Both carry the till's offset, so their first ten characters are the till's dates. */
const periodParams = { fromDate: z.iso.datetime({ offset: true }), toDate: z.iso.datetime({ offset: true }) };

/**
 * `times` holds the first and last instant, both included; `days` holds the first and last date at
 * the till.
 */
interface Period {
  times: TimeRange;
  days: [first: string, last: string];
}

/** A period that ends at a midnight stops just before it. */
function periodOf({ fromDate, toDate }: { fromDate: string; toDate: string }): Period {
  if (Date.parse(toDate) - Date.parse(fromDate) > MOST_DAYS * DAY_MS) throw new Refusal('The period is too long.');
  // Tests the till's clock as written, since midnight there is seldom midnight in UTC.
  const isOpenEnded = /T00:00:00(\.0+)?[Z+-]/.test(toDate);
  const iso = (ms: number) => new Date(ms).toISOString();
  // The date alone is parsed as UTC, so the offset cannot shift it. Take a `toDate` at midnight of
  // the 8th with offset +02:00: the last day is the 7th, and the last instant is 21:59:59.999Z on
  // the 7th. An end at 18:00 on the 8th keeps the 8th and loses no millisecond.
  const lastDay = iso(Date.parse(toDate.slice(0, 10)) - (isOpenEnded ? DAY_MS : 0)).slice(0, 10);
  return {
    times: [iso(Date.parse(fromDate)), iso(Date.parse(toDate) - (isOpenEnded ? 1 : 0))],
    days: [fromDate.slice(0, 10), lastDay],
  };
}

function calendarOf(store: StoreContext, { days }: Period, transactions: StoredTransaction[]) {
  return {
    Transactions: wholeTransactions(store, transactions),
    Schedules: schedulesBetween(store, ...days),
  };
}

/**
 * Ready means fully processed, or having nothing tracked left to do. A sale of the type
 * `PickupDelivery` is ready only at 100 percent, even when none of its lines has work.
 */
function isReady({ TransactionType: type, TransactionDetails: lines, ...sale }: StoredTransaction): boolean {
  // A line counts as work only if units are left and its item has progress tracking.
  const hasWork = lines.some((line) => unitsLeft(line) > 0 && line.Item?.['ProgressTracking']);
  return sale['Calc_AveragePercentProcessed'] === 100 || (!hasWork && type !== TransactionType.PickupDelivery);
}

/** An order stands at its pickup until its goods are ready, and then at its delivery. */
function onShownSide(context: StoreContext, times: TimeRange): StoredTransaction[] {
  // The two filters are opposites, so an order with both dates in the period appears once. One
  // that is ready and has only its pickup in the period does not appear at all.
  return [
    ...selectTransactions(context, byDate(context, 'pickup', times)).filter((row) => !isReady(row)),
    ...selectTransactions(context, byDate(context, 'delivery', times)).filter(isReady),
  ];
}

/**
 * Selects orders that another store has passed to this one. The values fill the placeholders in
 * order, and BETWEEN includes both ends, which is why a midnight end was moved back by a
 * millisecond.
 */
function takenOverBy({ storeId }: StoreContext, times: TimeRange): Selection {
  return {
    through: 'outsourced_transactions o',
    where: 'o.to_store_id = ? AND o.store_id <> o.to_store_id AND t.due_at BETWEEN ? AND ?',
    values: [storeId, ...times],
  };
}

/** What the calendars show of a day or a week, with the shifts that apply then. */
export const calendarRoutes = [
  route('GET TransactionsReport/GetBookingSummary', { params: periodParams }, (context, query) => {
    const period = periodOf(query);
    return calendarOf(context, period, selectTransactions(context, byDate(context, 'line booking', period.times)));
  }),

  route(
    'GET Transactions/ByPickupDeliveryDate',
    { params: { ...periodParams, isPickup: z.stringbool().optional() } },
    (context, { isPickup, ...query }) => {
      const period = periodOf(query);
      // Without `isPickup` the state of each order decides its side; with it, one date is used for
      // all, ready or not.
      const transactions =
        isPickup === undefined
          ? onShownSide(context, period.times)
          : selectTransactions(context, byDate(context, isPickup ? 'pickup' : 'delivery', period.times));
      return calendarOf(context, period, transactions);
    },
  ),

  route(
    'GET TransactionsReport/GetByDueDate',
    { params: { ...periodParams, outsourceStoreId: z.string().optional() } },
    (context, { outsourceStoreId: storeId = context.storeId, ...query }) => {
      // The store comes from the query, so it must be found in the caller's company before
      // anything is read for it.
      if (!stores.find(context, storeId)) throw new Refusal('The company has no such store.');
      // From here on the chosen store replaces the caller's, for the shifts as well as the orders.
      const [store, period] = [{ ...context, storeId }, periodOf(query)];
      const selections = [byColumn(store, 'due_at', period.times), takenOverBy(store, period.times)];
      const transactions = selections.flatMap((selection) => selectTransactions(store, selection));
      return calendarOf(store, period, transactions);
    },
  ),

  route('PUT TransactionDetails/:id', { body: lineBooking }, (context, { body }) => rebookLine(context, body)),
];
