import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { Busy } from '@core/state/busy';
import { firstValueFrom } from 'rxjs';
import { OnlinePayments } from '../charging/online-payments';
import { PaymentResultStatus } from '../charging/payment-result';
import { BuyTextMessage } from './buy-text-message';
import { invoiceCall, type Purchase } from './package-offer';

/** Buys text-message credit as an ordinary sale in the maker's own store. */
@Injectable({ providedIn: 'root' })
export class CreditPurchase {
  readonly #busy = inject(Busy);
  readonly #dialogs = inject(DialogProvider);
  readonly #http = inject(HttpServiceProvider);
  readonly #log = inject(LogProvider);
  readonly #payments = inject(OnlinePayments);
  readonly #toasts = inject(ToastProvider);

  /** The credits that were paid for; 0 when the purchase was given up or failed. */
  async buy(): Promise<number> {
    const dialog = this.#dialogs.openFullScreenNarrowVarHeight<BuyTextMessage, Purchase>(BuyTextMessage);
    const purchase = await firstValueFrom(dialog.afterClosed());
    if (!purchase || !(await this.#postInvoice(purchase))) return 0;

    const status = await this.#processPayment(purchase);
    this.#log.log(`SMS payment result: ${status}`);
    return status === PaymentResultStatus.Success ? purchase.purchased : 0;
  }

  async #postInvoice({ transaction }: Purchase): Promise<boolean> {
    const outcome = await this.#busy.during(this.#http.send(invoiceCall(transaction)));
    // No card is taken for an invoice that was refused.
    if (outcome?.kind === 'answered' && outcome.reply) return true;
    this.#toasts.toastError('Error purchasing SMS. Please try again later.');
    return false;
  }

  async #processPayment({ paymentMethod, transaction, currencyCode }: Purchase): Promise<PaymentResultStatus> {
    const payment = this.#payments.payByOwnPay({
      paymentMethod,
      currencyCode,
      amount: transaction.TotalCalculatedIncludingTax,
      currentCustomer: transaction.Customer,
      paymentReference: `T-O: ${transaction.TransactionId}`,
      // The realtime notice of this payment goes to the maker's company, not to ours.
      useOnPaymentCompleteEvent: true,
    });
    return (await firstValueFrom(payment)).Status;
  }
}
