/*
 * Flattens the report's periods, each with its sales rows, into one table and turns that table
 * into text lines for an export. The fields of a period are copied onto each of its rows, so a
 * period without rows leaves no trace. The category ids found in the rows decide which category
 * columns the export gets and in which order.
 */
import { getUnique } from '@core/utilities/lists';
import { roundToCents } from '@model/transaction/line-amounts';
import type { Period } from '../periods/periods';
import type { PeriodSales } from './transactions-report-service';

const NO_CATEGORY = 'No category';

export interface SalesRow extends Period {
  quantity: number;
  itemsQuantity: number;
  /** By category id. */
  amounts: ReadonlyMap<string, number>;
  subtotal: number;
  tax: number;
  total: number;
}

interface SalesTable {
  dataSource: SalesRow[];
  /** In the order in which they are first met. */
  categoryIds: string[];
}

export function salesTable(periods: readonly (Period & { rows: PeriodSales[] })[]): SalesTable {
  const dataSource = periods.flatMap(({ rows, ...period }) => rows.map((row) => salesRow(period, row)));
  return { dataSource, categoryIds: getUnique(dataSource.flatMap(({ amounts }) => [...amounts.keys()])) };
}

/** The header and one line for each period; no totals. */
export function exportLines(table: SalesTable, periodTitle: string, nameOfCategory: (id: string) => string) {
  const { dataSource, categoryIds } = table;
  // A category that a row lacks is written as 0, so that each line has as many cells as the
  // header.
  return [
    [periodTitle, 'Quantity', 'Items quantity', ...categoryIds.map(nameOfCategory), 'Pre-tax', 'Tax', 'Total'],
    ...dataSource.map(({ name, quantity, itemsQuantity, amounts, subtotal, tax, total }) =>
      [name, quantity, itemsQuantity, ...categoryIds.map((id) => amounts.get(id) ?? 0), subtotal, tax, total].map(
        String,
      ),
    ),
  ];
}

function salesRow(period: Period, { Total, TotalTax, Quantity, ItemsQuantity, CategoryTotals }: PeriodSales): SalesRow {
  // Both figures are rounded before the subtraction, so the pre-tax amount agrees with the two
  // that are shown: 11.30 less 1.30 gives 10.00.
  const [total, tax] = [roundToCents(Total), roundToCents(TotalTax)];
  // Without CategoryTotals the map stays empty. An entry with a null or missing key is filed under
  // NO_CATEGORY, which then serves as a category id like the others.
  return {
    ...period,
    quantity: Quantity,
    itemsQuantity: ItemsQuantity,
    amounts: new Map(CategoryTotals?.map(({ Key, Value }) => [Key ?? NO_CATEGORY, roundToCents(Value)])),
    subtotal: roundToCents(total - tax),
    tax,
    total,
  };
}
