import { inject, Injectable } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import type { PaymentMethod } from '@model/payment-method/payment-method';
import { processorOf } from '@model/payment-method/payment-processor';
import type { Transaction } from '@model/transaction/transaction';
import { OWN_PAY_SERVICE } from '../charging/payment-service';
import { debtOf, judgeDebt, judgePayment, type Proposal, type Refusal, type Verdict } from './payment-verdict';

/** Asked before money moves, by every screen. It holds the rules against whoever is at the counter. */
@Injectable({ providedIn: 'root' })
export class PaymentGate {
  readonly #state = inject(StateProvider);

  get mayMarkPaid(): boolean {
    const user = this.#state.currentStoreUser;
    // On a customer's own pages nobody is signed in, and there is no role to ask.
    return !user || !!user.Role?.canMarkTransactionPaid;
  }

  get mayRefund(): boolean {
    return !!this.#state.currentStoreUser?.Role?.canRefund;
  }

  judge(payment: Pick<Proposal, 'debt' | 'amount' | 'method' | 'inBulk'>): Verdict {
    const refundsThroughProcessor = this.#refundsThroughProcessor(payment.method);
    const { mayMarkPaid, mayRefund } = this;
    return judgePayment({ ...payment, mayMarkPaid, mayRefund, refundsThroughProcessor });
  }

  /** Why a transaction that is ticked or scanned cannot be paid, before anybody is asked how. */
  refusalInBulk(sale: Transaction): Refusal | undefined {
    const { mayMarkPaid, mayRefund } = this;
    return judgeDebt({ debt: debtOf(sale), inBulk: true, mayMarkPaid, mayRefund });
  }

  #refundsThroughProcessor(method: PaymentMethod): boolean {
    return !!(
      method.StripeUserId ||
      method.EcommerceRegisterId ||
      (method.Processor && processorOf(method, this.#state.PaymentProcessors)?.Id === OWN_PAY_SERVICE)
    );
  }
}
