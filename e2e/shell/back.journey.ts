/*
 * Drives the browser's Back and the Escape key into open menus, dialogs, half-filled editors and
 * running payments, and checks what is still open and which URL is shown. A test signs in, goes to
 * its screen through the shell or the till, takes the step back and, where a question comes up,
 * answers it through the shell. The browser's history is the state that counts: what was opened
 * last has to take the next step, and the page may change only once nothing is open. Waits stand
 * before many steps, because one that comes too early would meet a screen that is not ready for
 * it.
 */
import type { Page } from '@playwright/test';
import { expect, test } from '../fixtures';
import { CardEntry } from '../pages/card-entry';
import { ContactEditor } from '../pages/contact-editor';
import { SettingsList } from '../pages/settings-list';
import { TransactionDialog } from '../pages/transaction-dialog';
import { scan } from '../scanner';
import { LINT_ROLLER } from '../counter/sale/shop';
import { expectCharged, ringUp, terminalHasAnswered, TOTAL } from '../payments/card-sale';

// Holds for each test here, though only the last two choose a card method.
test.use({ company: { cardMethods: true } });

/** Nobody leaves a menu or list before it has been drawn, and only then does it take the step back. */
const seen = (page: Page) =>
  page.evaluate(() => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done))));

// A dialog and a menu each use up one step back while the URL stays. Once they are gone, Back and
// Forward move between pages as usual.
test('Back closes a menu or dialog before it leaves the page', async ({ page, signIn, shell }) => {
  await signIn({ at: 'tools' });
  await shell.open('Transaction History');
  await page.getByRole('button', { name: 'Filters' }).click();
  await expect(page.getByRole('dialog')).toBeVisible();
  await page.goBack();
  await expect(page.getByRole('dialog')).toBeHidden();
  await expect(page).toHaveURL(/transactionhistory/);

  await shell.open('Settings');
  await page.getByRole('link', { name: /^Notes/ }).click();
  await expect(page).toHaveURL(/notes$/);

  await page.locator('shell-toolbar button.store').click();
  await expect(page.getByRole('menu')).toBeVisible();
  // The visibility check can pass before the menu has been painted, so two more frames go by
  // first.
  await seen(page);
  await page.goBack();
  await expect(page.getByRole('menu')).toBeHidden();
  await new SettingsList(page).addNew();
  await expect(page.getByRole('dialog')).toBeVisible();
  await page.goBack();
  await expect(page.getByRole('dialog')).toBeHidden();
  await expect(page).toHaveURL(/notes$/);

  // Nothing is open any more, so this single step must reach the settings menu. An entry left
  // behind by the menu or the dialog would keep the page on the notes.
  await page.goBack();
  await expect(page).toHaveURL(/settings\/menu$/);
  await page.goForward();
  await expect(page).toHaveURL(/notes$/);
});

test('Back asks before it discards what was typed, and not once it is saved', async ({
  page,
  backend,
  signIn,
  shell,
}) => {
  // On a window this narrow the editor is a step of its own: after saving, one Back shows the row
  // in the list, and a second one the settings menu.
  await page.setViewportSize({ width: 375, height: 740 });
  await signIn({ at: 'tools' });
  await shell.open('Settings');
  await page.getByRole('link', { name: /^Registers/ }).click();
  const registers = new SettingsList(page);
  await registers.row('Front counter').getByRole('button').first().click();
  const name = registers.editor.getByRole('textbox', { name: 'Name' });

  await name.fill('Counter by the door');
  await page.goBack();
  // The question must leave the editor as it was, so the typed name is checked right after.
  await shell.answer('Keep editing');
  await expect(name).toHaveValue('Counter by the door');
  await registers.editor.getByRole('button', { name: 'Save', exact: true }).click();
  await expect
    .poll(() => backend.records('Registers'))
    .toContainEqual(expect.objectContaining({ Name: 'Counter by the door' }));
  // The back-end can hold the new name before the page has finished its work. A step back in
  // between could still meet the question.
  await expect(page.getByRole('progressbar', { name: 'Working' })).toBeHidden();

  await page.goBack();
  await expect(registers.row('Counter by the door')).toBeVisible();
  await page.goBack();
  await expect(page).toHaveURL(/settings\/menu$/);

  await page.getByRole('link', { name: /^Email templates/ }).click();
  const templates = new SettingsList(page);
  // This editor has a URL of its own, ending in edit/2. Nothing is typed into it, so Back returns
  // to the list without a question.
  await templates.row('Ready to collect').getByRole('button').first().click();
  await expect(page).toHaveURL(/edit\/2$/);
  await page.goBack();
  await expect(templates.row('Ready to collect')).toBeVisible();
  await page.goBack();
  await expect(page).toHaveURL(/settings\/menu$/);
});

test('Back asks too where the editor is no form', async ({ page, signIn, shell }) => {
  await signIn({ at: 'tools' });
  await shell.open('Settings');
  await page.getByRole('link', { name: /^Self serve Kiosk/ }).click();
  await page.getByRole('textbox', { name: 'Your logo URL' }).fill('https://example.com/logo.png');
  await page.goBack();
  // Discarding carries out the step that was held up, so no second Back is needed to reach the
  // menu.
  await shell.answer('Discard');
  await expect(page).toHaveURL(/settings\/menu$/);
});

test('Escape and a press beside a customer who is half entered ask too', async ({ page, signIn, shell, till }) => {
  await signIn();
  await till.cart.search('john smith');
  await page.getByRole('option', { name: 'Add new contact' }).click();
  const editor = new ContactEditor(page);
  await editor.field('Notes').fill('Rings twice');
  await editor.field('Phone number').fill('0400111222');
  await page.keyboard.press('Escape');
  await shell.answer('Keep editing');
  // The question is a dialog too, so a count of one means that it has closed and the editor is
  // still there.
  await expect(page.getByRole('dialog')).toHaveCount(1);
  // This point near the left edge lies beside the dialog, on what is behind it.
  await page.mouse.click(8, 400);
  await shell.answer('Keep editing');
  await expect(editor.field('Phone number')).toHaveValue('0400111222');

  // Takes the phone number out again. The notes still hold "Rings twice", so the last Escape has
  // something to ask about.
  await editor.button('Remove phone').click();
  await editor.root.getByRole('combobox', { name: 'Price book' }).press('Enter');
  await expect(page.getByRole('listbox')).toBeVisible();
  await seen(page);
  // The open list takes the first Escape, and only the second one reaches the editor and brings up
  // the question.
  await page.keyboard.press('Escape');
  await expect(page.getByRole('listbox')).toBeHidden();
  await page.keyboard.press('Escape');
  await shell.answer('Discard');
  await expect(editor.root).toBeHidden();
});

test('Escape asks about what was typed before a further dialog, but not about a search or a scan', async ({
  page,
  backend,
  signIn,
  shell,
  till,
}) => {
  // Only a long list of discounts has a search.
  const register = await backend.record<{ SurchargeDiscountLabels: string }>('Registers', 'Front counter');
  // The register keeps its labels as JSON text, so they are parsed, doubled and written back as
  // text: four labels would become eight.
  const labels = JSON.parse(register.SurchargeDiscountLabels) as string[];
  const SurchargeDiscountLabels = JSON.stringify([...labels, ...labels]);
  await backend.patch('Registers', 'Front counter', { SurchargeDiscountLabels });
  await signIn();
  await till.grid.pick('Shirt');
  const dialog = page.getByRole('dialog');
  // Both buttons lead to a dialog with the same search. A question would itself count as a dialog,
  // so a count of zero shows that none came up.
  for (const opener of ['Surcharge / Discount', 'Edit Shirt']) {
    await page.getByRole('button', { name: opener }).click();
    await dialog.getByLabel('Search surcharge / discounts').fill('senior');
    await page.keyboard.press('Escape');
    await expect(dialog).toHaveCount(0);
  }

  await page.getByRole('button', { name: 'Edit Shirt' }).click();
  await expect(dialog).toBeVisible();
  // The code and its closing newline arrive as key presses while the dialog is open. They must end
  // up as a line in the cart and not count as typed changes, or the Escape below would bring up a
  // question.
  await scan(page, LINT_ROLLER);
  await page.keyboard.press('Escape');
  await expect(till.cart.line('Lint roller')).toBeVisible();

  await page.getByRole('button', { name: 'Edit Shirt' }).click();
  await dialog.getByLabel('Quantity', { exact: true }).fill('3');
  await shell.answer('Update price');
  // Two dialogs are open now, and the last one is the price dialog on top. Enter closes just that
  // one, which leaves a count of one.
  await dialog.last().getByLabel('Price', { exact: true }).fill('8');
  await page.keyboard.press('Enter');
  await expect(dialog).toHaveCount(1);
  // The quantity of 3 was typed before the price dialog opened. It must still count as unsaved
  // after that dialog has closed.
  await page.keyboard.press('Escape');
  await shell.answer('Discard');
  await expect(dialog).toHaveCount(0);
});

test('Escape asks about a message to a customer, and not once it is sent', async ({ page, backend, signIn, shell }) => {
  await backend.addOrder({ customer: 'Ben Carter', lines: [{ item: 'Trousers' }], state: 'ready' });
  await signIn();
  const order = new TransactionDialog(page);
  await order.open('Ben Carter');
  await order.choose('Text message using...', 'Send custom text message');
  const text = page.getByLabel('Enter your message');
  await text.fill('A button is missing.');
  await page.keyboard.press('Escape');
  await shell.answer('Keep editing');
  await shell.answer('Send message');
  await expect(text).toBeHidden();
  // The message has gone out, so its text no longer holds anything up, and this Escape closes the
  // order without a question.
  await page.keyboard.press('Escape');
  await expect(order.root).toBeHidden();
});

test('Back leaves by its own button a dialog that nothing else closes', async ({
  backend,
  history,
  page,
  shell,
  signIn,
  till,
}) => {
  await backend.addOrder({ customer: 'Priya Patel', lines: [{ item: 'Trousers' }] });
  await signIn({ at: 'tools/menu' });
  await shell.open('Transaction History');
  await history.list.rows.getByRole('button', { name: 'Pay', exact: true }).click();
  // One cash payment now stands in the window without having been saved, so closing would lose it.
  await till.settlement.cash(5);
  await expect(till.settlement.windowPayments).toHaveCount(1);
  // Back does not close this dialog by itself but leads to its own way out, and the history page
  // stays underneath.
  await page.goBack();
  await shell.answer('Close without saving');
  await expect(till.settlement.due).toBeHidden();
  await expect(page).toHaveURL(/transactionhistory/);
});

test('Back passes the entries that sales leave behind, and does not leave the counter', async ({
  page,
  shell,
  signIn,
  till,
}) => {
  await signIn({ at: 'tools/menu' });
  await shell.open('Transact');
  // Each round goes from the cart to payment and back to the cart. Two rounds show that the
  // entries do not pile up.
  for (let sales = 0; sales < 2; sales++) {
    await ringUp(till);
    await till.pay.cash();
    await till.summary.finish();
    await expect(page).toHaveURL(/transact\/cart$/);
  }
  // One step must pass over both sales and land on the page from which the counter was opened.
  await page.goBack();
  await expect(page).toHaveURL(/tools\/menu$/);
  await page.goBack();
  await expect(shell.toast('To leave the counter')).toBeVisible();
  await expect(page).toHaveURL(/tools\/menu$/);
});

test('Back leaves the log-in page, also after a log-out', async ({ page, pinPad, signIn }) => {
  // Angular's router numbers its history entries in this field. The number tells two entries apart
  // even when both show the same URL.
  const place = () => page.evaluate(() => (history.state as { ɵrouterPageId: number }).ɵrouterPageId);
  await signIn({ at: 'pin' });
  // Read before the log-out, so that the entry can be recognised later.
  const pinPlace = await place();
  await page.getByRole('button', { name: 'Log out' }).click();
  await page.getByRole('button', { name: 'Yes, log out' }).click();
  await expect(pinPad.root).toBeHidden();
  await expect(page).toHaveURL(/app\/start/);
  await page.goBack();
  // Back reaches the entry that once held the PIN page, but without a session it shows the log-in
  // page.
  await expect.poll(place).toBe(pinPlace);
  await expect(page).toHaveURL(/app\/start/);
  await page.goBack();
  // The session is written from an svg file of the origin before the application opens. Arriving
  // there means that Back has left the application.
  await expect(page).toHaveURL(/\.svg$/);
});

test('Back asks about no filter', async ({ page, signIn, shell }) => {
  await signIn({ at: 'tools' });
  await shell.open('Settings');
  await page.getByRole('link', { name: /^Roles/ }).click();
  await page.getByRole('textbox', { name: 'Filter', exact: true }).fill('refund');
  // Text in a filter is no change to lose. A question would hold the page here and fail the URL
  // check.
  await page.goBack();
  await expect(page).toHaveURL(/settings\/menu$/);
});

test('Back closes a card entry that takes no payment yet', async ({ page, signIn, till }) => {
  const entry = new CardEntry(page);
  await signIn();
  await ringUp(till);
  await till.pay.by('Stripe');
  await expect(entry.number).toBeVisible();
  await page.goBack();
  await expect(entry.dialog).toBeHidden();
  await expect(page).toHaveURL(/transact\/pay$/);
});

test('Back leaves no card payment that is under way', async ({ page, backend, signIn, shell, till }) => {
  // Set before the sale, so that the payment stays under way until the test ends it.
  await backend.scriptTerminal({ outcome: 'inProgress' });
  await signIn();
  await ringUp(till);
  await till.pay.by('Pay terminal');
  await expect(page.getByRole('button', { name: 'Cancel payment' })).toBeVisible();

  await page.goBack();
  await expect(shell.toast('Please wait until this is finished.')).toBeVisible();
  await expect(page).toHaveURL(/transact\/pay$/);
  await terminalHasAnswered(backend);
  // Ends the payment only after Back has been refused. The single charge of the total shows that
  // the step back neither cancelled nor repeated it.
  await backend.finishTerminal();

  await expect(till.summary.title).toBeVisible();
  await expectCharged(backend, [TOTAL]);
});
