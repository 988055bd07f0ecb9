/*
 * Checks the payments table on small monthly takings, from grouping through totals to export
 * lines. Each row's tax is a tenth of its total, so the expected figures can be worked out by
 * hand. The second test also sends its rows through the multi-store series and compares the two
 * taxes.
 */
import { expect, it } from 'vitest';
import { calctotals, type FigureRow, storeSeries } from '../multi-store/periods/store-series';
import { groupByPeriod, ReportInterval } from '../periods/periods';
import { exportLines, paymentsTable } from './payments-table';

const takings = (PaymentMethodId: string, Year: number, Month: number, Total: number) => ({
  PaymentMethodId,
  Year,
  Month,
  Total,
  TotalTax: Total / 10,
});
const nameOf = (id: string) => id.toUpperCase();

it('orders periods by time and methods as they are first met', () => {
  const rows = [
    takings('a', 2024, 2, 10),
    takings('c', 2023, 12, 20),
    takings('b', 2023, 12, 40),
    takings('b', 2024, 2, 80),
  ];
  const table = paymentsTable(groupByPeriod(rows, { interval: ReportInterval.Monthly, firstDayOfWeek: 1 }));

  // December's c and b are sorted by id to b, c, and February then adds a: hence the columns B, C,
  // A.
  expect(exportLines(table, 'Month / Year', nameOf).map(String)).toEqual([
    'Month / Year,B,C,A,Pre-tax,Tax,Total',
    'December 2023,40,20,0,54,6,60',
    'February 2024,80,0,10,81,9,90',
  ]);
  expect(table.totals).toMatchObject([{ Value: 120, Tax: 12 }, { Value: 20 }, { Value: 10 }]);
  expect(table.dataSource[1].to.format('YYYY-MM-DD')).toBe('2024-02-29');
});

it('comes to the same tax as the report over all stores', () => {
  // Each month's tax is 0.594, and three make 1.782, shown as 1.78. Rounding each month to cents
  // first would give 3 × 0.59 = 1.77.
  const rows = [1, 2, 3].map((month) => takings('a', 2024, month, 5.94));
  const grouping = { interval: ReportInterval.Monthly, firstDayOfWeek: 1 };
  const store = { StoreId: 's', Name: 'Quay Street' } as FigureRow['store'];
  const list = rows.map((row) => ({ ...row, StoreId: 's' }));
  const [{ dataSource }] = storeSeries({ list }, [store], grouping, {} as Parameters<typeof storeSeries>[3]);
  const taxes = [calctotals(dataSource).tax, paymentsTable(groupByPeriod(rows, grouping)).totals[0].Tax];
  expect(taxes.map((tax) => tax.toFixed(2))).toEqual(['1.78', '1.78']);
});
