/*
 * Breaks off sales, payments, voids and returns by reloading or closing the window at a bad
 * moment, and checks that the next window resumes or reports them without moving money twice. The
 * backend client decides what becomes of a request: it can be held, swallowed, refused or lose its
 * reply. The next window shares the browser context, and with it the local data that the old one
 * left. Tests therefore wait until a note, a row or a request has arrived before they cut the
 * window off.
 */
import type { TestCompany } from '@backend/testing/controls-client';
import type { OrderState } from '@backend/testing/controls-types';
import { LocalKey } from '@core/databases/local-key';
import type { BrowserContext, Page } from '@playwright/test';
import { localRows } from '../../local-rows';
import { PinPad } from '../../pages/pin-pad';
import { Shell } from '../../pages/shell';
import { Till } from '../../pages/till';
import { expectCharged, ringUp, TOTAL } from '../../payments/card-sale';
import { changeStoreUser, sessionValue } from '../../session';
import { TransactionDialog } from '../../pages/transaction-dialog';
import { addOrder, ALICE, expect, STATUS, type StoredSale, test } from '../saved-transaction/fixtures';

test.use({ company: { cardMethods: true } });
// Most of these start the application three times.
test.slow();

/**
 * Loads the application afresh and signs the owner in, returning when the tiles are there. Given a
 * page that is already in use, it works as a reload, and several tests use it that way.
 */
async function takeCounter(page: Page, backend: TestCompany): Promise<Till> {
  await page.goto('/app/pin');
  await new PinPad(page).enter(backend.users.owner.pin);
  const till = new Till(page);
  await expect(till.grid.tiles.first()).toBeVisible();
  return till;
}

/**
 * Makes a whole sale in a window that shares its storage with the first. It begins with an empty
 * cart and ends without a dialog, so neither the cart nor a warning of the first window may turn
 * up here.
 */
async function sellInSecondWindow(context: BrowserContext, backend: TestCompany): Promise<void> {
  const page = await context.newPage();
  const till = await takeCounter(page, backend);
  await till.grid.pick('Shirt');
  await expect(till.cart.lines).toHaveCount(1);
  await till.cart.pay();
  await till.pay.cash();
  await till.summary.finish();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await page.close();
}

test('a window that dies while the terminal works leaves a warning, which stands until it is answered', async ({
  page,
  context,
  backend,
  signIn,
  shell,
  pinPad,
  till,
}) => {
  await backend.scriptTerminal({ outcome: 'approve' });
  // The terminal approves but the answer stays away, so the window cannot know that the card was
  // charged.
  await backend.hold({ path: 'PaymentProcessors' });
  await signIn();
  await ringUp(till);
  await till.pay.by('Countertop terminal');
  // The charge must exist before the window goes, or there would be nothing to warn about.
  await expect.poll(() => backend.charges()).toHaveLength(1);
  await sellInSecondWindow(context, backend);

  await page.reload();
  await pinPad.enter(backend.users.owner.pin);
  await expect(page.getByRole('dialog', { name: 'Unable to verify the payment' })).toContainText(
    'The window closed during a card payment of $26.50 (Countertop terminal).',
  );
  // Going to another page first shows that the warning outlasts that. The answer is what empties
  // the stored list.
  await shell.visit('tools/menu');
  await shell.answer('OK');
  await expect.poll(() => sessionValue(page, LocalKey.InterruptedWork)).toEqual([]);
});

test('cash that was taken for a saved order is not forgotten when the window dies before it is saved', async ({
  page,
  backend,
  signIn,
  shell,
  pinPad,
  till,
  dialog,
}) => {
  const notes = () => sessionValue(page, LocalKey.InterruptedWork);
  await addOrder(backend);
  await signIn();
  await dialog.open(ALICE);
  await dialog.choose('Pay');
  await till.settlement.cash(5);
  // The reload must not be quicker than the note, or nothing would be left to warn from.
  await expect.poll(notes).toHaveLength(1);
  await page.reload();
  await pinPad.enter(backend.users.owner.pin);
  await expect(page.getByRole('dialog', { name: 'Payment interrupted' })).toContainText('while 1 was being paid');
  await shell.answer('OK');

  await dialog.open(ALICE);
  await dialog.choose('Pay');
  await till.settlement.cash();
  await till.settlement.finish();
  // Finishing the payment of the order also clears what was noted on the way.
  await expect.poll(notes).toEqual([]);
});

test('an unpaid cart comes back after a reload, to its own cashier and in one window only', async ({
  page,
  context,
  backend,
  signIn,
  shell,
  pinPad,
  till,
}) => {
  await signIn();
  await till.cart.chooseCustomer(ALICE);
  await till.grid.pick('Shirt');
  await expect(till.cart.lines).toHaveCount(1);
  // Sold while the first window still has its cart. This is one of the two sales counted at the
  // end.
  await sellInSecondWindow(context, backend);

  await page.reload();
  // The manager comes first and must find an empty cart, and that visit must not cost the owner
  // hers.
  await pinPad.enter(backend.users.manager.pin);
  await expect(till.grid.tiles.first()).toBeVisible();
  await expect(till.cart.lines).toHaveCount(0);
  await page.reload();
  await pinPad.enter(backend.users.owner.pin);
  await expect(till.cart.lines).toHaveText([/Shirt/]);
  await expect(till.cart.customer).toContainText(ALICE);

  const other = await context.newPage();
  // The same owner in another window gets nothing, as the first window still has the cart.
  expect(await (await takeCounter(other, backend)).cart.lines.count()).toBe(0);
  await till.cart.pay();
  await till.pay.cash();
  await till.summary.finish();
  await expect(till.cart.lines).toHaveCount(0);
  await page.reload();
  await pinPad.enter(backend.users.owner.pin);
  // The tiles show that the counter has loaded. An empty cart would otherwise prove nothing.
  await expect(till.grid.tiles.first()).toBeVisible();
  await expect(shell.toast('was not saved')).toBeHidden();
  await expect(till.cart.lines).toHaveCount(0);
  expect(await backend.sales()).toHaveLength(2);
});

test('after a reload each window has its own cart again, also the edits of a saved order', async ({
  page,
  context,
  backend,
  signIn,
  pinPad,
  till,
  dialog,
}) => {
  await addOrder(backend);
  await signIn();
  await dialog.open(ALICE);
  await dialog.choose('Edit');
  await expect(till.cart.lines).toHaveCount(1);
  await till.grid.pick('Jacket');
  await expect(till.cart.lines).toHaveText([/Shirt/, /Jacket/]);
  const other = await context.newPage();
  const otherTill = await takeCounter(other, backend);
  await otherTill.grid.pick('Trousers');
  await expect(otherTill.cart.lines).toHaveCount(1);
  // A line is written a moment after it is shown.
  await expect.poll(() => localRows(page, backend.storeId, 'Transactions')).toHaveLength(2);

  // Both windows reload together and the same owner signs in to both, so the user alone cannot
  // tell which cart belongs where.
  await Promise.all([page.reload(), other.reload()]);
  await pinPad.enter(backend.users.owner.pin);
  await expect(till.cart.lines).toHaveText([/Shirt/, /Jacket/]);
  await new PinPad(other).enter(backend.users.owner.pin);
  await expect(otherTill.cart.lines).toHaveText([/Trousers/]);

  await till.cart.pay();
  await till.pay.cash();
  await till.summary.finish();
  await expect(till.cart.lines).toHaveCount(0);
  // One stored order with the shirt and the jacket. The other window's trousers were never paid
  // and are no second sale.
  expect(await backend.sales()).toMatchObject([{ Calc_TotalDue: 0, TransactionDetails: [{}, {}] }]);
});

test('a sale that a manager has corrected comes back to its cashier after a reload', async ({
  page,
  backend,
  signIn,
  shell,
  pinPad,
  till,
}) => {
  const { cashier, manager } = backend.users;
  // Polls the local rows until one lists exactly these users, in this order: the cashier alone at
  // first, then the cashier and the manager.
  const expectCartOf = (...cartOf: string[]) =>
    expect
      .poll(() => localRows(page, backend.storeId, 'Transactions'))
      .toContainEqual(expect.objectContaining({ cartOf }));
  await signIn({ as: 'cashier' });
  await till.grid.pick('Shirt');
  // It takes a tenth of a second, which no thumb is quick enough to beat.
  await expectCartOf(cashier.userId);
  await shell.switchUser();
  await pinPad.enter(manager.pin);
  await till.grid.pick('Trousers');
  await expect(till.cart.lines).toHaveCount(2);
  // The cashier keeps a place in the list beside the manager, and so gets the cart back with both
  // lines.
  await expectCartOf(cashier.userId, manager.userId);
  await page.reload();
  await pinPad.enter(cashier.pin);
  await expect(till.cart.lines).toHaveText([/Shirt/, /Trousers/]);
});

test('a sale half paid that a dismissed cashier has left falls to whoever is next', async ({
  page,
  backend,
  signIn,
  pinPad,
  till,
}) => {
  await signIn({ as: 'cashier' });
  await till.grid.pick('Shirt');
  await till.cart.pay();
  await till.pay.cash(2);
  await expect(till.pay.totals).toContainText('$4.50');
  // Done before the reload, so that the sale has lost its cashier by the time the next user signs
  // in.
  await changeStoreUser(backend, 'cashier', { IsActive: false });
  await page.reload();
  await pinPad.enter(backend.users.manager.pin);
  await expect(till.cart.lines).toHaveText([/Shirt/]);
  await till.cart.pay();
  await till.pay.cash();
  await expect(till.summary.title).toBeVisible();
  // The shirt costs 6.50. The 2.00 taken by the cashier is kept, and the manager takes the
  // remaining 4.50.
  expect(await backend.sales()).toMatchObject([{ Payments: [{ Amount: 2 }, { Amount: 4.5 }] }]);
});

test('a quote that is being converted is still converted after a reload', async ({
  page,
  backend,
  signIn,
  shell,
  pinPad,
  till,
  dialog,
}) => {
  await addOrder(backend, { state: 'quote' });
  await signIn();
  await dialog.open(ALICE);
  await dialog.choose('Convert to invoice');
  await expect(till.cart.lines).toHaveCount(1);
  await page.reload();
  await pinPad.enter(backend.users.owner.pin);
  await expect(till.cart.lines).toHaveCount(1);
  // A line in the cart would also be there for a plain sale. The menu shows that it is still a
  // conversion.
  await expect(shell.menu).toContainText('Convert');
});

test("another window neither takes over nor wipes this one's charged sale", async ({
  page,
  context,
  backend,
  signIn,
  shell,
  till,
}) => {
  await signIn();
  await ringUp(till);
  await till.pay.by('Pay terminal', 20);
  await expect(shell.toast('Payment added.')).toBeVisible();
  await sellInSecondWindow(context, backend);

  // Reloads the first window after the other one has sold and closed.
  await takeCounter(page, backend);
  await expect(shell.toast('The sale in the cart has a card payment and was not saved.')).toBeVisible();
  await till.cart.pay();
  await till.pay.cash();
  await expect(till.summary.title).toBeVisible();
  expect(await backend.sales()).toHaveLength(2);
  // One charge of 20 in all: the resumed sale keeps it and takes the rest in cash.
  await expectCharged(backend, [20]);
});

test('a card payment is added to a sale that was stored although its save seemed to fail', async ({
  backend,
  signIn,
  shell,
  till,
}) => {
  await signIn();
  await ringUp(till, 'Ben Carter');
  await till.pay.by('Store credit', 5);
  await expect(shell.toast('Payment added.')).toBeVisible();
  // The sale is stored and only the replies are lost, also those to the repeated attempts, until
  // the page gives up with an error.
  await backend.dropReply({ path: 'Transactions', method: 'POST', times: 11 });
  await till.pay.onAccount();
  await expect(shell.toast('Error saving the transaction.')).toBeVisible({ timeout: 60_000 });

  await till.pay.by('Pay terminal');
  // Still number 1, so the card payment went to the stored sale and made no second one.
  await expect(till.summary.title).toHaveText('Summary of 1');
  await expectCharged(backend, [TOTAL - 5]);
  expect(await backend.sales()).toMatchObject([{ Calc_TotalDue: 0, Payments: [{ Amount: 5 }, {}] }]);
  expect(await backend.record('Contacts', 'Ben Carter')).toMatchObject({ InStoreCredits: 20 });
});

/**
 * One way to save, as loseWindow plays it: get to the point of saving, press, and lose the window.
 * The tests then compare the stored payments with those given here.
 */
interface Work {
  /** Begins with a stored order for trousers and a shirt, and this entry of its menu. */
  on?: [OrderState, string];
  /** Leaves only the press that saves. */
  prepare?: (till: Till) => Promise<unknown>;
  /**
   * Runs when the request is already being held or swallowed, so it must not wait for the save to
   * succeed.
   */
  save: (till: Till) => Promise<void>;
  /** Another till, before the next window opens. */
  elsewhere?: (backend: TestCompany) => Promise<unknown>;
  /**
   * One list of amounts for each stored sale, in the backend's order. A sale without payment gives
   * an empty list, and a paid order with its return gives [[18.5], [-18.5]].
   */
  payments: number[][];
}

/**
 * The keys become test titles, and some are also looked up or compared by name further down.
 * Whoever renames one has to change it there too.
 */
const SAVED_BY_A_DEAD_WINDOW: Record<string, Work> = {
  'a sale for cash': { save: ({ pay }) => pay.cash(20), payments: [[6.5]] },
  'an order on account': { save: ({ pay }) => pay.onAccount(), payments: [[]] },
  'an order on account that another till is then paid for': {
    save: ({ pay }) => pay.onAccount(),
    async elsewhere(backend) {
      const { PaymentMethodId } = await backend.record('PaymentMethods', 'Cash');
      // The stored order is sent back whole with the payment in it, since the PUT carries the full
      // transaction.
      const [order] = await backend.sales();
      await backend.call('PUT', 'Transactions/1', { ...order, Payments: [{ PaymentMethodId, Amount: 6.5 }] });
    },
    payments: [[6.5]],
  },
  'a parked sale': {
    // Both pages have the menu.
    prepare: ({ cart, pay }) => cart.pay().then(() => pay.amount.waitFor()),
    save: ({ cart }) => cart.saleMenu('Park'),
    payments: [[]],
  },
  'a return to store credit': {
    on: ['paid', 'Refund / Return'],
    save: ({ pay }) => pay.by('Store credit'),
    payments: [[18.5], [-18.5]],
  },
  'an edit that gives money back': {
    on: ['paid', 'Edit'],
    // The order was paid with 18.50. Without the shirt 6.50 is owed back, and 2.00 of it in cash
    // leaves -4.50. The save then puts that rest on account, so only 18.5 and -2 are payments.
    async prepare({ cart, pay }) {
      await cart.line('Shirt').getByRole('button', { name: 'Delete Shirt' }).click();
      await cart.pay();
      await pay.cash(-2);
      await expect(pay.amount).toHaveValue('-4.50');
    },
    save: ({ pay }) => pay.onAccount(),
    payments: [[18.5, -2]],
  },
  'a card payment for an order': {
    on: ['unpaid', 'Pay'],
    // Waits for the sum to be shown, so that nothing but the press on the terminal remains.
    prepare: ({ settlement }) => expect(settlement.due).toHaveText('$18.50'),
    save: ({ settlement }) => settlement.by('Countertop terminal'),
    payments: [[18.5]],
  },
};

/** The window dies before it hears what became of its save. Gives the next window, at the PIN pad. */
async function loseWindow(
  page: Page,
  backend: TestCompany,
  { on, prepare, save }: Work,
  { isStored = true } = {},
): Promise<Page> {
  const till = new Till(page);
  if (on) {
    const dialog = new TransactionDialog(page);
    await dialog.open(ALICE);
    await dialog.choose(on[1]);
  } else {
    await till.cart.chooseCustomer(ALICE);
    await till.grid.pick('Shirt');
    await expect(till.cart.lines).toHaveCount(1);
  }
  // Work without its own preparation goes to the pay page here. A preparation gives a promise, so
  // the part after ?? is then skipped and the cart is not paid twice.
  await (prepare?.(till) ?? till.cart.pay());
  // A return starts from a stored order but is saved as a new transaction, so it is a POST.
  // Editing or paying an order is a PUT.
  const isNew = !on || on[1] === 'Refund / Return';
  // Comes after the preparation, so that only the save itself is caught. A held request is stored
  // and its answer kept back; a swallowed one is never stored.
  await backend[isStored ? 'hold' : 'swallow']({ path: 'Transactions', method: isNew ? 'POST' : 'PUT' });
  await save(till);
  const isSent = async () =>
    (await backend.calls('Transactions')).some(({ outcome }) => outcome === (isStored ? 'held' : 'swallowed'));
  // The window may close only when the request has reached the backend. Sooner, the save itself
  // might be cut off.
  await expect.poll(isSent).toBe(true);
  // Opened in the same context, so that it finds the local data of the window that closes next.
  const next = await page.context().newPage();
  await page.close();
  await next.goto('/app/pin');
  // Stops before signing in, which lets the caller first set the state of the connection or change
  // the order.
  await new PinPad(next).root.waitFor();
  return next;
}

/**
 * Reduces the stored sales to the shape of payments in the table above.
 */
const paymentsOf = async (backend: TestCompany) =>
  (await backend.sales<StoredSale>()).map(({ Payments }) => Payments.map(({ Amount }) => Amount));

for (const [name, work] of Object.entries(SAVED_BY_A_DEAD_WINDOW)) {
  test(`${name} that was saved as its window died is not offered again`, async ({ page, backend, signIn }) => {
    // Work without an entry here starts a fresh sale and needs no stored order. Trousers and a
    // shirt come to the 18.50 of the table.
    if (work.on) await addOrder(backend, { lines: [{ item: 'Trousers' }, { item: 'Shirt' }], state: work.on[0] });
    await signIn();
    const next = await loseWindow(page, backend, work);
    await backend.comeBack();
    // Has to be finished before the PIN is entered, so that the new window meets the order as the
    // other till left it.
    await work.elsewhere?.(backend);
    await new PinPad(next).enter(backend.users.owner.pin);

    const { cart, summary } = new Till(next);
    // Parking ends with a toast and has no summary to finish.
    if (name === 'a parked sale') await expect(new Shell(next).toast('Parked.')).toBeVisible();
    // The page has come unasked, and passes over the presses of its first moment.
    else
      await expect(async () => {
        await next.getByRole('button', { name: 'Finish' }).click();
        await expect(summary.title).toBeHidden({ timeout: 1000 });
      }).toPass();
    await expect(cart.lines).toHaveCount(0);
    // A save made twice would show here as another list, and money moved twice as another amount.
    expect(await paymentsOf(backend)).toEqual(work.payments);
    // A return has also marked its original.
    await expect.poll(async () => JSON.stringify(await backend.sales())).not.toContain('Refund begun');
    // Once more from the start: what was settled must not be brought up by the next reload either.
    await next.reload();
    await new PinPad(next).enter(backend.users.owner.pin);
    await expect(new Till(next).grid.tiles.first()).toBeVisible();
    await expect(cart.lines).toHaveCount(0);
  });
}

// The three cases in which money was given back or a card charged before the window was lost, each
// with a save that arrived and one that did not.
for (const name of ['a return to store credit', 'an edit that gives money back', 'a card payment for an order'])
  for (const isStored of [true, false]) {
    const fate = isStored ? 'may be saved, without a connection to tell,' : 'was not saved';
    test(`${name} that ${fate} is finished, and no money moves again`, async ({ page, backend, signIn }) => {
      const work = SAVED_BY_A_DEAD_WINDOW[name];
      await addOrder(backend, { lines: [{ item: 'Trousers' }, { item: 'Shirt' }], state: work.on?.[0] });
      await signIn();
      const next = await loseWindow(page, backend, work, { isStored });
      // A stored save meets a dead line, so the window cannot ask about it. A lost one meets a
      // live line, where it can learn that nothing was stored.
      await (isStored ? backend.goDown() : backend.comeBack());
      await new PinPad(next).enter(backend.users.owner.pin);
      const shell = new Shell(next);
      if (isStored) {
        const warning = next.getByRole('dialog', { name: 'Transaction may be saved' });
        await expect(warning).toContainText('give no money back twice');
        await shell.answer('OK');
      } else await expect(shell.toast('not saved. Please finish it.')).toBeVisible();

      const { cart, pay, summary } = new Till(next);
      await cart.pay();
      // The edit kept its 2.00 in cash and still has 4.50 to settle. The other two are already
      // paid in full.
      if (name === 'an edit that gives money back') {
        await expect(pay.amount).toHaveValue('-4.50');
        await pay.onAccount();
      } else {
        await expect(next.getByText('Paid in full, but not saved yet.')).toBeVisible();
        // The press only saves the sale. The amounts compared at the end have no place for a
        // further payment.
        await pay.by('Bank transfer');
      }
      await summary.finish();
      await backend.comeBack();
      // After the connection is back, waits until no local row is still marked for sending. Only
      // then do the stored payments show the final state.
      await expect
        .poll(() => localRows(next, backend.storeId, 'Transactions'), { timeout: 45_000 })
        .not.toContainEqual(expect.objectContaining({ SyncStatus: 'Sync' }));
      expect(await paymentsOf(backend)).toEqual(work.payments);
    });
  }

test('who cancels a sale that may be saved, without a connection to tell, is not told to give the money back', async ({
  page,
  backend,
  signIn,
}) => {
  await signIn();
  // The sale is stored but its answer never comes, and the line is cut before the next window
  // signs in.
  const next = await loseWindow(page, backend, SAVED_BY_A_DEAD_WINDOW['a sale for cash']);
  await backend.goDown();
  await new PinPad(next).enter(backend.users.owner.pin);
  const shell = new Shell(next);
  // Answers the warning that the sale may be saved, after which the cart can be cancelled.
  await shell.answer('OK');
  await new Till(next).cart.saleMenu('Cancel');
  // Since nobody can tell yet whether the sale was stored, the dialog has to leave that open.
  await expect(next.getByRole('dialog')).toContainText('The cancelled transaction may have been saved all the same.');
});

for (const line of ['alive', 'dead'])
  test(`a void that is broken off leaves a warning, and is finished once; the line is ${line}`, async ({
    page,
    backend,
    signIn,
    shell,
    pinPad,
    dialog,
  }) => {
    await addOrder(backend, { state: 'paid' });
    // Catches the PUT to the original order, with which the void begins.
    await backend.hold({ path: 'Transactions', method: 'PUT' });
    await signIn();
    await dialog.open(ALICE);
    await dialog.choose('Void');
    await shell.answer('Yes, void');
    // The reload waits until this request has arrived, so that the void has really begun.
    await expect.poll(() => backend.calls('Transactions/1')).toMatchObject([{ outcome: 'held' }]);

    await page.reload();
    await pinPad.root.waitFor();
    // Settled before the PIN, as the window deals with the broken void when the user signs in. The
    // warning is the same either way.
    await (line === 'dead' ? backend.goDown() : backend.comeBack());
    await pinPad.enter(backend.users.owner.pin);
    await expect(page.getByRole('dialog', { name: 'Void interrupted' })).toContainText('while 1 was being voided');
    await shell.answer('OK');
    await backend.comeBack();
    // With the dead line the page needs a while to notice that the backend is back. The void is
    // repeated only then.
    await expect(shell.offlineBanner).toBeHidden({ timeout: 45_000 });
    await dialog.open(ALICE);
    await dialog.choose('Void');
    // The order's 19.50 and one reversal of it. A void done twice would add another -19.50.
    await expect.poll(() => paymentsOf(backend)).toEqual([[19.5], [-19.5]]);
    await expect.poll(async () => JSON.stringify(await backend.sales())).not.toContain('Void begun');
  });

test('a return that is resumed after its card refund marks its original', async ({
  page,
  backend,
  signIn,
  shell,
  till,
  dialog,
}) => {
  await signIn();
  await ringUp(till, ALICE);
  await till.pay.by('Pay terminal');
  await till.summary.finish();
  await dialog.open(ALICE);
  await dialog.choose('Refund / Return');
  await till.cart.pay();
  // The backend answers normally but with an error in the body, and does so until comeBack. The
  // refund to the card has been made by then, while the return is not stored.
  await backend.fail({ path: 'Transactions', method: 'POST', status: 200, body: { Error: 'Not now' } });
  await till.pay.by('Pay terminal');
  await expect(page.getByRole('dialog', { name: 'Error placing transaction' })).toBeVisible();
  await backend.comeBack();

  await takeCounter(page, backend);
  await expect(shell.toast('The sale in the cart has a card payment and was not saved.')).toBeVisible();
  await till.cart.pay();
  await till.pay.cash();
  await expect(till.summary.title).toBeVisible();
  const returned = {
    TransactionStatuses: expect.arrayContaining([expect.objectContaining({ Status: STATUS.RETURNED })]),
  };
  // Both the original and the return end up with the status, even though the return was finished
  // after a reload.
  await expect.poll(() => backend.sales()).toMatchObject([returned, returned]);
  // One charge and one refund: resuming the return did not go to the card again.
  expect(await backend.charges()).toMatchObject([{ amount: TOTAL }, { amount: -TOTAL }]);
});

test('a return that is resumed after a reload still marks its original', async ({
  page,
  backend,
  startReturn,
  shell,
  till,
}) => {
  await startReturn();
  // Only the first save is refused, so the later one passes without comeBack.
  await backend.fail({ path: 'Transactions', method: 'POST', status: 200, body: { Error: 'Not now' }, times: 1 });
  await till.pay.cash();
  await expect(page.getByRole('dialog', { name: 'Error placing transaction' })).toBeVisible();

  await takeCounter(page, backend);
  await expect(shell.toast('The sale in the cart was not saved.')).toBeVisible();
  await till.cart.pane.getByRole('button', { name: 'Payments' }).click();
  // The cash refund came back with the cart. Once it is deleted the full -19.50 is open again, and
  // it is then paid out anew and stored as a single payment.
  await till.cart.pane.getByRole('button', { name: 'Delete the Cash payment' }).click();
  await till.cart.pay();
  await expect(till.pay.amount).toHaveValue('-19.50');
  await till.pay.cash();
  await expect(till.summary.title).toBeVisible();
  const TransactionStatuses = expect.arrayContaining([expect.objectContaining({ Status: STATUS.RETURNED })]);
  await expect.poll(() => backend.sales()).toMatchObject([{ TransactionStatuses }, { Payments: [{ Amount: -19.5 }] }]);
});

// The second value is the path of the request whose reply is kept back, which differs between the
// two kinds.
for (const { kind, sent } of [
  { kind: 'recurring transaction', sent: 'Subscribers' },
  { kind: 'subscription', sent: 'Transactions' },
]) {
  test(`a ${kind} whose reply a reload has lost is not created twice`, async ({
    page,
    backend,
    signIn,
    shell,
    till,
  }) => {
    // Runs once before the reload and once after it. It goes through the pay page each time and
    // waits for the amount before it opens the menu.
    const schedule = async (name: string) => {
      await till.cart.pay();
      await expect(till.pay.amount).toBeVisible();
      await till.cart.saleMenu(`Create ${kind}`);
      await page.getByRole('textbox', { name: / name/ }).fill(name);
      await page.getByLabel('Interval days').fill('7');
      await shell.answer('Done');
    };
    const names = async () => (await backend.records('Subscribers')).map(({ Name }) => Name);
    await signIn();
    await till.cart.chooseCustomer(ALICE);
    await till.grid.pick('Shirt');
    await expect(till.cart.lines).toHaveCount(1);
    await backend.hold({ path: sent, method: 'POST' });
    await schedule('Shirts');
    // The record is stored although the page has had no reply, which is just the state in which a
    // second attempt could make a duplicate.
    await expect.poll(names).toEqual(['Shirts']);

    await takeCounter(page, backend);
    await expect(shell.toast('The sale in the cart was not saved.')).toBeVisible();
    await backend.comeBack();
    // Bills a recurring transaction's first period. A subscription began with it.
    await backend.advance(0);
    // The new name tells the attempts apart. One record named "Weekly shirts" means that the first
    // was changed, where a duplicate would leave both names.
    await schedule('Weekly shirts');
    await expect(shell.toast('created successfully')).toBeVisible();
    expect(await names()).toEqual(['Weekly shirts']);
    // Billing runs again at the same time. A second schedule or a repeated first period would
    // raise the count above one sale.
    await backend.advance(0);
    expect(await backend.sales()).toHaveLength(1);
  });
}
