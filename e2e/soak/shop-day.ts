import { Random } from '@backend/demo/random';
import { expect } from '@playwright/test';
import { setTimeout as pause } from 'node:timers/promises';
import { readBooks } from './books';
import { Cashier, firstLines, ON_ACCOUNT } from './cashier';
import type { Daybook } from './daybook';
import { disturbancesOf, ESSENTIAL_DISTURBANCES, type Shop } from './disturbances';
import { closeRegister, type FollowUp, followUp, ringUp, WAYS_TO_PAY } from './jobs';
import type { Register } from './register';
import { businessIn } from './report';

export interface DayPlan {
  seed: number;
  sales: number;
  /** Every disturbance at least once; otherwise one of each kind. */
  isFull: boolean;
}

const PATIENCE = { timeout: 180_000 };
const FOLLOW_UP_CHANCE = 0.6;
const CLOSURE_CHANCE = 0.03;

/**
 * A cashier at each window and one disturbance after another, until enough is sold, everything has gone wrong and
 * every kind of business is in the books.
 * The seed fixes the draws of each; how they interleave is up to the machine.
 */
export class ShopDay {
  readonly #cashiers: Cashier[];
  readonly #random: Random;
  /** What earlier sales still wait for, by their numbers. */
  readonly #waiting: { kind: FollowUp; number: string }[] = [];
  #salesBegun = 0;
  #reversals = 0;
  #isOpen = true;

  constructor(
    private readonly plan: DayPlan,
    private readonly shop: Shop,
    private readonly book: Daybook,
  ) {
    this.#random = new Random(plan.seed);
    this.#cashiers = shop.registers
      .flatMap(({ windows }) => windows)
      .map((window) => new Cashier(window, new Random(this.#random.between(1, 2 ** 31)), shop.office.company, book));
  }

  async trade(): Promise<void> {
    const work = [this.#disturb(), ...this.#cashiers.map((cashier) => this.#serve(cashier))];
    const outcomes = await Promise.allSettled(work.map((part) => part.finally(() => (this.#isOpen = false))));
    for (const outcome of outcomes) if (outcome.status === 'rejected') throw outcome.reason;
  }

  /** A push that failed waits for the next reconnection or start, so each window is started once more. */
  async cashUp(): Promise<void> {
    await Promise.all(this.#cashiers.map((cashier) => this.#restart(cashier)));
    for (const register of this.shop.registers) {
      await expect.poll(() => register.queuedSales(), { ...PATIENCE, message: `${register.name}'s queue` }).toBe(0);
    }
    await Promise.all(this.shop.registers.map((register) => this.#close(register)));
  }

  async #disturb(): Promise<void> {
    const all = Object.entries(disturbancesOf(this.shop, this.#random));
    const deck = this.plan.isFull ? all : all.slice(0, ESSENTIAL_DISTURBANCES);
    let hand = this.#shuffled(deck);
    for (let dealt = 0; this.#isOpen && (dealt < deck.length || this.book.sales < this.plan.sales); dealt++) {
      if (!hand.length) hand = this.#shuffled(deck);
      const [[name, disturb]] = hand.splice(0, 1);
      await this.#letSell(this.#random.between(1, this.plan.isFull ? 5 : 1));
      this.book.write('DISTURBANCE', name);
      await disturb();
      this.book.write('DISTURBANCE', 'is over');
      this.book.count(name);
    }
    while (this.#isOpen && !(await this.#hasSeenAllBusiness())) await pause(1000);
  }

  /** Counted in sales and not in seconds, so that a slow machine is not kept restarting. */
  async #letSell(sales: number): Promise<void> {
    const goal = this.book.shown.length + sales;
    while (this.#isOpen && this.book.shown.length < goal) await pause(100);
  }

  async #hasSeenAllBusiness(): Promise<boolean> {
    return Object.values(businessIn(await readBooks(this.shop.office.company))).every(Boolean);
  }

  async #serve(cashier: Cashier): Promise<void> {
    const { random, window } = cashier;
    // One window of each register closes it.
    const mayClose = this.shop.registers.some(({ windows }) => windows[0] === window);
    let screen = await cashier.carryOn();
    while (this.#isOpen) {
      const job = !screen.isOffline && random.chance(FOLLOW_UP_CHANCE) ? this.#waiting.shift() : undefined;
      if (job) await this.#followUp(cashier, job.kind, job.number);
      else if (mayClose && !screen.isOffline && random.chance(CLOSURE_CHANCE)) await this.#try(cashier, closeRegister);
      else await this.#sell(cashier);
      screen = await cashier.carryOn();
    }
  }

  async #sell(cashier: Cashier): Promise<void> {
    const { random, window } = cashier;
    const tenders = WAYS_TO_PAY[this.#salesBegun++ % WAYS_TO_PAY.length];
    const ticketBefore = window.ticket;
    const begun = await this.#try(cashier, () => ringUp(cashier, tenders));
    await cashier.carryOn();

    const sale = window.ticket !== ticketBefore && this.book.shown.find(({ ticket }) => ticket === window.ticket);
    if (!begun || !sale) return;
    const isOnAccount = tenders.some(({ method }) => method === ON_ACCOUNT);
    if (begun.isWork && (isOnAccount || random.chance(0.15)))
      this.#waiting.push({ kind: 'process', number: sale.number });
    else if (!sale.due && (this.#reversals < 4 || random.chance(0.2))) {
      this.#waiting.push({ kind: this.#reversals++ % 2 ? 'return' : 'void', number: sale.number });
    }
  }

  async #followUp(cashier: Cashier, kind: FollowUp, number: string): Promise<void> {
    cashier.window.write(`begins to ${kind} ${number}`);
    await this.#try(cashier, () => followUp(cashier, kind, number));
    await cashier.carryOn();
    if (kind === 'process') this.#waiting.unshift({ kind: 'collect', number });
  }

  /** A job that a disturbance breaks off is left as it stands. */
  async #try<T>(cashier: Cashier, job: (cashier: Cashier) => Promise<T>): Promise<T | undefined> {
    cashier.tenders = [];
    try {
      return await job(cashier);
    } catch (error) {
      cashier.window.write(`broke off: ${firstLines(error)}`);
      this.book.count('jobs broken off');
      return undefined;
    }
  }

  async #restart(cashier: Cashier): Promise<void> {
    await cashier.window.load();
    await cashier.carryOn();
  }

  async #close({ windows }: Register): Promise<void> {
    const [cashier] = this.#cashiers.filter(({ window }) => window === windows[0]);
    await expect(async () => {
      await cashier.carryOn();
      await closeRegister(cashier);
    }).toPass(PATIENCE);
  }

  #shuffled<T>(cards: T[]): T[] {
    const left = [...cards];
    return cards.flatMap(() => left.splice(this.#random.between(0, left.length - 1), 1));
  }
}
