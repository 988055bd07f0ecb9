/*
 * Edits a saved order at one till while something else happens to it: another till changes it, the
 * line fails, or the replies get lost. Most tests start from `editOrder`, which leaves Alice's
 * order in the cart with a shirt added. They change the stored order through `ELSEWHERE` or
 * `change`, let the till save, read what the cashier is told, and compare the backend's copy.
 * Trousers cost $12.00 and a shirt $6.50, which gives the $18.50 seen throughout.
 */
import type { TestCompany } from '@backend/testing/controls-client';
import type { Page } from '@playwright/test';
import { addOrder, ALICE, expect, STATUS, statuses, test } from '../counter/saved-transaction/fixtures';
import { localRows } from '../local-rows';
import { Till } from '../pages/till';
import { TransactionDialog } from '../pages/transaction-dialog';
import { expectCharged } from './card-sale';
import { change, ELSEWHERE, loseLineDuring, openFromMenu, openSecondWindow, type Order, UPDATE } from './other-till';

test.use({ company: { cardMethods: true } });

test('of two edits that two windows make while the line fails, neither is lost unseen', async ({
  page,
  backend,
  signIn,
}) => {
  await addOrder(backend, { lines: [{ item: 'Trousers' }] });
  await signIn();
  const windows = await openSecondWindow(page, backend);
  // From the first goods on, the order is only in that window's cart.
  for (const window of windows) await openFromMenu(window, 'Edit');
  for (const [index, window] of windows.entries()) {
    const { cart, grid } = new Till(window);
    await grid.pick(['Shirt', 'Jacket'][index]);
    await expect(cart.lines).toHaveCount(2);
    await cart.pay();
  }
  // With these reads held, both saves are still under way when the line goes.
  await backend.hold({ path: 'Transactions/GetBy' });
  // Not awaited here: both presses are handed to `loseLineDuring` while they are still running. It
  // gives back the window that has to press again.
  const presses = windows.map((window) => new Till(window).pay.onAccount());
  const late = await loseLineDuring(backend, windows, presses, 'make any other change again');
  await new Till(late).pay.onAccount();
  for (const window of windows) await expect(new Till(window).summary.title).toBeVisible();

  await backend.comeBack();
  // One line from the order and one from each window: trousers, shirt and jacket. Two would mean
  // that one edit had replaced the other.
  await expect
    .poll(async () => (await backend.sales<Order>())[0].TransactionDetails, { timeout: 45_000 })
    .toHaveLength(3);
});

/** Alice's order is in the cart to be edited. */
async function editOrder(page: Page, backend: TestCompany, signIn: () => Promise<unknown>): Promise<Till> {
  await addOrder(backend, { lines: [{ item: 'Trousers' }] });
  await signIn();
  const dialog = new TransactionDialog(page);
  await dialog.open(ALICE);
  await dialog.choose('Edit');
  const till = new Till(page);
  await till.grid.pick('Shirt');
  // Waiting for the total makes sure that both lines are in the cart before the test touches the
  // order elsewhere.
  await expect(till.cart.total).toContainText('$18.50');
  return till;
}

/**
 * `what` picks the change from `ELSEWHERE` and `told` is the message it must lead to. `stored` is
 * matched in part: the arrays must have the same length, but an empty object stands for any line.
 * Added to, the order costs 30.50, of which 18.50 is paid, so 12 is due. Part paid, it has 5 +
 * 18.50 against 18.50, so -5 is due.
 */
const WHILE_OFFLINE: { what: keyof typeof ELSEWHERE; told: RegExp; stored: object[] }[] = [
  {
    what: 'added to',
    told: /That change stands.* it was: 1 × Trousers, 1 × Shirt, \$18.50 in all/,
    stored: [
      { Calc_TotalDue: 12, TransactionDetails: [{ Quantity: 2 }, { Quantity: 1 }], Payments: [{ Amount: 18.5 }] },
    ],
  },
  {
    what: 'part paid',
    told: /overpaid by \$5.00, which must be given back/,
    stored: [{ Calc_TotalDue: -5, TransactionDetails: [{}, {}], Payments: [{ Amount: 5 }, { Amount: 18.5 }] }],
  },
  {
    what: 'voided',
    told: /voided\. \$18.50 by Cash, taken here while offline, must be given back/,
    stored: [{ TransactionStatuses: [{ Status: STATUS.VOIDED }], Payments: [{ Amount: 18.5 }] }],
  },
  { what: 'deleted', told: /deleted .* \$18.50 by Cash was not recorded, and must be given back/, stored: [] },
];

for (const { what, told, stored } of WHILE_OFFLINE) {
  test(`an order that is edited and paid offline, and ${what} elsewhere`, async ({ page, backend, signIn, shell }) => {
    const till = await editOrder(page, backend, signIn);
    await backend.goDown();
    await expect(shell.offlineBanner).toBeVisible();
    await till.cart.pay();
    await till.pay.cash();
    await expect(till.summary.title).toBeVisible();

    // The change goes straight to the backend while the till is still offline, so the till can
    // only learn of it after `comeBack`.
    await ELSEWHERE[what](backend);
    await backend.comeBack();
    await expect(page.getByRole('dialog').last()).toContainText(told, { timeout: 45_000 });
    await shell.answer('OK');
    // One message has to be enough; a second dialog after the first would fail here.
    await expect(page.getByRole('dialog')).toHaveCount(0);
    // A local row marked 'Sync' is waited out first, so the backend is compared after the till has
    // finished with it.
    await expect
      .poll(() => localRows(page, backend.storeId, 'Transactions'))
      .not.toContainEqual(expect.objectContaining({ SyncStatus: 'Sync' }));
    expect(await backend.sales()).toMatchObject(stored);
  });
}

test('the cashier hears of in-store credit that was spent both offline and elsewhere', async ({
  page,
  backend,
  signIn,
  shell,
  till,
}) => {
  const { ContactId } = await backend.record('Contacts', 'Ben Carter');
  await signIn();
  await till.cart.chooseCustomer('Ben Carter');
  await till.grid.pick('Trousers');
  await backend.goDown();
  await expect(shell.offlineBanner).toBeVisible();
  await till.cart.pay();
  await till.pay.by('Store credit');
  await expect(till.summary.title).toBeVisible();

  // Of the 25, 20 goes elsewhere and 12 was spent offline, which makes the -7 in the message.
  await backend.call('POST', 'InStoreCredits', { ContactId, Amount: -20 });
  await backend.comeBack();
  await expect(page.getByRole('dialog')).toContainText('the balance is now -$7.00.', { timeout: 45_000 });
});

test('an edit is left on account although another till has taken a payment', async ({
  page,
  backend,
  signIn,
  shell,
}) => {
  const till = await editOrder(page, backend, signIn);
  await till.cart.pay();
  // Done with the pay page already open, so the till still believes that 18.50 is owing. The 5
  // paid elsewhere leaves 13.50.
  await ELSEWHERE['part paid'](backend);
  await till.pay.onAccount();
  await expect(page.getByRole('dialog')).toContainText('$13.50 is still owing.');
  await shell.answer('OK');
  await expect(till.summary.title).toBeVisible();
  expect(await backend.sales()).toMatchObject([
    { Calc_TotalDue: 13.5, TransactionDetails: [{}, {}], Payments: [{ Amount: 5 }] },
  ]);
});

test('an edit does not take off what another till has handed over meanwhile', async ({
  page,
  backend,
  signIn,
  shell,
}) => {
  const till = await editOrder(page, backend, signIn);
  await page.getByRole('button', { name: 'Delete Trousers' }).click();
  await expect(till.cart.lines).toHaveText([/Shirt/]);
  // The stored line is marked as collected while the cart has already dropped it. The spread keeps
  // its other fields as they are.
  await change(backend, ({ TransactionDetails: [line] }) => ({
    TransactionDetails: [{ ...line, Collections: [{ Id: 1 }] }],
  }));
  await till.cart.pay();
  await till.pay.onAccount();
  await expect(page.getByRole('dialog')).toContainText('Check it, and make any other change again.');
  await shell.answer('OK');
  // The first press only brings the message; the second saves. Both lines are then on the order,
  // at 18.50 in all, with the collection kept.
  await till.pay.onAccount();
  await expect(till.summary.title).toBeVisible();
  expect(await backend.sales()).toMatchObject([
    { Calc_TotalDue: 18.5, TransactionDetails: [{ Collections: [{ Id: 1 }] }, {}] },
  ]);
});

test('an edit goes on after the replies to its save were lost', async ({ page, backend, signIn, shell }) => {
  const till = await editOrder(page, backend, signIn);
  await till.cart.pay();
  // The saves arrive but their answers do not, so the till reports an error for an edit that may
  // already be stored.
  await backend.dropReply({ ...UPDATE, times: 11 });
  await till.pay.onAccount();
  await expect(shell.toast('Error saving the transaction.')).toBeVisible({ timeout: 60_000 });

  await shell.goTo('transact/cart');
  await till.grid.pick('Trousers');
  await till.cart.pay();
  await till.pay.cash();
  await expect(till.summary.title).toBeVisible();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  // Three lines, and not four: the shirt must not be added again by the second save. 12 + 6.50 +
  // 12 is the 30.50 paid, and the till must not take its own earlier save for another till's.
  expect(await backend.sales()).toMatchObject([
    { Calc_TotalDue: 0, TransactionDetails: [{}, {}, {}], Payments: [{ Amount: 30.5 }] },
  ]);
});

test('an edit with a charged card is parked on the version that another till has saved', async ({
  page,
  backend,
  signIn,
  shell,
}) => {
  const till = await editOrder(page, backend, signIn);
  await till.cart.pay();
  await till.pay.by('Countertop terminal', 10);
  await expect(shell.toast('Payment added.')).toBeVisible();
  await ELSEWHERE['added to'](backend);

  await till.cart.saleMenu('Park');
  await expect(page.getByRole('dialog')).toContainText('$20.50 is still owing. Its payments and new lines were kept.');
  await shell.answer('OK');
  // The first attempt ended in the message: 30.50 less the 10 on the card leaves 20.50. Only this
  // one empties the cart, and the card must still have been charged just once.
  await till.cart.saleMenu('Park');
  await expect(till.cart.lines).toHaveCount(0);
  await expectCharged(backend, [10]);
  expect(await statuses(backend)).toEqual([expect.arrayContaining([STATUS.PARKED])]);
});
