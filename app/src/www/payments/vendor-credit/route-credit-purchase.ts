/*
 * Charges the card for a package of route calculations and then posts the invoice that brings the
 * credit, with a record on the device between the two steps. The record is written after the
 * charge and deleted once the invoice is recorded, so a purchase broken off in between is found by
 * the next buy and posted without another charge. When posting fails, #offerToSendAgain lets the
 * user decide whether #buy repeats it, stops or starts afresh.
 */
import { inject, Injectable } from '@angular/core';
import { LockHolds } from '@core/access/lock-holds';
import { IndexedDbProvider } from '@core/databases/indexed-db-provider';
import { LocalKey } from '@core/databases/local-key';
import type { CompanyDatabase } from '@core/databases/schemas';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { Busy } from '@core/state/busy';
import { formatInCurrency } from '@core/utilities/money';
import { Utilities } from '@core/utilities/utilities';
import type { SavedTransaction, Transaction } from '@model/transaction/transaction';
import { firstValueFrom } from 'rxjs';
import { CardAttempts } from '../charging/card-attempts';
import { OnlinePayments } from '../charging/online-payments';
import { PaymentResultStatus } from '../charging/payment-result';
import { BuyRouteCalculation } from './buy-route-calculation';
import { invoiceCall, type Purchase } from './package-offer';

const KEY = LocalKey.UnrecordedRouteCredit;

/**
 * Stored on the device and read back by a later purchase, so renamed fields would not be found in
 * a record that is already there.
 */
interface PaidPurchase {
  /** The whole invoice, as plain data. */
  invoice: Pick<Transaction, 'TransactionId' | 'CompanyId' | 'StoreId'>;
  charged: string;
  count: number;
}

export interface BoughtRoutes {
  count: number;
  /** It was paid on an earlier try, so a balance read since may already hold it. */
  isEarlier: boolean;
}

/** Buys route calculations in the maker's own store. The card is charged first, and the invoice then brings the credit. */
@Injectable({ providedIn: 'root' })
export class RouteCreditPurchase {
  readonly #attempts = inject(CardAttempts);
  readonly #busy = inject(Busy);
  readonly #db = inject(IndexedDbProvider);
  readonly #dialogs = inject(DialogProvider);
  readonly #holds = inject(LockHolds);
  readonly #http = inject(HttpServiceProvider);
  readonly #log = inject(LogProvider);
  readonly #payments = inject(OnlinePayments);

  /** Nothing when the purchase was given up or failed. */
  buy(): Promise<BoughtRoutes | undefined> {
    // The table is taken once at the start, so the record is read, written and deleted in the same
    // database throughout.
    return this.#holds.holdDuring(this.#buy(this.#db.companyDB.Locals));
  }

  /** What is paid and not recorded stays on the device. The next purchase sends it again, in place of a second charge. */
  async #buy(locals: CompanyDatabase['Locals']): Promise<BoughtRoutes | undefined> {
    const earlier = (await locals.get(KEY))?.Value as PaidPurchase | undefined;
    const paid = earlier ?? (await this.#chooseAndPay(locals));
    if (!paid) return undefined;

    while (!(await this.#postInvoice(paid))) {
      // True sends the same invoice again. After a fresh charge, either other answer ends the
      // purchase and keeps the record. For an earlier one, undefined keeps it too, while false
      // deletes it and starts a new purchase.
      const sendsAgain = await this.#offerToSendAgain(paid, { mayGiveUp: !!earlier });
      if (sendsAgain) continue;
      if (!earlier || sendsAgain === undefined) return undefined;
      // Must be done before the restart, or #buy would find the same record again.
      await locals.delete(KEY);
      return this.#buy(locals);
    }
    // The invoice is already recorded, so a failed delete is logged and does not hide the result
    // from the caller.
    await locals.delete(KEY).catch((error: unknown) => this.#log.handleError(error));
    return { count: paid.count, isEarlier: !!earlier };
  }

  async #chooseAndPay(locals: CompanyDatabase['Locals']): Promise<PaidPurchase | undefined> {
    const purchase = await this.#choose();
    if (!purchase) return undefined;
    const { paymentMethod, transaction, currencyCode, purchased: count } = purchase;
    const amount = transaction.TotalCalculatedIncludingTax;

    return this.#attempts.during(paymentMethod, amount, async () => {
      if (!(await this.#processStripePayment(purchase))) return undefined;
      // Removed only after the charge, which passes the Customer on; CustomerId stays on the
      // invoice.
      transaction.Customer = null;
      const charged = formatInCurrency(amount, { CurrencyCode: currencyCode, CurrencyDisplay: 'symbol-narrow' });
      const paid: PaidPurchase = { invoice: Utilities.getObjectCopy(transaction), charged, count };
      // The card has been charged by now, so a failed write must not stop the invoice from being
      // posted from memory.
      await locals.put({ Key: KEY, Value: paid }).catch((error: unknown) => this.#log.handleError(error));
      return paid;
    });
  }

  #choose(): Promise<Purchase | undefined> {
    const dialog = this.#dialogs.openFullScreenNarrowVarHeight<BuyRouteCalculation, Purchase>(BuyRouteCalculation);
    return firstValueFrom(dialog.afterClosed());
  }

  async #processStripePayment({ paymentMethod, transaction, currencyCode }: Purchase): Promise<boolean> {
    // Without a linked Stripe account no charge is tried, and the purchase ends as not paid.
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

  async #postInvoice({ invoice }: PaidPurchase): Promise<boolean> {
    const call = this.#http.send<SavedTransaction>({ ...invoiceCall(invoice), reportFailure: false });
    const outcome = await this.#busy.during(call);
    // An answer without an Id does not count as recorded, and the user is then asked about sending
    // it again.
    return outcome?.kind === 'answered' && !!outcome.reply?.Id;
  }

  /** An invoice that is refused for good must not stop every later purchase, so an earlier one may be given up. */
  #offerToSendAgain({ charged, invoice }: PaidPurchase, { mayGiveUp = false }): Promise<boolean | undefined> {
    const news = `Your card was charged ${charged}, but the purchase has not been recorded yet. Sending it again does not charge the card again.`;
    const question = mayGiveUp
      ? `${news} Before you buy another package, note its reference for support: ${invoice.TransactionId}`
      : news;
    // 'Buy another' is offered only for an earlier purchase, since it drops the record. A fresh
    // one can be sent again or left for later.
    const others = mayGiveUp ? ['Buy another', 'Not now'] : ['Not now'];
    return firstValueFrom(this.#dialogs.showYesNo('Purchase not recorded', question, 'Send again', ...others));
  }
}
