/*
 * Tests that money owed back to a customer is given back once, whatever goes wrong in between:
 * refused or unanswered card refunds, lost replies, two tills at the same moment, or a till that
 * is offline. `REFUNDS` describes a void, a return and an edit in the same steps (`open`,
 * `prepare`, `giveBack`), so that one scenario can run over all three. Before paying out, the till
 * stores a note on the sale, "Refund begun". Many tests check that this note leads to a question
 * when the outcome is unknown, and that it is gone once the matter is settled.
 */
import type { TestCompany } from '@backend/testing/controls-client';
import type { Page } from '@playwright/test';
import { addOrder, ALICE, expect, STATUS, statuses, test } from '../counter/saved-transaction/fixtures';
import { localRows } from '../local-rows';
import { Shell } from '../pages/shell';
import { Till } from '../pages/till';
import { TransactionDialog } from '../pages/transaction-dialog';
import { change, ELSEWHERE, openFromMenu, type Order, UPDATE } from './other-till';

test.use({ company: { cardMethods: true } });

/**
 * `told` and `refunded` describe the outcome when another till has already given back a part: what
 * the user reads, and which amounts still go to the card.
 */
interface Refund {
  open(page: Page): Promise<void>;
  /** Goes on to the press that refunds. */
  prepare?(page: Page): Promise<void>;
  giveBack(page: Page): Promise<void>;
  told: RegExp;
  refunded: number[];
}

const REFUNDS: Record<string, Refund> = {
  'a void': {
    open: (page) => new TransactionDialog(page).open(ALICE),
    // The void alone has this step, as its refund is pressed in a dialog. Tests also use its
    // presence as a sign that the sale must be opened again after a failed try, while the other
    // two stay on the pay page.
    async prepare(page) {
      await new TransactionDialog(page).choose('Void');
      await page.getByRole('dialog', { name: 'Void transaction' }).waitFor();
    },
    // The label contains the amount, which differs between tests, so the pattern leaves it open.
    giveBack: (page) => page.getByRole('button', { name: /^Refund .* and void$/ }).click(),
    told: /Transaction voided/,
    refunded: [-12],
  },
  'a return': {
    async open(page) {
      await openFromMenu(page, 'Refund / Return');
      await new Till(page).cart.pay();
    },
    giveBack: (page) => new Till(page).pay.by('Pay terminal'),
    told: /changed on another device\. Nothing was paid out/,
    refunded: [],
  },
  'an edit': {
    async open(page) {
      await openFromMenu(page, 'Edit');
      // Without the shirt the sale comes to $12 of the $18.50 paid, so $6.50 is to be given back.
      await page.getByRole('button', { name: 'Delete Shirt' }).click();
      await new Till(page).cart.pay();
    },
    giveBack: (page) => new Till(page).pay.by('Pay terminal'),
    told: /changed on another device/,
    refunded: [],
  },
};

/** Trousers and a shirt for $18.50, paid by card. */
async function addCardSale(backend: TestCompany): Promise<void> {
  const lines = [{ item: 'Trousers' }, { item: 'Shirt' }];
  await addOrder(backend, { lines, state: 'paid', paidBy: 'Pay terminal' });
  // Gives the stored payment a processor reference. The till quotes it later when somebody tries
  // to delete the payment.
  await change(backend, ({ Payments: [payment] }) => ({ Payments: [{ ...payment, ProcessorRef: 'P-1' }] }));
}

/** Another till takes the shirt off the sale, and gives its price back. */
async function takeShirtBack(backend: TestCompany, refund: object = {}): Promise<void> {
  const { PaymentMethodId } = await backend.record('PaymentMethods', 'Cash');
  await change(backend, ({ TransactionDetails: [trousers], TransactionStatuses, Payments }) => ({
    TransactionDetails: [trousers],
    TransactionStatuses: [...TransactionStatuses, { Status: STATUS.EDITED }],
    Payments: [...Payments, { PaymentMethodId, Amount: -6.5, ...refund }],
    Calc_TotalCalculatedIncludingTax: 12,
  }));
}

/** Both tills have read the sale before either gives its money back. Answers the one that was too late. */
async function giveBackTogether(
  backend: TestCompany,
  tills: Page[],
  giveBack: (till: Page) => Promise<void>,
): Promise<Page> {
  // This is the read that a till makes just before paying out. Holding it at both tills guarantees
  // that each starts from the untouched sale.
  const path = 'Transactions/GetByTransactionId';
  await backend.hold({ path });
  await Promise.all(tills.map(giveBack));
  // Releasing with just one call held would let that till finish before the other had begun, and
  // there would be no race.
  await expect
    .poll(async () => (await backend.calls(path)).filter(({ outcome }) => outcome === 'held'))
    .toHaveLength(2);
  await backend.release();
  const isLate = (till: Page) => till.getByText('so nothing was refunded').isVisible();
  // Exactly one till must give way, and it does not matter which. Sorting the two answers makes
  // the check independent of that.
  await expect.poll(async () => (await Promise.all(tills.map(isLate))).sort()).toEqual([false, true]);
  return (await isLate(tills[0])) ? tills[0] : tills[1];
}

test('a void that could not be saved after its refund asks before it refunds the card again, and can do without', async ({
  page,
  backend,
  signIn,
  shell,
}) => {
  await addCardSale(backend);
  await signIn();
  const refund = REFUNDS['a void'];
  const path = 'PaymentProcessors/ProcessRefund';
  // Keeps the refund in the air, so that the failure below can be set up between the refund and
  // the save that follows it.
  await backend.hold({ path });
  await refund.open(page);
  await refund.prepare?.(page);
  await refund.giveBack(page);
  await expect.poll(() => backend.calls(path)).toHaveLength(1);
  // Set now and not earlier, because the sale is also saved before the refund, and that save would
  // have used up the single failure. The error comes with status 200, so it shows in the body
  // alone.
  await backend.fail({ path: 'Transactions', method: 'PUT', status: 200, body: { Error: 'Till closed' }, times: 1 });
  await backend.release();
  await expect(page.getByText('but the void could not be saved')).toBeVisible();

  await refund.open(page);
  await refund.prepare?.(page);
  await refund.giveBack(page);
  // The money has gone back but the sale does not say so. A second refund must not start without a
  // question.
  await expect(page.getByRole('dialog', { name: 'Refunded already?' })).toBeVisible();
  await shell.answer('Cancel');
  await expect(shell.toast('Nothing more was refunded.')).toBeVisible();

  await refund.open(page);
  await refund.prepare?.(page);
  // The way out for somebody who knows that the money was returned: the sale is voided without
  // calling the processor.
  await shell.answer('Void only');
  await shell.answer('Void it');
  await expect(shell.toast('Transaction voided')).toBeVisible();
  // Still the call from the first try, after three visits to the void dialog.
  expect(await backend.calls(path)).toHaveLength(1);
});

test('a card refund without a result is asked about until it is settled, also after the sale was saved', async ({
  page,
  backend,
  signIn,
  shell,
}) => {
  await addCardSale(backend);
  await signIn();
  const { cart, pay, summary } = new Till(page);
  await REFUNDS['an edit'].open(page);
  // A part of the $6.50 succeeds first and leaves -4.50. The till must then tell the settled part
  // from the one without a result.
  await pay.by('Pay terminal', -2);
  await expect(pay.amount).toHaveValue('-4.50');
  // Scripted after the first part, so that it hits the second.
  await backend.scriptTerminal({ outcome: 'inProgress' });
  await pay.by('Pay terminal', -2);
  await expect(page.getByText('The card refund did not return a result.')).toBeVisible();

  await pay.by('Pay terminal', -2);
  const question = page.getByRole('dialog', { name: 'Refunded already?' });
  await expect(question).toBeVisible();
  await shell.answer('Cancel');
  // The rest goes on the customer's account and the sale is saved. The open question has to
  // survive this and come up again at the next edit.
  await pay.onAccount();
  await summary.finish();
  await openFromMenu(page, 'Edit');
  await cart.pay();
  await pay.by('Pay terminal');
  await expect(question).toBeVisible();
  // The part that succeeded and the one without a result. The two later presses stopped at the
  // question.
  expect(await backend.calls('PaymentProcessors/ProcessRefund')).toHaveLength(2);
});

for (const [name, refund] of Object.entries(REFUNDS)) {
  test(`${name} refunds the card at the second try when it was refused at first`, async ({ page, backend, signIn }) => {
    await addCardSale(backend);
    await backend.scriptTerminal({ outcome: 'decline' });
    await signIn();
    await refund.open(page);
    await refund.prepare?.(page);
    // The reply to the first save of it is lost.
    await backend.dropReply({ ...UPDATE, times: 1 });
    await refund.giveBack(page);
    // The void words its failure differently from the pay page, so either text will do.
    await expect(page.getByText(/Payment unsuccessful|refund was not successful/)).toBeVisible();

    // The void has to be opened afresh, whereas a return or an edit can press again where it
    // stands.
    if (refund.prepare) await refund.open(page);
    await refund.prepare?.(page);
    await refund.giveBack(page);
    await expect(page.getByText(/Transaction voided|Summary of/).first()).toBeVisible();
    // The declined call and the successful one. A clear refusal needs no question before the next
    // try, unlike a missing result.
    expect(await backend.calls('PaymentProcessors/ProcessRefund')).toHaveLength(2);
  });

  test(`${name} at two tills in the same second refunds the card once`, async ({
    page,
    otherDevice,
    backend,
    signIn,
  }) => {
    await addCardSale(backend);
    await signIn();
    await signIn({ on: otherDevice, register: 'Fitting room' });
    const tills = [page, otherDevice];
    // Both tills are brought to the last press before either refunds, so both show the sale as it
    // was.
    for (const till of tills) {
      await refund.open(till);
      await refund.prepare?.(till);
    }
    // Nobody can tell what became of the first refund.
    await backend.scriptTerminal({ outcome: 'inProgress' });
    const late = await giveBackTogether(backend, tills, (till) => refund.giveBack(till));
    // The late till tries again after being turned away. It must find the other till's unfinished
    // refund and ask, instead of sending its own.
    if (refund.prepare) await refund.open(late);
    await refund.prepare?.(late);
    await refund.giveBack(late);
    await expect(late.getByRole('dialog', { name: 'Refunded already?' })).toContainText('may have gone through ($');
    await new Shell(late).answer('Cancel');
    await expect(late.getByText('Nothing more was refunded.')).toBeVisible();
    // One call for both tills, although its result is unknown and the late till pressed twice.
    expect(await backend.calls('PaymentProcessors/ProcessRefund')).toHaveLength(1);
  });

  test(`${name} gives back no more than is left after another till has given back a part`, async ({
    page,
    backend,
    signIn,
  }) => {
    await addCardSale(backend);
    await signIn();
    await refund.open(page);
    // Happens after the sale was opened here, so this page still counts on the full $18.50.
    await takeShirtBack(backend);

    await refund.prepare?.(page);
    await refund.giveBack(page);
    await expect(page.getByText(refund.told)).toBeVisible();
    expect((await backend.charges()).map(({ amount }) => amount)).toEqual(refund.refunded);
    const payments = (await backend.sales<Order>()).flatMap((sale) => sale.Payments);
    // The void gives back what is left, 18.50 - 6.50 = 12, and the payments add up to zero. The
    // return and the edit pay out nothing, as their amounts were worked out from the old sale.
    expect(payments.map(({ Amount }) => Amount)).toEqual([18.5, -6.5, ...refund.refunded]);
  });
}

test('a void refunds the rest to the card once an item has gone back to it', async ({ page, backend, signIn }) => {
  await addCardSale(backend);
  const { PaymentMethodId } = await backend.record('PaymentMethods', 'Pay terminal');
  // Written into the sale without going through the processor, so it does not count among the
  // charges checked below.
  await takeShirtBack(backend, { PaymentMethodId, ProcessorRef: 'P-2' });
  await signIn();
  const refund = REFUNDS['a void'];
  await refund.open(page);
  await refund.prepare?.(page);
  await page.getByRole('button', { name: 'Refund $12.00 and void' }).click();
  await expect(page.getByText('Transaction voided')).toBeVisible();
  expect((await backend.charges()).map(({ amount }) => amount)).toEqual([-12]);
  const payments = (await backend.sales<Order>()).flatMap((sale) => sale.Payments);
  // 18.50 - 6.50 - 12 = 0 over the sale and its counter sale. These amounts are exact in binary,
  // so the sum can be compared without rounding.
  expect(payments.reduce((sum, { Amount }) => sum + Amount, 0)).toBe(0);
});

test('a refund that was never begun is not asked about, although its note was stored', async ({
  page,
  backend,
  signIn,
}) => {
  await addCardSale(backend);
  await signIn();
  await REFUNDS['an edit'].open(page);
  // The saves arrive but their replies are lost, often enough for the till to give up. The backend
  // then holds the note, while the till does not know it.
  await backend.dropReply({ ...UPDATE, times: 11 });
  const { pay, summary } = new Till(page);
  await pay.by('Pay terminal');
  await expect(page.getByText('The service could not be reached.')).toBeVisible({ timeout: 60_000 });
  // The processor is not called until the note is confirmed, so a failure at this point cannot
  // have moved money.
  expect(await backend.charges()).toEqual([]);

  // No question this time: the till knows that it never began the refund, whatever the stored note
  // says.
  await pay.by('Pay terminal');
  await expect(summary.title).toBeVisible();
  expect((await backend.charges()).map(({ amount }) => amount)).toEqual([-6.5]);
});

for (const by of ['an edit', 'a return'])
  test(`the cash that ${by} gives back leaves no note when the line dies while it is announced`, async ({
    page,
    backend,
    signIn,
    till,
  }) => {
    await addOrder(backend, { lines: [{ item: 'Trousers' }, { item: 'Shirt' }], state: 'paid' });
    await signIn();
    await REFUNDS[by].open(page);
    await backend.dropReply({ ...UPDATE, times: 11 });
    await till.pay.cash();
    const stored = async () => JSON.stringify(await backend.sales());
    // Waits until the note has reached the backend. Going down earlier would test a sale that
    // never had one.
    await expect.poll(stored).toContain('Refund begun');
    await backend.goDown();
    // Cash can be paid out without the line, so the till finishes the sale locally and sends it
    // later.
    await expect(till.summary.title).toBeVisible({ timeout: 60_000 });
    await backend.comeBack();
    // No local row may be left waiting to be sent. Before that, the backend would still show the
    // old sale with its note.
    await expect
      .poll(() => localRows(page, backend.storeId, 'Transactions'), { timeout: 45_000 })
      .not.toContainEqual(expect.objectContaining({ SyncStatus: 'Sync' }));
    // -6.50 for the edit, -18.50 for the return of both items.
    expect(await stored()).toMatch(/"Amount":-(6|18)\.5/);
    expect(await stored()).not.toContain('Refund begun');
    await expect(page.getByRole('dialog')).toHaveCount(0);
  });

test('a refund in cash leaves no note when it is cancelled together with its edit', async ({
  page,
  backend,
  signIn,
  till,
}) => {
  await addOrder(backend, { lines: [{ item: 'Trousers' }, { item: 'Shirt' }], state: 'paid' });
  await signIn();
  await REFUNDS['an edit'].open(page);
  // A part is enough to have the note stored while the edit is still open.
  await till.pay.cash(-2);
  await expect(till.pay.amount).toHaveValue('-4.50');
  const stored = async () => JSON.stringify(await backend.sales());
  expect(await stored()).toContain('Refund begun');
  await new Shell(page).goTo('transact/cart');
  await till.cart.pane.getByRole('button', { name: 'Payments' }).click();
  // The original $18.50 was paid in cash as well. The last entry is the $2 just given back, and
  // without it the full $6.50 is due again.
  await till.cart.pane.getByRole('button', { name: 'Delete the Cash payment' }).last().click();
  await expect(till.cart.payButton).toContainText('6.50');
  await till.cart.saleMenu('Cancel');
  await expect.poll(stored).not.toContain('Refund begun');
  // Cancelling restores the sale as it was paid, with neither a trace of the edit nor of the note.
  expect(await backend.sales()).toMatchObject([{ Payments: [{ Amount: 18.5 }], Calc_TotalDue: 0 }]);
});

/**
 * Adds the status alone, with no payment, so the till has to notice the return by its status.
 */
const returned = (backend: TestCompany) =>
  change(backend, ({ TransactionStatuses: rows }) => ({ TransactionStatuses: [...rows, { Status: STATUS.RETURNED }] }));

/** Without `told`, nothing has happened elsewhere. */
const GIVEN_BACK_OFFLINE: { by: string; elsewhere?: (backend: TestCompany) => Promise<void>; told?: string }[] = [
  { by: 'an edit' },
  { by: 'a return' },
  {
    by: 'an edit',
    elsewhere: takeShirtBack,
    told: '$6.50 was given back here while offline. Please check that the customer has not been refunded twice. $6.50 is now owing on it.',
  },
  {
    by: 'an edit',
    elsewhere: ELSEWHERE.voided,
    told: '$6.50 by Cash, given back here while offline, must be taken back.',
  },
  { by: 'a return', elsewhere: takeShirtBack, told: '$18.50 was given back here while offline.' },
  { by: 'a return', elsewhere: returned, told: '$18.50 was given back here while offline.' },
  { by: 'a return', elsewhere: ELSEWHERE.voided, told: '$18.50 was given back here while offline.' },
];

// The cases repeat the same `by`, so the number keeps the titles distinct, as Playwright demands.
// An example of the sums: the other till lowers the sale to $12 and gives back $6.50, then this
// one gives back $6.50 too. 18.50 - 6.50 - 6.50 = 5.50 is left of the $12, so $6.50 is owing.
for (const [index, { by, elsewhere, told }] of GIVEN_BACK_OFFLINE.entries()) {
  test(`what the cashier hears of money that ${by} gave back offline (${index + 1})`, async ({
    page,
    backend,
    signIn,
    shell,
    till,
  }) => {
    await addOrder(backend, { lines: [{ item: 'Trousers' }, { item: 'Shirt' }], state: 'paid' });
    await signIn();
    await REFUNDS[by].open(page);
    // The pay page must have loaded before the line goes.
    await expect(till.pay.amount).toBeVisible();
    await backend.goDown();
    await expect(shell.offlineBanner).toBeVisible();
    await till.pay.cash();
    await expect(till.summary.title).toBeVisible();
    // Written to the backend while the till is still offline, so the conflict is already there
    // when the till sends its own version.
    await elsewhere?.(backend);
    await backend.comeBack();
    if (told) {
      await expect(page.getByRole('dialog').last()).toContainText(told, { timeout: 45_000 });
      await shell.answer('OK');
    }
    await expect
      .poll(() => localRows(page, backend.storeId, 'Transactions'), { timeout: 45_000 })
      .not.toContainEqual(expect.objectContaining({ SyncStatus: 'Sync' }));
    // In the cases without `told` this is the main check: nothing may be reported when nothing
    // happened elsewhere.
    await expect(page.getByRole('dialog')).toHaveCount(0);
  });
}

test('an edit and a return in the same second do not both give the money back', async ({
  page,
  otherDevice,
  backend,
  signIn,
}) => {
  await addOrder(backend, { lines: [{ item: 'Trousers' }, { item: 'Shirt' }], state: 'paid' });
  await signIn();
  await signIn({ on: otherDevice, register: 'Fitting room' });
  await REFUNDS['an edit'].open(page);
  await REFUNDS['a return'].open(otherDevice);
  const tills = [page, otherDevice];
  const late = await giveBackTogether(backend, tills, (till) => new Till(till).pay.cash());
  await expect(new Till(late === page ? otherDevice : page).summary.title).toBeVisible();
  // The edit would give $6.50 and the return $18.50. Either is right, but not both, so the number
  // of payouts is checked and not the amount.
  const paidOut = (await backend.sales<Order>()).flatMap(({ Payments }) => Payments).filter(({ Amount }) => Amount < 0);
  expect(paidOut).toHaveLength(1);
});

test('an item that two tills take back in the same second is paid out once', async ({
  page,
  otherDevice,
  backend,
  signIn,
}) => {
  await addOrder(backend, { lines: [{ item: 'Trousers' }, { item: 'Shirt' }], state: 'paid' });
  await signIn();
  await signIn({ on: otherDevice, register: 'Fitting room' });
  const tills = [page, otherDevice];
  // Both tills have taken off the same shirt and owe the same $6.50.
  for (const till of tills) await REFUNDS['an edit'].open(till);
  const late = await giveBackTogether(backend, tills, (till) => new Till(till).pay.cash());
  await expect(new Till(late === page ? otherDevice : page).summary.title).toBeVisible();

  const { pay, summary } = new Till(late);
  // The late till now works from the other's version: $12 of goods, $12 paid. It refuses the cash,
  // and the edit can still be saved without a payment.
  await pay.cash();
  await expect(late.getByRole('dialog')).toContainText('Nothing is owing on it any more.');
  await new Shell(late).answer('OK');
  await pay.save();
  await expect(summary.title).toBeVisible();
  expect(await backend.sales()).toMatchObject([{ Payments: [{ Amount: 18.5 }, { Amount: -6.5 }], Calc_TotalDue: 0 }]);
});

test('a charged card is not deleted from a sale without a word', async ({ page, backend, signIn, shell, till }) => {
  await addCardSale(backend);
  await signIn();
  await openFromMenu(page, 'Edit');
  const { cart, pay } = till;
  await cart.pane.getByRole('button', { name: 'Payments' }).click();
  const bin = cart.pane.getByRole('button', { name: 'Delete the Pay terminal payment' });
  await bin.click();
  const question = page.getByRole('dialog', { name: 'Delete a card payment?' });
  await expect(question).toContainText('The card payment of $18.50 went through (reference P-1).');
  // Sends the $18.50 back to the card and leaves the sale unpaid, so the same amount is asked for
  // again and paid in cash.
  await shell.answer('Refund $18.50');
  await expect(cart.payButton).toContainText('$18.50');
  await cart.pay();
  await pay.cash();
  await expect(till.summary.title).toBeVisible();
  expect((await backend.charges()).map(({ amount }) => amount)).toEqual([-18.5]);
  // The charge and its refund both stay on the sale. They cancel out, and the cash covers the
  // $18.50.
  expect(await backend.sales()).toMatchObject([
    { Payments: [{ ProcessorRef: 'P-1' }, { Amount: -18.5 }, { Amount: 18.5 }], Calc_TotalDue: 0 },
  ]);
  await till.summary.finish();

  await openFromMenu(page, 'Edit');
  await cart.pane.getByRole('button', { name: 'Payments' }).click();
  // The refund is a payment by the same method, so there are now two such buttons. The first
  // belongs to the original charge.
  await bin.first().click();
  await shell.answer('Delete');
  // Deleting the row takes its $18.50 out of the sum: -18.50 + 18.50 = 0 is left, and the whole
  // price is due.
  await expect(cart.payButton).toContainText('$18.50');
});

test('a return at two tills in the same second is paid out in cash once', async ({
  page,
  otherDevice,
  backend,
  signIn,
}) => {
  await addOrder(backend, { state: 'paid', lines: [{ item: 'Trousers' }] });
  await signIn();
  await signIn({ on: otherDevice, register: 'Fitting room' });
  const tills = [page, otherDevice];
  for (const till of tills) await REFUNDS['a return'].open(till);
  const late = await giveBackTogether(backend, tills, (till) => new Till(till).pay.cash());
  await expect(new Till(late === page ? otherDevice : page).summary.title).toBeVisible();
  // The return is complete when the original is marked as returned and a second sale exists. The
  // late till tries again only then, so that it meets a finished return and not one under way.
  await expect.poll(() => statuses(backend)).toMatchObject([expect.arrayContaining([STATUS.RETURNED]), {}]);
  await new Till(late).pay.cash();
  await expect(late.getByRole('dialog')).toContainText('returned on another device. Nothing was paid out.');
  // Two sales and no third: the late till has stored no return of its own.
  expect(await backend.sales()).toMatchObject([{}, { Payments: [{ Amount: -12 }] }]);
  // The sale goes on as one that was returned, with no note of the refund.
  expect(JSON.stringify(await backend.sales())).not.toContain('Refund begun');
});

test('a void asks first while another till pays out a return', async ({ page, otherDevice, backend, signIn }) => {
  await addOrder(backend, { state: 'paid', lines: [{ item: 'Trousers' }] });
  await signIn();
  await signIn({ on: otherDevice, register: 'Fitting room' });
  await REFUNDS['a return'].open(page);
  const order = new TransactionDialog(otherDevice);
  await order.open(ALICE);
  // Stops the first till while it creates the sale for the return. By then the original carries
  // the note of the refund, but no return is stored yet.
  await backend.hold({ path: 'Transactions', method: 'POST' });
  await new Till(page).pay.cash();
  await expect.poll(async () => (await backend.calls('Transactions')).at(-1)?.outcome).toBe('held');

  await order.choose('Void');
  await new Shell(otherDevice).answer('Yes, void');
  // The amount and the method come from that note, which is all the second till can know of the
  // payout.
  await expect(otherDevice.getByRole('dialog', { name: 'Refunded already?' })).toContainText('$12.00 by Cash');
  await new Shell(otherDevice).answer('Cancel');
  await backend.release();
  await expect(new Till(page).summary.title).toBeVisible();
  // The return went through after the release, and the cancelled void added no sale.
  expect(await backend.sales()).toMatchObject([{}, { Payments: [{ Amount: -12 }] }]);
});
