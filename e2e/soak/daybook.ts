import { appendFileSync } from 'node:fs';

/** A sale as its summary page showed it. */
export interface ShownSale {
  /** The cashier's own mark, typed into the extra field "Rail": it tells one sale from another whatever its number. */
  ticket: string;
  number: string;
  total: number;
  due: number;
}

/** Cash that a cashier has put into their drawer, or taken out of it. */
export interface CashMove {
  register: string;
  amount: number;
  /** The till has said that the payment stands. Otherwise it may have been refused, or lost with its window. */
  isSure: boolean;
}

/** What the cashiers saw and what befell them, kept outside the browsers and the back-end. */
export class Daybook {
  readonly shown: ShownSale[] = [];
  /** The transactions, by id or number, about whose card payment or refund the till gave a warning. */
  readonly unverified = new Set<string>();
  /** The numbers of the voids that the till reported as unfinished. */
  readonly unfinishedVoids = new Set<string>();
  /** The numbers of the sales on which the till said that money must be given back. */
  readonly overpaid = new Set<string>();
  /** The customers of whom the till said that they have spent more credit or points than they had. */
  readonly overspent = new Set<string>();
  /** The tickets of the sales from which a payment was deleted after a failed save. */
  readonly corrected = new Set<string>();
  /** The numbers of the sales of which an item was taken back, or exchanged. */
  readonly takenBack = new Set<string>();
  /** The numbers of the sales that, as the till said, another device had changed or may have refunded. */
  readonly contested = new Set<string>();
  readonly cash: CashMove[] = [];
  /** The ids of the orders whose payment page went on to the receipt. */
  readonly paidByLink = new Set<string>();
  /** The marks of the bookings that the customers read were successful. */
  readonly booked = new Set<string>();
  readonly pageErrors: string[] = [];
  readonly tally = new Map<string, number>();
  readonly #openedAt = Date.now();
  #tickets = 0;

  constructor(private readonly logFile: string) {}

  /** Returns are not counted, nor a sale whose summary came up a second time. */
  get sales(): number {
    return new Set(this.shown.filter(({ total }) => total > 0).map(({ ticket, number }) => ticket || number)).size;
  }

  nextTicket(prefix: string): string {
    return `${prefix}${++this.#tickets}`;
  }

  write(who: string, what: string): void {
    const seconds = ((Date.now() - this.#openedAt) / 1000).toFixed(1);
    appendFileSync(this.logFile, `${seconds.padStart(7)}  ${who}: ${what.replace(/\s+/g, ' ')}\n`);
  }

  count(what: string): void {
    this.tally.set(what, (this.tally.get(what) ?? 0) + 1);
  }
}
