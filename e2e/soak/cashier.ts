import type { Random } from '@backend/demo/random';
import type { TestCompany } from '@backend/testing/controls-client';
import { setTimeout as pause } from 'node:timers/promises';
import { liftFinger } from '../deliberate-presses';
import { Calendar } from '../pages/calendar';
import { StartPage } from '../pages/start-page';
import type { TenderPad } from '../pages/tender-pad';
import type { Daybook } from './daybook';
import { Impatience } from './impatience';
import { glanceAt, type Screen } from './screen';
import type { TillWindow } from './till-window';

export const ON_ACCOUNT = 'On account';

/** A payment method, or "On account". Without an amount it pays all that is due. */
export interface Tender {
  method: string;
  amount?: number;
}

const STUCK_AFTER_MS = 240_000;
const GLANCE_EVERY_MS = 50;
const SELECTOR_TOTAL = /Total due: (-?\$[\d,.]+)/;
/** What a cashier presses in a message box, the most wanted first. */
const ANSWERS = [
  'OK',
  'Ok',
  'Save again',
  'Yes',
  'Mark done',
  'Mark collected',
  'Refund again',
  'Yes, void',
  'Yes, confirm',
  /^Refund .* and void$/,
];

/** Works by what is on the screen, as a person does, and so copes with whatever has just happened to the till. */
export class Cashier {
  /** How the customer wants to pay. When these are used up or refused, they offer cash or a card. */
  tenders: Tender[] = [];
  readonly #impatience: Impatience;

  constructor(
    readonly window: TillWindow,
    readonly random: Random,
    private readonly company: TestCompany,
    private readonly book: Daybook,
  ) {
    this.#impatience = new Impatience(this, company, book);
  }

  /** Sees through whatever is on the screen, until the cart is empty. Fails when the till does not let them. */
  async carryOn(): Promise<Screen> {
    const limit = Date.now() + STUCK_AFTER_MS;
    let last = '';
    while (Date.now() < limit) {
      try {
        const screen = await glanceAt(this.window.page);
        const place = `${screen.path} ${screen.dialog?.component ?? ''}`;
        if (place !== last) this.window.write(`is at ${(last = place)}`);
        if (await this.#isReady(screen)) return screen;
        await this.#actOn(screen);
      } catch (error) {
        // The page moved on, or died, under their hand.
        if (last !== firstLines(error)) this.window.write(`missed: ${(last = firstLines(error))}`);
        await pause(5 * GLANCE_EVERY_MS);
      }
      await pause(GLANCE_EVERY_MS);
    }
    throw new Error(`${this.window.name} is stuck at ${last}`);
  }

  async #isReady(screen: Screen): Promise<boolean> {
    const { path, dialog, cartLines, isBusy, hasMenuOpen } = screen;
    if (!path.endsWith('/transact/cart') || dialog || cartLines || isBusy || hasMenuOpen) return false;
    if (this.#impatience.hasToTidy(screen)) return false;
    return this.window.till.cart.pane.isVisible();
  }

  async #actOn(screen: Screen): Promise<void> {
    const { page, pinPad, shell, till } = this.window;
    if (screen.hasMenuOpen) return page.keyboard.press('Escape');
    if (screen.dialog) return this.#answer(screen.dialog, screen);
    if (screen.isBusy) return this.#impatience.press();
    if (/transact.(pay|summary)$/.test(screen.path)) this.#impatience.end();

    if (screen.path.endsWith('/pin')) {
      if (await pinPad.root.isVisible()) await this.#enterPin();
    } else if (screen.path.endsWith('/start')) {
      this.book.count('logged in again');
      await new StartPage(page).logIn(this.company);
      await page.waitForURL(/pin$/);
    } else if (screen.path.endsWith('/transact/cart')) {
      if (this.#impatience.hasToTidy(screen)) await this.#impatience.tidy(screen);
      else if (screen.cartLines) await this.#goOn(() => till.cart.pay(), /cart/);
    } else if (screen.path.endsWith('/transact/pay')) {
      await this.#payOnPayPage();
    } else if (screen.path.endsWith('/transact/summary')) {
      await this.#goOn(() => page.getByRole('button', { name: 'Finish' }).click(), /summary/);
    } else if (await shell.toolbar.isVisible()) {
      await shell.goTo('transact/cart');
    }
  }

  async #goOn(press: () => Promise<void>, from: RegExp): Promise<void> {
    // They have looked at the page, also at one that came by itself.
    await liftFinger(this.window.page);
    await press();
    await this.window.page.waitForURL(({ pathname }) => !from.test(pathname), { waitUntil: 'commit' });
  }

  #enterPin(): Promise<void> {
    return this.#goOn(() => this.window.pinPad.enter(this.company.users.owner.pin), /pin$/);
  }

  async #answer({ component, text, buttons }: NonNullable<Screen['dialog']>, { isBusy }: Screen): Promise<void> {
    const { dialog, till } = this.window;
    if (component === 'transaction') return isBusy ? undefined : dialog.close();
    if (component === 'calendars') return new Calendar(this.window.page).back();
    if (component === 'settle-transaction' && !buttons.includes('Mark collected')) {
      const last = buttons.find((name) => ['Finish', 'Save'].includes(name));
      if (last === 'Finish') this.window.noteCashStands();
      return last ? this.#press(last) : this.#tender(till.settlement);
    }
    if (component === 'paymentmethodselector') {
      // It is drawn a moment after the dialog has opened.
      if (!SELECTOR_TOTAL.test(text)) return;
      const { method } = this.#nextTender();
      this.window.noteCash(method === 'Cash' ? moneyIn(SELECTOR_TOTAL, text) : 0);
      return this.#press(method);
    }
    const unverified = buttons.find((name) => ['Not paid', 'Not refunded'].includes(name));
    if (unverified) {
      if (buttons.includes('Check again') && this.random.chance(0.7)) return this.#press('Check again');
      this.window.noteUnverified();
      return this.#press(unverified);
    }
    // Such a void would, as the question says, leave the customer's money with the shop.
    if (text.includes('are not refunded when a transaction is voided')) return this.#press('Cancel');
    const answer = ANSWERS.flatMap((wanted) => buttons.filter((name) => name.match(wanted)?.[0] === name)).at(0);
    if (answer === 'Refund again') for (const number of this.window.numbers) this.book.contested.add(number);
    if (answer?.endsWith('void')) this.window.noteCash(-moneyIn(/(\$[\d,.]+) by Cash/, text));
    if (answer) await this.#press(answer);
  }

  async #press(button: string): Promise<void> {
    this.window.write(`presses ${button}`);
    await this.window.shell.answer(button);
  }

  async #payOnPayPage(): Promise<void> {
    const { page, till } = this.window;
    if (!(await canPay(till.pay))) {
      // Another till has been paid for it meanwhile.
      const save = till.pay.button('Save').and(till.pay.root.locator(':enabled'));
      // An even exchange, or one whose refund the till has refused: another one had paid it out.
      if (this.book.takenBack.has(this.window.numbers[0]) && (await save.count())) {
        this.window.noteCash(0);
        return save.click();
      }
      const isSettled = await till.pay.amount.evaluateAll((fields: HTMLInputElement[]) =>
        fields.some(({ value, disabled }) => value === '0.00' && !disabled),
      );
      return isSettled ? this.#goOn(() => till.cart.saleMenu('Cancel'), /pay$/) : undefined;
    }
    if ((await page.getByText('Paid in full, but not saved yet.').isVisible()) && this.random.chance(0.6)) {
      return this.#deletePayment();
    }

    // A sale that came back after a reload has its ticket; a return has that of its original.
    const field = page.getByRole('textbox', { name: 'Rail' });
    const prefix = /Total\s*-\$/.test(await till.pay.totals.innerText()) ? 'R' : 'S';
    let ticket = await field.inputValue();
    if (!ticket || (prefix === 'R' && !ticket.startsWith(prefix))) {
      ticket = this.book.nextTicket(prefix);
      // Key by key, a box that opens meanwhile would take some of it.
      await field.selectText();
      await page.keyboard.insertText(ticket);
      if ((await field.inputValue()) !== ticket) return;
    }
    this.window.ticket = ticket;
    const next = this.tenders.at(0);
    if (!next?.amount) await this.#impatience.mayGrow(next?.method === ON_ACCOUNT);
    await this.#tender(till.pay);
  }

  /** After a failed save the customer wants to pay in another way. */
  async #deletePayment(): Promise<void> {
    const { shell, till } = this.window;
    await shell.goTo('transact/cart');
    await till.cart.pane.getByRole('button', { name: 'Payments' }).click();
    await till.cart.pane.locator('cart-payments .amount').first().waitFor();
    // Only a new sale: an edit would offer its saved payments too.
    const bin = till.cart.pane.getByRole('button', { name: /^Delete the .* payment$/ }).last();
    if (this.window.numbers.length || !(await bin.isVisible())) return;
    this.book.corrected.add(this.window.ticket);
    await bin.click();
    this.window.write('deletes a payment');
    this.book.count('payments deleted after a failed save');
  }

  /** Change is handed back at once. */
  async #cashFor(pad: TenderPad, amount = Infinity): Promise<number> {
    const due = Number((await pad.amount.inputValue()).replace(/,/g, ''));
    return Math.min(amount, due);
  }

  #nextTender(): Tender {
    return this.tenders.shift() ?? { method: this.random.pick(['Cash', 'Cash', 'Pay terminal']) };
  }

  async #tender(pad: TenderPad): Promise<void> {
    if (!(await canPay(pad))) return;
    const { method, amount } = this.#nextTender();
    const isOnlySaved = await pad.root.getByText('Paid in full, but not saved yet.').isVisible();
    if (!isOnlySaved) this.window.noteCash(method === 'Cash' ? await this.#cashFor(pad, amount) : 0);
    this.window.write(`tenders ${method} ${amount ?? 'in full'} (last ticket ${this.window.ticket})`);
    await (method === ON_ACCOUNT ? pad.button(method).click() : pad.by(method, amount));
  }
}

/** Nothing when there is none. */
function moneyIn(pattern: RegExp, text: string): number {
  return Number(pattern.exec(text)?.[1].replace(/[$,]/g, '') ?? 0);
}

async function canPay(pad: TenderPad): Promise<boolean> {
  return (await pad.method('Cash').and(pad.root.locator(':enabled')).count()) > 0;
}

export function firstLines(error: unknown): string {
  return String(error).split('\n').slice(0, 3).join(' ');
}
