/*
 * Exercises the staff roster: weekly shifts and their exceptions, end dates, export and mailing,
 * and the limits that a role has. Nearly everything is measured on Chloe, who starts with six
 * shifts of eight hours (48h) and a free Sunday, so weekly totals reveal which shifts were
 * changed. Tests move relative to the week on show, and the helpers that look ahead return to
 * where they began; later steps count on that position. Changes to repeating shifts are followed
 * by a question about their reach, and the answer decides which weeks must differ.
 */
import type { Page } from '@playwright/test';
import dayjs from 'dayjs';
import { readSheet } from 'read-excel-file/node';
import { ringUp } from '../../counter/checkout/sales';
import { expect, test } from '../../fixtures';
import { expectShownAsText, hostile } from '../../hostile/hostile-text';
import { pickOption, Roster } from '../../pages/staff';
import { expectAccessible } from '../../screen-checks';
import { csvCells } from './time-logs';

const CHLOE = 'Chloe Nguyen';
const ROSTER = 'tools/employeeschedule';
/**
 * Keys for setPermissions, used in the last test to take single rights from a role.
 */
const [EDIT_SCHEDULE, VIEW_OTHERS, ALL_STORES] = [357, 358, 380];

/** The hour at which Chloe starts on the Sunday of the shown week and of those after it. */
async function expectSundays(roster: Roster, ...hours: string[]): Promise<void> {
  // An empty string stands for a day without a shift, whose cell reads "add". The pattern allows
  // no digit before the hour, so it is the start of the first shift that is compared.
  for (const [week, hour] of hours.entries()) {
    if (week > 0) await roster.moveWeeks(1);
    await expect(roster.sunday(CHLOE), `week ${week}`).toHaveText(hour ? new RegExp(`^\\D+${hour}:00 AM`) : 'add');
  }
  // Undoes the moves of the loop: six hours mean five steps forward, hence 1 − 6 = −5. With one
  // hour it moves by 0.
  await roster.moveWeeks(1 - hours.length);
}

/**
 * Two questions follow each other, first whether to remove and then how far it reaches; the second
 * answer is up to the caller.
 */
async function removeWeek(page: Page, answer: string): Promise<void> {
  await new Roster(page).row(CHLOE).getByRole('button', { name: 'Remove' }).click();
  for (const name of ['Yes, remove this week', answer]) await page.getByRole('button', { name }).click();
}

// One zone is ahead of UTC and the other behind, so a date that slips by a day in conversion would
// show in one of them.
for (const timezoneId of ['Pacific/Auckland', 'America/Los_Angeles']) {
  test.describe(timezoneId, () => {
    test.use({ timezoneId });

    test('weekly shifts are added, changed, ended and removed', async ({ page, backend, signIn, shell }) => {
      test.slow();
      const roster = new Roster(page);
      const edit = () => roster.sunday(CHLOE).getByRole('button').click();
      await signIn({ at: ROSTER });

      await edit();
      // Discarding a shift that was not yet stored closes the editor without asking how far the
      // deletion reaches.
      await roster.editor.getByRole('button', { name: 'Delete' }).click();
      await expect(page.getByRole('dialog')).toHaveCount(0);
      await edit();
      await roster.editor.getByRole('button', { name: 'Add shift' }).click();
      // The first shift starts at 09:00, so an end at 8:00 is refused. An end at 19:00 is refused
      // too, as it runs into the second shift at 18:00.
      await roster.setTime(1, 'end', '8:00');
      await expect(roster.editor.getByRole('alert')).toHaveText('Shift 1: start time must be before end time.');
      await roster.setTime(1, 'end', '19:00');
      await roster.editor.getByRole('button', { name: 'Save' }).click();
      await expect(roster.editor.getByRole('alert')).toHaveText('Shift 2 must starts after the end of shift 1');
      // The lone GET shows that the refused saves sent nothing to the backend.
      expect((await backend.calls('UserScheduleRanges')).map(({ method }) => method)).toEqual(['GET']);
      await expectAccessible(page, 'editSchedul');
      await roster.setTime(1, 'end', '12:00');
      await roster.save();
      await expect(roster.sunday(CHLOE)).toContainText(/09:00 AM - 12:00 PM\s*06:00 PM - 08:00 PM/);
      // Sunday adds 3 hours in the morning and 2 in the evening to the usual 48h.
      await expect(roster.row(CHLOE)).toContainText('53h');

      // The first change touches next week alone, the second the week after and those that follow
      // it.
      for (const [hour, answer] of [
        ['07', 'Update this shift only'],
        ['08', 'Update upcoming shifts'],
      ]) {
        await roster.moveWeeks(1);
        await edit();
        await roster.setTime(1, 'start', `${hour}:00`);
        await roster.save(answer);
        await expect(roster.sunday(CHLOE)).toContainText(`${hour}:00 AM`);
      }
      // From two weeks ahead this leads to the week before the first shift, which must be empty.
      // Then come 09 as created, 07 as the single exception, and 08 from there on.
      await roster.moveWeeks(-3);
      await expectSundays(roster, '', '09', '07', '08', '08', '08');

      await roster.moveWeeks(3);
      await edit();
      await pickOption(roster.editor.getByLabel('End repeat'), 'Specific date');
      await roster.editor.getByRole('button', { name: 'Open calendar' }).click();
      // Waits for the calendar, because the count on the next line is taken once and would be 0
      // too early.
      await expect(page.locator('.mat-calendar-body-cell:not([aria-disabled=true])')).not.toHaveCount(0);
      // Just the weekday of the shift can be chosen, and a month has at most five of those.
      expect(await page.locator('.mat-calendar-body-cell:not([aria-disabled=true])').count()).toBeLessThan(6);
      await page.locator('.mat-calendar-body-selected').click();
      // While the save is held the week can't be changed; the button stays disabled until the
      // reply.
      await backend.hold({ path: 'UserScheduleRanges', method: 'POST' });
      await roster.save('Update upcoming shifts');
      await expect(roster.button('Next week')).toBeDisabled();
      await backend.release();
      // The repetition now covers the shown week and the next, and is over in the third.
      await expectSundays(roster, '08', '08', '');

      await removeWeek(page, "Delete this week's shifts only");
      await expect(shell.toast('All schedules deleted.')).toBeVisible();
      await expect(roster.row(CHLOE)).toContainText('0min');
      await roster.moveWeeks(1);
      // The following week was spared: 48h and a Sunday of 4 + 2 hours make 54h.
      await expect(roster.row(CHLOE)).toContainText('54h');
      await removeWeek(page, 'Delete all upcoming shifts');
      await expect(roster.row(CHLOE)).toContainText('0min');
      await roster.moveWeeks(1);
      await expect(roster.row(CHLOE)).toContainText('0min');
      // Back to the week with the single exception, which precedes both removals. Its Sunday has 5
      // + 2 hours, hence 55h.
      await roster.moveWeeks(-3);
      await expect(roster.row(CHLOE)).toContainText('55h');
    });
  });
}

test('a repetition ends on the date that was typed, or is not saved', async ({ page, backend, signIn }) => {
  const roster = new Roster(page);
  const monday = dayjs().startOf('week').add(1, 'day');
  const save = roster.editor.getByRole('button', { name: 'Save' });
  await signIn({ at: ROSTER });
  // The last seven cells of a row are the days, so −7 is the first of them, a Monday.
  await roster.row(CHLOE).getByRole('cell').nth(-7).getByRole('button').click();
  await pickOption(roster.editor.getByLabel('End repeat'), 'Specific date');
  const lastDay = roster.editor.getByRole('textbox', { name: 'Select end date' });
  // 65 days are nine weeks and two days, which lands on a Wednesday, where this shift does not
  // repeat. The other date does not exist.
  for (const refused of [monday.add(65, 'day').format('DD/MM/YYYY'), '31/02/2040']) {
    await lastDay.fill(refused);
    // Leaving the field makes the form take in the typed date before the button is checked.
    await lastDay.press('Tab');
    await expect(save).toBeDisabled();
  }
  // Switching to Ongoing drops the refused date from consideration, so saving is possible again.
  await pickOption(roster.editor.getByLabel('End repeat'), 'Ongoing');
  await expect(save).toBeEnabled();
  await pickOption(roster.editor.getByLabel('End repeat'), 'Specific date');
  // Nine whole weeks lead to a Monday again, which is a valid last day.
  const end = monday.add(9, 'week');
  await lastDay.fill(end.format('DD/MM/YYYY'));
  await roster.save('Update upcoming shifts');
  const ends = async () => (await backend.records('UserScheduleRanges')).map(({ EndDate }) => String(EndDate));
  await expect.poll(ends).toContainEqual(expect.stringContaining(end.format('YYYY-MM-DD')));
});

test('a change of upcoming shifts reaches past a day that was changed alone, and spares it', async ({
  page,
  signIn,
}) => {
  const roster = new Roster(page);
  const firstDay = roster.row(CHLOE).getByRole('cell').first();
  // Sets the first day of the shown week; the answer tells how many weeks the change is meant to
  // reach.
  const startAt = async (hour: string, answer: string) => {
    await firstDay.getByRole('button').click();
    await roster.setTime(1, 'start', `${hour}:00`);
    await roster.save(answer);
    await expect(firstDay).toContainText(`${hour}:00 AM`);
  };
  const expectHours = async (...hours: string[]) => {
    for (const [week, worked] of hours.entries()) {
      if (week > 0) await roster.moveWeeks(1);
      await expect(roster.row(CHLOE), `week ${week}`).toContainText(worked);
    }
    await roster.moveWeeks(1 - hours.length);
  };
  await signIn({ at: ROSTER });
  await roster.moveWeeks(1);
  await startAt('07', 'Update this shift only');
  await roster.moveWeeks(-1);
  await startAt('11', 'Update upcoming shifts');
  // The day normally gives 8 of the 48 hours. Starting at 11:00 leaves 6 (46h), while the week
  // changed alone keeps its 10 from 07:00 (50h).
  await expectHours('46h', '50h', '46h');

  await removeWeek(page, 'Delete all upcoming shifts');
  // Removing the upcoming shifts also passes over the day that was changed alone, so its 10 hours
  // are what remains of that week.
  await expectHours('0min', '10h', '0min');
});

test('a day off that is taken back spares the weeks to come', async ({ page, backend, signIn }) => {
  const roster = new Roster(page);
  const firstDay = roster.row(CHLOE).getByRole('cell').nth(-7);
  await signIn({ at: ROSTER });
  await roster.moveWeeks(1);
  await firstDay.getByRole('button').click();
  await roster.setTime(1, 'start', '07:00');
  await roster.save('Update upcoming shifts');
  await expect(firstDay).toContainText('07:00 AM');
  await firstDay.getByRole('button').click();
  await roster.editor.getByRole('button', { name: 'Delete' }).click();
  await page.getByRole('button', { name: 'Delete this shift only' }).click();
  await expect(firstDay).toHaveText('add');

  await firstDay.getByRole('button').click();
  // Up to four reads of the ranges now come back as an empty success. The day must still be
  // savable after the question has been cancelled once.
  await backend.fail({ path: 'UserScheduleRanges/GetScheduleRanges', status: 200, body: null, times: 4 });
  await roster.editor.getByRole('button', { name: 'Save' }).click();
  await page.getByRole('dialog', { name: 'Repeating shift' }).getByRole('button', { name: 'Cancel' }).click();
  // Cancelling leaves the editor open, so the shift is saved again without clicking the day anew.
  await roster.save('Update this shift only');
  await expect(firstDay).toContainText('09:00 AM');
  // The restored day has the default start of 09:00; a week later the repeating 07:00 must be
  // untouched.
  await roster.moveWeeks(1);
  await expect(firstDay).toContainText('07:00 AM');
});

test('the pay page’s workload follows the roster', async ({ page, backend, signIn, shell, till }) => {
  const roster = new Roster(page);
  const nextMonth = dayjs().add(1, 'month').startOf('month');
  // Finds the first Sunday of next month. If the month starts on a Wednesday (3), 4 days are
  // added, giving the 5th; the remainder keeps it at 0 when the 1st is a Sunday.
  const sunday = nextMonth.add((7 - nextMonth.day()) % 7, 'days');
  await backend.patch('Registers', 'Front counter', { DueDateSummaryOnSelection: true, DueDateTimeDelay: '{}' });
  await signIn({ at: ROSTER });
  await roster.sunday(CHLOE).getByRole('button').click();
  // The new Sunday shift repeats, so it also reaches next month. It lifts the week from 48h to
  // 56h.
  await roster.save();
  await expect(roster.row(CHLOE)).toContainText('56h');

  await shell.visit('transact/cart');
  await ringUp(till, 'Alterations', ['Shorten sleeves']);
  await till.pay.workload.getByRole('button', { name: 'Close' }).click();
  await page.getByRole('button', { name: 'Next month' }).click();
  // An exact match keeps a date such as 5 from also finding 15 and 25.
  await page.locator('mat-calendar').getByText(String(sunday.date()), { exact: true }).click();
  // The 8 hours are Chloe's new shift alone, so the figure would differ if others were counted on
  // that Sunday.
  await expect(till.pay.workload).toContainText('Total working: 8h');
});

test('the filtered roster is mailed and exported', async ({ page, backend, signIn, shell }) => {
  const roster = new Roster(page);
  await backend.patch('Users', CHLOE, { DisplayName: hostile('Chloe') });
  await signIn({ at: ROSTER });
  await expectShownAsText(page, 'the roster', 'Chloe');
  await roster.moveWeeks(1);

  await roster.button('Filters').click();
  // A comma completes a filter. Filters widen each other: cashier finds Chloe, and nobody adds no
  // row.
  await page.getByPlaceholder('New filter...').pressSequentially('cashier,nobody,');
  await expect(roster.rows).toHaveCount(1);
  await page.getByRole('row', { name: 'nobody' }).dblclick();
  await expect(page.locator('.mat-chip-edit-input')).toBeFocused();
  await page.keyboard.press('ControlOrMeta+A');
  // Replaces the text of the filter that is being edited. The capitals show that case does not
  // matter.
  await page.keyboard.type('MARCO', { delay: 65 });
  await page.keyboard.press('Enter');
  await expect(roster.rows).toHaveCount(2);
  await page.getByRole('dialog', { name: 'Filters' }).getByRole('button', { name: 'Close' }).click();

  // The first header is the employee column; the rest are the days, which the export and the mails
  // must repeat.
  const days = (await roster.root.getByRole('columnheader').allInnerTexts()).slice(1);
  const [header, marco, chloe] = await readSheet(await roster.export('Excel'));
  // Six working days of eight hours match the 48h, and the seventh is exported as having no
  // schedule.
  const shifts = Array<unknown>(6).fill(expect.stringMatching(/^09:00 AM - 05:00 PM; Store: \w+/));
  expect(header).toEqual(['Employee', 'Employee ref', 'Job title', 'Total', ...days]);
  expect(marco).toEqual(['Marco Silva', 'E-002', 'Manager', '48h', ...shifts, 'No schedule']);
  expect(chloe[0]).toContain('Chloe');
  const csv = csvCells(await roster.export('CSV'));
  expect(csv[1]).toEqual(marco);
  // A cell that begins with an equals sign, quoted or not, would be run as a formula by a
  // spreadsheet.
  expect(csv[2][0]).not.toMatch(/^"?=/);

  const mailRoster = async () => {
    // Ticking one row first makes Select all complete a partial selection instead of starting from
    // none.
    await roster.row('Marco').getByRole('checkbox').check();
    await roster.root.getByRole('checkbox', { name: 'Select all' }).check();
    await roster.choose(roster.button('Email roster'), 'Weekly roster');
  };
  await mailRoster();
  await expect(shell.toast('All schedules emailed')).toBeVisible();
  const { emails } = await backend.outbox();
  const { cashier, manager } = backend.users;
  // Sorted, because the order in which the mails go out is not what is checked.
  expect(emails.map(({ Recipient }) => Recipient).sort()).toEqual([cashier.userName, manager.userName]);
  for (const { Copy } of emails) for (const text of [...days, '09:00 AM - 05:00 PM']) expect(Copy).toContain(text);

  // One of the two mails is refused, and the message must give the number that failed out of the
  // number chosen.
  await backend.fail({ path: 'queuedemails', status: 200, body: null, times: 1 });
  await mailRoster();
  await expect(shell.toast('1 of 2 schedules could not be emailed.')).toBeVisible();

  await roster.row('Chloe').getByRole('button', { name: 'Remove' }).click();
  await expect(page.getByRole('dialog')).toContainText(hostile('Chloe'));
  await shell.answer('Cancel');

  await backend.fail({ path: 'UserScheduleRanges', status: 200, body: null, times: 1 });
  await roster.button('Next week').click();
  await expect(roster.button('Try again')).toBeVisible();
  // When the next week can't be loaded, the rows of the previous one must not stay under the new
  // dates.
  await expect(roster.rows).toHaveCount(0);
});

test.describe('with two stores', () => {
  test.use({ company: { stores: 2 } });

  test('a role is held to its rights and to the store that it works in', async ({
    page,
    backend,
    signIn,
    shell,
    pinPad,
  }) => {
    const roster = new Roster(page);
    const [first, second] = await backend.records<{ Name: string }>('Stores');
    await backend.setPermissions('Manager', { [ALL_STORES]: false });
    await backend.setPermissions('Cashier', { [EDIT_SCHEDULE]: false, [VIEW_OTHERS]: false });
    // The manager works in the second store and lacks the right to see others, so three of Chloe's
    // six shifts are shown.
    await signIn({ as: 'manager', at: ROSTER, storeId: backend.storeIds[1] });
    await expect(roster.row(CHLOE).getByText(second.Name)).toHaveCount(3);
    await expect(roster.row(CHLOE).getByText(first.Name)).toHaveCount(0);

    await backend.fail({ path: 'UserScheduleRanges/Delete', status: 200, body: { Error: 'No' }, times: 1 });
    await removeWeek(page, "Delete this week's shifts only");
    await expect(shell.toast('1 of 3 schedules could not be deleted.')).toBeVisible();
    // Two of the three deletions succeed: 48h − 2 × 8h = 32h. The total therefore still includes
    // the three shifts of the other store, which are not listed.
    await expect(roster.row(CHLOE)).toContainText('32h');

    await shell.switchUser();
    await pinPad.enter(backend.users.cashier.pin);
    await shell.waitUntilOpen();
    await shell.visit(ROSTER);
    // Without the right to view others, the cashier's roster consists of her own row.
    await expect(roster.rows).toHaveText([/Chloe/]);
    // Without the right to edit, the one button left enabled in that row is for mailing.
    await expect(roster.rows.getByRole('button', { disabled: false })).toHaveText(['Email']);
  });
});
