import { inject, Injectable } from '@angular/core';
import { ContactsApiProvider } from '@core/databases/contacts-api-provider';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Contact } from '@model/contact/contact';
import type { PaymentMethod } from '@model/payment-method/payment-method';
import { numeric } from '@model/transaction/line-amounts';
import { OWN_PAY_SERVICE } from '../charging/payment-service';
import { judgePayment, type Proposal, type Verdict } from './payment-verdict';

/** Asked before money moves, by every screen. It holds the rules against whoever is at the counter. */
@Injectable({ providedIn: 'root' })
export class PaymentGate {
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #contacts = inject(ContactsApiProvider);
  readonly #state = inject(StateProvider);

  /** On a customer's own pages nobody is signed in, and there is no role to ask. */
  get mayMarkPaid(): boolean {
    const user = this.#state.currentStoreUser;
    return !user || !!user.Role?.canMarkTransactionPaid;
  }

  judge(payment: Pick<Proposal, 'debt' | 'amount' | 'method' | 'inBulk'>): Verdict {
    const refundsThroughProcessor = this.#refundsThroughProcessor(payment.method);
    return judgePayment({ ...payment, mayMarkPaid: this.mayMarkPaid, refundsThroughProcessor });
  }

  /** Another till may have spent the points or credit. They only go down: the back-end may lag behind our own spending. */
  async catchUpBalances(customer: Contact | null | undefined): Promise<void> {
    if (!customer || !this.#connection.IsOnline) return;
    const stored = await this.#contacts.findContactsById(customer.ContactId);
    if (!stored || numeric(stored.Revision) <= Math.abs(numeric(customer.Revision))) return;
    for (const balance of ['InStoreCredits', 'TotalPoints'] as const)
      customer[balance] = Math.min(numeric(customer[balance]), numeric(stored[balance]));
  }

  #refundsThroughProcessor(method: PaymentMethod): boolean {
    const processorId = method.ProcessorSettings?.PaymentProcessorId;
    const processor = this.#state.PaymentProcessors.find((known) => known.PaymentProcessorId === processorId);
    return !!(
      method.StripeUserId ||
      method.EcommerceRegisterId ||
      (method.Processor && processor?.Id === OWN_PAY_SERVICE)
    );
  }
}
