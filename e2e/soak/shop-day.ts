import { Random } from '@backend/demo/random';
import { expect } from '@playwright/test';
import { setTimeout as pause } from 'node:timers/promises';
import { STATUS } from '../counter/saved-transaction/fixtures';
import { customerLogIn } from '../customer/customer-app/fixtures';
import { readBooks, type Sale } from './books';
import { Cashier, firstLines, ON_ACCOUNT } from './cashier';
import { Customer } from './customer';
import type { Daybook } from './daybook';
import { disturbancesOf, ESSENTIAL_DISTURBANCES, type Shop } from './disturbances';
import {
  bookFitting,
  closeRegister,
  type FollowUp,
  followUp,
  KINDS_OF_FOLLOW_UP,
  park,
  ringUp,
  WAYS_TO_PAY,
} from './jobs';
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
/** Of so many new sales, one is parked and one is a booking. */
const ROUND = 12;
const RIVAL_CHANCE = 0.3;
/** In sales. */
const LEDGERS_APPLIED_EVERY = 4;

/** The roads that an order takes through the shop, and what befalls a sale that is over. */
const ROADS: FollowUp[][] = [
  ['process in a batch', 'pay in a batch', 'collect'],
  ['scan', 'collect'],
  ['process', 'collect'],
];

const AFTERTHOUGHTS: FollowUp[] = ['take back', 'void', 'return', 'exchange', 'edit'];
/** What another cashier may do to the same order at the same time. */
const RIVALS: Partial<Record<FollowUp, FollowUp[]>> = {
  process: ['process in a batch', 'scan'],
  'process in a batch': ['process', 'scan'],
  'pay in a batch': ['scan', 'collect'],
  scan: ['pay in a batch', 'collect'],
  collect: ['pay in a batch', 'collect'],
  resume: ['resume'],
  return: ['return', 'void', 'take back'],
  'take back': ['take back', 'return'],
};

interface Job {
  number: string;
  /** The first is next. */
  steps: FollowUp[];
  isRival?: boolean;
}

/**
 * A cashier at each window and one disturbance after another, until enough is sold, everything has gone wrong and
 * every kind of business is in the books.
 * The seed fixes the draws of each; how they interleave is up to the machine.
 */
export class ShopDay {
  readonly #cashiers: Cashier[];
  readonly #customers: Customer[];
  readonly #random: Random;
  /** What earlier sales still wait for, by their numbers. */
  readonly #waiting: Job[] = [];
  #turns = 0;
  #salesBegun = 0;
  #orders = 0;
  /** The numbers of orders on account whose customers are going to pay from home, whatever the tills do with them. */
  readonly #bills: string[] = [];
  #afterthoughts = 0;
  #isOpen = true;

  constructor(
    private readonly plan: DayPlan,
    private readonly shop: Shop,
    private readonly book: Daybook,
  ) {
    const { company } = shop.office;
    this.#random = new Random(plan.seed);
    this.#cashiers = shop.registers
      .flatMap(({ windows }) => windows)
      .map((window) => new Cashier(window, this.#newRandom(), company, book));
    const logins = [
      { userName: `${company.storeId}@example.com`, password: company.password, fullName: 'Nora Lee' },
      { userName: customerLogIn(company), password: company.password, fullName: 'Alice Morgan' },
    ];
    this.#customers = shop.customers
      .flatMap(({ windows }) => windows)
      .map((window, index) => new Customer(window, this.#newRandom(), logins[index], company.storeId, book));
  }

  async trade(): Promise<void> {
    const work = [
      this.#disturb(),
      this.#applyLedgers(),
      ...this.#cashiers.map((cashier) => this.#serve(cashier)),
      ...this.#customers.map((customer) => this.#visit(customer)),
    ];
    const outcomes = await Promise.allSettled(work.map((part) => part.finally(() => (this.#isOpen = false))));
    for (const outcome of outcomes) if (outcome.status === 'rejected') throw outcome.reason;
  }

  async cashUp(): Promise<void> {
    for (const register of this.shop.registers) {
      await expect.poll(() => register.queuedSales(), { ...PATIENCE, message: `${register.name}'s queue` }).toBe(0);
    }
    await Promise.all(this.shop.registers.map((register) => this.#close(register)));
  }

  async #disturb(): Promise<void> {
    const all = Object.entries(disturbancesOf(this.shop, this.#random));
    const deck = this.plan.isFull ? all : all.slice(0, ESSENTIAL_DISTURBANCES);
    let hand = this.#shuffled(deck);
    const goesOn = () => this.plan.isFull && !this.#hasSoldEnough();
    for (let dealt = 0; this.#isOpen && (dealt < deck.length || goesOn()); dealt++) {
      if (!hand.length) hand = this.#shuffled(deck);
      const [[name, disturb]] = hand.splice(0, 1);
      await this.#letSell(this.#random.between(1, this.plan.isFull ? 5 : 1));
      this.book.write('DISTURBANCE', name);
      await disturb();
      this.book.write('DISTURBANCE', 'is over');
      this.book.count(name);
    }
    while (this.#isOpen && !(this.#hasSoldEnough() && (await this.#hasSeenAllBusiness()))) await pause(1000);
  }

  async #applyLedgers(): Promise<void> {
    while (this.#isOpen) {
      await this.#letSell(LEDGERS_APPLIED_EVERY);
      // The back-end may be down.
      await this.shop.office.applyLedgers((name) => this.book.overspent.has(name)).catch(() => undefined);
    }
  }

  #hasSoldEnough(): boolean {
    return this.book.sales >= this.plan.sales;
  }

  /** Counted in sales and not in seconds, so that a slow machine is not kept restarting. */
  async #letSell(sales: number): Promise<void> {
    const goal = this.book.shown.length + sales;
    while (this.#isOpen && this.book.shown.length < goal) await pause(100);
  }

  async #hasSeenAllBusiness(): Promise<boolean> {
    if (!KINDS_OF_FOLLOW_UP.every((kind) => this.book.tally.has(kind))) return false;
    return Object.values(businessIn(await readBooks(this.shop.office.company))).every(Boolean);
  }

  async #serve(cashier: Cashier): Promise<void> {
    const { random, window } = cashier;
    // One window of each register closes it.
    const mayClose = this.shop.registers.some(({ windows }) => windows[0] === window);
    let screen = await cashier.carryOn();
    while (this.#isOpen) {
      const followsUp = this.#waiting.at(0)?.isRival ?? random.chance(FOLLOW_UP_CHANCE);
      const job = !screen.isOffline && followsUp ? this.#waiting.shift() : undefined;
      window.numbers = [];
      if (job) await this.#followUp(cashier, job);
      else if (mayClose && !screen.isOffline && random.chance(CLOSURE_CHANCE)) await this.#try(cashier, closeRegister);
      else await this.#beginAnew(cashier, screen.isOffline);
      screen = await cashier.carryOn();
    }
  }

  /** The customers come with the trade, so that a slow machine is not busy with them alone. */
  async #visit(customer: Customer): Promise<void> {
    const { random, window } = customer;
    while (this.#isOpen) {
      const bill = this.#bills.shift();
      const order = bill && (await this.#salesNow()).find(({ number }) => number === bill);
      if (order) {
        await customer.payByLink(order.id);
      } else {
        await customer.bookOnline(random.pick(['appointment', 'appointment', 'pickup & delivery']));
        const booking = (await this.#salesNow()).find(({ mark }) => mark === window.subject);
        if (booking && (!this.book.tally.has('confirm') || random.chance(0.3)))
          this.#waiting.push({ number: booking.number, steps: ['confirm', 'process'] });
      }
      await this.#letSell(random.between(1, 7));
    }
  }

  async #beginAnew(cashier: Cashier, isOffline: boolean): Promise<void> {
    const turn = this.#turns++ % ROUND;
    if (turn === 1) await this.#park(cashier);
    else if (turn === 2 && !isOffline) await this.#try(cashier, bookFitting);
    else await this.#sell(cashier);
  }

  async #sell(cashier: Cashier): Promise<void> {
    const { random, window } = cashier;
    const tenders = WAYS_TO_PAY[this.#salesBegun++ % WAYS_TO_PAY.length];
    const soldBefore = window.sold;
    const begun = await this.#try(cashier, () => ringUp(cashier, tenders));
    await cashier.carryOn();

    const { sold: sale } = window;
    if (!begun || !sale?.ticket || sale === soldBefore) return;
    const isOnAccount = tenders.some(({ method }) => method === ON_ACCOUNT);
    const { number } = sale;
    if (isOnAccount) {
      const steps = ROADS[this.#orders++ % ROADS.length];
      // Until a payment in a batch has begun, the customers leave the orders meant for one to the tills.
      const isForTills = steps.includes('pay in a batch') && !this.book.tally.has('pay in a batch');
      if (!isForTills && (this.#orders === 2 || random.chance(0.6))) this.#bills.push(number);
      this.#waiting.push({ number, steps });
    } else if (begun.isWork && random.chance(0.15)) {
      this.#waiting.push({ number, steps: ['process', 'collect'] });
    } else if (!sale.due && (this.#afterthoughts < 2 * AFTERTHOUGHTS.length || random.chance(0.25))) {
      this.#waiting.push({ number, steps: [AFTERTHOUGHTS[this.#afterthoughts++ % AFTERTHOUGHTS.length]] });
    }
  }

  /** Parking shows no number, so the sales that wait are taken from the books. */
  async #park(cashier: Cashier): Promise<void> {
    await this.#try(cashier, park);
    await cashier.carryOn();
    for (const { number, statuses } of await this.#salesNow()) {
      const isListed = this.#waiting.some((job) => job.number === number);
      if (statuses.join() === `${STATUS.PARKED}` && !isListed) this.#waiting.push({ number, steps: ['resume'] });
    }
  }

  async #followUp(cashier: Cashier, { number, steps: [kind, ...later], isRival }: Job): Promise<void> {
    const { random, window } = cashier;
    const rivals = RIVALS[kind];
    if (rivals && !isRival && random.chance(RIVAL_CHANCE)) {
      this.#waiting.unshift({ number, steps: [random.pick(rivals)], isRival: true });
    }
    const orders = this.#waiting.filter((job) => job.steps.includes('collect') && job.number !== number);
    const numbers = [number, ...(kind.endsWith('batch') ? orders.slice(0, 2).map((job) => job.number) : [])];

    window.write(`begins to ${kind} ${numbers.join(' and ')}`);
    if (await this.#try(cashier, () => followUp(cashier, kind, numbers).then(() => true))) this.book.count(kind);
    if (isRival) this.book.count('jobs on an order that another cashier had in hand');
    await cashier.carryOn();
    if (later.length) this.#waiting.unshift({ number, steps: later });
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

  async #close({ windows }: Register): Promise<void> {
    const [cashier] = this.#cashiers.filter(({ window }) => window === windows[0]);
    await expect(async () => {
      await cashier.carryOn();
      await closeRegister(cashier);
    }).toPass(PATIENCE);
  }

  /** None while the back-end is down. */
  #salesNow(): Promise<Sale[]> {
    return readBooks(this.shop.office.company).then(
      ({ sales }) => sales,
      () => [],
    );
  }

  #newRandom(): Random {
    return new Random(this.#random.between(1, 2 ** 31));
  }

  #shuffled<T>(cards: T[]): T[] {
    const left = [...cards];
    return cards.flatMap(() => left.splice(this.#random.between(0, left.length - 1), 1));
  }
}
