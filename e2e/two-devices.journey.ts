/*
 * Opens a record in its editor, changes it through the back-end, then saves the editor and looks
 * for both changes in what is stored. The helpers translate between fields kept as JSON text and
 * the plain values of the table of editors. The roster has a test of its own, where the two sides
 * change the same day. The last test compares the table with the model's controllers, so a kind of
 * record that is changeable but not listed fails.
 */
import type { Row } from '@backend/testing/controls-client';
import dayjs from 'dayjs';
import { globSync, readFileSync } from 'node:fs';
import { EDITORS, openEditor, press } from './editors';
import { expect, test } from './fixtures';
import { Roster } from './pages/staff';

// While a record stands open in an editor, another device changes another field of it. Both changes hold.

const parsed = (row: Row) =>
  Object.fromEntries(
    Object.entries(row).map(([name, value]) => {
      // Judged by the first character alone, so a text that starts with a bracket or brace has to
      // be valid JSON, or the parsing throws.
      const isJson = typeof value === 'string' && /^[[{]/.test(value);
      return [name, isJson ? (JSON.parse(value) as unknown) : value];
    }),
  );

/** The changes as the record stores them. A JSON list keeps its other entries, and a JSON record its other fields. */
function changed(before: Row, changes: Row): Row {
  const fields = Object.entries(changes).map(([name, value]) => {
    if (typeof value !== 'object') return [name, value] as const;
    const old = parsed(before)[name];
    // A stored [1] changed by [2] becomes [1, 2], and {a: 1, b: 2} changed by {b: 3} becomes {a:
    // 1, b: 3}. The merge goes one level deep, and a missing list starts empty.
    const json = Array.isArray(value)
      ? [...((old as unknown[] | undefined) ?? []), ...(value as unknown[])]
      : { ...(old as object), ...value };
    return [name, JSON.stringify(json)] as const;
  });
  return Object.fromEntries(fields);
}

/**
 * A list has to contain the given entries but may hold more, since the other device adds its own.
 */
const holding = (changes: Row) =>
  Object.fromEntries(
    Object.entries(changes).map(([name, value]) => [
      name,
      Array.isArray(value) ? (expect.arrayContaining(value) as unknown) : value,
    ]),
  );

test.use({ company: { stores: 2, kiosk: true, customerApp: true } });

for (const [name, editor] of Object.entries(EDITORS)) {
  const { at, record, edit, save = 'Save', ours, theirs } = editor;
  test(`${name}: what another device changes meanwhile outlives the save`, async ({ page, backend, signIn }) => {
    const [controller, key] = await record(backend);
    const before = await backend.record(controller, key);
    await signIn({ at });
    // The editor has to be open before the patch. Otherwise it would start from the changed record
    // and there would be no conflict to test.
    await openEditor(page, editor);
    await backend.patch(controller, key, changed(before, theirs));
    await edit(page);
    // An entry with an empty save skips the press, while one without any gets the default.
    if (save) await press(page, save);
    const stored = async () => parsed((await backend.records(controller)).find(({ Id }) => Id === before['Id']) ?? {});
    // The save takes a while, hence the poll. The other change was stored before it, so one
    // reading then shows whether the save has overwritten it.
    await expect.poll(stored).toMatchObject(holding(ours));
    expect(await stored()).toMatchObject(holding(theirs));
  });
}

test('roster day: what another device changes meanwhile outlives the save', async ({ page, backend, signIn }) => {
  const roster = new Roster(page);
  const monday = roster.row('Chloe Nguyen').getByRole('cell').nth(-7);
  const planElsewhere = async (...hours: [from: number, to: number][]) => {
    // Goes back to Monday: Sunday is day 0 and gives 6 days, Monday gives 0 and Wednesday 2.
    const day = dayjs()
      .subtract((dayjs().day() + 6) % 7, 'days')
      .format('YYYY-MM-DD');
    const shifts = JSON.stringify(hours.map(([FromHour, ToHour]) => ({ FromHour, FromMin: 0, ToHour, ToMin: 0 })));
    const query = new URLSearchParams({ weeklyRepeat: 'false', selectedDate: `${day}T00:00:00.000Z`, shifts });
    const body = { UserId: backend.users.cashier.userId, StoreId: backend.storeIds[1] };
    await backend.call('POST', `UserScheduleRanges?${query.toString()}`, body);
  };
  await signIn({ at: 'tools/employeeschedule' });
  await monday.getByRole('button').click();
  // Stored while the editor is open. The expected 7 AM to 3 PM takes its start from this window
  // and its end from the other device.
  await planElsewhere([9, 15]);
  await roster.setTime(1, 'start', '7:00');
  await roster.save('Update this shift only');
  await expect(monday).toContainText(/07:00 AM - 03:00 PM/);
  await expect(monday).toContainText('Northside');

  await planElsewhere([9, 12], [13, 17]);
  // Leaves the week and returns before the cell is opened, as the editor has to begin with both
  // shifts.
  await roster.moveWeeks(1);
  await roster.moveWeeks(-1);
  await monday.getByRole('button').click();
  // The other device drops the morning shift and this window removes the afternoon one. Both
  // removals hold, so the day ends up empty.
  await planElsewhere([13, 17]);
  await roster.editor.getByRole('button', { name: 'Remove shift' }).last().click();
  await roster.save();
  await expect(monday).toHaveText('add');
});

/** Sales, with their bookings, and contacts keep rules of their own. The service's pages are tried by their authors. */
const OTHERS = ['JWT', 'Pages', 'Contacts', 'Transactions', 'TransactionDetails'];

test('every kind of record that can be changed is in the table', async ({ backend }) => {
  const tried = ['Jwt'];
  for (const { record } of Object.values(EDITORS)) tried.push((await record(backend))[0]);
  // Files that declare no controller yield an empty list and drop out.
  const left = globSync('app/src/www/model/**/*.ts')
    .flatMap((file) => /override Controller = '(\w+)'/.exec(readFileSync(file, 'utf8'))?.[1] ?? [])
    .filter((controller) => ![...tried, ...OTHERS].includes(controller));
  // What is left must be a controller for which the back-end knows no PUT. The second argument
  // names it in a failure.
  for (const controller of left)
    expect(await backend.control('knows', { method: 'PUT', url: `/${controller}/1` }), controller).toBe(false);
});
