import dayjs from 'dayjs';
import { EmployeeReportsPage } from '../../e2e/pages/employee-reports';
import type { Counter } from '../counter';
import type { Readings } from '../rows';
import { sample } from '../samples';

const MONTHS = 13;
const SAMPLES = 20;
const ICON = 'refresh-button mat-icon';

export async function productivity(counter: Counter): Promise<Readings> {
  const report = new EmployeeReportsPage(counter.page);
  await counter.unlock();
  await counter.shell.goTo('reports/employees/productivity');
  await report.table.waitFor();
  if (counter.store.storeIds.length > 1) await report.chooseAllStores();
  await report.startOn(dayjs().subtract(MONTHS, 'months').format('DD/MM/YYYY'));
  await counter.quiet();

  // The figures come back the same, but in the frame that paints them the button gets a new icon for its spinner.
  const painted = await sample(SAMPLES, async () => {
    await counter.page.locator(ICON).evaluate((icon) => icon.classList.add('earlier'));
    return counter.time(() => report.button('Refresh').click(), `${ICON}:not(.earlier)`);
  });
  return { productivity: painted };
}
