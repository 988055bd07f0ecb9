/*
 * Follows the work on stored orders in the transaction dialog: processing, collecting, deleting a
 * collection or a status, and handing work to another store. Each piece of an item is tracked
 * under its own number, and the order's statuses follow from what was done to the pieces. The
 * tests therefore compare three things: the label on the line, the status in the dialog, and the
 * records in the backend.
 */
import { expectAccessible } from '../../screen-checks';
import { addOrder, ALICE, expect, STATUS, statuses, type StoredSale, test } from './fixtures';

const { PAID, PROGRESSED, DONE, COLLECTEDBYCUSTOMER, COMPLETED } = STATUS;

test('one shirt of three is cleaned, then all are done @main', async ({ page, backend, signIn, shell, dialog }) => {
  await addOrder(backend, { state: 'paid' });
  await signIn();
  await dialog.open(ALICE);

  // The 2 is the number of the shirt and not a count, as the list of units shows.
  await dialog.process('Shirt', 2);
  await page.getByLabel('Notes').fill('Collar scrubbed');
  await shell.answer('50% - Cleaned');
  // Half the work on one shirt of three is 50 / 3, or 16.67%.
  await expect(dialog.line('Shirt').getByRole('progressbar', { name: '16.67% processed' })).toBeVisible();
  expect(await dialog.units('Shirt')).toEqual(['#1 waiting', '#2 50% processed', '#3 waiting']);
  await expectAccessible(page, 'transaction');

  const actions = dialog.root.getByRole('button', { name: 'Transaction actions' });
  // The keyboard is used from here to the end of the action, to see that the focus returns to the
  // button that opened the menu.
  await actions.press('Enter');
  await page.getByRole('menuitem', { name: 'Mark all done!' }).press('Enter');
  await page.getByRole('button', { name: 'Mark done' }).press('Enter');
  await expect(dialog.status).toHaveText('Done');
  await expect(actions).toBeFocused();
  await dialog.line('Shirt').getByRole('button', { name: '100% processed' }).click();
  await expect(page.getByRole('listitem').filter({ hasText: 'Collar scrubbed' })).toContainText(
    /Shirt #2.*50% Cleaned by Olivia Hart/,
  );

  expect(await statuses(backend)).toEqual([[PAID, PROGRESSED, DONE]]);
  const [sale] = await backend.sales<StoredSale>();
  // Each record holds the share that was added and not the state reached, so shirt 2 has two of 50
  // while the others have one of 100.
  expect(sale?.TransactionDetails[0]?.Processes).toMatchObject([
    { Id: 2, PercentageProcessed: 50, Notes: 'Collar scrubbed', ProcessedByUserId: backend.users.owner.userId },
    { Id: 1, PercentageProcessed: 100 },
    { Id: 2, PercentageProcessed: 50 },
    { Id: 3, PercentageProcessed: 100 },
  ]);
});

test('one shirt is collected; the last two only with the payment @main', async ({
  page,
  backend,
  signIn,
  shell,
  till,
  dialog,
}) => {
  await addOrder(backend, { state: 'ready', payOnCollection: true });
  await signIn();
  await dialog.open(ALICE);

  // The first shirt may go without payment, since others stay behind.
  await dialog.collect('Shirt', 1);
  await page.getByLabel('Notes').fill('Needed tonight');
  await shell.answer('Mark collected');
  await expect(dialog.line('Shirt')).toContainText('(1 collected)');

  await dialog.collect('Shirt', 2, 3);
  // The whole order is due with the last pieces, and not just the share of these two.
  await expect(till.settlement.due).toHaveText('$19.50');
  await till.settlement.cash();
  await till.settlement.finish();
  await expect(shell.toast('Marked collected successfully!')).toBeVisible();
  await expect(dialog.status).toHaveText('Completed');
  await expect(dialog.totals).toContainText(/Paid \$19.50 by Cash.*Total due: \$0.00/);

  expect(await statuses(backend)).toEqual([expect.arrayContaining([COLLECTEDBYCUSTOMER, PAID, COMPLETED])]);
  expect(await backend.sales()).toMatchObject([
    { TransactionDetails: [{ Collections: [{ Id: 1, Notes: 'Needed tonight' }, { Id: 2 }, { Id: 3 }] }] },
  ]);
});

// Without its collection the order is no longer complete, so for the owner the last two statuses
// go as well. For the cashier everything stays. The constant assertion keeps the role names as
// literal types.
for (const [as, toast, left] of [
  ['owner', 'The collection was deleted.', [PAID, PROGRESSED, DONE]],
  ['cashier', 'You do not have permission', [PAID, PROGRESSED, DONE, COLLECTEDBYCUSTOMER, COMPLETED]],
] as const) {
  test(`the ${as} tries to delete a collection of a completed sale`, async ({ backend, signIn, shell, dialog }) => {
    await addOrder(backend, { state: 'collected' });
    await signIn({ as });
    await dialog.open(ALICE);
    await dialog.line('Shirt').getByRole('button', { name: '(3 collected)' }).click();
    await shell.answer('Delete collection of #2');
    // The cashier gets as far as this question too; the refusal comes only after the answer.
    await shell.answer('Yes, delete');

    await expect(shell.toast(toast)).toBeVisible();
    await expect(dialog.line('Shirt')).toContainText(as === 'owner' ? '(2 collected)' : '(3 collected)');
    expect(await statuses(backend)).toEqual([left]);
  });
}

test("a stale dialog keeps another till's change, and gets past a version conflict", async ({
  page,
  backend,
  signIn,
  shell,
  dialog,
}) => {
  const { TransactionId } = await addOrder(backend, { state: 'paid' });
  // Saves the current record with new notes behind the dialog's back, as another till would, so
  // the dialog's own copy is out of date.
  const changeElsewhere = async (Notes: string) =>
    backend.call('PUT', 'Transactions/1', { ...(await backend.record('Transactions', TransactionId)), Notes });
  await signIn();
  await dialog.open(ALICE);

  await changeElsewhere('No starch');
  await dialog.process('Shirt', 1);
  await shell.answer('Mark done');
  await expect(dialog.totals).toContainText('Notes: No starch');
  // The shirt was marked on the stale copy, yet the note from elsewhere is still there: one of
  // three makes 33.33%.
  await expect(dialog.line('Shirt')).toContainText('33.33% processed');

  await changeElsewhere('Fold');
  await dialog.collect('Shirt', 1);
  await shell.answer('Mark collected');
  await expect(dialog.line('Shirt')).toContainText('(1 collected)');

  await changeElsewhere('Light starch');
  await dialog.status.click();
  await shell.answer('Delete Paid');
  // Deleting a status is not merged like the work above. The till refuses, shows the newer version
  // and deletes nothing, and the same button works on the second press.
  await expect(shell.toast('the version on the server is newer')).toBeVisible();
  await expect(dialog.totals).toContainText('Notes: Light starch');
  expect(await statuses(backend)).toEqual([[PAID, PROGRESSED]]);
  await shell.answer('Delete Paid');
  await expect(page.getByRole('button', { name: 'Delete Paid' })).toHaveCount(0);
  expect(await statuses(backend)).toEqual([[PROGRESSED]]);
});

test.describe('with two stores', () => {
  test.use({ company: { stores: 2 } });

  test('the store that does outsourced work can only mark it and send it back', async ({
    backend,
    signIn,
    shell,
    till,
    dialog,
  }) => {
    const { TransactionId } = await addOrder(backend);
    await backend.patch('Transactions', TransactionId, { OutsourcedStoreId: backend.storeIds[1] });
    await signIn({ storeId: backend.storeIds[1] });
    await dialog.open(ALICE, 'outsourced-transactions');

    await expect(dialog.totals).toContainText('Outsourced from Quay Street to Northside');
    // The entries ending in "using..." are left out of the comparison. The rest must be exactly
    // these three, so paying, editing and voiding are not offered to the other store.
    expect((await dialog.offered()).filter((label) => !label.endsWith('using...'))).toEqual([
      'Mark all done!',
      'Mark all collected!',
      'Return back from Northside',
    ]);
    await dialog.choose('Mark all done!');
    await shell.answer('Mark done');
    await expect(dialog.status).toHaveText('Done');
    await dialog.choose('Return back from Northside');
    await shell.answer('Yes return');
    await expect(dialog.totals).toContainText('Transaction belongs to Quay Street');
    const isBack = { OutsourcedStoreId: null, StoreId: backend.storeId };
    expect(await backend.sales()).toMatchObject([isBack]);

    // From now on the register has a default store for outsourcing. The part payment that follows
    // must not send the returned order there again.
    const OutsourcingSettingsJson = JSON.stringify({ DefaultStoreId: backend.storeIds[1] });
    await backend.patch('Registers', 'Front counter', { OutsourcingSettingsJson }, backend.storeId);
    await signIn();
    await dialog.open(ALICE);
    await dialog.choose('Pay');
    await till.settlement.cash(3);
    await till.settlement.button('On account / Pay later').click();
    // The $3.00 is stored, the remainder stays on account, and the order still belongs to its own
    // store.
    await expect.poll(() => backend.sales()).toMatchObject([{ ...isBack, Payments: [{ Amount: 3 }] }]);
  });
});
