/*
 * Runs one set of hazards against each screen that takes a payment. `SCREENS` describes how each
 * is opened, charged, saved again and continued, and the loops below turn every entry into its own
 * tests. In most of them an order of $12.00 is opened for payment, changed or cut off behind the
 * till's back, and then charged. The checks compare the message to the cashier, the processors'
 * books and the stored order. Optional members of `Screen` decide which tests a screen gets.
 */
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
import { ReportPage } from '../pages/reports';
import { SelectNActionPage } from '../pages/select-n-action';
import { Shell } from '../pages/shell';
import type { TenderPad } from '../pages/tender-pad';
import { Till } from '../pages/till';
import { TransactionDialog } from '../pages/transaction-dialog';
import { expectCharged } from './card-sale';
import { change, ELSEWHERE, loseLineDuring, openSecondWindow, type Order, UPDATE } from './other-till';

// The same hazards against every screen that takes a payment. The order is number 1, and owes $12.

test.use({ company: { cardMethods: true } });

/**
 * The list screens answer a dialog with this name and the pay pads press it, so it also serves to
 * show that no payment is offered.
 */
const CARD = 'Countertop terminal';
/**
 * Any one of these texts will do, as the screens word their success differently.
 */
const PAID = /Summary of 1|Automated actions:|(marked|Invoice) paid successfully|1 actioned/;
/**
 * A local row with exactly one payment that is still marked 'Modified'.
 */
const CHARGED_COPY = expect.objectContaining({ SyncStatus: 'Modified', Payments: [expect.anything()] }) as object;

/**
 * To add a screen, fill this in and put it in `SCREENS`. Without `pad` it is expected to offer no
 * store credit, and it skips the tests that need a pay pad. Without `goOn` nothing more is pressed
 * after the message.
 */
interface Screen {
  /** Goes as far as the choice of the method. */
  open(page: Page, backend: TestCompany): Promise<void>;
  /** Tries to pay the order while it is not sold yet, and sees why it cannot. */
  refuse(page: Page, backend: TestCompany): Promise<void>;
  /** Where the customer can spend their balances. The others pay for several orders, perhaps of several people. */
  pad?(page: Page): TenderPad;
  /**
   * Starts the card payment and does not wait for its outcome, so a test can step in while it
   * runs.
   */
  charge(page: Page): Promise<void>;
  /** What the cashier does once told that the order has changed and now owes this much. */
  goOn?(page: Page, due: number): Promise<unknown>;
  /** The call that stores the payment, and the button that repeats it. */
  save: { path: string; method: string };
  /**
   * Must repeat only the save: the tests that use it expect one charge of 12 afterwards.
   */
  saveAgain(page: Page): Promise<void>;
}

async function openSettlement(page: Page): Promise<void> {
  const dialog = new TransactionDialog(page);
  await dialog.open(ALICE);
  await dialog.choose('Pay');
  // The amount shows that the order has been loaded, so a change made after this meets a till with
  // the old version.
  await expect(new Till(page).settlement.due).toHaveText('$12.00');
}

async function offersNoPayment(page: Page): Promise<void> {
  const dialog = new TransactionDialog(page);
  await dialog.open(ALICE);
  // `offered` waits for the menu, so a missing 'Pay' is not just a menu that was slow to open.
  expect(await dialog.offered()).not.toContain('Pay');
}

/**
 * Stops before the outcome, so both `open` and `refuse` can build on it: one waits for the
 * methods, the other for the message.
 */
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

/**
 * The invoice is made through the backend for the first stored order, and then paid from the list
 * of invoices. The ids travel as a JSON string, even for a single order.
 */
async function billOrder(page: Page, backend: TestCompany): Promise<void> {
  const [{ TransactionId, CustomerId: ContactId }] = await backend.sales<StoredSale>();
  const dates = { InvoiceDate: new Date(), DueDate: new Date() };
  await backend.call('POST', 'Invoices', { ContactId, ...dates, TransactionIds: JSON.stringify([TransactionId]) });
  await new Shell(page).visit('reports/invoices/list');
  await new ReportPage(page).button('Mark paid').click();
}

/**
 * The lost-reply test compares `save` with this very object, so the list screens must share it and
 * not a copy.
 */
const BATCH = { path: 'batch/MarkPaid', method: 'POST' };
const AT_THE_TILL = { refuse: offersNoPayment };
const choiceOfMethod = (page: Page) => page.getByRole('button', { name: CARD }).waitFor();
const FROM_A_LIST = {
  charge: (page: Page) => new Shell(page).answer(CARD),
  // The long wait is for the button, which may appear only after the till has given up repeating
  // the save itself.
  saveAgain: (page: Page) => page.getByRole('button', { name: 'Save again' }).click({ timeout: 60_000 }),
};

/**
 * The keys become part of the test titles, and 'the pay page' is also compared by name in the test
 * with two windows.
 */
const SCREENS: Record<string, Screen> = {
  'the pay page': {
    ...AT_THE_TILL,
    // Goes by way of the settlement, whose 'More options' puts the order in the cart.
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
      // There is no button of its own for this: once the text is there, choosing the card again
      // repeats the save without a second charge.
      await expect(page.getByText('Paid in full, but not saved yet.')).toBeVisible({ timeout: 60_000 });
      await new Till(page).pay.by(CARD);
    },
  },
  'the settlement': {
    ...AT_THE_TILL,
    open: openSettlement,
    pad: (page) => new Till(page).settlement,
    charge: (page) => new Till(page).settlement.by(CARD),
    // At the settlement only an amount still owing needs another payment. For -5 it presses
    // nothing, whereas the pay page presses cash, which gives the money back.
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

/**
 * `due` is what is left once the card's 12 is counted: 24 - 12 = 12 when trousers were added, and
 * 12 - 5 - 12 = -5 when 5 was paid elsewhere. Without it `goOn` is not called.
 */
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
      // An empty array matches only an empty array, so any payment at all fails this.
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
    // The ledger has seen the 20 but not the -15 that follows, so a screen that trusts it would
    // offer 20 and not 5.
    await backend.holdLedgers();
    await give(-15);
    await signIn();
    await screen.open(page, backend);
    const pad = screen.pad?.(page);
    // Screens without a pad are done here, once it is clear that they offer no store credit.
    if (!pad) return expect(page.getByRole('button', { name: /^Store credit/ })).toHaveCount(0);

    await expect(pad.method('Store credit')).toContainText('$5.00');
    await pad.by('Store credit');
    await expect(shell.toast('Maximum amount can be paid by in-store credit is:$5.00')).toBeVisible();
    // Raises the credit to 13 with the pad still open. The second attempt must notice this, pay
    // the 12 and leave 1.
    await give(8);
    await pad.by('Store credit');
    await expect.poll(() => backend.sales()).toMatchObject([{ Payments: [{ Amount: 12 }] }]);
    await backend.releaseLedgers();
    expect(await backend.record('Contacts', ALICE)).toMatchObject({ InStoreCredits: 1 });
  });

  test.describe(name, () => {
    // Every test in this group starts with the choice of method already open for an order that
    // owes 12.
    test.beforeEach(async ({ page, backend, signIn }) => {
      await addOrder(backend, { lines: [{ item: 'Trousers' }] });
      await signIn();
      await screen.open(page, backend);
    });

    for (const what of ['part paid', 'voided', 'deleted'] as const) {
      test(`charges nothing for an order that was ${what} while it stood open`, async ({ page, backend, shell }) => {
        // Changed after the screen was opened, so it must look again before it calls the
        // processor.
        await ELSEWHERE[what](backend);
        await screen.charge(page);
        await expect(page.getByText(/(changed|deleted) on another device/)).toBeVisible();
        // Who has one order in hand is told in a dialog, which holds up the work.
        if (await page.getByRole('dialog', { name: /^Transaction (changed|deleted)/ }).isVisible())
          await shell.answer('OK');
        // While the till is still working a charge could yet follow, and the empty list below
        // would prove nothing.
        await expect(page.getByRole('progressbar', { name: 'Working' })).toHaveCount(0);
        expect(await backend.calls('PaymentProcessors')).toEqual([]);
      });
    }

    for (const { what, told, due } of DURING_THE_CHARGE) {
      test(`accounts for a card that is charged while the order is ${what}`, async ({ page, backend, shell }) => {
        // The charge goes through but its reply is held, which leaves time to change the order
        // between the two.
        await backend.hold({ path: 'PaymentProcessors' });
        await screen.charge(page);
        await expect.poll(() => backend.charges()).toHaveLength(1);
        await ELSEWHERE[what](backend);
        await backend.release();
        await expect(page.getByRole('dialog').last()).toContainText(told);
        await shell.answer('OK');

        if (what === 'deleted') {
          await expect(page.locator('settle-transaction, transaction-step-two')).toHaveCount(0);
          // The copy with the payment must also go from the till's own store, or it could be taken
          // for an order that still has to be sent.
          await expect.poll(() => localRows(page, backend.storeId, 'Transactions')).not.toContainEqual(CHARGED_COPY);
          return expect(await backend.sales()).toEqual([]);
        }
        if (due) await screen.goOn?.(page, due);
        // Repeated until it passes, since the payment may reach the stored order a little later
        // than the message.
        await expect(() => expectCharged(backend, [12])).toPass();
        const [order] = await backend.sales<Order>();
        // Paid means not voided and nothing owing. A batch has no `goOn`, so an order that was
        // added to keeps its 12 due and must not be marked; the pay page brings it to 0, and it
        // must be.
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
        // Without `times` this answers each save in the same way, so repeating it cannot help
        // until `comeBack`.
        await backend.fail({ ...UPDATE, status: 200, body: { Revision: 0 } });
        await screen.charge(page);
        await expect(page.getByRole('dialog', { name: 'Error placing transaction' })).toBeVisible();
        // Comes before the dialog is answered, so that the next save gets a real reply.
        await backend.comeBack();
        await shell.answer('OK');
        await screen.saveAgain(page);
        await expect(page.getByText(PAID).first()).toBeVisible();
        await expectCharged(backend, [12]);
      });

    test('stores a card payment once when the replies to its save are lost', async ({ page, backend }) => {
      await backend.dropReply({ ...screen.save, times: 11 });
      await screen.charge(page);
      // Waits until all eleven replies are lost, so that the change below falls after the last of
      // those saves.
      await expect
        .poll(async () => (await backend.calls()).filter(({ outcome }) => outcome === 'dropped'), { timeout: 60_000 })
        .toHaveLength(11);
      await change(backend, () => ({ Notes: 'No starch' }));
      // A batch finds out by itself.
      if (screen.save !== BATCH) await screen.saveAgain(page);
      await expect(page.getByText(PAID).first()).toBeVisible();

      await expectCharged(backend, [12]);
      const [order] = await backend.sales<Order>();
      // The note shows that the repeated save did not overwrite the other till's change, and the
      // single status that the payment was not entered twice.
      expect([order.Notes, statusesOf(order).filter((code) => code === STATUS.PAID)]).toEqual([
        'No starch',
        [STATUS.PAID],
      ]);
    });
  });
}

// Only the pay page and the settlement have a pad to take cash on.
for (const [name, screen] of Object.entries(SCREENS).filter(([, screen]) => 'pad' in screen)) {
  test(`${name} loses no cash when two windows take it for one order while the line fails`, async ({
    page,
    backend,
    signIn,
  }) => {
    await addOrder(backend, { lines: [{ item: 'Trousers' }] });
    await signIn();
    const windows = await openSecondWindow(page, backend);
    // Both windows reach the pad before anything is held, so each believes that 12 is owing.
    for (const window of windows) await screen.open(window, backend);
    await backend.hold({ path: 'Transactions/GetBy' });
    // Started but not awaited, so that both are running when the line fails.
    const presses = windows.flatMap((window) => screen.pad?.(window).cash() ?? []);
    const told = 'overpaid by $12.00, which must be given back';
    // The two payments make 24 for an order of 12. The pay page gives 12 back with a third
    // payment; the settlement presses nothing, so two remain.
    await screen.goOn?.(await loseLineDuring(backend, windows, presses, told), -12);
    for (const window of windows) await expect(window.getByText(PAID).first()).toBeVisible();

    await backend.comeBack();
    const givenBack = name === 'the pay page' ? [{ Amount: -12 }] : [];
    await expect
      .poll(() => backend.sales(), { timeout: 45_000 })
      .toMatchObject([{ Payments: [{ Amount: 12 }, { Amount: 12 }, ...givenBack] }]);
  });
}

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
  // 7 here and 5 at the other till make up the 12. The instalment therefore closes the layby,
  // which must end up paid as well as keep its layby status.
  await settlement.cash(7);
  await expect(settlement.due).toHaveText('$5.00');
  await ELSEWHERE['part paid'](backend);
  await settlement.button('Save instalment').click();
  await shell.answer('OK');
  await settlement.finish();
  expect(await statuses(backend)).toEqual([expect.arrayContaining([STATUS.LAYBY, STATUS.PAID])]);
});
