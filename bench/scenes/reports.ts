import dayjs from 'dayjs';
import type { Counter } from '../counter';
import type { Readings } from '../rows';

const TOTALS = 'report-table tfoot';

export async function reports(counter: Counter): Promise<Readings> {
  await counter.unlock();
  return {
    transactionsReport: [await twelveMonths(counter, 'reports/transactions')],
    itemsReport: [await twelveMonths(counter, 'reports/items')],
  };
}

async function twelveMonths(counter: Counter, route: string): Promise<number> {
  await counter.shell.visit(route);
  await counter.quiet();
  const firstDay = counter.page.getByLabel('Start date');
  await firstDay.fill(dayjs(counter.store.generatedAt).subtract(12, 'months').format('DD/MM/YYYY'));
  return counter.time(() => firstDay.blur(), TOTALS, 'change');
}
