/*
 * Starts what a cashier does at a till: a new sale, a parked one, a fitting, a follow-up to
 * earlier sales, the closing of the register. Selling and following up leave the intended payments
 * in `cashier.tenders`, and a follow-up also leaves its sale numbers in the window, before the
 * screen is touched. Follow-ups are looked up in one table, whose entries are put together from a
 * few shared steps: open the sale's dialog, choose an entry, then wait for a question or for lines
 * in the cart.
 */
import { expect } from '@playwright/test';
import { Calendar } from '../pages/calendar';
import { CloseRegisterPage } from '../pages/close-register';
import { History } from '../pages/history';
import { SelectNActionPage } from '../pages/select-n-action';
import { CUSTOMERS, DAYS_TO_FITTINGS } from './back-office';
import { type Cashier, ON_ACCOUNT, type Tender } from './cashier';

// Each job is begun here; `Cashier.carryOn` then takes the payments and answers the questions.

const GOODS = { layout: 'Shop', items: ['Lint roller', 'Garment bag', 'Cedar hanger', 'Wool wash'] };
const CLEANING = { layout: 'Dry cleaning', items: ['Shirt', 'Trousers', 'Blouse', 'Skirt'] };

/**
 * Each inner list pays for one sale. Its methods also steer `ringUp`: store credit 2 and then the
 * countertop terminal needs a customer because of the credit, and a list with `ON_ACCOUNT` makes
 * the sale work for the shop.
 */
export const WAYS_TO_PAY: Tender[][] = [
  [{ method: 'Cash' }],
  [{ method: 'Pay terminal' }],
  [{ method: ON_ACCOUNT }],
  [{ method: 'Store credit', amount: 2 }, { method: 'Countertop terminal' }],
  [{ method: 'Pay terminal', amount: 3 }, { method: 'Loyalty points' }],
  [{ method: 'Cash', amount: 100 }],
  [{ method: 'Countertop terminal', amount: 4 }, { method: 'Store credit' }],
  [{ method: 'Loyalty points', amount: 1 }, { method: 'Member card' }],
  [{ method: 'Pay terminal', amount: 2 }, { method: ON_ACCOUNT }],
];

/**
 * Several follow-ups draw their payment from this list too, so a method added here is also used
 * there.
 */
const NEED_NO_CUSTOMER = ['Cash', 'Pay terminal', 'Countertop terminal'];

/** Gives whether the sale is work for the shop, which is then processed and collected. */
export async function ringUp(cashier: Cashier, tenders: Tender[]): Promise<{ isWork: boolean }> {
  const { random } = cashier;
  const { till } = cashier.window;
  const needsCustomer = tenders.some(({ method }) => !NEED_NO_CUSTOMER.includes(method));
  // A sale on account is work in any case; the chance counts only for the others.
  const isWork = tenders.some(({ method }) => method === ON_ACCOUNT) || random.chance(0.4);
  const { layout, items } = isWork ? CLEANING : GOODS;
  // The shop's goods are not in Priya Patel's price book.
  const customer = random.pick(isWork ? CUSTOMERS : CUSTOMERS.slice(0, 2));
  // The items are drawn independently, so a basket may be Shirt, Shirt, Skirt.
  const basket = Array.from({ length: random.between(1, 3) }, () => random.pick(items));

  if (needsCustomer) await till.cart.chooseCustomer(customer);
  for (const item of basket) await pick(cashier, layout, item);
  await till.cart.lines.first().waitFor();
  // A copy, since the list passed in may be one of `WAYS_TO_PAY`, which later sales use again.
  cashier.tenders = [...tenders];
  return { isWork };
}

async function pick({ window: { till } }: Cashier, layout: string, item: string): Promise<void> {
  // `isVisible` answers at once, without waiting. A second item from the same layout therefore
  // needs no switch.
  if (!(await till.grid.tile(item).isVisible())) await till.grid.showLayout(layout);
  await till.grid.tile(item).click();
}

export async function park(cashier: Cashier): Promise<void> {
  const { cart } = cashier.window.till;
  await ringUp(cashier, [{ method: 'Cash' }]);
  await cart.saleMenu('Park / Hold');
  // The emptied cart is the sign that the sale has been put aside.
  await cart.lines.first().waitFor({ state: 'detached' });
}

/** For a time that the customers may be after online. */
export async function bookFitting(cashier: Cashier): Promise<void> {
  const { random, window } = cashier;
  const calendar = new Calendar(window.page);
  await calendar.open('Bookings');
  for (let day = 0; day < DAYS_TO_FITTINGS; day++) await calendar.button('Next day').click();
  const time = random.pick(['09:30 AM', '10:30 AM', '11:30 AM', '01:30 PM', '02:30 PM', '03:30 PM']);
  // Another booking may lie on it.
  await calendar.slot(random.pick(['Marco', 'Chloe']), time).click({ timeout: 3000 });
  // Reached only if the slot could be clicked. Otherwise the click's error ends the job after
  // three seconds, with nothing put into the cart.
  await window.shell.answer('New booking');
  await pick(cashier, 'Alterations', 'Hem trousers');
  await window.till.cart.lines.first().waitFor();
}

/** What is done to an earlier sale, found by its number, and how it may be paid for. */
const FOLLOW_UPS = {
  process: { begin: fromMenu('Mark all done!'), methods: [] },
  collect: { begin: fromMenu('Mark all collected!'), methods: [...NEED_NO_CUSTOMER, 'Store credit'] },
  confirm: { begin: fromMenu('Confirm'), methods: [] },
  void: { begin: fromMenu('Void'), methods: [] },
  return: { begin: intoCart('Refund / Return'), methods: ['Cash', 'Pay terminal', 'Store credit'] },
  resume: { begin: intoCart('Continue'), methods: NEED_NO_CUSTOMER },
  edit: { begin: addToSale, methods: NEED_NO_CUSTOMER },
  'take back': { begin: takeBack, methods: ['Cash', 'Pay terminal', 'Store credit'] },
  exchange: { begin: exchange, methods: NEED_NO_CUSTOMER },
  'process in a batch': { begin: inBatch('Mark all done!'), methods: [] },
  'pay in a batch': { begin: inBatch('Mark paid'), methods: NEED_NO_CUSTOMER },
  scan: { begin: scan, methods: NEED_NO_CUSTOMER },
};

export type FollowUp = keyof typeof FOLLOW_UPS;
/**
 * `Object.keys` gives plain strings, hence the cast. A new entry in the table joins both the type
 * and this list.
 */
export const KINDS_OF_FOLLOW_UP = Object.keys(FOLLOW_UPS) as FollowUp[];

/** Only a batch takes more than the first of the numbers. */
export async function followUp(cashier: Cashier, kind: FollowUp, numbers: string[]): Promise<void> {
  const { begin, methods } = FOLLOW_UPS[kind];
  // Replaces whatever an earlier job left. A kind without methods gets no payment at all.
  cashier.tenders = methods.length ? [{ method: cashier.random.pick(methods) }] : [];
  // `Impatience.tidy` cancels the cart when this list is not empty, instead of deleting its lines
  // one by one.
  cashier.window.numbers = numbers;
  // Noted before the menu is opened, so it stands even if the void is interrupted.
  if (kind === 'void') [cashier.window.voided] = numbers;
  await begin(cashier, numbers);
}

async function choose({ window: { dialog, shell } }: Cashier, number: string, entry: string): Promise<void> {
  await shell.goTo(`transactionhistory/search/${number}`);
  await dialog.root.waitFor();
  await dialog.choose(entry);
}

/**
 * The sale's own dialog may still be open, so a container that holds it does not count as the
 * question.
 */
function question({ window: { dialog, page } }: Cashier): Promise<void> {
  return page.locator('mat-dialog-container').filter({ hasNot: dialog.root }).first().waitFor();
}

/**
 * `FOLLOW_UPS` calls this while the module loads, above this line. It has to stay a hoisted
 * function declaration, as do `intoCart` and `inBatch`.
 */
function fromMenu(entry: string) {
  return (cashier: Cashier, [number]: string[]) => choose(cashier, number, entry).then(() => question(cashier));
}

function intoCart(entry: string) {
  return async (cashier: Cashier, [number]: string[]) => {
    await choose(cashier, number, entry);
    await cashier.window.till.cart.lines.first().waitFor();
  };
}

async function addToSale(cashier: Cashier, numbers: string[]): Promise<void> {
  await intoCart('Edit')(cashier, numbers);
  await pick(cashier, GOODS.layout, cashier.random.pick(GOODS.items));
}

/** Gives the money for an item back, and keeps the rest of the sale. */
async function takeBack(cashier: Cashier, numbers: string[]): Promise<void> {
  // The payment was drawn before this began, so a sale with one line, though exchanged, may still
  // be settled with store credit, which `exchange` itself does not offer.
  const { lines } = cashier.window.till.cart;
  await intoCart('Edit')(cashier, numbers);
  // Of an only item, the customer would be given the whole sale back.
  if ((await lines.count()) < 2) return exchangeFor(cashier, numbers);
  await takeOff(cashier, numbers);
}

async function exchange(cashier: Cashier, numbers: string[]): Promise<void> {
  await intoCart('Edit')(cashier, numbers);
  await exchangeFor(cashier, numbers);
}

async function exchangeFor(cashier: Cashier, numbers: string[]): Promise<void> {
  const { lines } = cashier.window.till.cart;
  const before = await lines.count();
  await pick(cashier, GOODS.layout, cashier.random.pick(GOODS.items));
  // The new item comes first so that the cart is never empty: one line becomes two, and then one
  // again. Without this wait, the only line could be deleted before its replacement is there.
  await expect(lines).toHaveCount(before + 1);
  await takeOff(cashier, numbers);
}

async function takeOff({ window }: Cashier, [number]: string[]): Promise<void> {
  // `all` does not wait for lines, so callers must have seen one in the cart.
  const [line] = await window.till.cart.lines.all();
  window.noteTakenBack(number);
  await line.getByRole('button', { name: /^Delete / }).click();
}

function inBatch(action: string) {
  return async (cashier: Cashier, [first, ...others]: string[]) => {
    const { page } = cashier.window;
    const [history, nextPage] = [new History(page), page.getByRole('button', { name: 'Next page' })];
    await history.open();
    // Before the list has come, the way to the next page would lead past the first.
    await history.list.rows.first().waitFor();
    // Each try looks at the current page and turns at most one. For a sale on the third page, the
    // first try turns to the second and fails after a second without the row; the next try turns
    // again and finds it.
    await expect(async () => {
      const row = history.list.row(first);
      if (!(await row.isVisible())) await nextPage.click({ timeout: 1000 });
      await row.waitFor({ timeout: 1000 });
    }).toPass({ timeout: 25_000 });
    await history.list.tick(first);
    // The other sales are ticked only if they are on the same page as the first, so the batch may
    // be smaller than `numbers`.
    for (const number of others) if (await history.list.row(number).count()) await history.list.tick(number);
    await history.list.batch(action);
    await question(cashier);
  };
}

async function scan(cashier: Cashier, [number]: string[]): Promise<void> {
  const panel = new SelectNActionPage(cashier.window.page);
  await panel.begin(/transactions paid/, /transactions done/);
  await panel.scan(number);
  await cashier.window.page.locator('start-panel [role=listitem]').waitFor();
}

export async function closeRegister({ window }: Cashier): Promise<void> {
  const { page, shell } = window;
  await shell.open('Tools');
  await page.getByRole('link', { name: 'Close register' }).click();
  await new CloseRegisterPage(page).closeButton.click();
  const emptyPeriod = page.getByRole('button', { name: 'Close anyway' });
  const closed = shell.toast('Register closed successfully.');
  // Either the question about an empty period or the success message may come, so the wait is for
  // whichever is first.
  await emptyPeriod.or(closed).first().waitFor();
  if (await emptyPeriod.isVisible()) await emptyPeriod.click();
  await closed.waitFor();
}
