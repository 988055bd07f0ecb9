/*
 * Scans a goods code, a customer card and an order number shortly after one another in many places
 * of the till, and checks what became of each. `PLACES` describes a place by its hooks, and the
 * loop at the end makes one test of each entry. A test runs `begin` once; then each of the
 * `ROUNDS` runs `enter`, starts `listen`, scans the three codes, and runs `leave` and `expectAll`.
 * The rounds share one signed-in page and backend, so what one round leaves behind is where the
 * next begins, and `times` carries the count.
 */
import type { TestCompany } from '@backend/testing/controls-client';
import type { CompanyOptions } from '@backend/testing/controls-types';
import type { Page } from '@playwright/test';
import { expect, test } from '../fixtures';
import { ContactEditor } from '../pages/contact-editor';
import { SelectNActionPage } from '../pages/select-n-action';
import { Shell } from '../pages/shell';
import type { Till } from '../pages/till';
import { TransactionDialog } from '../pages/transaction-dialog';
import { scan } from '../scanner';
import { LINT_ROLLER } from './sale/shop';

const CARDS = { C1001: 'Alice Morgan', C1002: 'Ben Carter' };
const ORDER = '0001';
/**
 * The waits before the second and the third code. The first code of a round is scanned without
 * one.
 */
const PAUSES_MS = [
  [0, 200],
  [500, 900],
];
/**
 * These are all six permutations, so each ordered pair of kinds stands once in the first gap and
 * once in the second. Goods followed by a card, for example, comes after 0 and 500 ms in the first
 * row and after 200 and 900 ms in the fifth.
 */
const ORDERS = [
  ['goods', 'card', 'order'],
  ['goods', 'order', 'card'],
  ['card', 'goods', 'order'],
  ['card', 'order', 'goods'],
  ['order', 'goods', 'card'],
  ['order', 'card', 'goods'],
] as const;
/** Each kind of code follows each other one after each of the pauses. */
const ROUNDS = PAUSES_MS.flatMap((pauses) => ORDERS.map((kinds) => ({ kinds, pauses })));

interface Counter {
  page: Page;
  backend: TestCompany;
  till: Till;
}

interface Round {
  kinds: readonly ('goods' | 'card' | 'order')[];
  goods: string;
  card: keyof typeof CARDS;
  order: string;
  /** How often the goods have been scanned, this time included. */
  times: number;
  /** Waits until the till has said this, and gives all that it has said. */
  hear: (text: string | RegExp) => Promise<string>;
}

/** Where codes are scanned. */
interface Place {
  name: string;
  company?: CompanyOptions;
  /** Goes there once. */
  begin?: (counter: Counter) => Promise<unknown>;
  /** Goes there, at the beginning of each round. */
  enter?: (counter: Counter) => Promise<unknown>;
  /** Leaves what the codes have to wait for. */
  leave?: (counter: Counter, round: Round) => Promise<unknown>;
  /** What has become of the codes. */
  expectAll: (counter: Counter, round: Round) => Promise<void>;
}

/**
 * Waiting for the amount makes sure that the pay page stands before a code is scanned. The place
 * "on the way to the pay page" calls `pay` without this check.
 */
async function toPayPage({ till }: Counter): Promise<void> {
  await till.cart.pay();
  await expect(till.pay.amount).toBeVisible();
}

/**
 * The anchor at the start keeps a count of 1 from matching "11 x Lint", which twelve rounds on one
 * sale do reach.
 */
const expectGoods = ({ cart }: Till, times: number) =>
  expect(cart.line('Lint roller')).toHaveText(new RegExp(`^\\s*${times}\\s*x Lint`));

/**
 * An order number finds nothing on a sale, and the till has to say so. The goods add up over the
 * rounds, while the customer has to be the one of this round's card.
 */
async function expectOnSale({ till }: Counter, { card, order, times, hear }: Round): Promise<void> {
  await expectGoods(till, times);
  await expect(till.cart.customer).toContainText(CARDS[card]);
  await hear(`Nothing found for ${order}`);
}

/**
 * Each round pays the sale that the last one filled, so the goods are back at one however many
 * rounds have passed.
 */
const expectOnNextSale: Place['expectAll'] = (counter, round) => expectOnSale(counter, { ...round, times: 1 });

const expectNothingFound: Place['expectAll'] = async (_, { goods, card, order, hear }) => {
  for (const code of [goods, card, order]) await hear(`Nothing found for ${code}`);
};

const BACK_END_ONLY = { cacheContacts: false };
const PLACES: Place[] = [
  { name: 'in the cart', expectAll: expectOnSale },
  { name: 'in the cart, with the customers at the back-end', company: BACK_END_ONLY, expectAll: expectOnSale },
  { name: 'on the pay page', enter: toPayPage, expectAll: expectOnSale },
  {
    name: 'on the pay page, with the customers at the back-end',
    company: BACK_END_ONLY,
    enter: toPayPage,
    expectAll: expectOnSale,
  },
  { name: 'on the way to the pay page', enter: ({ till }) => till.cart.pay(), expectAll: expectOnSale },
  {
    name: 'while a sale is saved',
    async enter(counter) {
      await toPayPage(counter);
      // With the save held at the backend, all three codes are scanned before it can end. `leave`
      // releases it, and the codes are then expected on the sale that follows.
      await counter.backend.hold({ path: 'Transactions', method: 'POST' });
      await counter.till.pay.cash();
    },
    async leave({ backend, till }) {
      await backend.release();
      await till.summary.finish();
    },
    expectAll: expectOnNextSale,
  },
  {
    name: 'on the summary',
    async enter(counter) {
      await toPayPage(counter);
      await counter.till.pay.cash();
      await expect(counter.till.summary.title).toBeVisible();
    },
    leave: ({ till }) => till.summary.finish(),
    expectAll: expectOnNextSale,
  },
  {
    name: 'over a choice of variants',
    async enter({ till }) {
      await till.grid.tile('Suit').click();
      await expect(till.grid.dialog).toBeVisible();
    },
    leave: ({ page }) => page.keyboard.press('Escape'),
    expectAll: expectOnSale,
  },
  {
    name: 'into a new price',
    async enter({ page }) {
      await page.getByRole('button', { name: 'Edit Shirt' }).click();
      await page.getByRole('button', { name: 'Update price' }).click();
      // The focus has to be in the price field before scanning, or the check in `leave` would not
      // show that the codes stay out of it.
      await expect(page.getByRole('dialog', { name: 'Enter new price' }).getByLabel('Price')).toBeFocused();
    },
    async leave({ page }) {
      const price = page.getByRole('dialog', { name: 'Enter new price' });
      await expect(price.getByLabel('Price')).toHaveValue('6.50');
      await price.getByRole('button', { name: 'Cancel' }).click();
      // Two dialogs are open, one over the other. Both have to be closed before the cart can be
      // checked and the next round can press "Edit Shirt".
      await page.getByRole('dialog').getByRole('button', { name: 'Close' }).click();
    },
    expectAll: expectOnSale,
  },
  {
    name: 'in the search for a customer',
    async enter(counter) {
      const { customer } = counter.till.cart;
      // From the second round on, the sale has the customer of the last card, who is removed so
      // that "Add customer" can be pressed. In the first round there is none yet.
      if (await customer.isVisible()) await counter.till.cart.customerMenu('Remove');
      await toPayPage(counter);
      await counter.till.pay.button('Add customer').click();
      await expect(counter.page.getByRole('dialog').getByRole('combobox')).toBeFocused();
    },
    async expectAll(counter, round) {
      const { order, hear } = round;
      const notFound = `Nothing found for ${order}`;
      // The card closes the search, on a slow till before the order has been looked up.
      const told = await hear(new RegExp(`${notFound}|closed before ${order} was found. Please try again`));
      // If the till only asked to try again, the order is scanned once more, because
      // `expectOnSale` insists on hearing that nothing was found for it.
      if (!told.includes(notFound)) await scan(counter.page, order);
      await expectOnSale(counter, round);
    },
  },
  {
    name: 'in the editor of a customer',
    // This customer stays on the sale through all the rounds, as `enter` asks for "Edit Priya
    // Patel" each time. The cards therefore must not change the sale here.
    begin: ({ till }) => till.cart.chooseCustomer('Priya Patel'),
    async enter({ page, till }) {
      await till.cart.customerMenu('Edit Priya Patel');
      await expect(new ContactEditor(page).field('Searchable ID')).toBeVisible();
    },
    async leave({ page }, { kinds, ...codes }) {
      const editor = new ContactEditor(page);
      // Cards and orders both land in this field and the later one replaces the earlier: after
      // card, order, goods it holds "0001". Each round has both kinds, so the fallback only
      // satisfies the type.
      const last = kinds.findLast((kind) => kind !== 'goods') ?? 'card';
      await expect(editor.field('Searchable ID')).toHaveValue(codes[last]);
      await editor.button('Back').click();
    },
    expectAll: ({ till }, { times }) => expectGoods(till, times),
  },
  {
    name: 'in the history',
    enter: ({ page }) => new Shell(page).visit('transactionhistory/bydate'),
    // The order opens the transaction with the skirt. The goods code is looked up as a transaction
    // number, once a round, and the backend's record of calls runs on from round to round, so the
    // third round expects three such queries.
    async expectAll({ page, backend }, { goods, times, hear }) {
      const dialog = new TransactionDialog(page);
      await expect(dialog.line('Skirt')).toBeVisible();
      await dialog.close();
      await hear('Invalid transaction number');
      const searches = async () =>
        (await backend.calls('Transactions/GetByTransactionNumber')).map(({ query }) => query);
      await expect.poll(async () => (await searches()).filter((query) => query.includes(goods))).toHaveLength(times);
    },
  },
  {
    name: "in Select'n Action",
    begin: ({ page }) => new SelectNActionPage(page).begin('Mark selected transactions collected'),
    async expectAll(_, { times, hear }) {
      // `begin` runs once, so the first round actions the transaction and every later one finds it
      // already done.
      await hear(times > 1 ? 'Transaction already actioned.' : 'Transaction 1 actioned.');
      await hear('Invalid transaction number');
      await hear('Transaction not found');
    },
  },
  {
    name: "on the customers' page",
    begin: ({ page }) => new Shell(page).visit('contact'),
    expectAll: expectNothingFound,
  },
];

/** Toasts are soon replaced, but one of the last round may still stand. */
async function listen(page: Page): Promise<Round['hear']> {
  // The handle points to an array living in the page, which the observer goes on filling. A page
  // load would destroy it, so `enter` has to be over before listening starts.
  const told = await page.evaluateHandle(() => {
    const told: string[] = [];
    const toasts = () => Array.from(document.querySelectorAll('mat-snack-bar-container'));
    const old = toasts();
    // Every change notes the text of all new toasts again, so one toast may be recorded several
    // times. The record shows that something was said, not how often.
    const note = () => told.push(...toasts().flatMap((toast) => (old.includes(toast) ? [] : toast.textContent)));
    new MutationObserver(note).observe(document.body, { subtree: true, childList: true, characterData: true });
    return told;
  });
  // Each call searches everything said since listening began, so a toast that has already gone
  // still counts and the order of the calls does not matter.
  return async (text) => {
    let all = '';
    await expect.poll(async () => (all = await told.evaluate((told) => told.join('\n'))), `${text}`).toMatch(text);
    return all;
  };
}

for (const { name, company, begin, enter, leave, expectAll } of PLACES) {
  test.describe(name, () => {
    test.use({ company: { timeOutSecs: 0, ...company } });

    test('goods, a card and an order all count, however quickly they are scanned', async ({
      page,
      backend,
      signIn,
      till,
    }) => {
      test.setTimeout(600_000);
      // As the first order of a fresh company this becomes transaction 1, which the code "0001"
      // finds.
      await backend.addOrder({ lines: [{ item: 'Skirt' }], state: 'ready' });
      await signIn();
      // The shirt gives the first round something to pay for, and a line whose price can be
      // edited.
      await till.grid.pick('Shirt');
      const device = await page.context().newCDPSession(page);
      // The processor runs four times slower, so that codes arrive while the till is still busy
      // with earlier ones.
      await device.send('Emulation.setCPUThrottlingRate', { rate: 4 });
      const counter = { page, backend, till };
      await begin?.(counter);
      for (const [index, { kinds, pauses }] of ROUNDS.entries()) {
        await test.step(`${kinds.join(', ')} after ${pauses.join(' and ')} ms`, async () => {
          // The cards alternate, Ben Carter's in the first round and Alice Morgan's in the second,
          // so a customer left over from the round before cannot pass for this one.
          const codes = { goods: LINT_ROLLER, card: index % 2 ? ('C1001' as const) : ('C1002' as const), order: ORDER };
          await enter?.(counter);
          const hear = await listen(page);
          for (const [position, kind] of kinds.entries()) {
            if (position) await page.waitForTimeout(pauses[position - 1]);
            await scan(page, codes[kind]);
          }
          const round = { ...codes, kinds, times: index + 1, hear };
          await leave?.(counter, round);
          await expectAll(counter, round);
        });
      }
    });
  });
}
