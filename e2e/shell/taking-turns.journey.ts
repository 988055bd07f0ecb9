/*
 * Follows sales through several hands and checks who is credited with them. The first journey lets
 * cashier, manager and owner ring up, continue, settle, edit and duplicate each other's sales,
 * then compares the dialog, the printed receipt, the productivity report and a refund. The second
 * checks who may give money back. The steps build on one another, since later ones find a sale by
 * its customer or its total.
 */
import type { StaffRole } from '@backend/testing/controls-types';
import { expect, test } from '../desktop/fixtures';
import { EmployeeReportsPage } from '../pages/employee-reports';
import { TransactionDialog } from '../pages/transaction-dialog';

test('every sale counts for whoever sold it, however the till changes hands', async ({
  page,
  backend,
  printer,
  signIn,
  shell,
  pinPad,
  till,
}) => {
  test.setTimeout(120_000);
  const dialog = new TransactionDialog(page);
  // Waits for the new name and for the cart, so that the next step cannot still run under the
  // previous user.
  const turnOf = async (who: StaffRole) => {
    await shell.switchUser();
    await pinPad.enter(backend.users[who].pin);
    await expect(shell.toolbar).toContainText(backend.users[who].displayName);
    await expect(page).toHaveURL(/transact\/cart/);
  };
  const add = async (item: string) => {
    await till.grid.showLayout('Shop');
    await till.grid.pick(item);
  };
  const ringUp = async (customer: string, item: string) => {
    await till.cart.chooseCustomer(customer);
    await add(item);
  };
  const payInCash = async () => {
    await till.cart.pay();
    await till.pay.cash();
    await till.summary.finish();
  };
  // Sends receipts to the fixture's printer, whose jobs are read below.
  await backend.patch('PrintTemplates', 'Receipt', { PrinterInterface: 2, PrinterName: printer.address });
  await signIn();

  await turnOf('cashier');
  await ringUp('Alice Morgan', 'Cedar hanger');
  await payInCash();
  await ringUp('Ben Carter', 'Lint roller');
  await till.cart.saleMenu('Park / Hold');
  // The parked sale has to leave the cart before the user changes, or the next customer could be
  // put on it.
  await expect(till.cart.lines).toHaveCount(0);

  await turnOf('manager');
  await ringUp('Daniel Okafor', 'Garment bag');
  await till.cart.pay();
  // Pays 4 of the 9.00 and leaves 5.00 for the owner to settle later. The whole 9.00 still counts
  // for the manager.
  await till.pay.by('Cash', 4);
  await till.pay.layby();
  await till.summary.finish();
  await dialog.open('Ben Carter');
  await dialog.choose('Continue');
  await payInCash();

  await turnOf('owner');
  await dialog.open('Daniel Okafor');
  await dialog.choose('Pay');
  await till.settlement.cash();
  await till.settlement.finish();
  await dialog.close();
  await dialog.open('Ben Carter');
  await dialog.choose('Edit');
  await add('Wool wash');
  await payInCash();
  await dialog.open('Alice Morgan');
  // A duplicate is a sale of its own and counts for the owner who makes it, whereas the edit above
  // leaves Ben Carter's sale with the cashier.
  await dialog.choose('Duplicate');
  await add('Collar stays');
  await payInCash();

  const { owner, manager, cashier } = backend.users;
  // The cashier's two sales, 12.00 and 20.00, make up the 32.00 of the report below, although
  // others took money for one of them and added to it.
  for (const [total, { displayName }] of [
    ['$12.00', cashier],
    ['$20.00', cashier],
    ['$9.00', manager],
    ['$16.00', owner],
  ] as const) {
    await dialog.open(total);
    await expect(dialog.root).toContainText(`by ${displayName}`);
    await dialog.choose('Print using...', 'Receipt');
    // Printing ends some time after the click, so the latest job is read again until it bears the
    // right name.
    await expect.poll(() => String(printer.jobs.at(-1))).toContain(`served by ${displayName}`);
    await dialog.close();
  }

  const report = new EmployeeReportsPage(page);
  await shell.visit('reports/employees/productivity');
  for (const [{ displayName }, sold] of [
    [cashier, '$32.00'],
    [manager, '$9.00'],
    [owner, '$16.00'],
  ] as const)
    await expect(report.cell(displayName, 'TransactionsAmount')).toHaveText(sold);

  // What is taken back comes off the figures of whoever sold it.
  await dialog.open('$16.00');
  await dialog.choose('Refund / Return');
  await expect(till.cart.lines).toHaveCount(2);
  await turnOf('cashier');
  await payInCash();
  // The cashier hands out the money, yet the return is booked under the owner, who made the sale
  // of 16.00.
  await expect.poll(async () => (await backend.sales()).at(-1)).toMatchObject({ InsertedBy: owner.userId });
});

test('an edited sale gives money back only under a PIN with the right to', async ({
  page,
  backend,
  signIn,
  shell,
  pinPad,
  till,
}) => {
  const dialog = new TransactionDialog(page);
  // Paid in full beforehand, so that taking out the trousers leaves money to give back.
  await backend.addOrder({ customer: 'Alice Morgan', lines: [{ item: 'Shirt' }, { item: 'Trousers' }], state: 'paid' });
  await signIn({ as: 'cashier' });
  await dialog.open('Alice Morgan');
  await dialog.choose('Edit');
  await till.cart.line('Trousers').getByRole('button', { name: 'Delete Trousers' }).click();
  await till.cart.pay();
  await till.pay.cash();
  await expect(shell.toast('You do not have permission to give money back.')).toBeVisible();

  // The refused cart is not rebuilt: the manager's PIN takes it over as it stands.
  await shell.switchUser();
  await pinPad.enter(backend.users.manager.pin);
  await till.cart.pay();
  await till.pay.cash();
  await till.summary.finish();
  // The empty object lets the first payment be anything; what matters is that a second one of -12
  // follows on the same sale.
  expect(await backend.sales()).toMatchObject([{ Payments: [{}, { Amount: -12 }] }]);
});
