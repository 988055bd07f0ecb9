import type { Random } from '@backend/demo/random';
import type { Locator } from '@playwright/test';
import { setTimeout as pause } from 'node:timers/promises';
import { firstLines } from './cashier';
import type { CustomerWindow } from './customer-window';
import type { Daybook } from './daybook';

/** Something on the screen, and what the customer does when they see it. */
type Sign = [Locator, (() => Promise<unknown>)?];

export interface Login {
  userName: string;
  password: string;
  fullName: string;
}

const STUCK_AFTER_MS = 240_000;
const GLANCE_EVERY_MS = 150;
/** Whoever sees nothing happen for that long loads the page again. */
const PATIENCE_MS = 20_000;

const [GOOD_CARD, POOR_CARD] = ['4242 4242 4242 4242', '4000 0000 0000 0002'];
const SERVICES = ['Hem trousers', 'Shorten sleeves', 'Take in waist'];
const CLEANING = ['Shirt', 'Trousers', 'Blouse', 'Skirt'];
/** Only a fresh page helps. */
const NEEDS_RELOAD = /reload|Could not start|could not be|may have been charged|reached/i;

/** Like the cashiers, they go by what is on the screen, and do not give up before it says that they are served. */
export class Customer {
  constructor(
    readonly window: CustomerWindow,
    readonly random: Random,
    private readonly login: Login,
    private readonly storeId: string,
    private readonly book: Daybook,
  ) {}

  async payByLink(transactionId: string): Promise<void> {
    await this.window.open(`/transaction/pay/${transactionId}`, transactionId);
    await this.#untilServed(() => [...this.#cardSigns(), [this.window.link.sheet]]);
  }

  /** On the wizard's own page, or from the home page. */
  async bookOnline(kind: 'appointment' | 'pickup & delivery'): Promise<void> {
    const { random, window } = this;
    const wizard = kind === 'appointment' ? 'booking' : 'pickupdelivery';
    await window.open(`/customerapp/${random.chance(0.5) ? `${wizard}/` : ''}${this.storeId}`);
    await this.#untilServed(() => this.#bookingSigns(kind));
  }

  /** The first that is seen counts, so what lies on top comes first. */
  #bookingSigns(kind: string): Sign[] {
    const { app, page } = this.window;
    const press = (name: string | RegExp): Sign => [app.button(name), () => this.#press(app.button(name))];
    return [
      [page.locator('m-dialog'), () => app.press(/^(OK|Yes)$/)],
      [page.getByRole('progressbar', { name: 'Working' })],
      [app.times.first(), () => this.#chooseTime()],
      [page.getByRole('group', { name: 'Days' }), () => this.#chooseDay()],
      [app.button('Confirm booking'), () => this.#writeMark().then(() => this.#press(app.button('Confirm booking')))],
      [app.button('Continue to payment'), () => this.#writeMark().then(() => app.press('Continue to payment'))],
      ...this.#cardSigns(),
      [app.button('Create my account'), () => this.#signUp()],
      [page.locator('login form'), () => this.#logIn()],
      [app.button('No preference'), () => this.#press(app.button('No preference'))],
      press('Schedule your pickup'),
      [page.getByRole('combobox', { name: 'Search address' }), () => app.searchAddress('5 Ocean', 'Glebe')],
      press('Book now'),
      press(/^Continue \(/),
      [page.locator('item-list'), () => app.addItems(this.random.pick(kind === 'appointment' ? SERVICES : CLEANING))],
      press(`New ${kind}`),
      press('Try again'),
    ];
  }

  #cardSigns(): Sign[] {
    const { card, page } = this.window.link;
    return [
      [page.getByRole('alert').filter({ hasText: NEEDS_RELOAD }), () => this.window.load()],
      [card.number, () => this.#payByCard()],
    ];
  }

  async #untilServed(signs: () => Sign[]): Promise<void> {
    const { window } = this;
    const limit = Date.now() + STUCK_AFTER_MS;
    let [last, since] = ['', Date.now()];
    const note = (what: string) => {
      if (what === last) return;
      [last, since] = [what, Date.now()];
      window.write(what);
    };
    while (!window.isServed) {
      if (Date.now() > limit) throw new Error(`${window.name} is stuck: ${last}`);
      try {
        const [seen, act] = (await firstSeen(signs())) ?? [];
        note(`sees ${String(seen ?? 'nothing known')}`);
        if (window.isLoaded && Date.now() - since < PATIENCE_MS) {
          await act?.();
        } else {
          note(`loads "${await window.page.locator('body').innerText()}" again`);
          await window.load();
        }
      } catch (error) {
        // The page moved on, or died, under their hand. That is no progress, so their patience goes on running out.
        window.write(`missed: ${firstLines(error)}`);
      }
      await pause(GLANCE_EVERY_MS);
    }
  }

  /** At times with two taps. */
  #press(button: Locator): Promise<void> {
    return this.random.chance(0.3) ? button.dblclick() : button.click();
  }

  async #payByCard(): Promise<void> {
    const { card } = this.window.link;
    const isUnderWay = !!(await card.number.inputValue()) && !(await card.payButton.isEnabled());
    if (isUnderWay) return;
    await this.#writeMark();
    await card.fill(this.random.chance(0.15) ? POOR_CARD : GOOD_CARD);
    await this.#press(card.payButton);
  }

  /** In the notes, so that the booking can be told from all others. One that came back after a reload has its mark. */
  async #writeMark(): Promise<void> {
    const { app } = this.window;
    const notes = app.field('Add comments or requests about your booking');
    if (!(await notes.isVisible())) return;
    const mark = (await notes.inputValue()) || this.book.nextTicket('B');
    this.window.subject = mark;
    await notes.fill(mark);
    await notes.blur();
    // A reload takes with it what is being typed.
    if ((await notes.inputValue()) !== mark) throw new Error('The notes are gone');
  }

  /** All want one of the first, so they get in each other's way. */
  async #chooseTime(): Promise<void> {
    const { times } = this.window.app;
    const time = times.nth(this.random.between(0, Math.min(2, (await times.count()) - 1)));
    this.window.write(`chooses ${await time.innerText()}`);
    await this.#press(time);
  }

  async #chooseDay(): Promise<void> {
    const { app, page } = this.window;
    const free = page.getByRole('group', { name: 'Days' }).locator('button:not(.muted)');
    const next = (await free.count()) ? free.first() : app.button('Next week');
    this.window.write(`turns to ${await next.innerText()}`);
    await next.click();
  }

  /** Again, when it is not known whether the first time did it. */
  async #signUp(): Promise<void> {
    const { app, hasAccount } = this.window;
    const { userName, password, fullName } = this.login;
    await (hasAccount ? app.press('Login here') : app.signUp(userName, fullName, password));
  }

  async #logIn(): Promise<void> {
    const { app, hasAccount } = this.window;
    const { userName, password } = this.login;
    await (hasAccount ? app.logIn(userName, password) : app.press('Create your account now!'));
  }
}

async function firstSeen(signs: Sign[]): Promise<Sign | undefined> {
  for (const sign of signs) if (await sign[0].first().isVisible()) return sign;
  return undefined;
}
