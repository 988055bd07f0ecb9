/*
 * Times a rebuild of the customer cache from the click until the button is enabled again, and
 * subtracts the time spent on the back-end's answers. The result is reported as it is and as a
 * ratio to a bare write of the customers.
 */
import type { Counter } from '../counter';
import type { Readings } from '../rows';
import { bareWrite } from './first-start';

/** The owner rebuilds the customer cache. The wait for the back-end's pages is not counted. */
export async function rebuild(counter: Counter, { customersBare = [] }: Readings): Promise<Readings> {
  const { page, shell } = counter;
  await counter.unlock();
  await shell.visit('account/company');
  await page.getByRole('tab', { name: 'Local cache' }).dispatchEvent('click');
  const button = page.getByRole('button', { name: 'Remove and rebuild customer cache', includeHidden: true });
  await counter.quiet();

  let waited = 0;
  page.on('requestfinished', (request) => {
    // With 3000 ms elapsed and two answers of 400 and 600 ms, a load of 2000 remains.
    if (request.postData()?.includes('Contacts/GetAll')) waited += request.timing().responseEnd;
  });
  const elapsed = button.evaluate(
    (element: HTMLButtonElement) =>
      new Promise<number>((resolve) => {
        const startedAt = performance.now();
        new MutationObserver(() => {
          // The observer fires when the button is disabled as well as when it is enabled; only the
          // second ends the measurement.
          if (!element.disabled) resolve(performance.now() - startedAt);
        }).observe(element, { attributeFilter: ['disabled'] });
        element.click();
      }),
  );
  const load = (await elapsed) - waited;
  await page.getByRole('dialog', { includeHidden: true }).waitFor({ state: 'detached' });
  return { rebuildLoad: [load], rebuildRatio: [load / (customersBare.at(0) ?? (await bareWrite(counter)))] };
}
