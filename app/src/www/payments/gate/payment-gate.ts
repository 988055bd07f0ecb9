import { inject, Injectable } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import type { PaymentMethod } from '@model/payment-method/payment-method';
import { processorOf } from '@model/payment-method/payment-processor';
import { OWN_PAY_SERVICE } from '../charging/payment-service';
import { judgePayment, type Proposal, type Verdict } from './payment-verdict';

/** Asked before money moves, by every screen. It holds the rules against whoever is at the counter. */
@Injectable({ providedIn: 'root' })
export class PaymentGate {
  readonly #state = inject(StateProvider);

  get mayMarkPaid(): boolean {
    return this.#hasRight('canMarkTransactionPaid');
  }

  get mayRefund(): boolean {
    return this.#hasRight('canRefund');
  }

  judge(payment: Pick<Proposal, 'debt' | 'amount' | 'method' | 'inBulk'>): Verdict {
    const refundsThroughProcessor = this.#refundsThroughProcessor(payment.method);
    const { mayMarkPaid, mayRefund } = this;
    return judgePayment({ ...payment, mayMarkPaid, mayRefund, refundsThroughProcessor });
  }

  /** On a customer's own pages nobody is signed in, and there is no role to ask. */
  #hasRight(right: 'canMarkTransactionPaid' | 'canRefund'): boolean {
    const user = this.#state.currentStoreUser;
    return !user || !!user.Role?.[right];
  }

  #refundsThroughProcessor(method: PaymentMethod): boolean {
    return !!(
      method.StripeUserId ||
      method.EcommerceRegisterId ||
      (method.Processor && processorOf(method, this.#state.PaymentProcessors)?.Id === OWN_PAY_SERVICE)
    );
  }
}
