import type { TestCompany } from '@backend/testing/controls-client';
import { expect, type Locator } from '@playwright/test';
import { setTimeout as pause } from 'node:timers/promises';
import { liftFinger } from '../deliberate-presses';
import { REGISTERS } from './back-office';
import { readBooks } from './books';
import type { Cashier } from './cashier';
import type { Daybook } from './daybook';
import type { Screen } from './screen';
import type { TillWindow } from './till-window';

const CHANCE = 0.15;
/** With no money to take, there is less to wait for. */
const CHANCE_ON_ACCOUNT = 0.8;
/** So long may the till wait for each answer about a sale. */
const SLOW_MS = 1500;
/** A menu that has not opened by then will not. */
const MENU_OPENS_MS = 500;
const LOOKS_UP_AFTER_MS = 1000;

/** What lies near the pay page. The buttons of a row are pressed one after the other. */
function nearby({ page, register, shell }: TillWindow): Record<string, Locator[]> {
  const entry = (name: string) => page.getByRole('menuitem', { name, exact: true });
  return {
    'Switch user': [shell.toolbar.getByRole('button', { name: 'Switch user' })],
    Cancel: [shell.menu.getByRole('button', { name: 'Cancel' })],
    'New Quote': [
      shell.menu.getByRole('button', { name: 'New ...' }),
      page.getByRole('menuitemradio', { name: 'New Quote' }),
    ],
    'another register': [
      shell.toolbar.locator('button.store'),
      entry('Switch register'),
      ...REGISTERS.filter((name) => name !== register).map(entry),
    ],
    'Transaction History': [shell.menuEntry('Transaction History')],
    Calendar: [shell.toolbar.getByRole('button', { name: 'Calendar' }), entry('Bookings')],
  };
}

/** Now and then a cashier does not wait for a save. They press something else, and take the sale for done. */
export class Impatience {
  #isGrowing = false;
  #hasGoneOn = false;

  constructor(
    private readonly cashier: Cashier,
    private readonly company: TestCompany,
    private readonly book: Daybook,
  ) {}

  /** Before a payment that should close the sale. */
  async mayGrow(isOnAccount: boolean): Promise<void> {
    const { random } = this.cashier;
    this.#isGrowing =
      !this.book.tally.has('impatient presses') || random.chance(isOnAccount ? CHANCE_ON_ACCOUNT : CHANCE);
    if (!this.#isGrowing) return;
    // The back-end may be down, and the till then waits anyway.
    await this.company
      .hold({ path: 'Transactions', times: 2, forMs: random.between(300, SLOW_MS) })
      .catch(() => undefined);
  }

  /** The till has told how the sale stands. */
  end(): void {
    this.#isGrowing = this.#hasGoneOn = false;
  }

  /** While the till is at work. */
  async press(): Promise<void> {
    if (!this.#isGrowing) return;
    this.#isGrowing = false;
    const { random, window } = this.cashier;
    const [what, buttons] = random.pick(Object.entries(nearby(window)));
    await pause(random.between(0, 300));
    window.write(`does not wait, and presses ${what}`);
    this.book.count('impatient presses');
    this.#hasGoneOn = true;
    for (const button of buttons) if (!(await pressAt(button))) return;
    // The cart has been open for a moment before it turns into a quote.
    await pause(LOOKS_UP_AFTER_MS);
  }

  /** Whether the till is not ready for the next customer, as their presses have left it. */
  hasToTidy({ register, isQuote }: Screen): boolean {
    return this.#hasGoneOn || isQuote || register !== this.cashier.window.register;
  }

  async tidy({ cartLines, register, isQuote }: Screen): Promise<void> {
    const { window } = this.cashier;
    const { cart } = window.till;
    if (register !== window.register) return window.shell.choose('Switch register', window.register);
    if (isQuote) return cart.saleMenu('Transaction type', 'Invoice');
    this.#hasGoneOn = false;
    await this.#noteStored();
    // What is still in the cart looks like a mistake.
    const isPaid = await cart.pane.getByRole('button', { name: 'Payments' }).count();
    if (isPaid || window.numbers.length) return cart.saleMenu('Cancel');
    for (let left = cartLines - 1; left >= 0; left--) {
      const [line] = await cart.lines.all();
      await line.getByRole('button', { name: /^Delete / }).click();
      await expect(cart.lines).toHaveCount(left);
    }
  }

  /** A sale that was stored when its cashier went on has to stay as it was, as if they had seen its summary. */
  async #noteStored(): Promise<void> {
    const { ticket } = this.cashier.window;
    const { sales } = await readBooks(this.company);
    const sale = sales.find((own) => ticket && own.ticket === ticket);
    if (!sale) return;
    const { number, total, paid } = sale;
    this.cashier.window.write(`has gone on from ${ticket}, stored as ${number}`);
    this.book.shown.push({ ticket, number, total, due: total - paid });
  }
}

/** Where the button lies, whether the screen reacts or not. */
async function pressAt(button: Locator): Promise<boolean> {
  const box = await button.boundingBox({ timeout: MENU_OPENS_MS }).catch(() => null);
  if (!box) return false;
  await liftFinger(button.page());
  await button.page().mouse.click(box.x + box.width / 2, box.y + box.height / 2);
  return true;
}
