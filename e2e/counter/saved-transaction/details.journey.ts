/*
 * Changes details of stored orders from the transaction dialog: extra fields of the order and of
 * its customer, and the time of a collection. Each test adds an order, signs in, opens the dialog
 * and then compares what it shows with what the backend holds. An extra field or action is first
 * added to the backend and then listed by id on the front counter's register, as a JSON array in a
 * string.
 */
import { offerRail } from '../transaction-list/orders';
import { addOrder, ALICE, expect, STATUS, statuses, test } from './fixtures';

const [EXTRA_FIELD_SET, MARKALLDONE] = [90, 4];
const CUSTOMER = 0;

test('an extra field is saved, and so is the work of the action that reacts to it', async ({
  page,
  backend,
  signIn,
  dialog,
}) => {
  await addOrder(backend, { state: 'paid' });
  await offerRail(backend);
  // The action names the extra field it reacts to, so setting Rail is what marks the order done.
  const { ActionId } = await backend.add('Actions', {
    Name: 'Done once on a rail',
    TriggerAction: EXTRA_FIELD_SET,
    Type: MARKALLDONE,
    ExtraData: JSON.stringify({ ExtraFieldName: 'Rail' }),
  });
  await backend.patch('Registers', 'Front counter', { Actions: JSON.stringify([ActionId]) });
  await signIn();
  await dialog.open(ALICE);

  await dialog.choose('Set extra fields', 'Rail');
  // The prompt for the value lies over the transaction dialog, so the last dialog on the page is
  // the one to fill.
  await page.getByRole('dialog').last().getByRole('textbox').fill('B7');
  await page.keyboard.press('Enter');
  await expect(dialog.root).toBeHidden();
  // The comparison is exact: one DONE after PAID, so the action has run once.
  expect(await statuses(backend)).toEqual([[STATUS.PAID, STATUS.DONE]]);
  await dialog.open(ALICE);
  await expect(dialog.totals).toContainText('Rail: B7');
});

test("a customer's extra field is set beside what has changed on them since the order was opened", async ({
  page,
  backend,
  signIn,
  dialog,
}) => {
  await addOrder(backend, { state: 'paid' });
  const { ExtraFieldId } = await backend.add('ExtraFields', { Name: 'Starch', Target: CUSTOMER, Type: 0 });
  await backend.patch('Registers', 'Front counter', { ExtraFields: JSON.stringify([ExtraFieldId]) });
  await signIn();
  await dialog.open(ALICE);
  // The dialog is open by now, so its copy of the customer lacks this note. Saving that copy whole
  // would wipe the note out, which is why the check asks for both the note and the new field.
  await backend.patch('Contacts', ALICE, { Notes: 'Rings twice' });

  await dialog.choose('Set extra fields', 'Starch');
  await page.getByRole('dialog').last().getByRole('textbox').fill('Heavy');
  await page.keyboard.press('Enter');
  await expect
    .poll(() => backend.record('Contacts', ALICE))
    .toMatchObject({ Notes: 'Rings twice', ExtraData: expect.stringContaining('Heavy') });
});

test('the unique id is copied, and a collection gets another time', async ({
  page,
  context,
  backend,
  signIn,
  shell,
  dialog,
}) => {
  const { TransactionId } = await addOrder(backend, { state: 'collected', lines: [{ item: 'Shirt' }] });
  await backend.setPermissions('Owner', { 311: true });
  // Without this the browser may refuse readText, with which the test looks at the clipboard.
  await context.grantPermissions(['clipboard-read', 'clipboard-write']);
  await signIn();
  await dialog.open(ALICE);

  await dialog.root.getByRole('heading').getByRole('button', { name: '1', exact: true }).click();
  await expect(shell.toast('Transaction unique ID copied to clipboard')).toBeVisible();
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe(TransactionId);

  await dialog.line('Shirt').getByRole('button', { name: '(1 collected)' }).click();
  await page.locator('record-time').getByRole('button').click();
  // The pattern takes the whole text of the cell, since a plain "1" would also fit 10 to 19, 21
  // and 31.
  await page
    .getByRole('gridcell')
    .filter({ hasText: /^\s*1\s*$/ })
    .click();
  await page.getByRole('spinbutton', { name: 'Hour' }).fill('9');
  await page.getByRole('spinbutton', { name: 'Minute' }).fill('15');
  await shell.answer('Set time');
  await expect(shell.toast(/date/)).toBeVisible();

  const [sale] = await backend.sales<{ TransactionDetails: { Collections: { DateTimeCollected: string }[] }[] }>();
  const time = new Date(sale.TransactionDetails[0].Collections[0].DateTimeCollected);
  // The getters of Date give day and time in the time zone of the test process.
  expect([time.getDate(), time.getHours(), time.getMinutes()]).toEqual([1, 9, 15]);
});
