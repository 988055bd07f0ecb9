/*
 * Follows a receipt from the pay page to the printer: finishing, reloading or logging out must
 * print it once, and a void must print nothing. Before each test the register gets "Print receipt"
 * as its only action, aimed at a test printer whose list of jobs the tests read. They take the
 * money, work on the summary or leave it, and then poll for the jobs.
 */
import { expect, test } from '../../desktop/fixtures';
import { expectAccessible } from '../../screen-checks';
import { books, GOODS, ringUp, saves } from './sales';

test.beforeEach(async ({ backend, printer }) => {
  // The action's RecipientId is the key of its print template, which is how the template to
  // redirect is found.
  const { ActionId, RecipientId } = await backend.record('Actions', 'Print receipt');
  await backend.patch('PrintTemplates', String(RecipientId), { PrinterInterface: 2, PrinterName: printer.address });
  await backend.patch('Registers', 'Front counter', { Actions: JSON.stringify([ActionId]) });
});

test('a cash sale is saved once, and Finish prints its receipt and shows the change @main', async ({
  page,
  backend,
  printer,
  signIn,
  shell,
  till,
}) => {
  await signIn();
  await ringUp(till, 'Shop', GOODS);
  await expect(till.pay.amount).toHaveValue('42.00');
  await expectAccessible(page, 'transaction-step-two');
  await till.pay.amount.fill('');
  await expect(till.pay.method('Cash')).toBeDisabled();
  await till.pay.amount.fill('50');
  await expect(till.pay.method('Cash')).toBeEnabled();
  // Both clicks run in one go inside the page, which gets no chance to redraw the button between
  // them. The single POST counted below shows that the second click saved nothing.
  await till.pay.method('Cash').evaluate((button: HTMLElement) => [button.click(), button.click()]);

  await expect(till.summary.title).toHaveText(/Summary of \d+/);
  // $50 is handed over for $42, so $8 is change; only the 42 is booked as paid.
  await expect(till.summary.totals).toContainText(/Paid:\s*\$50.00\s*Change:\s*\$8.00/);
  expect(await books(backend)).toEqual([{ paid: [42], statuses: ['PAID', 'COMPLETED'] }]);
  expect(await saves(backend, 'POST')).toBe(1);
  await expect(till.summary.action('Print receipt')).toBeDisabled();
  await expectAccessible(page, 'transact-review');
  // The receipt has to wait for "Finish".
  expect(printer.jobs).toEqual([]);

  await till.summary.finish();
  await expect(page.getByRole('dialog', { name: 'Total change due: $8.00' })).toBeVisible();
  await shell.answer('OK');
  await expect(till.cart.lines).toHaveCount(0);
  await expect.poll(() => printer.jobs.map(String)).toEqual([expect.stringContaining('Cedar hanger')]);

  // A stray visit to the summary neither prints nor drops the next sale.
  await till.grid.showLayout('Shop');
  await till.grid.pick('Lint roller');
  await shell.goTo('transact/summary');
  await expect(page).toHaveURL(/transact\/cart/);
  await expect(till.cart.lines).toHaveCount(1);
  expect(printer.jobs).toHaveLength(1);
});

test('a reload of the summary drops neither the receipt nor the change, nor does a log-out in place of "Finish"', async ({
  page,
  backend,
  printer,
  signIn,
  shell,
  startPage,
  pinPad,
  till,
}) => {
  await signIn();
  await ringUp(till, 'Shop', GOODS);
  // In the very instant in which it appears.
  await page.evaluate(() => {
    // The reload throws the observer away with the page, so it happens once and not in a loop.
    const reload = () => document.querySelector('transact-review') && location.reload();
    new MutationObserver(reload).observe(document.body, { childList: true, subtree: true });
  });
  await till.pay.cash(50);
  // After the reload the PIN comes first; the change and the receipt must follow once it is
  // entered.
  await pinPad.enter(backend.users.owner.pin);
  await expect(page.getByRole('dialog', { name: 'Total change due: $8.00' })).toBeVisible();
  await shell.answer('OK');
  await expect.poll(() => printer.jobs.map(String)).toEqual([expect.stringContaining('Cedar hanger')]);

  // With the receipt printed, another reload must bring back neither the change nor a second
  // print.
  await page.reload();
  await pinPad.enter(backend.users.owner.pin);
  await shell.waitUntilOpen();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  expect(printer.jobs).toHaveLength(1);

  await ringUp(till, 'Shop', ['Lint roller']);
  await till.pay.cash();
  await expect(till.summary.title).toBeVisible();
  await shell.choose('Log out');
  await shell.answer('Yes, log out');
  await startPage.logIn(backend);
  await pinPad.enter(backend.users.owner.pin);
  // Exactly two jobs, in order: the hanger receipt from before, then the one that the log-out left
  // open.
  await expect
    .poll(() => printer.jobs.map(String))
    .toEqual([expect.anything(), expect.stringContaining('Lint roller')]);
});

test('a sale that is marked done on its summary still has its change on the receipt', async ({
  backend,
  printer,
  signIn,
  shell,
  till,
}) => {
  const { RecipientId } = await backend.record('Actions', 'Print receipt');
  // Cuts the receipt down to the change alone.
  const Template = JSON.stringify([{ Text: 'Change {ChangeDue}' }]);
  await backend.patch('PrintTemplates', String(RecipientId), { Template });
  await signIn();
  await ringUp(till, 'Dry cleaning', ['Shirt']);
  await till.pay.cash(20);
  // Changes the paid sale before its receipt is printed. The change of 20 - 6.50 = 13.50 must
  // outlast that.
  await till.summary.choose('Mark done!');
  await shell.answer('Mark done');
  await expect(till.summary.actions.getByRole('button', { name: 'All done!' })).toBeVisible();
  await expect(till.summary.totals).toContainText(/Change:\s*\$13.50/);

  await till.summary.finish();
  await expect.poll(() => printer.jobs.map(String)).toEqual([expect.stringContaining('Change $13.50')]);
});

test('a voided sale prints nothing; one whose void was called off still does', async ({
  page,
  backend,
  printer,
  signIn,
  shell,
  till,
}) => {
  await signIn();
  await ringUp(till, 'Shop', ['Lint roller']);
  await till.pay.cash();
  await till.summary.choose('Void');
  await page.getByRole('dialog').getByRole('button', { name: /void/i }).click();
  await expect(page).toHaveURL(/transact\/cart/);
  // A void is stored as a second sale with the payment reversed.
  await expect.poll(() => books(backend)).toMatchObject([{ paid: [5.5] }, { paid: [-5.5] }]);

  await ringUp(till, 'Shop', ['Wool wash']);
  await till.pay.cash();
  await till.summary.choose('Void');
  await shell.answer('Cancel');
  await till.summary.finish();
  // The wool wash must be the only job, which also shows that the voided lint roller was not
  // printed.
  await expect.poll(() => printer.jobs.map(String)).toEqual([expect.stringContaining('Wool wash')]);
});
