import { inject, Injectable } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import { PaymentMethodUse } from '@model/payment-method/payment-method';
import type { Transaction } from '@model/transaction/transaction';
import { Refusals } from '@www/counter/saved-transaction/actions/refusals';

/** When the sale must stay what it is, and whose it is. Each check that refuses has told the user. */
@Injectable({ providedIn: 'root' })
export class SaleChangeGuard {
  readonly #refusals = inject(Refusals);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);

  mayEdit(): boolean {
    const isRefused = !!this.#state.currentTransaction?.isOnlyPaid;
    if (isRefused) this.#refusals.denied();
    return !isRefused;
  }

  /** Points and credit belong to one customer, who stays while the sale draws on them. */
  checkPayments(prefix: string): boolean {
    const sale = this.#state.currentTransaction;
    const reason = sale && reasonToRefuse(sale);
    if (reason) this.#toasts.toast(`${prefix} ${reason}`);
    return !reason;
  }
}

export function reasonToRefuse({ Payments, RemovedInStoreCredits }: Transaction): string | undefined {
  const methods = Payments.map((payment) => payment.PaymentMethod);
  if (methods.some((method) => method?.LoyaltyPointClaimRatio)) {
    return 'Remove the payment(s) made via "Loyalty points" and try again.';
  }
  if (methods.some((method) => method?.UsedFor === PaymentMethodUse.StoreCredit)) {
    return 'Remove the payment(s) made via "In-Store Credit" and try again.';
  }
  if (RemovedInStoreCredits.length) {
    return 'Save the transaction first - the removed in-store credit payment is returned to this customer on save.';
  }
  return undefined;
}
