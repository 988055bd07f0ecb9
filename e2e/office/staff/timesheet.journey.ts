/*
 * Takes a cashier through clocking in and out on the timesheet page, checking the page as well as
 * the logs and mails the backend holds. Logs of earlier days are posted straight to the backend
 * before signing in, and the missing half of a shift is then entered through buttons and dialogs.
 * Dates are counted back from today, and the worked time expected for a finished shift is half an
 * hour short of its span.
 */
import { expect, test } from '../../fixtures';
import { pickTime, Timesheet } from '../../pages/staff';
import { expectAccessible } from '../../screen-checks';
import { clock, daysAgo } from './time-logs';

const MANUAL_ENTRY_NOTICE = 400;

test('clocking in and out stores one log each, also when the reply is lost @main', async ({
  page,
  backend,
  signIn,
  shell,
}) => {
  const timesheet = new Timesheet(page);
  await clock(backend, 'cashier', daysAgo(2), '09:00', '12:00', '12:20', '17:00');
  await signIn({ as: 'cashier', at: 'tools' });
  await page.getByRole('link', { name: 'Timesheet' }).click();
  // From 09:00 to 17:00 is 8 hours. The logged gap of 20 minutes counts as a 30 minute break,
  // which leaves 7h 30min.
  await expect(timesheet.days).toHaveText([/09:00 AM.*05:00 PM.*Worked: 7h 30min\s*Break: 30min/]);

  // The clock-in is pressed once although its reply gets lost; the records compared below must
  // hold a single log for it.
  await backend.dropReply({ path: 'TimeLogs', method: 'POST', times: 1 });
  await timesheet.button('Clock-in').click();
  await expect(timesheet.status).toContainText('Clocked-in');
  await expect(timesheet.days.nth(1)).toContainText(daysAgo(0).format('dddd DD/MM/YYYY'));
  await expectAccessible(page, 'employee-timesheet');

  await timesheet.button('Back').click();
  // This failure has status 200 and shows only in the body. Clock-in stays disabled while the last
  // log is unknown.
  await backend.fail({ path: 'TimeLogs/GetLastTimeLog', status: 200, body: { Error: 'Down' }, times: 1 });
  await page.getByRole('link', { name: 'Timesheet' }).click();
  await expect(timesheet.root.getByRole('alert')).toBeVisible();
  await expect(timesheet.button('Clock-in')).toBeDisabled();
  await timesheet.button('Try again').click();

  // A null body counts as a failed clock-out. It is served once, so the second press goes through.
  await backend.fail({ path: 'TimeLogs', method: 'POST', status: 200, body: null, times: 1 });
  await timesheet.button('Clock-out').click();
  await expect(shell.toast('Error trying to clock-out. Please try again later.')).toBeVisible();
  await timesheet.button('Clock-out').click();
  await expect(timesheet.status).toContainText('Clocked-out');

  const stamped = { UserId: backend.users.cashier.userId, StoreId: backend.storeId };
  // Skips the four logs posted at the start. The lengths must match too, so a duplicate log fails
  // here.
  expect((await backend.records('TimeLogs')).slice(4)).toMatchObject([
    { ...stamped, LogType: true },
    { ...stamped, LogType: false },
  ]);
  await timesheet.days.first().click();
  await expect(timesheet.day).toContainText(/12:20 PM\s- clocked in.*Break: 30min\s*Total: 7h 30min/);
  await expect(timesheet.day.getByRole('button')).toHaveCount(1);
});

test('a page left open does not clock in again after another till has', async ({ page, backend, signIn, shell }) => {
  const timesheet = new Timesheet(page);
  await signIn({ as: 'cashier', at: 'tools/timesheet' });
  await expect(timesheet.button('Clock-in')).toBeEnabled();
  // Clocks in behind the open page, which still offers Clock-in; pressing it must not add a second
  // log.
  await backend.call('POST', 'TimeLogs', { UserId: backend.users.cashier.userId, LogType: true });
  await timesheet.button('Clock-in').click();
  await expect(shell.toast('You have already clocked in.')).toBeVisible();
  await expect(timesheet.button('Clock-out')).toBeEnabled();
  expect(await backend.records('TimeLogs')).toHaveLength(1);
});

test('a forgotten clock-out is entered, and announced', async ({ page, backend, signIn, shell }) => {
  const timesheet = new Timesheet(page);
  await backend.patch('Registers', 'Front counter', { ClockoutReminder: true });
  // The markup in this name must arrive escaped in the mail.
  await backend.patch('Users', 'Chloe Nguyen', { DisplayName: 'Chloe <b>N</b>' });
  await backend.setPermissions('Manager', { [MANUAL_ENTRY_NOTICE]: true });
  await backend.patch('Users', 'Marco Silva', { IsActive: false });
  await clock(backend, 'cashier', daysAgo(3), '09:15');
  await signIn({ as: 'cashier' });
  await shell.answer('Oops! I forgot, go to "Timesheet"');

  // 9:00 lies before the 09:15 clock-in and is refused, so the round starts again from the button.
  // 17:15 is accepted and leads to the offer to clock in now.
  for (const time of ['9:00', '17:15']) {
    await timesheet.button('Clock-out').click();
    await shell.answer('Yes, set clock out time');
    await expect(page.getByRole('heading', { name: 'What time did you clock out?' })).toBeVisible();
    await pickTime(page, time);
    if (time === '9:00') await expect(shell.toast('must be after your clock-in at 09:15 AM')).toBeVisible();
  }
  await shell.answer('Yes, clock me in');
  await expect(timesheet.status).toContainText('Clocked-in');
  await expect(timesheet.days).toHaveText([/05:15 PM.*Worked: 7h 30min/, /Worked: 0min/]);
  expect(await backend.records('TimeLogs')).toHaveLength(3);

  const mails = async () => (await backend.outbox()).emails;
  // The mail may arrive after the page has updated, so poll before reading its copy.
  await expect.poll(mails).toMatchObject([{ Recipient: backend.userName, Subject: 'Manual clock out time entry' }]);
  const [{ Copy }] = await mails();
  expect(Copy).toContain('Chloe &lt;b&gt;N&lt;/b&gt; entered a manual time');
  expect(Copy).toContain('Dear Olivia Hart');
  expect(Copy).toContain(`Entered date/time: ${daysAgo(3).format('DD/MM/YYYY')} 05:15 PM`);
});

test('an overnight shift counts on both days @abroad', async ({ page, backend, signIn, shell }) => {
  const timesheet = new Timesheet(page);
  await clock(backend, 'cashier', daysAgo(1), '20:00');
  await signIn({ as: 'cashier', at: 'tools/timesheet' });
  await timesheet.button('Clock-out').click();
  await shell.answer('I have been working since yesterday');

  await expect(timesheet.status).toContainText('Clocked-out');
  // The shift is split around midnight: 08:00 PM to 11:59 PM is 3h 59min, less 30 minutes. The
  // second clock-out is the moment of the press, so only its form is checked.
  await expect(timesheet.days).toHaveText([/08:00 PM.*11:59 PM.*Worked: 3h 29min/, /In:\s12:01 AM.*Out:\s\d\d:\d\d/]);
  await expect.poll(async () => (await backend.outbox()).emails).toMatchObject([{ Subject: 'Overnight shift logged' }]);
});

test('a forgotten clock-out after a night is entered @abroad', async ({ page, backend, signIn, shell }) => {
  const timesheet = new Timesheet(page);
  await clock(backend, 'cashier', daysAgo(2), '22:00');
  await signIn({ as: 'cashier', at: 'tools/timesheet' });
  await timesheet.button('Clock-out').click();
  await shell.answer('Yes, set clock out time');
  // 6:00 is earlier than the 22:00 clock-in, so the dialog asks about the next day.
  await pickTime(page, '6:00');
  await expect(page.getByRole('dialog').last()).toContainText(`until then on ${daysAgo(1).format('DD/MM/YYYY')}?`);
  await shell.answer('Yes, I worked overnight');
  await shell.answer('Cancel');
  // The clocks may have changed in that night.
  const hours = daysAgo(1).hour(6).diff(daysAgo(1).startOf('day'), 'hours');
  // With 6 hours since midnight, 12:01 AM to 06:00 AM is 5h 59min, less 30 minutes is 5h 29min,
  // hence hours - 1.
  await expect(timesheet.days).toHaveText([
    /10:00 PM.*11:59 PM.*Worked: 1h 29min/,
    new RegExp(`06:00 AM.*Worked: ${hours - 1}h 29min`),
  ]);
  await expect(timesheet.button('Clock-in')).toBeEnabled();
});
