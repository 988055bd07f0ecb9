/*
 * Crosses the ways of losing the back-end in LINES with the entries of ACTIONS and makes one test
 * of each pair, 3 times 12 in all. Such a test brings the page to one press before the end, breaks
 * the line, presses, and looks for the words that tell the cashier what happened. Where the action
 * should leave a record, the line comes back and the number of records must have grown by exactly
 * the stated amount. The tests after the loop take cases that do not fit the table: a card
 * payment, a log-in, one lost save, and a back-end that answers with an error status.
 */
import type { TestCompany } from '@backend/testing/controls-client';
import type { Page } from '@playwright/test';
import { GOODS, ringUp } from '../counter/checkout/sales';
import { expect, test } from '../fixtures';
import { CloseRegisterPage } from '../pages/close-register';
import { ContactEditor } from '../pages/contact-editor';
import { Shell } from '../pages/shell';
import { Till } from '../pages/till';
import { TransactionDialog } from '../pages/transaction-dialog';

// What the cashier meets when the line dies under the very press, by the ways in which lines die.

const LINES = {
  // The entries are functions because this table is built when the tests are collected, before a
  // test has its back-end.
  refused: (backend: TestCompany) => backend.goDown(),
  silent: (backend: TestCompany) => backend.goSilent(),
  'somebody else’s': (backend: TestCompany) => backend.answerWithForeignPage(),
};

/** Nobody waits for longer without a word. */
const PATIENCE_MS = 20_000;
const BEN = 'Ben Carter';
const NOT_LOADED = /Unable to load the transaction\. Please check your connection/;
/**
 * Stands for a finished sale by the shape of its number, for example "Summary of 1.A.27", as the
 * test cannot know the number beforehand.
 */
const SOLD = /Summary of \d+\.\w+\.\d+/;

/**
 * The line is cut between ready and press, so whatever needs the back-end beforehand belongs in
 * ready, and press should hold nothing but the last step.
 */
interface Action {
  /** Everything up to the press. */
  ready(page: Page, backend: TestCompany): Promise<unknown>;
  press(page: Page): Promise<unknown>;
  /** What tells the cashier how it went. */
  word: RegExp;
  /** How much more the back-end has once the line is back. */
  stored?: { controller: string; more: number };
}

/**
 * Takes the customer first and the page later, so that atPay(BEN) can stand in the table as a
 * ready function. Without a customer the sale is rung up for nobody in particular.
 */
const atPay = (customer?: string) => (page: Page) => ringUp(new Till(page), 'Shop', GOODS, customer);

/**
 * Opens the order by its customer's name, which is why the order has to be added to the back-end
 * first.
 */
function openOrder(state: 'paid' | 'unpaid' | 'ready') {
  return async (page: Page, backend: TestCompany) => {
    await backend.addOrder({ customer: BEN, lines: [{ item: 'Trousers' }], state });
    await new TransactionDialog(page).open(BEN);
  };
}

const chosen = (entry: string) => (page: Page) => new TransactionDialog(page).choose(entry);
const ONE_SALE = { controller: 'Transactions', more: 1 };

const ACTIONS: Record<string, Action> = {
  'a cash sale': { ready: atPay(), press: (page) => new Till(page).pay.cash(), word: SOLD, stored: ONE_SALE },
  'a sale on account': {
    ready: atPay(BEN),
    press: (page) => new Till(page).pay.onAccount(),
    word: SOLD,
    stored: ONE_SALE,
  },
  'a payment by credit': {
    ready: atPay(BEN),
    press: (page) => new Till(page).pay.by('Store credit', 5),
    word: /Payment added/,
  },
  'a payment by points': {
    ready: atPay(BEN),
    press: (page) => new Till(page).pay.by('Loyalty points', 2),
    word: /Payment added/,
  },
  'a card payment': {
    ready: atPay(),
    // The answer depends on how the line died, so any one of the three messages will do; what
    // counts is that the cashier gets one.
    press: (page) => new Till(page).pay.by('Pay terminal'),
    word: /Please process the payment on the payment terminal|not successful|offline/,
  },
  'a new customer': {
    async ready(page) {
      await new Till(page).cart.search('Nina Novak');
      await page.getByRole('option', { name: 'Add new contact' }).click();
      await new ContactEditor(page).root.waitFor();
    },
    // The negative lookahead in the pattern below starts at the top of the page text and fails if
    // "New: Nina" stands anywhere in it. [^] also matches line breaks, which a dot would not, so
    // "Cart" and the name may be lines apart.
    press: (page) => new ContactEditor(page).button('Save contact').click(),
    // On the cart, and no longer in the editor's title.
    word: /^(?![^]*New: Nina)[^]*Cart[^]*Nina Novak/,
    stored: { controller: 'Contacts', more: 1 },
  },
  'work that is marked done': {
    async ready(page, backend) {
      await openOrder('unpaid')(page, backend);
      await new TransactionDialog(page).process('Trousers');
    },
    // Answers the question that process left open in ready; the line is still up while that
    // question is asked.
    press: (page) => new Shell(page).answer('Mark done'),
    word: /could not be saved|check (your|the) connection/,
  },
  'a collection': {
    async ready(page, backend) {
      await openOrder('ready')(page, backend);
      await new TransactionDialog(page).collect('Trousers');
    },
    press: (page) => new Shell(page).answer('Mark collected'),
    word: /could not be saved|check (your|the) connection/,
  },
  'an edit': { ready: openOrder('unpaid'), press: chosen('Edit'), word: NOT_LOADED },
  'a void': { ready: openOrder('unpaid'), press: chosen('Void'), word: NOT_LOADED },
  'a return': { ready: openOrder('paid'), press: chosen('Refund / Return'), word: NOT_LOADED },
  'a closure': {
    // Waits for the cash row before the line is cut, so that the press meets a loaded page and the
    // message is about saving and not about loading.
    async ready(page, backend) {
      await backend.addOrder({ lines: [{ item: 'Trousers' }], state: 'paid' });
      await new Shell(page).open('Tools');
      await page.getByRole('link', { name: 'Close register' }).click();
      await new CloseRegisterPage(page).row('Cash').waitFor();
    },
    press: (page) => new CloseRegisterPage(page).closeButton.click(),
    word: /Could not save\. Please check the connection/,
  },
};

test.use({ company: { cardMethods: true } });

for (const [line, die] of Object.entries(LINES)) {
  for (const [name, action] of Object.entries(ACTIONS)) {
    const { word, stored } = action;
    test(`${name} on a line that is ${line} is done or told of, and stored once`, async ({
      page,
      backend,
      signIn,
      shell,
    }) => {
      await signIn();
      await action.ready(page, backend);
      // Counted before the press, as the back-end may already hold records of this kind. It stays
      // undefined for actions that expect no record.
      const before = stored && (await backend.records(stored.controller)).length;
      await die(backend);
      await action.press(page);
      // The whole body is searched because the words may come as a toast, a dialog or a page. With
      // useInnerText, text that is not rendered does not count.
      await expect(page.locator('body')).toContainText(word, { timeout: PATIENCE_MS, useInnerText: true });
      if (!stored) return;

      await backend.comeBack();
      await expect(shell.offlineBanner).toBeHidden({ timeout: 60_000 });
      // Polled, since the till may send its record some time after the line is back. With 3
      // records before and 4 after, the difference is 1; a sale stored twice would give 2 and
      // fail.
      await expect
        .poll(async () => (await backend.records(stored.controller)).length - Number(before))
        .toBe(stored.more);
    });
  }
}

test('to cancel a card payment, or to ask what became of it, needs no line', async ({
  page,
  backend,
  signIn,
  till,
}) => {
  await signIn();
  await atPay()(page);
  // Silent before the payment is started, so the request to the terminal gets no answer and the
  // cashier has to get out of it without one.
  await backend.goSilent();
  await till.pay.by('Pay terminal');
  await page.getByRole('button', { name: 'Cancel payment' }).click();
  await expect(page.getByRole('button', { name: 'Not paid' })).toBeVisible({ timeout: PATIENCE_MS });
});

test('a log-in on a silent line is given up', async ({ page, backend, startPage }) => {
  await page.goto('/app/start');
  await startPage.enterName(backend.userName);
  // The name step has to be over before the line goes silent, otherwise the test would stop there
  // and not at the password.
  await expect(page.getByLabel('Password')).toBeVisible();
  await backend.goSilent();
  await startPage.enterPassword(backend.password);
  await expect(page.getByText(/could not be reached/)).toBeVisible({ timeout: PATIENCE_MS });
});

test('a sale whose save was lost while the line was silent for a moment goes through', async ({
  page,
  backend,
  signIn,
  shell,
  till,
}) => {
  await signIn();
  await atPay()(page);
  // Loses one POST and lets the next through. The longer timeout below leaves the till time to
  // give up on the first and send again, and the count of 1 shows that the sale was not doubled.
  await backend.swallow({ path: 'Transactions', method: 'POST', times: 1 });
  await till.pay.cash();
  await expect(till.summary.title).toBeVisible({ timeout: 60_000 });
  await expect(shell.offlineBanner).toBeHidden();
  expect(await backend.sales()).toHaveLength(1);
});

// 403 stands for what a gateway answers while the service behind it is replaced.
for (const [what, fault] of Object.entries({
  'everything is turned away': { status: 429 },
  'everything is refused': { status: 403 },
  'only sales are turned away': { path: 'Transactions', status: 429 },
})) {
  test(`a till sells offline while ${what}, also after a reload`, async ({
    page,
    backend,
    pinPad,
    signIn,
    shell,
    till,
  }) => {
    await signIn();
    await atPay()(page);
    await backend.fail(fault);
    await till.pay.cash();
    await expect(till.summary.title).toBeVisible({ timeout: PATIENCE_MS });
    // The second sale starts from a fresh page, so it can rely only on what the till has kept on
    // the device.
    await page.reload();
    await pinPad.enter(backend.users.owner.pin);
    await shell.goTo('transact/cart');
    await atPay()(page);
    await till.pay.cash();
    await expect(till.summary.title).toBeVisible({ timeout: PATIENCE_MS });
    // Neither sale may have reached the back-end yet, or the 2 further down would not prove that
    // the waiting sales were sent later.
    expect(await backend.sales()).toEqual([]);

    await backend.comeBack();
    await expect.poll(async () => (await backend.sales()).length, { timeout: 60_000 }).toBe(2);
    await expect(shell.offlineBanner).toBeHidden();
  });
}
