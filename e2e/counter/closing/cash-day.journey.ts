/*
 * Plays one day at one register with three users and follows the cash through two closings. Sales,
 * a changed payment method, a removed item, a void and a refund each move money, and the journey
 * tracks who is named for it. The same lines are read from the closing page, the closure reports
 * and the payments report. The steps build on each other: any change to a sale alters the drawer
 * counts and the expected lists further down.
 */
import type { Page } from '@playwright/test';
import { expect, test } from '../../fixtures';
import { CloseRegisterPage } from '../../pages/close-register';
import { ClosureReportPage, PaymentsListDialog, ReportPage } from '../../pages/reports';
import { TransactionDialog } from '../../pages/transaction-dialog';

const [ALICE, BEN, DANIEL] = ['Alice Morgan', 'Ben Carter', 'Daniel Okafor'];

/** The amount, the method and the name on each line. */
async function linesOf(page: Page): Promise<string[]> {
  const payments = new PaymentsListDialog(page);
  // allInnerTexts doesn't wait, so without this check a list still loading would give an empty
  // array.
  await expect(payments.lines.first()).toBeVisible();
  const texts = await payments.lines.allInnerTexts();
  await page.keyboard.press('Escape');
  await expect(payments.root).toBeHidden();
  // A line starting with -$6.50 and holding "Paid to: Ben" becomes "-$6.50 Ben". Where a pattern
  // finds nothing the text says "undefined", which shows up in the comparison.
  return texts.map((text) => `${/^-?\$[\d.]+/.exec(text)?.[0]} ${/Paid to: (.*)/.exec(text)?.[1]}`);
}

test('after a day of three people, with mistakes and their corrections, each dollar that left the drawer has a name', async ({
  page,
  backend,
  signIn,
  shell,
  pinPad,
  till,
}) => {
  const { owner, manager, cashier } = backend.users;
  const closing = new CloseRegisterPage(page);
  const dialog = new TransactionDialog(page);
  const takeOver = async ({ pin }: { pin: string }) => {
    await shell.switchUser();
    await pinPad.enter(pin);
    await shell.waitUntilOpen();
  };
  const sell = async (customer: string, items: string[]) => {
    await shell.visit('transact/cart');
    await till.cart.chooseCustomer(customer);
    for (const item of items) await till.grid.pick(item);
    await till.cart.pay();
    await till.pay.cash();
    await till.summary.finish();
  };
  const close = async (inDrawer: string) => {
    await shell.visit('tools/closeregister');
    await closing.actual('Cash').fill(inDrawer);
    // The count must match float plus takings to the cent. The button is left to the caller, who
    // may want to look at the payments first.
    await expect(closing.row('Cash')).toContainText('Diff: $0.00');
  };

  await signIn({ as: 'cashier' });
  await sell(ALICE, ['Trousers']);
  await sell(BEN, ['Shirt']);

  // Ben had paid by card.
  await takeOver(manager);
  await dialog.open(BEN);
  await dialog.choose('Edit');
  await till.cart.pane.getByRole('button', { name: 'Payments' }).click();
  await till.cart.pane.getByRole('button', { name: 'Cash', exact: true }).click();
  await page.getByRole('menuitemradio', { name: 'Card', exact: true }).click();
  await till.cart.pay();
  await till.pay.save();
  await till.summary.finish();
  // The float of 200 plus Alice's 12.00. Ben's 6.50 no longer counts as cash once it has moved to
  // Card.
  await close('212');
  await closing.closeButton.click();
  await expect(closing.row('Cash')).toContainText('$0.00');

  await takeOver(cashier);
  await sell(DANIEL, ['Jacket', 'Shirt']);

  // The shirt was one too many, and Alice's trousers had been sold by mistake.
  await takeOver(manager);
  await dialog.open(DANIEL);
  await dialog.choose('Edit');
  await till.cart.line('Shirt').getByRole('button', { name: 'Delete Shirt' }).click();
  await till.cart.pay();
  // Without the shirt Daniel has paid 6.50 too much, so this cash payment goes out of the drawer,
  // under the manager's name.
  await till.pay.cash();
  await till.summary.finish();
  await dialog.open(ALICE);
  await dialog.choose('Void');
  await shell.answer('Yes, void');
  await expect(shell.toast('Transaction voided')).toBeVisible();

  await takeOver(owner);
  await dialog.open(DANIEL);
  await dialog.choose('Refund / Return');
  await till.cart.pay();
  await till.pay.cash();
  await till.summary.finish();

  const cash = closing.row('Cash');
  // 22.50 came in, then 6.50, 12.00 and 16.00 went out: 12.00 less than the float. Alice's void
  // counts here although her sale belongs to the closed period.
  await close('188'); // 200 - 12
  await cash.getByRole('button', { name: /^-?\$/ }).click();
  const lines = await linesOf(page);
  expect(lines).toEqual([
    `$22.50 ${cashier.displayName}`,
    `-$6.50 ${manager.displayName}`,
    `-$12.00 ${manager.displayName}`,
    `-$16.00 ${owner.displayName}`,
  ]);
  await closing.closeButton.click();
  await expect(cash).toContainText('$0.00');

  // Both closures say the same afterwards, and so does the report of the day.
  const report = new ClosureReportPage(page);
  await shell.visit('reports/registerclosure');
  // The newest closure comes first, so index 0 is the second period and index 1 the morning with
  // Alice's payment.
  for (const [index, expected] of [lines, [`$12.00 ${cashier.displayName}`]].entries()) {
    await report.closures.nth(index).getByText('Closed by').click();
    const review = page.getByRole('dialog', { name: 'Review closure report' });
    await review.getByRole('group', { name: 'Cash', exact: true }).getByRole('button', { name: /^-?\$/ }).click();
    expect(await linesOf(page)).toEqual(expected);
    await page.keyboard.press('Escape');
    await expect(review).toBeHidden();
  }
  await shell.visit('reports/payments');
  await new ReportPage(page).button('View payments').click();
  // The day's report covers every method, so Ben's 6.50 is back. It still names the cashier who
  // took it, not the manager who changed it to Card.
  expect(await linesOf(page)).toEqual([`$12.00 ${cashier.displayName}`, `$6.50 ${cashier.displayName}`, ...lines]);
});
