/*
 * Browser journeys that take money for a sale or order after it was made, then compare the screen
 * with what the backend stored. A sale reaches that state on account, as a layby, or as an order
 * added straight to the backend; the settlement panel then takes one or more payments and saves
 * them. The final check is usually on books(), which gives the amounts paid and the run of
 * statuses. Several journeys break the connection or the save on purpose, so the order of fault,
 * payment and check matters in them.
 */
import { TriggerAction } from '@model/templates/trigger-action';
import { localRows } from '../../local-rows';
import type { Till } from '../../pages/till';
import { expectAccessible } from '../../screen-checks';
import { addOrder, expect, test } from '../saved-transaction/fixtures';
import { books, GOODS, ringUp, saves } from './sales';

test.use({ company: { cardMethods: true } });

/** Sells trousers on account, and opens their settlement from the summary. */
async function settleOnAccount(till: Till, entry: 'Mark collected' | 'Pay'): Promise<void> {
  // Trousers cost $12.00, the sum that the callers' later amounts add up to. The entry decides
  // more than the button pressed: after 'Mark collected' the books gain COLLECTEDBYCUSTOMER along
  // with the payment.
  await ringUp(till, 'Dry cleaning', ['Trousers'], 'Alice Morgan');
  await till.pay.onAccount();
  await till.summary.choose(entry);
}

test('a sale on account is paid later: part cash, removed again, then in full @main', async ({
  page,
  backend,
  signIn,
  shell,
  till,
  dialog,
}) => {
  const { settlement } = till;
  await signIn();
  await ringUp(till, 'Shop', GOODS, 'Alice Morgan');
  await till.pay.onAccount();
  await till.summary.finish();
  await dialog.open('Alice Morgan');
  await dialog.choose('Pay');

  // The goods come to $42.00. Cash of 10 leaves 32.00, which the amount field then offers as the
  // next payment; removing the payment brings the due sum back to 42.
  await expect(settlement.due).toHaveText('$42.00');
  await settlement.cash(10);
  await expect(shell.toast('Payment added. $32.00 remaining.')).toBeVisible();
  await expect(settlement.amount).toHaveValue('32.00');
  await expectAccessible(page, 'settle-transaction');
  await settlement.button('Cancel').click();
  await shell.answer('Keep');
  await settlement.button('Remove payment').click();
  await expect(settlement.due).toHaveText('$42.00');

  // Handing over 50 for a due sum of 42 gives 8 in change. The books below hold 42, not 50,
  // because change is no payment.
  await settlement.cash(50);
  await expect(settlement.root).toContainText('Automated actions: 0');
  await settlement.finish();
  await expect(page.getByRole('dialog', { name: 'Total change due: $8.00' })).toBeVisible();
  await shell.answer('OK');
  await expect(dialog.status).toContainText('Completed');
  expect(await books(backend)).toEqual([{ paid: [42], statuses: ['ONACCOUNT', 'PAID', 'COMPLETED'] }]);
  // One PUT for the whole settlement: the cash payment that was added and removed again never
  // reached the backend as a save of its own.
  expect(await saves(backend, 'PUT')).toBe(1);
});

test('a collection keeps a charged card through Cancel and a failed save', async ({
  page,
  backend,
  signIn,
  shell,
  till,
}) => {
  const { settlement } = till;
  await signIn();
  await settleOnAccount(till, 'Mark collected');

  await settlement.by('Pay terminal', 5);
  await expect(settlement.windowPayments).toContainText('Refund through Refund / Return after saving');
  // The charge of 5 has to be in the local row before anything is saved to the backend, because
  // money taken from a card can't be dropped with the window. That is also why Cancel is refused
  // next.
  await expect
    .poll(() => localRows(page, backend.storeId, 'Transactions'))
    .toMatchObject([{ SyncStatus: 'Modified', Payments: [{ Amount: 5 }] }]);
  await settlement.button('Cancel').click();
  await expect(shell.toast('This transaction has card payment(s).')).toBeVisible();

  // The failure is a reply of status 200 without a body, so the app has to judge the save by its
  // content and not by its status. It applies once, which lets the later Save go through.
  await backend.fail({ path: 'Transactions', method: 'PUT', status: 200, body: null, times: 1 });
  // 20 is asked for, but 7 is still due of 12 after the first 5, and 7 is what the terminal
  // charges. The failed save must not lead to a third charge when Save is pressed.
  await settlement.by('Pay terminal', 20);
  await expect(shell.toast('Error saving the transaction.')).toBeVisible();
  await settlement.button('Save').click();
  await settlement.finish();

  expect(await backend.charges()).toMatchObject([{ amount: 5 }, { amount: 7 }]);
  expect(await books(backend)).toEqual([
    { paid: [5, 7], statuses: ['COLLECTEDBYSTORE', 'ONACCOUNT', 'COLLECTEDBYCUSTOMER', 'PAID'] },
  ]);
});

test('a payment that was saved after all is not taken for cancelled', async ({
  page,
  backend,
  signIn,
  shell,
  till,
}) => {
  const { settlement } = till;
  await signIn();
  await settleOnAccount(till, 'Pay');
  // The PUTs take effect but their replies get lost, so the app sees failures while the backend
  // already holds the payment. The long wait below leaves time for repeated attempts before Save
  // is offered.
  await backend.dropReply({ path: 'Transactions', method: 'PUT', times: 11 });
  await settlement.cash();
  await expect(settlement.button('Save')).toBeVisible({ timeout: 60_000 });

  await settlement.button('Cancel').click();
  await shell.answer('Close without saving');
  // Closing without saving has to look at what the backend really holds. Otherwise the cashier
  // would hand back $12.00 that is booked as paid.
  await expect(page.getByRole('dialog', { name: 'Transaction saved' })).toContainText(
    '1 was saved after all, with $12.00 paid.',
  );
  expect(await books(backend)).toMatchObject([{ paid: [12] }]);
});

test('cash that was taken for an order outlives the loss of the line', async ({
  backend,
  signIn,
  shell,
  till,
  dialog,
}) => {
  const { settlement } = till;
  await addOrder(backend, { lines: [{ item: 'Trousers' }] });
  await signIn();
  await dialog.open('Alice Morgan');
  await dialog.choose('Pay');
  // The line drops between two payments: 7 of 12 is entered while online, and the remaining 5
  // after the offline banner shows.
  await settlement.cash(7);
  await expect(settlement.due).toHaveText('$5.00');
  await backend.goDown();
  await expect(shell.offlineBanner).toBeVisible();
  await settlement.cash();
  await settlement.finish();
  await expect(settlement.root).toBeHidden();

  await backend.comeBack();
  // Both payments must arrive as two amounts, neither lost nor merged. Polling is needed because
  // the app sends them in its own time once the line is back.
  await expect.poll(() => books(backend), { timeout: 45_000 }).toMatchObject([{ paid: [7, 5] }]);
});

test('each layby instalment has its own status, and "More options" leads to the sale screen @main', async ({
  page,
  backend,
  signIn,
  till,
}) => {
  const { settlement } = till;
  await signIn();
  await ringUp(till, 'Shop', GOODS, 'Alice Morgan');
  await till.pay.cash(12);
  await expect(till.pay.amount).toHaveValue('30.00');
  await till.pay.layby();
  await till.summary.choose('Pay');
  await settlement.cash(10);
  await settlement.button('Save instalment').click();
  await settlement.finish();
  // The second LAYBY belongs to the instalment of 10. A payment that doesn't clear the balance
  // adds a status of the same kind and not PAID.
  expect(await books(backend)).toEqual([{ paid: [12, 10], statuses: ['LAYBY', 'LAYBY'] }]);

  await till.summary.choose('Pay');
  await settlement.button('More options').click();
  await expect(page).toHaveURL(/transact\/cart/);
  await till.cart.pay();
  // 42 less 12 and 10 leaves 20.00, so the sale screen has to count the instalments taken in the
  // settlement panel.
  await expect(till.pay.amount).toHaveValue('20.00');
});

test('a layby takes on work and stays one, and can still be edited once it is paid off', async ({
  backend,
  signIn,
  till,
}) => {
  await signIn();
  await ringUp(till, 'Shop', ['Cedar hanger'], 'Alice Morgan');
  await till.pay.cash(5);
  await till.pay.layby();
  await till.summary.choose('Edit');
  await till.grid.showLayout('Dry cleaning');
  await till.grid.pick('Trousers');
  await till.cart.pay();
  await till.pay.layby();
  await till.summary.choose('Pay');
  // The hanger and the trousers cost 12 each. Of the 24 in total 5 was paid before the edit, which
  // leaves 19.
  await expect(till.settlement.due).toHaveText('$19.00');
  await till.settlement.cash();
  await till.settlement.finish();

  await till.summary.choose('Edit');
  await till.cart.pay();
  await till.pay.save();
  await expect(till.summary.title).toBeVisible();
  // Adding dry cleaning brings in COLLECTEDBYSTORE, yet LAYBY follows it again. The last EDITED
  // comes after PAID, and the payments stay 5 and 19.
  expect(await books(backend)).toEqual([
    { paid: [5, 19], statuses: ['LAYBY', 'EDITED', 'COLLECTEDBYSTORE', 'LAYBY', 'PAID', 'EDITED'] },
  ]);
});

test('a role that may not take payments can only collect', async ({ backend, signIn, till }) => {
  const { settlement } = till;
  await backend.setPermissions('Owner', { 345: false });
  await signIn();
  await settleOnAccount(till, 'Mark collected');

  await expect(settlement.root).toContainText('You do not have permission to mark transactions paid.');
  // The list is compared as a whole, so a payment button that still showed for this role would
  // fail the test.
  await expect(settlement.root.getByRole('button')).toHaveText(['Mark collected only', 'Cancel']);
  await settlement.button('Mark collected only').click();
  await expect(settlement.root).toBeHidden();
  expect(await books(backend)).toEqual([
    { paid: [], statuses: ['COLLECTEDBYSTORE', 'ONACCOUNT', 'COLLECTEDBYCUSTOMER'] },
  ]);
});

test('what a register action marks upon collection is saved too', async ({ backend, signIn, till }) => {
  const markDone = { Name: 'Mark done', Type: 4, TriggerAction: TriggerAction.ALL_ITEMS_COLLECTION };
  const { ActionId } = await backend.add('Actions', markDone);
  // A register keeps its actions as a JSON string of ids, so the action has to be added first to
  // have an id to refer to.
  await backend.patch('Registers', 'Front counter', { Actions: JSON.stringify([ActionId]) });
  await signIn();
  await settleOnAccount(till, 'Mark collected');
  await till.settlement.cash();
  await till.settlement.finish();
  expect(await books(backend)).toEqual([
    { paid: [12], statuses: expect.arrayContaining(['COLLECTEDBYCUSTOMER', 'PAID', 'DONE']) },
  ]);
});
