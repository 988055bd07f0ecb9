import { signal } from '@angular/core';
import { roundToCents } from '@model/transaction/line-amounts';

/** The amount being paid now. It follows the amount due until the cashier types another one. */
export class AmountToPay {
  /** Null is an emptied field; undefined, nothing typed. */
  readonly #typed = signal<number | null | undefined>(undefined);
  readonly #justUsed = signal<string | undefined>(undefined);

  constructor(private readonly totalDue: () => number) {}

  get due(): number {
    return roundToCents(this.totalDue());
  }

  /** The method that has just paid a part. It takes nothing more until the cashier has looked at what is left. */
  get justUsed(): string | undefined {
    return this.#justUsed();
  }

  get value(): number | null {
    const typed = this.#typed();
    return typed === undefined ? this.due : typed;
  }

  set value(amount: number | null) {
    this.markRead();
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

  followPayment(paymentMethodId: string): void {
    this.followDue();
    this.#justUsed.set(this.due === 0 ? undefined : paymentMethodId);
  }

  markRead(): void {
    this.#justUsed.set(undefined);
  }

  /** The amount due may have moved onto the typed amount since it was typed. */
  followDueIfEqual(): void {
    if (this.value !== null && this.tendered === this.due) this.followDue();
  }
}
