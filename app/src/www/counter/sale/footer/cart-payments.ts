import { Component, computed, inject } from '@angular/core';
import { LockHolds } from '@core/access/lock-holds';
import { StateProvider } from '@core/state/state-provider';
import { ownPaymentMethods } from '@model/payment-method/store-methods';
import { isCharge, type Payment } from '@model/transaction/payment';
import type { Transaction } from '@model/transaction/transaction';
import { KIT } from '@shared/kit';
import { RecordedCharges } from '@www/payments/charging/recorded-charges';
import { heldOf, movedAtOnce, refundablePayments } from '@www/payments/charging/refundable-payments';
import { MoneyAdvice } from '@www/payments/gate/money-advice';
import { isUnsavedCharge } from '@www/payments/gate/payment-verdict';
import { saveLocally } from '../current-sale';
import { PaymentRules } from '../payments/payment-rules';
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
  protected readonly rules = inject(PaymentRules);
  readonly #advice = inject(MoneyAdvice);
  readonly #charges = inject(RecordedCharges);
  readonly #lock = inject(LockHolds);
  readonly #transact = inject(TransactService);

  protected readonly editMode = computed(
    () => !!(this.state.currentTransaction?.Id && this.state.currentStoreUser?.Role?.canEditTransactionPayment),
  );
  protected readonly methods = computed(() => ownPaymentMethods(this.state.Store));

  /** Given another method, a charged card could be deleted and charged again. */
  protected canCorrect(payment: Payment): boolean {
    return this.editMode() && !isUnsavedCharge(payment);
  }

  /** What was charged for a new sale is recorded nowhere else, and can only be refunded. Once that was sent, it may be stored. */
  protected canRemove(sale: Transaction, payment: Payment): boolean {
    if (!isUnsavedCharge(payment)) return this.editMode() || !payment.Id;
    return !sale.Id && !sale.wasSent && !!this.#refundableOf(sale, payment);
  }

  /** Taken off without a word, a saved charge would be taken from the customer again, and nobody could refund the first. */
  protected async removePayment(sale: Transaction, payment: Payment): Promise<void> {
    const refundable = this.#refundableOf(sale, payment);
    const choice = isCharge(payment) ? await this.#advice.deletes(payment, refundable) : 'delete';
    if (sale !== this.state.currentTransaction || this.state.isSavingSale || !this.canRemove(sale, payment)) return;
    if (choice === 'refund') {
      await this.#transact.send(() => this.#lock.holdDuring(this.#refund(sale, payment, refundable)));
    } else if (choice === 'delete' && this.rules.removePayment(sale, payment)) {
      saveLocally(sale);
    }
  }

  async #refund(sale: Transaction, { Id, PaymentMethod: method }: Payment, amount: number): Promise<void> {
    const isRefunded = method && (await this.#charges.take(sale, method, -amount, { persist: true }));
    // A saved order keeps its fee.
    if (!isRefunded || Id) return;
    this.rules.updateFees(sale, method);
    saveLocally(sale);
  }

  /** What a void or a return has given back stands on another transaction. */
  #refundableOf(sale: Transaction, { Amount, PaymentMethod: method, ProcessorRef }: Payment): number {
    const mayRefund = !sale.wasTakenBack && !!this.state.currentStoreUser?.Role?.canRefund;
    if (!method || !ProcessorRef || Amount < 0 || !mayRefund) return 0;
    const held = Math.min(Amount, heldOf(sale.Payments), heldOf(refundablePayments(method, sale)));
    return -movedAtOnce(-held, method, sale);
  }
}
