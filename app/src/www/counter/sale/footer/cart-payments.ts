import { Component, computed, inject } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatMenuModule } from '@angular/material/menu';
import { StateProvider } from '@core/state/state-provider';
import { ownPaymentMethods } from '@model/payment-method/store-methods';
import type { Payment } from '@model/transaction/payment';
import type { Transaction } from '@model/transaction/transaction';
import { MDateTimePicker } from '@shared/dates/m-date-time-picker/m-date-time-picker';
import { DatePipe } from '@shared/pipes/date-pipe';
import { MoneyPipe } from '@shared/pipes/money-pipe';
import { isUnsavedCharge } from '@www/payments/gate/payment-verdict';
import { saveLocally } from '../current-sale';
import { TransactService } from '../transact-service';

/** The payments of the current sale. Those of a saved sale can be corrected, given the right. */
@Component({
  selector: 'cart-payments',
  imports: [DatePipe, MDateTimePicker, MatButton, MatIcon, MatIconButton, MatMenuModule, MoneyPipe],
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

  protected removePayment(sale: Transaction, payment: Payment): void {
    if (this.transactService.removePayment(sale, payment)) saveLocally(sale);
  }
}
