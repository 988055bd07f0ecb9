/*
 * Times three reports over long periods by moving their start date back: 12 months of transactions
 * and items, 24 months of all stores by month. They share one page and run one after the other.
 */
import dayjs from 'dayjs';
import type { Counter } from '../counter';
import type { Readings } from '../rows';

const TOTALS = 'report-table tfoot';

export async function reports(counter: Counter): Promise<Readings> {
  await counter.unlock();
  return {
    transactionsReport: [await twelveMonths(counter, 'reports/transactions')],
    itemsReport: [await twelveMonths(counter, 'reports/items')],
    multiStoreReport: [await twoYearsOfAllStores(counter)],
  };
}

async function twoYearsOfAllStores(counter: Counter): Promise<number> {
  await counter.shell.visit('reports/multistore');
  await counter.page.getByRole('radio', { name: 'Monthly' }).click();
  return monthsBack(counter, 24);
}

async function twelveMonths(counter: Counter, route: string): Promise<number> {
  await counter.shell.visit(route);
  return monthsBack(counter, 12);
}

async function monthsBack(counter: Counter, months: number): Promise<number> {
  await counter.quiet();
  const firstDay = counter.page.getByLabel('Start date');
  await firstDay.fill(dayjs().subtract(months, 'months').format('DD/MM/YYYY'));
  // Filling the field only changes its text. Leaving it sends the change event, so the blur is the
  // step that is timed.
  return counter.time(() => firstDay.blur(), TOTALS, 'change');
}
