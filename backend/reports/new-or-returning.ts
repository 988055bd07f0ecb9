/*
 * Counts a store's visits by new customers and by the others, for each period. One query reads the
 * sales with the moment from which each customer counts as known, and the rows are then grouped
 * twice: by period, and by whether that moment lies in the same one. Sales without a customer are
 * left out.
 */
import { TransactionType } from '@core/state/transaction-type';
import { sumOf } from '@model/transaction/line-amounts';
import { z } from 'zod';
import type { StoreContext } from '../frame/context';
import type { TimeRange } from '../lists/day-range';
import { type Grouping, storeDays, storePeriods } from './periods';
import { counted, money } from './sales';

export const newOrReturningParams = {
  /** 0: new in the period of the first sale, in any store. 1: new in the period of joining. */
  defineNew: z.coerce.number().int().min(0).max(1).default(0),
  groupDailyVisits: z.stringbool().default(false),
};

/**
 * Refers to s in the outer query and names no store, so a first sale elsewhere in the company
 * counts. INDEXED BY makes SQLite refuse the query if that index is missing.
 */
const FIRST_SALE = `SELECT min(made_at) FROM sales INDEXED BY sales_by_customer
  WHERE company_id = s.company_id AND customer_id = s.customer_id AND type <> ${TransactionType.Quote}`;
const JOINED = 'SELECT joined_at FROM contacts WHERE company_id = s.company_id AND contact_id = s.customer_id';

/** Up to two rows for each period: the visits of new customers, and those of the others. */
export function newOrReturning(
  context: StoreContext,
  range: TimeRange,
  grouping: Grouping,
  { defineNew, groupDailyVisits }: { defineNew: number; groupDailyVisits: boolean },
) {
  const { where, values } = counted(context, range, 'sold');
  const visits = context.db.all<{ at: string; since: string | null; customer: string; total: number }>(
    `SELECT made_at AS at, (${defineNew ? JOINED : FIRST_SALE}) AS since, customer_id AS customer, total
     FROM sales s WHERE ${where} AND customer_id NOT NULL ORDER BY made_at`,
    ...values,
  );
  const periodOf = storePeriods(context, grouping);
  // Three visits by one customer, two on Monday and one on Tuesday, count as 2 when daily visits
  // are grouped and as 3 otherwise. Total adds up all three either way.
  const dayOf = storeDays(context);

  // Periods are compared as objects here, by groupBy and by ===, so periodOf must return the same
  // object for all times in one period. A customer without a since date counts as not new.
  return [...Map.groupBy(visits, ({ at }) => periodOf(at))].flatMap(([period, ofPeriod]) =>
    Array.from(
      Map.groupBy(ofPeriod, ({ since }) => !!since && periodOf(since) === period),
      ([IsNew, rows]) => ({
        ...period,
        IsNew,
        Quantity: groupDailyVisits ? new Set(rows.map(({ customer, at }) => customer + dayOf(at))).size : rows.length,
        Total: money(sumOf(rows, ({ total }) => total)),
      }),
    ),
  );
}
