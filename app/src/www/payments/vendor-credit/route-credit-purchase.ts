import { formatCurrency, getCurrencySymbol } from '@angular/common';
import { inject, Injectable } from '@angular/core';
import { LockHolds } from '@core/access/lock-holds';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import type { SavedTransaction } from '@model/transaction/transaction';
import { Busy } from '@shared/busy/busy';
import { firstValueFrom } from 'rxjs';
import { OnlinePayments } from '../charging/online-payments';
import { PaymentResultStatus } from '../charging/payment-result';
import { BuyRouteCalculation } from './buy-route-calculation';
import { invoiceCall, type Purchase } from './package-offer';

/** Buys route calculations in the maker's own store. The card is charged first, and the invoice then brings the credit. */
@Injectable({ providedIn: 'root' })
export class RouteCreditPurchase {
  readonly #busy = inject(Busy);
  readonly #dialogs = inject(DialogProvider);
  readonly #holds = inject(LockHolds);
  readonly #http = inject(HttpServiceProvider);
  readonly #log = inject(LogProvider);
  readonly #payments = inject(OnlinePayments);
  readonly #state = inject(StateProvider);
  /** By company: what is paid and not recorded. The next purchase sends it again, in place of a second charge. */
  readonly #unrecorded = new Map<string | undefined, Purchase>();

  /** The calculations that were paid for and recorded; 0 when the purchase was given up or failed. */
  buy(): Promise<number> {
    return this.#holds.holdDuring(this.#buy(this.#state.Company?.CompanyId));
  }

  async #buy(companyId: string | undefined): Promise<number> {
    const unrecorded = this.#unrecorded.get(companyId);
    const purchase = unrecorded ?? (await this.#choose());
    if (!purchase || (!unrecorded && !(await this.#processStripePayment(purchase)))) return 0;

    this.#unrecorded.set(companyId, purchase);
    while (!(await this.#postInvoice(purchase))) {
      if (!(await this.#offerToSendAgain(purchase))) return 0;
    }
    this.#unrecorded.delete(companyId);
    return purchase.purchased;
  }

  #choose(): Promise<Purchase | undefined> {
    const dialog = this.#dialogs.openFullScreenNarrowVarHeight<BuyRouteCalculation, Purchase>(BuyRouteCalculation);
    return firstValueFrom(dialog.afterClosed());
  }

  async #processStripePayment({ paymentMethod, transaction, currencyCode }: Purchase): Promise<boolean> {
    if (!paymentMethod.StripeUserId) return false;
    const payment = this.#payments.payByStripe({
      paymentMethod,
      transaction,
      currencyCode,
      amount: transaction.TotalCalculatedIncludingTax,
      currentCustomer: transaction.Customer,
      description: 'Payment for route calculations',
    });
    const result = await firstValueFrom(payment);
    this.#log.log(['Route calculation payment result: ', result]);
    return result.Status === PaymentResultStatus.Success;
  }

  async #postInvoice({ transaction }: Purchase): Promise<boolean> {
    transaction.Customer = null;
    const call = this.#http.send<SavedTransaction>({ ...invoiceCall(transaction), reportFailure: false });
    const outcome = await this.#busy.during(call);
    return outcome?.kind === 'answered' && !!outcome.reply?.Id;
  }

  #offerToSendAgain({ transaction, currencyCode }: Purchase): Promise<boolean | undefined> {
    const symbol = getCurrencySymbol(currencyCode, 'narrow');
    const amount = formatCurrency(transaction.TotalCalculatedIncludingTax, 'en-US', symbol, currencyCode);
    const question = `Your card was charged ${amount}, but the purchase has not been recorded yet. Sending it again does not charge the card again.`;
    return firstValueFrom(this.#dialogs.showYesNo('Purchase not recorded', question, 'Send again', 'Not now'));
  }
}
