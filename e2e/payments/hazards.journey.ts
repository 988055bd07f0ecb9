import type { TestCompany } from '@backend/testing/controls-client';
import type { OrderRequest } from '@backend/testing/controls-types';
import type { Page } from '@playwright/test';
import {
  addOrder,
  ALICE,
  expect,
  STATUS,
  statuses,
  type StoredSale,
  test,
} from '../counter/saved-transaction/fixtures';
import { localRows } from '../local-rows';
import { History } from '../pages/history';
import { PinPad } from '../pages/pin-pad';
import { ReportPage } from '../pages/reports';
import { SelectNActionPage } from '../pages/select-n-action';
import { Shell } from '../pages/shell';
import type { TenderPad } from '../pages/tender-pad';
import { Till } from '../pages/till';
import { TransactionDialog } from '../pages/transaction-dialog';
import { expectCharged } from './card-sale';

// The same hazards against every screen that takes a payment. The order is number 1, and owes $12.

test.use({ company: { cardMethods: true } });

const CARD = 'Countertop terminal';
const PAID = /Summary of 1|Automated actions:|(marked|Invoice) paid successfully|1 actioned/;
const CHARGED_COPY = expect.objectContaining({ SyncStatus: 'Modified', Payments: [expect.anything()] }) as object;

interface Screen {
  /** Goes as far as the choice of the method. */
  open(page: Page, backend: TestCompany): Promise<void>;
  /** Tries to pay the order while it is not sold yet, and sees why it cannot. */
  refuse(page: Page, backend: TestCompany): Promise<void>;
  /** Where the customer can spend their balances. The others pay for several orders, perhaps of several people. */
  pad?(page: Page): TenderPad;
  charge(page: Page): Promise<void>;
  /** What the cashier does once told that the order has changed and now owes this much. */
  goOn?(page: Page, due: number): Promise<unknown>;
  /** The call that stores the payment, and the button that repeats it. */
  save: { path: string; method: string };
  saveAgain(page: Page): Promise<void>;
}

async function openSettlement(page: Page): Promise<void> {
  const dialog = new TransactionDialog(page);
  await dialog.open(ALICE);
  await dialog.choose('Pay');
  await expect(new Till(page).settlement.due).toHaveText('$12.00');
}

async function offersNoPayment(page: Page): Promise<void> {
  const dialog = new TransactionDialog(page);
  await dialog.open(ALICE);
  expect(await dialog.offered()).not.toContain('Pay');
}

async function payTicked(page: Page): Promise<void> {
  const history = new History(page);
  await history.open();
  await history.list.tick('1');
  await history.list.batch('Mark paid');
}

async function scanToPay(page: Page): Promise<void> {
  const panel = new SelectNActionPage(page);
  await panel.begin(/transactions paid/);
  await panel.scan('1');
}

async function billOrder(page: Page, backend: TestCompany): Promise<void> {
  const [{ TransactionId, CustomerId: ContactId }] = await backend.sales<StoredSale>();
  const dates = { InvoiceDate: new Date(), DueDate: new Date() };
  await backend.call('POST', 'Invoices', { ContactId, ...dates, TransactionIds: JSON.stringify([TransactionId]) });
  await new Shell(page).visit('reports/invoices/list');
  await new ReportPage(page).button('Mark paid').click();
}

const UPDATE = { path: 'Transactions', method: 'PUT' };
const BATCH = { path: 'batch/MarkPaid', method: 'POST' };
const AT_THE_TILL = { refuse: offersNoPayment };
const choiceOfMethod = (page: Page) => page.getByRole('button', { name: CARD }).waitFor();
const FROM_A_LIST = {
  charge: (page: Page) => new Shell(page).answer(CARD),
  saveAgain: (page: Page) => page.getByRole('button', { name: 'Save again' }).click({ timeout: 60_000 }),
};

const SCREENS: Record<string, Screen> = {
  'the pay page': {
    ...AT_THE_TILL,
    async open(page) {
      const till = new Till(page);
      await openSettlement(page);
      await till.settlement.button('More options').click();
      await till.cart.pay();
      await expect(till.pay.amount).toBeVisible();
    },
    pad: (page) => new Till(page).pay,
    charge: (page) => new Till(page).pay.by(CARD),
    goOn: (page) => new Till(page).pay.cash(),
    save: UPDATE,
    async saveAgain(page) {
      await expect(page.getByText('Paid in full, but not saved yet.')).toBeVisible({ timeout: 60_000 });
      await new Till(page).pay.by(CARD);
    },
  },
  'the settlement': {
    ...AT_THE_TILL,
    open: openSettlement,
    pad: (page) => new Till(page).settlement,
    charge: (page) => new Till(page).settlement.by(CARD),
    goOn: async (page, due) => due > 0 && new Till(page).settlement.cash(),
    save: UPDATE,
    saveAgain: (page) => new Till(page).settlement.button('Save').click({ timeout: 60_000 }),
  },
  'a batch': {
    ...FROM_A_LIST,
    async open(page) {
      await payTicked(page);
      await choiceOfMethod(page);
    },
    async refuse(page) {
      await payTicked(page);
      await expect(new Shell(page).toast('Skipped 1 - ')).toBeVisible();
    },
    save: BATCH,
  },
  'select-n-action': {
    ...FROM_A_LIST,
    async open(page) {
      await scanToPay(page);
      await choiceOfMethod(page);
    },
    async refuse(page) {
      await scanToPay(page);
      await expect(new Shell(page).toast('1 was not paid: ')).toBeVisible();
    },
    save: UPDATE,
  },
  'a bulk invoice': {
    ...FROM_A_LIST,
    async open(page, backend) {
      await billOrder(page, backend);
      await choiceOfMethod(page);
    },
    async refuse(page, backend) {
      await billOrder(page, backend);
      await expect(new Shell(page).toast('Nothing is owing on this invoice.')).toBeVisible();
    },
    save: BATCH,
  },
};

/** What is not sold yet is no debt: it is converted, confirmed or continued first. */
const UNSOLD: Record<string, Partial<OrderRequest>> = {
  'a quote': { state: 'quote' },
  'an unconfirmed booking': { type: 2, confirmed: false },
  'a parked sale': { state: 'parked' },
};

type Order = StoredSale & { Calc_TotalDue: number; Notes?: string };

async function change(backend: TestCompany, changes: (stored: Order) => object): Promise<void> {
  const [{ TransactionId }] = await backend.sales<Order>();
  const stored = await backend.record<Order>('Transactions', TransactionId);
  await backend.call('PUT', 'Transactions/1', { ...stored, ...changes(stored) });
}

/** What another till does. */
const ELSEWHERE = {
  'added to': (backend: TestCompany) =>
    change(backend, ({ TransactionDetails: [line] }) => ({
      TransactionDetails: [{ ...line, Quantity: 2 }],
      Calc_TotalCalculatedIncludingTax: 24,
    })),
  'part paid': async (backend: TestCompany) => {
    const { PaymentMethodId } = await backend.record('PaymentMethods', 'Cash');
    await change(backend, () => ({ Payments: [{ PaymentMethodId, Amount: 5 }] }));
  },
  voided: (backend: TestCompany) => change(backend, () => ({ TransactionStatuses: [{ Status: STATUS.VOIDED }] })),
  deleted: async (backend: TestCompany) => {
    await backend.call('POST', 'Transactions/DeleteTransaction', (await backend.sales())[0]);
  },
};

const DURING_THE_CHARGE: { what: keyof typeof ELSEWHERE; told: RegExp; due?: number }[] = [
  { what: 'added to', told: /\$12.00 is still owing/, due: 12 },
  { what: 'part paid', told: /overpaid by \$5.00, which must be given back/, due: -5 },
  {
    what: 'voided',
    told: /voided\. The card payment of \$12.00 \(reference \S+\) is recorded on it, and must be given back/,
  },
  { what: 'deleted', told: /deleted .* \$12.00 \(reference \S+\) cannot be saved, and must be given back/ },
];

const statusesOf = (order: Order) => order.TransactionStatuses.map(({ Status }) => Status);

for (const [name, screen] of Object.entries(SCREENS)) {
  for (const [what, order] of Object.entries(UNSOLD)) {
    test(`${name} takes no payment for ${what}`, async ({ page, backend, signIn }) => {
      await addOrder(backend, order);
      await signIn();
      await screen.refuse(page, backend);
      await expect(page.getByRole('button', { name: CARD })).toHaveCount(0);
      expect(await backend.sales()).toMatchObject([{ Payments: [] }]);
    });
  }

  test(`${name} goes by what the customer has left while their ledger lags behind`, async ({
    page,
    backend,
    signIn,
    shell,
  }) => {
    const { CustomerId: ContactId } = await addOrder(backend, { lines: [{ item: 'Trousers' }] });
    const give = (Amount: number) => backend.call('POST', 'InStoreCredits', { ContactId, Amount });
    await give(20);
    await backend.holdLedgers();
    await give(-15);
    await signIn();
    await screen.open(page, backend);
    const pad = screen.pad?.(page);
    if (!pad) return expect(page.getByRole('button', { name: /^Store credit/ })).toHaveCount(0);

    await expect(pad.method('Store credit')).toContainText('$5.00');
    await pad.by('Store credit');
    await expect(shell.toast('Maximum amount can be paid by in-store credit is:$5.00')).toBeVisible();
    await give(8);
    await pad.by('Store credit');
    await expect.poll(() => backend.sales()).toMatchObject([{ Payments: [{ Amount: 12 }] }]);
    await backend.releaseLedgers();
    expect(await backend.record('Contacts', ALICE)).toMatchObject({ InStoreCredits: 1 });
  });

  test.describe(name, () => {
    test.beforeEach(async ({ page, backend, signIn }) => {
      await addOrder(backend, { lines: [{ item: 'Trousers' }] });
      await signIn();
      await screen.open(page, backend);
    });

    for (const what of ['part paid', 'voided', 'deleted'] as const) {
      test(`charges nothing for an order that was ${what} while it stood open`, async ({ page, backend, shell }) => {
        await ELSEWHERE[what](backend);
        await screen.charge(page);
        await expect(page.getByText(/(changed|deleted) on another device/)).toBeVisible();
        // Who has one order in hand is told in a dialog, which holds up the work.
        if (await page.getByRole('dialog', { name: /^Transaction (changed|deleted)/ }).isVisible())
          await shell.answer('OK');
        await expect(page.getByRole('progressbar', { name: 'Working' })).toHaveCount(0);
        expect(await backend.calls('PaymentProcessors')).toEqual([]);
      });
    }

    for (const { what, told, due } of DURING_THE_CHARGE) {
      test(`accounts for a card that is charged while the order is ${what}`, async ({ page, backend, shell }) => {
        await backend.hold({ path: 'PaymentProcessors' });
        await screen.charge(page);
        await expect.poll(() => backend.charges()).toHaveLength(1);
        await ELSEWHERE[what](backend);
        await backend.release();
        await expect(page.getByRole('dialog').last()).toContainText(told);
        await shell.answer('OK');

        if (what === 'deleted') {
          await expect(page.locator('settle-transaction, transaction-step-two')).toHaveCount(0);
          await expect.poll(() => localRows(page, backend.storeId, 'Transactions')).not.toContainEqual(CHARGED_COPY);
          return expect(await backend.sales()).toEqual([]);
        }
        if (due) await screen.goOn?.(page, due);
        await expect(() => expectCharged(backend, [12])).toPass();
        const [order] = await backend.sales<Order>();
        expect(statusesOf(order).includes(STATUS.PAID)).toBe(what !== 'voided' && order.Calc_TotalDue <= 0);
      });
    }

    test('saves again by itself when another till saves the order in the same second', async ({ page, backend }) => {
      // The till learns of it from its own save alone.
      await backend.fail({ path: 'Transactions/GetBy', times: 2 });
      await change(backend, ({ TransactionStatuses: rows }) => ({
        TransactionStatuses: [...rows, { Status: STATUS.PROGRESSED }],
      }));
      await screen.charge(page);
      await expect(page.getByText(PAID).first()).toBeVisible();
      await expectCharged(backend, [12]);
      const [order] = await backend.sales<Order>();
      expect(statusesOf(order)).toEqual(expect.arrayContaining([STATUS.PROGRESSED, STATUS.PAID]));
    });

    if (screen.pad)
      test('ends with a message, and keeps the charge, when each save meets a newer version', async ({
        page,
        backend,
        shell,
      }) => {
        await backend.fail({ ...UPDATE, status: 200, body: { Revision: 0 } });
        await screen.charge(page);
        await expect(page.getByRole('dialog', { name: 'Error placing transaction' })).toBeVisible();
        await backend.comeBack();
        await shell.answer('OK');
        await screen.saveAgain(page);
        await expect(page.getByText(PAID).first()).toBeVisible();
        await expectCharged(backend, [12]);
      });

    test('stores a card payment once when the replies to its save are lost', async ({ page, backend }) => {
      await backend.dropReply({ ...screen.save, times: 11 });
      await screen.charge(page);
      await expect
        .poll(async () => (await backend.calls()).filter(({ outcome }) => outcome === 'dropped'), { timeout: 60_000 })
        .toHaveLength(11);
      await change(backend, () => ({ Notes: 'No starch' }));
      // A batch finds out by itself.
      if (screen.save !== BATCH) await screen.saveAgain(page);
      await expect(page.getByText(PAID).first()).toBeVisible();

      await expectCharged(backend, [12]);
      const [order] = await backend.sales<Order>();
      expect([order.Notes, statusesOf(order).filter((code) => code === STATUS.PAID)]).toEqual([
        'No starch',
        [STATUS.PAID],
      ]);
    });
  });
}

/** The till's two windows, when one is open. */
async function openSecondWindow(page: Page, backend: TestCompany): Promise<Page[]> {
  const other = await page.context().newPage();
  await other.goto('/app/pin');
  await new PinPad(other).enter(backend.users.owner.pin);
  await new Shell(other).waitUntilOpen();
  return [page, other];
}

/** Neither window has heard of what the other does when the line fails. Gives the one that is then told this. */
async function loseLineDuring(backend: TestCompany, windows: Page[], presses: Promise<void>[], told: string) {
  const path = 'Transactions/GetBy';
  await Promise.all(presses);
  await expect
    .poll(async () => (await backend.calls(path)).filter(({ outcome }) => outcome === 'held'))
    .toHaveLength(2);
  await backend.goDown();
  await backend.release();
  const isTold = (window: Page) => window.getByText(told).isVisible();
  await expect
    .poll(async () => (await Promise.all(windows.map(isTold))).sort(), { timeout: 45_000 })
    .toEqual([false, true]);
  const late = (await isTold(windows[0])) ? windows[0] : windows[1];
  await new Shell(late).answer('OK');
  return late;
}

for (const [name, screen] of Object.entries(SCREENS).filter(([, screen]) => 'pad' in screen)) {
  test(`${name} loses no cash when two windows take it for one order while the line fails`, async ({
    page,
    backend,
    signIn,
  }) => {
    await addOrder(backend, { lines: [{ item: 'Trousers' }] });
    await signIn();
    const windows = await openSecondWindow(page, backend);
    for (const window of windows) await screen.open(window, backend);
    await backend.hold({ path: 'Transactions/GetBy' });
    const presses = windows.flatMap((window) => screen.pad?.(window).cash() ?? []);
    const told = 'overpaid by $12.00, which must be given back';
    await screen.goOn?.(await loseLineDuring(backend, windows, presses, told), -12);
    for (const window of windows) await expect(window.getByText(PAID).first()).toBeVisible();

    await backend.comeBack();
    const givenBack = name === 'the pay page' ? [{ Amount: -12 }] : [];
    await expect
      .poll(() => backend.sales(), { timeout: 45_000 })
      .toMatchObject([{ Payments: [{ Amount: 12 }, { Amount: 12 }, ...givenBack] }]);
  });
}

test('of two edits that two windows make while the line fails, neither is lost unseen', async ({
  page,
  backend,
  signIn,
}) => {
  await addOrder(backend, { lines: [{ item: 'Trousers' }] });
  await signIn();
  const windows = await openSecondWindow(page, backend);
  for (const [index, window] of windows.entries()) {
    await openFromMenu(window, 'Edit');
    const { cart, grid } = new Till(window);
    await grid.pick(['Shirt', 'Jacket'][index]);
    await expect(cart.lines).toHaveCount(2);
    await cart.pay();
  }
  await backend.hold({ path: 'Transactions/GetBy' });
  const presses = windows.map((window) => new Till(window).pay.onAccount());
  const late = await loseLineDuring(backend, windows, presses, 'make any other change again');
  await new Till(late).pay.onAccount();
  for (const window of windows) await expect(new Till(window).summary.title).toBeVisible();

  await backend.comeBack();
  await expect
    .poll(async () => (await backend.sales<Order>())[0].TransactionDetails, { timeout: 45_000 })
    .toHaveLength(3);
});

interface Refund {
  open(page: Page): Promise<void>;
  /** Goes on to the press that refunds. */
  prepare?(page: Page): Promise<void>;
  giveBack(page: Page): Promise<void>;
  told: RegExp;
  refunded: number[];
}

async function openFromMenu(page: Page, entry: string): Promise<void> {
  const dialog = new TransactionDialog(page);
  await dialog.open(ALICE);
  await dialog.choose(entry);
}

const REFUNDS: Record<string, Refund> = {
  'a void': {
    open: (page) => new TransactionDialog(page).open(ALICE),
    async prepare(page) {
      await new TransactionDialog(page).choose('Void');
      await page.getByRole('dialog', { name: 'Void transaction' }).waitFor();
    },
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
  const path = 'Transactions/GetByTransactionId';
  await backend.hold({ path });
  await Promise.all(tills.map(giveBack));
  await expect
    .poll(async () => (await backend.calls(path)).filter(({ outcome }) => outcome === 'held'))
    .toHaveLength(2);
  await backend.release();
  const isLate = (till: Page) => till.getByText('so nothing was refunded').isVisible();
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
  await backend.hold({ path });
  await refund.open(page);
  await refund.prepare?.(page);
  await refund.giveBack(page);
  await expect.poll(() => backend.calls(path)).toHaveLength(1);
  await backend.fail({ path: 'Transactions', method: 'PUT', status: 200, body: { Error: 'Till closed' }, times: 1 });
  await backend.release();
  await expect(page.getByText('but the void could not be saved')).toBeVisible();

  await refund.open(page);
  await refund.prepare?.(page);
  await refund.giveBack(page);
  await expect(page.getByRole('dialog', { name: 'Refunded already?' })).toBeVisible();
  await shell.answer('Cancel');
  await expect(shell.toast('Nothing more was refunded.')).toBeVisible();

  await refund.open(page);
  await refund.prepare?.(page);
  await shell.answer('Void only');
  await shell.answer('Void it');
  await expect(shell.toast('Transaction voided')).toBeVisible();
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
  await pay.by('Pay terminal', -2);
  await expect(pay.amount).toHaveValue('-4.50');
  await backend.scriptTerminal({ outcome: 'inProgress' });
  await pay.by('Pay terminal', -2);
  await expect(page.getByText('The card refund did not return a result.')).toBeVisible();

  await pay.by('Pay terminal', -2);
  const question = page.getByRole('dialog', { name: 'Refunded already?' });
  await expect(question).toBeVisible();
  await shell.answer('Cancel');
  await pay.onAccount();
  await summary.finish();
  await openFromMenu(page, 'Edit');
  await cart.pay();
  await pay.by('Pay terminal');
  await expect(question).toBeVisible();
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
    await expect(page.getByText(/Payment unsuccessful|refund was not successful/)).toBeVisible();

    if (refund.prepare) await refund.open(page);
    await refund.prepare?.(page);
    await refund.giveBack(page);
    await expect(page.getByText(/Transaction voided|Summary of/).first()).toBeVisible();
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
    for (const till of tills) {
      await refund.open(till);
      await refund.prepare?.(till);
    }
    // Nobody can tell what became of the first refund.
    await backend.scriptTerminal({ outcome: 'inProgress' });
    const late = await giveBackTogether(backend, tills, (till) => refund.giveBack(till));
    if (refund.prepare) await refund.open(late);
    await refund.prepare?.(late);
    await refund.giveBack(late);
    await expect(late.getByRole('dialog', { name: 'Refunded already?' })).toContainText('may have gone through ($');
    await new Shell(late).answer('Cancel');
    await expect(late.getByText('Nothing more was refunded.')).toBeVisible();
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
    await takeShirtBack(backend);

    await refund.prepare?.(page);
    await refund.giveBack(page);
    await expect(page.getByText(refund.told)).toBeVisible();
    expect((await backend.charges()).map(({ amount }) => amount)).toEqual(refund.refunded);
    const payments = (await backend.sales<Order>()).flatMap((sale) => sale.Payments);
    expect(payments.map(({ Amount }) => Amount)).toEqual([18.5, -6.5, ...refund.refunded]);
  });
}

test('a void refunds the rest to the card once an item has gone back to it', async ({ page, backend, signIn }) => {
  await addCardSale(backend);
  const { PaymentMethodId } = await backend.record('PaymentMethods', 'Pay terminal');
  await takeShirtBack(backend, { PaymentMethodId, ProcessorRef: 'P-2' });
  await signIn();
  const refund = REFUNDS['a void'];
  await refund.open(page);
  await refund.prepare?.(page);
  await page.getByRole('button', { name: 'Refund $12.00 and void' }).click();
  await expect(page.getByText('Transaction voided')).toBeVisible();
  expect((await backend.charges()).map(({ amount }) => amount)).toEqual([-12]);
  const payments = (await backend.sales<Order>()).flatMap((sale) => sale.Payments);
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
  await backend.dropReply({ ...UPDATE, times: 11 });
  const { pay, summary } = new Till(page);
  await pay.by('Pay terminal');
  await expect(page.getByText('The service could not be reached.')).toBeVisible({ timeout: 60_000 });
  expect(await backend.charges()).toEqual([]);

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
    await expect.poll(stored).toContain('Refund begun');
    await backend.goDown();
    await expect(till.summary.title).toBeVisible({ timeout: 60_000 });
    await backend.comeBack();
    await expect
      .poll(() => localRows(page, backend.storeId, 'Transactions'), { timeout: 45_000 })
      .not.toContainEqual(expect.objectContaining({ SyncStatus: 'Sync' }));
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
  await till.pay.cash(-2);
  await expect(till.pay.amount).toHaveValue('-4.50');
  const stored = async () => JSON.stringify(await backend.sales());
  expect(await stored()).toContain('Refund begun');
  await new Shell(page).goTo('transact/cart');
  await till.cart.pane.getByRole('button', { name: 'Payments' }).click();
  await till.cart.pane.getByRole('button', { name: 'Delete the Cash payment' }).last().click();
  await expect(till.cart.payButton).toContainText('6.50');
  await till.cart.saleMenu('Cancel');
  await expect.poll(stored).not.toContain('Refund begun');
  expect(await backend.sales()).toMatchObject([{ Payments: [{ Amount: 18.5 }], Calc_TotalDue: 0 }]);
});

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
    await expect(till.pay.amount).toBeVisible();
    await backend.goDown();
    await expect(shell.offlineBanner).toBeVisible();
    await till.pay.cash();
    await expect(till.summary.title).toBeVisible();
    await elsewhere?.(backend);
    await backend.comeBack();
    if (told) {
      await expect(page.getByRole('dialog').last()).toContainText(told, { timeout: 45_000 });
      await shell.answer('OK');
    }
    await expect
      .poll(() => localRows(page, backend.storeId, 'Transactions'), { timeout: 45_000 })
      .not.toContainEqual(expect.objectContaining({ SyncStatus: 'Sync' }));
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
  for (const till of tills) await REFUNDS['an edit'].open(till);
  const late = await giveBackTogether(backend, tills, (till) => new Till(till).pay.cash());
  await expect(new Till(late === page ? otherDevice : page).summary.title).toBeVisible();

  const { pay, summary } = new Till(late);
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
  await shell.answer('Refund $18.50');
  await expect(cart.payButton).toContainText('$18.50');
  await cart.pay();
  await pay.cash();
  await expect(till.summary.title).toBeVisible();
  expect((await backend.charges()).map(({ amount }) => amount)).toEqual([-18.5]);
  expect(await backend.sales()).toMatchObject([
    { Payments: [{ ProcessorRef: 'P-1' }, { Amount: -18.5 }, { Amount: 18.5 }], Calc_TotalDue: 0 },
  ]);
  await till.summary.finish();

  await openFromMenu(page, 'Edit');
  await cart.pane.getByRole('button', { name: 'Payments' }).click();
  await bin.first().click();
  await shell.answer('Delete');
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
  await expect.poll(() => statuses(backend)).toMatchObject([expect.arrayContaining([STATUS.RETURNED]), {}]);
  await new Till(late).pay.cash();
  await expect(late.getByRole('dialog')).toContainText('returned on another device. Nothing was paid out.');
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
  await backend.hold({ path: 'Transactions', method: 'POST' });
  await new Till(page).pay.cash();
  await expect.poll(async () => (await backend.calls('Transactions')).at(-1)?.outcome).toBe('held');

  await order.choose('Void');
  await new Shell(otherDevice).answer('Yes, void');
  await expect(otherDevice.getByRole('dialog', { name: 'Refunded already?' })).toContainText('$12.00 by Cash');
  await new Shell(otherDevice).answer('Cancel');
  await backend.release();
  await expect(new Till(page).summary.title).toBeVisible();
  expect(await backend.sales()).toMatchObject([{}, { Payments: [{ Amount: -12 }] }]);
});

test("an instalment that meets another till's leaves a layby paid when nothing is owing", async ({
  page,
  backend,
  signIn,
  shell,
}) => {
  await addOrder(backend, { lines: [{ item: 'Trousers' }] });
  await change(backend, () => ({ TransactionStatuses: [{ Status: STATUS.LAYBY }] }));
  await signIn();
  await openSettlement(page);
  const { settlement } = new Till(page);
  await settlement.cash(7);
  await expect(settlement.due).toHaveText('$5.00');
  await ELSEWHERE['part paid'](backend);
  await settlement.button('Save instalment').click();
  await shell.answer('OK');
  await settlement.finish();
  expect(await statuses(backend)).toEqual([expect.arrayContaining([STATUS.LAYBY, STATUS.PAID])]);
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
  await expect(till.cart.total).toContainText('$18.50');
  return till;
}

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

    await ELSEWHERE[what](backend);
    await backend.comeBack();
    await expect(page.getByRole('dialog').last()).toContainText(told, { timeout: 45_000 });
    await shell.answer('OK');
    await expect(page.getByRole('dialog')).toHaveCount(0);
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
  await change(backend, ({ TransactionDetails: [line] }) => ({
    TransactionDetails: [{ ...line, Collections: [{ Id: 1 }] }],
  }));
  await till.cart.pay();
  await till.pay.onAccount();
  await expect(page.getByRole('dialog')).toContainText('Check it, and make any other change again.');
  await shell.answer('OK');
  await till.pay.onAccount();
  await expect(till.summary.title).toBeVisible();
  expect(await backend.sales()).toMatchObject([
    { Calc_TotalDue: 18.5, TransactionDetails: [{ Collections: [{ Id: 1 }] }, {}] },
  ]);
});

test('an edit goes on after the replies to its save were lost', async ({ page, backend, signIn, shell }) => {
  const till = await editOrder(page, backend, signIn);
  await till.cart.pay();
  await backend.dropReply({ ...UPDATE, times: 11 });
  await till.pay.onAccount();
  await expect(shell.toast('Error saving the transaction.')).toBeVisible({ timeout: 60_000 });

  await shell.goTo('transact/cart');
  await till.grid.pick('Trousers');
  await till.cart.pay();
  await till.pay.cash();
  await expect(till.summary.title).toBeVisible();
  await expect(page.getByRole('dialog')).toHaveCount(0);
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
  await till.pay.by(CARD, 10);
  await expect(shell.toast('Payment added.')).toBeVisible();
  await ELSEWHERE['added to'](backend);

  await till.cart.saleMenu('Park');
  await expect(page.getByRole('dialog')).toContainText('$20.50 is still owing. Its payments and new lines were kept.');
  await shell.answer('OK');
  await till.cart.saleMenu('Park');
  await expect(till.cart.lines).toHaveCount(0);
  await expectCharged(backend, [10]);
  expect(await statuses(backend)).toEqual([expect.arrayContaining([STATUS.PARKED])]);
});
