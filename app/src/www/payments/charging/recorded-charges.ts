import { inject, Injectable } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { SyncStatus } from '@core/storage/sync-status';
import { hold } from '@core/storage/window-claims';
import type { Dayjs } from '@core/utilities/dates';
import { isCardMethod, type PaymentMethod } from '@model/payment-method/payment-method';
import type { Transaction } from '@model/transaction/transaction';
import { firstValueFrom } from 'rxjs';
import { CardAttempts } from './card-attempts';
import { type PaymentResult, PaymentResultStatus, reasonOf } from './payment-result';
import { PaymentService } from './payment-service';

const REASON_TOAST_MS = 8000;

/** Moves the money of a sale in hand, and keeps a card's on the device before anything else can happen. */
@Injectable({ providedIn: 'root' })
export class RecordedCharges {
  readonly #attempts = inject(CardAttempts);
  readonly #log = inject(LogProvider);
  readonly #payments = inject(PaymentService);
  readonly #toasts = inject(ToastProvider);

  /**
   * Whether the payment, or refund, is now on the sale. If not, the cashier has been told why.
   *
   * @param options `persist`: writes the sale's local copy. With a card's payment it is always written.
   */
  take(
    sale: Transaction,
    method: PaymentMethod,
    amount: number,
    options: { persist: boolean; time?: Dayjs },
  ): Promise<boolean> {
    return this.#attempts.during(method, amount, () => this.#take(sale, method, amount, options));
  }

  async #take(
    sale: Transaction,
    method: PaymentMethod,
    amount: number,
    { persist, time }: { persist: boolean; time?: Dayjs },
  ): Promise<boolean> {
    const isCard = isCardMethod(method);
    if (isCard) await hold(sale.TransactionId);
    const result = await this.#charge(sale, method, amount);
    if (result?.Status === PaymentResultStatus.OffLineFail)
      return this.#refuse('Cannot use this payment method when offline.');
    if (result?.Status !== PaymentResultStatus.Success) {
      const reason = reasonOf(result, amount);
      if (!reason) return this.#refuse('Payment unsuccessful');
      this.#toasts.toast(reason, '', REASON_TOAST_MS);
      return false;
    }
    if (!sale.addPayment(amount, method, { persist: persist && !isCard, time }))
      return this.#refuse('Select a customer before paying with in-store credit.');
    if (isCard) await this.#keepOnDevice(sale);
    return true;
  }

  async #keepOnDevice(sale: Transaction): Promise<void> {
    sale.SyncStatus = SyncStatus.Modified;
    // The failure has been logged, and the payment stands all the same.
    await firstValueFrom(sale.persistChanges()).catch(() => undefined);
  }

  async #charge(sale: Transaction, method: PaymentMethod, amount: number): Promise<PaymentResult | undefined> {
    try {
      const payment = this.#payments.processTransactionPayment(sale, method, amount);
      return await firstValueFrom(payment, { defaultValue: undefined });
    } catch (error) {
      this.#log.handleError(error);
      return undefined;
    }
  }

  #refuse(reason: string): false {
    this.#toasts.toast(reason);
    return false;
  }
}
