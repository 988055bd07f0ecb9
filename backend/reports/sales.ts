import { TransactionType } from '@core/state/transaction-type';
import { roundTo } from '@core/utilities/numbers';
import { sumOf } from '@model/transaction/line-amounts';
import { z } from 'zod';
import type { StoreContext } from '../frame/context';
import type { TimeRange } from '../lists/day-range';
import { byPeriod, type Grouping } from './periods';

// Each query is for the store that its context names. A store of another company has no rows.

/** One type; null for all of them, quotes included; `'sold'` for all but quotes. */
type Counted = TransactionType | null | 'sold';

const ALL_TYPES: unknown[] = [undefined, null, 'null', '', -1, '-1'];

/** Null for all types. */
export const typeParam = z.preprocess(
  (type) => (ALL_TYPES.includes(type) ? null : type),
  z.coerce.number().int().nullable(),
);

const QUANTITY_DIGITS = 3;

export const money = (cents: number) => cents / 100;
const quantity = (sum: number) => roundTo(sum, QUANTITY_DIGITS);

/** The condition, and its values, that selects a report's rows from `sales` or `sale_lines`, called `s`. */
export function counted({ companyId, storeId }: StoreContext, range: TimeRange, type: Counted) {
  const ofType = type === 'sold' ? `s.type <> ${TransactionType.Quote}` : type === null ? 'TRUE' : 's.type = ?';
  return {
    where: `s.company_id = ? AND s.store_id = ? AND s.made_at BETWEEN ? AND ? AND ${ofType}`,
    values: [companyId, storeId, ...range, ...(typeof type === 'number' ? [type] : [])],
  };
}

const SALE_COLUMNS = [
  'total',
  'tax',
  'paid',
  'is_debt',
  'supply',
  'items',
  'sub_items',
  'pieces',
  'collected',
  'minutes',
  'processed',
] as const;

/** Its amounts are cents. */
export type SaleRow = Record<(typeof SALE_COLUMNS)[number], number> & { at: string };

export function salesOfPeriods(context: StoreContext, range: TimeRange, grouping: Grouping, type: Counted) {
  const { where, values } = counted(context, range, type);
  const sql = `SELECT made_at AS at, ${SALE_COLUMNS.join()} FROM sales s WHERE ${where} ORDER BY made_at`;
  return byPeriod(context, grouping, context.db.all<SaleRow>(sql, ...values));
}

export function sumsOfSales(rows: SaleRow[]) {
  return {
    Total: money(sumOf(rows, ({ total }) => total)),
    TotalTax: money(sumOf(rows, ({ tax }) => tax)),
    Quantity: rows.length,
    ItemsQuantity: quantity(sumOf(rows, ({ items }) => items)),
  };
}

/** One row for each period with sales. */
export function salesByPeriod(context: StoreContext, range: TimeRange, grouping: Grouping, type: Counted) {
  const categoryTotals = (first: string, last: string) => {
    const lines = counted(context, [first, last], type);
    return context.db.all<{ Key: string | null; Value: number }>(
      `SELECT category_id AS Key, sum(total) / 100.0 AS Value FROM sale_lines s WHERE ${lines.where}
       GROUP BY category_id ORDER BY Value DESC`,
      ...lines.values,
    );
  };
  return salesOfPeriods(context, range, grouping, type).map(([period, rows]) => ({
    ...period,
    ...sumsOfSales(rows),
    CategoryTotals: categoryTotals(rows[0].at, rows[rows.length - 1].at),
  }));
}

/** One row for each item or variant sold. */
export function salesByItem(context: StoreContext, range: TimeRange) {
  const { where, values } = counted(context, range, 'sold');
  return context.db.all(
    `SELECT item_id AS ItemId, round(sum(quantity), ${QUANTITY_DIGITS}) AS Quantity, sum(minutes) AS Duration,
            sum(total) / 100.0 AS Total, sum(original) / 100.0 AS TotalBeforeSurchargeDiscount
     FROM sale_lines s WHERE ${where} GROUP BY item_id`,
    ...values,
  );
}
