import { inject, Injectable } from '@angular/core';
import { InterruptedWork } from '@core/dialogs/interrupted-work';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import { isCardMethod, type PaymentMethod } from '@model/payment-method/payment-method';

/** A terminal goes on when the window dies or its log-in ends. Whoever next takes the counter is then told to check the payment. */
@Injectable({ providedIn: 'root' })
export class CardAttempts {
  readonly #interrupted = inject(InterruptedWork);
  readonly #utilities = inject(UtilitiesProvider);

  /** @param work charges or refunds, and records the result where it outlives the window */
  during<T>(method: PaymentMethod, amount: number, work: () => Promise<T>): Promise<T> {
    if (!isCardMethod(method)) return work();
    const kind = amount < 0 ? 'refund' : 'payment';
    const money = this.#utilities.formatCurrency(Math.abs(amount), true);
    const text = `The window closed during a card ${kind} of ${money} (${method.Name}). It may have gone through without being recorded. Please check with your payment processor before trying again.`;
    return this.#interrupted.during({ title: `Unable to verify the ${kind}`, text }, work);
  }
}
