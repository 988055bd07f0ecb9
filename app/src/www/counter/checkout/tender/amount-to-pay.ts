import { signal } from '@angular/core';
import { roundToCents } from '@model/transaction/line-amounts';

/** The amount being paid now. It follows the amount due until the cashier types another one. */
export class AmountToPay {
  /** Null is an emptied field; undefined, nothing typed. */
  readonly #typed = signal<number | null | undefined>(undefined);
  readonly #isUnread = signal(false);

  constructor(private readonly totalDue: () => number) {}

  get due(): number {
    return roundToCents(this.totalDue());
  }

  /** A part has just been paid. Until the cashier has looked at what is left, nothing more is taken. */
  get isUnread(): boolean {
    return this.#isUnread();
  }

  get value(): number | null {
    const typed = this.#typed();
    return typed === undefined ? this.due : typed;
  }

  set value(amount: number | null) {
    this.#isUnread.set(false);
    this.#typed.set(amount !== null && roundToCents(amount) === this.due ? undefined : amount);
  }

  /** What would change hands: whole cents, and 0 for an emptied field. */
  get tendered(): number {
    return roundToCents(this.value ?? 0);
  }

  /** A refund gives no change, so any other amount than the one owed back leaves a balance. */
  get isFull(): boolean {
    return this.tendered < 0 ? this.tendered === this.due : this.tendered >= this.due;
  }

  followDue(): void {
    this.#typed.set(undefined);
  }

  followPayment(): void {
    this.followDue();
    this.#isUnread.set(this.due !== 0);
  }

  markRead(): void {
    this.#isUnread.set(false);
  }

  /** The amount due may have moved onto the typed amount since it was typed. */
  followDueIfEqual(): void {
    if (this.value !== null && this.tendered === this.due) this.followDue();
  }
}
