import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { MAY_BE_CHARGED } from './card-calls';

const QUESTIONS = {
  payment: { text: MAY_BE_CHARGED, yes: 'Paid', no: 'Not paid' },
  refund: {
    text: 'No answer came, so the card may still have been refunded. Please check with your payment processor before refunding the customer again.',
    yes: 'Refunded',
    no: 'Not refunded',
  },
} as const;

/**
 * For an online charge that got no answer, and that its processor cannot be asked about. Nothing remembers it once it
 * has ended as unpaid, and the next try could be the second charge.
 */
@Injectable({ providedIn: 'root' })
export class UnansweredCard {
  readonly #dialogs = inject(DialogProvider);
  /** Stands in the card entry once the payment has ended as unpaid. */
  readonly advice: string = MAY_BE_CHARGED;

  /** Whether the money has moved, as the cashier finds out. */
  ask(kind: keyof typeof QUESTIONS): Promise<boolean> {
    return this.#dialogs.confirm({ title: `Unable to verify the ${kind}`, ...QUESTIONS[kind] });
  }
}
