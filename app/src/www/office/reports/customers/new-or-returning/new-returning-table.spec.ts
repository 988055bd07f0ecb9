/*
 * Checks the text that NewReturningTable shows, with the grouping, the rows and the totals worked
 * out by the real functions. tableOf takes records through that whole path and joins the cells of
 * each body and footer row into one string to compare.
 */
import { render, setUpWidgets } from '@www/testing/render';
import { expect, it } from 'vitest';
import { groupByPeriod, ReportInterval } from '../../periods/periods';
import { newReturningRows, newReturningTotals } from './new-returning-rows';
import { NewReturningTable } from './new-returning-table';

const visits = (Year: number, Month: number, IsNew: boolean, Quantity: number, Total: number) => ({
  Year,
  Month,
  IsNew,
  Quantity,
  Total,
});

async function tableOf(records: ReturnType<typeof visits>[]): Promise<string[]> {
  setUpWidgets();
  const dataSource = newReturningRows(groupByPeriod(records, { interval: ReportInterval.Monthly, firstDayOfWeek: 1 }));
  const fixture = await render(NewReturningTable, {
    dataSource,
    totals: newReturningTotals(dataSource),
    xAxisLabel: 'Month',
  });
  return Array.from((fixture.nativeElement as HTMLElement).querySelectorAll('tbody tr, tfoot tr'), (row) =>
    Array.from(row.children, (cell) => cell.textContent.trim().replaceAll('$', '')).join(' | '),
  );
}

// January comes first in the records, yet December 2024 must lead. December has customers but no
// sales, so its money shares are blank, while the footer's 1 and 4 customers make 20% and 80%.
it('merges a period’s new and returning customers into one row, with their shares', async () => {
  expect(
    await tableOf([visits(2025, 1, true, 1, 25), visits(2024, 12, false, 2, 0), visits(2025, 1, false, 2, 15)]),
  ).toEqual([
    'December 2024 | 0 (0%) | 2 (100%) | 0.00 () | 0.00 () | 0.00',
    'January 2025 | 1 (33.33%) | 2 (66.67%) | 25.00 (62.5%) | 15.00 (37.5%) | 40.00',
    'Total | 1 (20%) | 4 (80%) | 25.00 (62.5%) | 15.00 (37.5%) | 40.00',
  ]);
});

// Without records there is only the footer, whose shares read 0% because newReturningTotals
// replaces NaN.
it('has total shares of 0% with nothing to divide', async () => {
  expect(await tableOf([])).toEqual(['Total | 0 (0%) | 0 (0%) | 0.00 (0%) | 0.00 (0%) | 0.00']);
});
