import { Component, computed, inject } from '@angular/core';
import { LockHolds } from '@core/access/lock-holds';
import { StateProvider } from '@core/state/state-provider';
import { ownPaymentMethods } from '@model/payment-method/store-methods';
import { isCharge, type Payment } from '@model/transaction/payment';
import type { Transaction } from '@model/transaction/transaction';
import { KIT } from '@shared/kit';
import { RecordedCharges } from '@www/payments/charging/recorded-charges';
import { heldOf, refundablePayments } from '@www/payments/charging/refundable-payments';
import { MoneyAdvice } from '@www/payments/gate/money-advice';
import { isUnsavedCharge } from '@www/payments/gate/payment-verdict';
import { saveLocally } from '../current-sale';
import { TransactService } from '../transact-service';

/** The payments of the current sale. Those of a saved sale can be corrected, given the right. */
@Component({
  selector: 'cart-payments',
  imports: [KIT],
  templateUrl: './cart-payments.html',
  styles: `
    .row {
      min-block-size: var(--touch-target);
      padding-inline-start: var(--space-4);
    }
  `,
})
export class CartPayments {
  protected readonly state = inject(StateProvider);
  protected readonly transactService = inject(TransactService);
  readonly #advice = inject(MoneyAdvice);
  readonly #charges = inject(RecordedCharges);
  readonly #lock = inject(LockHolds);

  protected readonly editMode = computed(
    () => !!(this.state.currentTransaction?.Id && this.state.currentStoreUser?.Role?.canEditTransactionPayment),
  );
  protected readonly methods = computed(() => ownPaymentMethods(this.state.Store));

  /** Given another method, a charged card could be deleted and charged again. */
  protected canCorrect(payment: Payment): boolean {
    return this.editMode() && !isUnsavedCharge(payment);
  }

  /** A charged card has to be refunded instead. */
  protected canRemove(payment: Payment): boolean {
    return (this.editMode() || !payment.Id) && !isUnsavedCharge(payment);
  }

  /** Taken off without a word, a saved charge would be taken from the customer again, and nobody could refund the first. */
  protected async removePayment(sale: Transaction, payment: Payment): Promise<void> {
    const { PaymentMethod: method } = payment;
    const refundable = this.#refundableOf(sale, payment);
    const choice = isCharge(payment) ? await this.#advice.deletes(payment, refundable) : 'delete';
    if (sale !== this.state.currentTransaction || this.state.isSavingSale) return;
    if (choice === 'refund' && method) {
      const refund = () => this.#charges.take(sale, method, -refundable, { persist: true });
      await this.transactService.send(() => this.#lock.holdDuring(refund()));
    } else if (choice === 'delete' && this.transactService.removePayment(sale, payment)) {
      saveLocally(sale);
    }
  }

  /** What a void or a return has given back stands on another transaction. */
  #refundableOf(sale: Transaction, { Amount, PaymentMethod: method, ProcessorRef }: Payment): number {
    const mayRefund = !sale.wasTakenBack && !!this.state.currentStoreUser?.Role?.canRefund;
    if (!method || !ProcessorRef || Amount < 0 || !mayRefund) return 0;
    return Math.min(Amount, heldOf(sale.Payments), heldOf(refundablePayments(method, sale)));
  }
}
