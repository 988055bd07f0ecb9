/*
 * Follows one calendar column through its ways out: a printer, an email and two exported files.
 * One confirmed and one unconfirmed booking share the column, and a single helper checks every
 * output for the first and against the second. The cards are counted beforehand, to prove that
 * both were on screen.
 */
import { readFile } from 'node:fs/promises';
import readSheet from 'read-excel-file/node';
import { expect, test } from '../../desktop/fixtures';
import { Calendar } from '../../pages/calendar';
import { addBooking, setToday } from './fixtures';

test('a column is printed, mailed and exported, without what is unconfirmed', async ({
  page,
  backend,
  printer,
  signIn,
  shell,
}) => {
  await backend.patch('PrintTemplates', 'Order list', { PrinterInterface: 2, PrinterName: printer.address });
  await addBooking(backend, 9);
  await addBooking(backend, 11, { confirmed: false, customer: 'Ben Carter', discount: 'Staff 25%' });
  // The desktop window has started already, and its running timers would not survive a change of clock.
  await page.goto('about:blank');
  await setToday(page);
  await signIn();
  const calendar = new Calendar(page);
  await calendar.open('Bookings');
  await expect(calendar.cardsOf('Marco')).toHaveCount(2);
  // At 25% off, 42 becomes 31.5 and both together make 73.5, so a leaked line or total is caught
  // as well as the name.
  const expectOnlyConfirmed = (text: string) => {
    expect(text).toContain('42');
    expect(text).not.toMatch(/Ben Carter|31\.5|73\.5/);
  };

  await calendar.menu('Marco', 'Print bookings using...', 'Order list');
  await expect.poll(() => printer.textJobs()).toHaveLength(1);
  expectOnlyConfirmed(printer.textJobs().join());

  await calendar.menu('Marco', 'Email bookings using...', 'Order list');
  await expect
    .poll(async () => (await backend.outbox()).emails)
    .toMatchObject([{ Recipient: backend.users.manager.userName }]);
  expectOnlyConfirmed(String((await backend.outbox()).emails[0]['Copy']));

  const exported = async (format: string, depth: string) => {
    // Listening starts before the menu is used, since an event that fires earlier would be missed.
    const download = page.waitForEvent('download');
    await calendar.menu('Marco', 'Export', format);
    await shell.answer(depth);
    return (await download).path();
  };
  const summary = await readFile(await exported('CSV', 'Summary'), 'utf8');
  const detailed = JSON.stringify(await readSheet(await exported('Excel', 'Detailed')));
  [summary, detailed].forEach(expectOnlyConfirmed);
  // The item's name tells the two depths apart.
  expect([summary, detailed].map((text) => text.includes('Shorten sleeves'))).toEqual([false, true]);

  // Chloe has no bookings, so no depth is asked for.
  await calendar.menu('Chloe', 'Export', 'CSV');
  await expect(shell.toast('No booking found')).toBeVisible();
});
