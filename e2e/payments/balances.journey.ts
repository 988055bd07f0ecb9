/*
 * Checks that a till counts a customer's in-store credit correctly while the ledgers lag behind.
 * Each test starts with the ledgers held and a user signed in, spends or changes Ben's $25.00, and
 * checks what the till shows. `creditAfterwards` then releases the ledgers and reads the balance
 * that everything adds up to. Tests with a second device sign it in themselves.
 */
import type { TestCompany } from '@backend/testing/controls-client';
import { expect, test } from '../fixtures';
import { ContactEditor } from '../pages/contact-editor';
import { Shell } from '../pages/shell';
import { Till } from '../pages/till';
import { TransactionDialog } from '../pages/transaction-dialog';

// The ledgers are held back, as the real service holds them for up to a minute. Ben Carter has $25.00 in credit.

const BEN = 'Ben Carter';

// Held before the sign-in, so that nothing the test does reaches the balance until it is released.
test.beforeEach(async ({ backend, signIn }) => {
  await backend.holdLedgers();
  await signIn();
});

/** Trousers for $12.00, up to the pay page. */
async function ringUp(till: Till): Promise<void> {
  await till.cart.chooseCustomer(BEN);
  await till.grid.pick('Trousers');
  await till.cart.pay();
}

/**
 * Call it last: it ends the hold that the test depends on.
 */
async function creditAfterwards(backend: TestCompany): Promise<unknown> {
  await backend.releaseLedgers();
  return (await backend.record('Contacts', BEN))['InStoreCredits'];
}

test('credit pays for no more orders than it covers', async ({ backend, shell, till }) => {
  // Each sale takes $12.00, so the till must show 25, then 13, and then 1, although the ledger has
  // not moved. The $1.00 cannot pay for a third order and stays.
  for (const left of ['$25.00', '$13.00']) {
    await ringUp(till);
    await expect(till.pay.method('Store credit')).toContainText(left);
    await till.pay.by('Store credit');
    await till.summary.finish();
  }
  await ringUp(till);
  await expect(till.pay.method('Store credit')).toContainText('$1.00');
  await till.pay.by('Store credit');
  await expect(shell.toast('Maximum amount can be paid by in-store credit is:$1.00')).toBeVisible();
  expect(await creditAfterwards(backend)).toBe(1);
});

test('credit that was just given is there to be spent', async ({ page, backend, shell, till }) => {
  await till.cart.chooseCustomer(BEN);
  await till.cart.customerMenu('In-store credit: $25.00');
  await page.getByLabel('Credit amount').fill('20');
  await page.getByRole('combobox', { name: 'Reason' }).click();
  await page.getByRole('option', { name: 'Goodwill' }).click();
  await shell.answer('Apply credit');
  await till.cart.saleMenu('Cancel');

  // Going back from the pay page keeps the first pair in the cart. With two more, three pairs cost
  // $36.00, which is more than the old $25.00 but within 25 + 20, and leaves 9.
  await ringUp(till);
  await shell.goTo('transact/cart');
  await till.grid.pick('Trousers');
  await till.grid.pick('Trousers');
  await till.cart.pay();
  await till.pay.by('Store credit');
  await till.summary.finish();
  expect(await creditAfterwards(backend)).toBe(9);
});

test("the customer's editor shows what they have now, and saves only what is changed in it", async ({
  page,
  backend,
  till,
}) => {
  const { ContactId } = await backend.record('Contacts', BEN);
  await backend.call('POST', 'InStoreCredits', { ContactId, Amount: -12 });
  await till.cart.chooseCustomer(BEN);
  const editor = new ContactEditor(page);
  const credit = editor.field('Total in-store credit');
  // The first round changes only the name and must leave the credit alone, so the second still
  // finds 13.00. The second sets it to 20, which makes the one call expected below.
  for (const change of [undefined, '20']) {
    await till.cart.customerMenu(`Edit ${BEN}`);
    await expect(credit).toHaveValue('13.00');
    await editor.field('Middle name').fill(`J ${change}`);
    if (change) {
      await credit.fill(change);
      await editor.choose('Reason for the credit change', 'Goodwill');
    }
    await editor.save();
  }
  await expect.poll(() => backend.calls('InStoreCredits')).toHaveLength(1);
  expect(await creditAfterwards(backend)).toBe(20);
});

test('two tills spend a balance once, and hear of it when they were too close for that', async ({
  otherDevice: page,
  backend,
  signIn,
  till,
}) => {
  await signIn({ on: page, register: 'Fitting room' });
  const [other, shell] = [new Till(page), new Shell(page)];

  const { ContactId } = await backend.record('Contacts', BEN);
  await backend.call('POST', 'InStoreCredits', { ContactId, Amount: -5 });
  // Both stand on the pay page with $20.00 to spend before either pays. The first order takes 12,
  // which leaves the other till 8.
  await Promise.all([ringUp(till), ringUp(other)]);
  await till.pay.by('Store credit');
  await till.summary.finish();
  await other.pay.by('Store credit');
  await expect(shell.toast('Maximum amount can be paid by in-store credit is:$8.00')).toBeVisible();

  await other.pay.by('Store credit', 8);
  await expect(other.pay.amount).toHaveValue('4.00');
  // The other till has put $8.00 on its order but not saved it. This sale spends the same 8 and is
  // saved first, so the other's cash completes an order that takes the balance to -8.
  await ringUp(till);
  await till.pay.by('Store credit', 8);
  await till.pay.cash();
  await till.summary.finish();
  await other.pay.cash();
  await expect(page.getByRole('dialog')).toContainText('the balance is now -$8.00');
  expect(await creditAfterwards(backend)).toBe(-8);
});

test('a void that two tills finish gives the credit back once', async ({
  page,
  otherDevice,
  backend,
  signIn,
  shell,
  till,
}) => {
  await ringUp(till);
  await till.pay.by('Store credit');
  await till.summary.finish();
  const order = new TransactionDialog(page);
  await order.open(BEN);
  await backend.hold({ path: 'Transactions', method: 'POST', times: 1 });
  await order.choose('Void');
  await shell.answer('Yes, void');
  // The second till may only start once the first one's void is on its way and held.
  await expect.poll(async () => (await backend.calls('Transactions')).at(-1)?.outcome).toBe('held');

  await signIn({ on: otherDevice, register: 'Fitting room' });
  const sameOrder = new TransactionDialog(otherDevice);
  await sameOrder.open('Total: $12.00');
  await sameOrder.choose('Void');
  // The other device comes first, since the page's own void is held until the release at the end
  // of the first round.
  for (const tab of [otherDevice, page]) {
    await expect(new Shell(tab).toast('Transaction voided')).toBeVisible();
    await backend.release();
  }
  // The order took 12 of the 25, and one void brings it back to 25; a second refund would make it
  // 37.
  expect([await creditAfterwards(backend), await backend.sales()]).toMatchObject([25, { length: 2 }]);
});
