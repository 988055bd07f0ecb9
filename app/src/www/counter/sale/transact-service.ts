import { inject, Injectable, Injector } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { loadOnce } from '@core/dialogs/load-once';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { joinRoute } from '@core/routing/join-route';
import { GlobalsProvider } from '@core/session/globals-provider';
import { StateProvider } from '@core/state/state-provider';
import type { TransactionType } from '@core/state/transaction-type';
import { ModelFactory } from '@model/model-factory';
import { isUnseen } from '@model/transaction/agreed-prices';
import type { SavedTransaction, Transaction } from '@model/transaction/transaction';
import { TransactionStatusCode } from '@model/transaction/transaction-status';
import { CheckoutDialogs } from '@www/counter/checkout/checkout-dialogs';
import { UNSAVED_CARD_PAYMENT } from '@www/payments/charging/unsaved-card-payment';
import { NewerVersion, type Standing } from '@www/payments/gate/newer-version';
import { SpendableBalances } from '@www/payments/gate/spendable-balances';
import { lastValueFrom } from 'rxjs';
import { SaleCustomer } from './customer/sale-customer';
import { AutoDiscounts } from './discounts/auto-discounts';
import { CreditReturns } from './payments/credit-returns';
import { DroppedSales } from './payments/dropped-sales';
import { ReturnedOriginal } from './payments/returned-original';
import { SaleChangeGuard } from './payments/sale-change-guard';
import { SalePricing } from './pricing/sale-pricing';
import { SaleSaver } from './sale-saver';
import { SaleSubscriptions } from './subscriptions/sale-subscriptions';

const loadCredit = loadOnce(() => import('./credit/credit-top-up'));

/**
 * What the cart, pay and summary pages do to the current sale, but for its payments. The sale screen's routes
 * provide an instance of their own, so a dialog that needs its price book must be handed it; the root's serves
 * other areas.
 */
@Injectable({ providedIn: 'root' })
export class TransactService {
  readonly #factory = inject(ModelFactory);
  readonly #globals = inject(GlobalsProvider);
  readonly #injector = inject(Injector);
  readonly #log = inject(LogProvider);
  readonly #router = inject(Router);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);

  readonly #autoDiscounts = inject(AutoDiscounts);
  readonly #checkout = inject(CheckoutDialogs);
  readonly #creditReturns = inject(CreditReturns);
  readonly #dropped = inject(DroppedSales);
  readonly #guard = inject(SaleChangeGuard);
  readonly #newerVersion = inject(NewerVersion);
  readonly #original = inject(ReturnedOriginal);
  readonly #saver = inject(SaleSaver);
  readonly #subscriptions = inject(SaleSubscriptions);
  readonly #pricing = new SalePricing();
  readonly #customer = new SaleCustomer(this.#pricing);

  readonly selectedPriceBook = this.#pricing.selectedPriceBook;
  readonly forgetPreference = this.#pricing.forgetPreference.bind(this.#pricing);
  readonly resumePricing = this.#pricing.resume.bind(this.#pricing);
  readonly priceLine = this.#pricing.priceLine.bind(this.#pricing);

  readonly isSearchMode = this.#customer.isSearchMode;
  readonly selectContact = this.#customer.selectContact.bind(this.#customer);
  readonly welcomeUsual = this.#customer.welcomeUsual.bind(this.#customer);
  readonly foundBySearchableId = this.#customer.foundBySearchableId.bind(this.#customer);
  readonly takeCard = this.#customer.takeCard.bind(this.#customer);
  readonly addNewContact = this.#customer.addNewContact.bind(this.#customer);
  readonly addCustomer = this.#customer.addCustomer.bind(this.#customer);
  readonly editContact = this.#customer.editContact.bind(this.#customer);
  readonly removeCustomer = this.#customer.removeCustomer.bind(this.#customer);
  readonly removeReferrer = this.#customer.removeReferrer.bind(this.#customer);
  readonly removeGroup = this.#customer.removeGroup.bind(this.#customer);
  readonly showTransactionHistory = this.#customer.showTransactionHistory.bind(this.#customer);
  readonly applyPreferenceForCurrentTransaction = this.#customer.applyPreferenceForCurrentTransaction.bind(
    this.#customer,
  );

  constructor() {
    inject(SpendableBalances);
    this.#state.transactionCancelled.pipe(takeUntilDestroyed()).subscribe(() => {
      this.selectedPriceBook.set(undefined);
      this.forgetPreference();
      this.isSearchMode.set(false);
    });
  }

  setTransactionType(type: TransactionType): void {
    if (!this.#guard.mayEdit()) return;
    this.#globals.setTransactionType(type);
  }

  /** Drops the sale and starts a new one, unless another has taken its place meanwhile. */
  async cancelTransaction(navigate = true, sale = this.#state.currentTransaction): Promise<void> {
    if (sale !== this.#state.currentTransaction) return;
    const replaced = this.#globals.cancelAndPrepareForNewTransaction(this.#factory, navigate);
    await lastValueFrom(replaced, { defaultValue: undefined });
  }

  /** As `cancelTransaction`, unless a card has been charged for the sale. True when it went ahead. */
  discardTransaction(navigate = true): boolean {
    if (this.#state.currentTransaction?.HasUnsavedCardPayment) {
      this.#toasts.toast(UNSAVED_CARD_PAYMENT);
      return false;
    }
    void this.#dropped.followUp(this.#state.currentTransaction);
    void this.cancelTransaction(navigate);
    return true;
  }

  /**
   * Brings the sale up to date with what other tills have done. One that was deleted leaves the cart, and so does a
   * voided one that has no charge to record.
   * @param options `mayOwe`: nothing more is taken now, so it may go on with another amount owing
   */
  async catchUp(sale: Transaction, { mayOwe = false } = {}): Promise<Exclude<Standing, 'followed'>> {
    const dueBefore = sale.TotalDue;
    const standing = await this.#newerVersion.catchUp(sale, { isEditable: true });
    if (standing === 'followed')
      return sale.TotalDue === dueBefore || (mayOwe && sale.TotalDue > 0) ? 'current' : 'changed';
    // On a newer version, a removal that is left was stored by a save whose reply was lost.
    if (standing === 'changed' || standing === 'arrived') await this.#creditReturns.returnAll(sale);
    if (standing === 'over') await this.cancelTransaction(true, sale);
    return standing;
  }

  /**
   * Whatever pays or saves the sale in hand runs here, while the whole frame rests: what is done to the sale meanwhile would
   * be lost, or stored unpaid. Does nothing while other such work is under way: a second tap can land before that is drawn.
   */
  async send(work: () => Promise<unknown>): Promise<void> {
    if (this.#state.isSavingSale) return;
    this.#state.isSavingSale = true;
    try {
      await work();
    } finally {
      this.#state.isSavingSale = false;
    }
  }

  /** Goes on with the sale in the cart where its window died: it was saved, and only the reply was not heard. */
  finishSaved(sale: Transaction, saved: SavedTransaction): Promise<void> {
    return this.send(async () => {
      // Its credit may be returned after its copy has gone, which writes another.
      this.#saver.forgetSent(sale);
      if (sale.remade(saved).hasStatus(TransactionStatusCode.PARKED)) return this.#endParking(sale);
      await this.#checkout.finish(sale, saved);
      await sale.removeModifiedFromIdb();
    });
  }

  async parkTransaction(navigate = true): Promise<void> {
    const sale = this.#state.currentTransaction;
    if (!sale) return;
    // A stored return can be neither continued nor edited, so its refund would never be paid out.
    if (sale.returnedSale) return void this.#toasts.toast('A return cannot be parked. Pay it out, or cancel it.');
    await this.send(async () => {
      // An order that was placed before does not come back to the cart: it is paid as it is stored. The pay page has done this.
      if (!navigate && sale.TransactionStatuses.length) await this.#autoDiscounts.applyAutoDiscounts();
      if (navigate) void this.#router.navigateByUrl(joinRoute(this.#state.appRoot, 'transact/cart'));
      await this.#sendToPark(sale).catch((error: unknown) => this.#log.handleError(error));
    });
  }

  /** False for a return whose original has been taken back meanwhile, which is then dropped, or cannot be read. */
  async mayPayOut(sale: Transaction): Promise<boolean> {
    const standing = await this.#original.check(sale);
    if (standing === 'over') await this.cancelTransaction(true, sale);
    return standing === 'open';
  }

  async addInStoreCredit(): Promise<void> {
    const code = await loadCredit();
    if (code) await this.#injector.get(code.CreditTopUp).addInStoreCredit();
  }

  async createSubscription(isRecurring = false): Promise<void> {
    const sale = this.#state.currentTransaction;
    if (!sale) return;
    const refusal = this.#subscriptions.refusal(sale, isRecurring);
    if (refusal) {
      this.#toasts.toast(refusal);
    } else if (!sale.Customer) {
      this.#toasts.toast('No customer selected.');
      await this.addCustomer();
    } else {
      await this.send(async () => {
        const { usualOffer } = this.#pricing;
        if (await this.#subscriptions.create(sale, { isRecurring, usualOffer }))
          await this.cancelTransaction(true, sale);
      });
    }
  }

  async #sendToPark(sale: Transaction): Promise<void> {
    const standing = await this.catchUp(sale, { mayOwe: true });
    if (['changed', 'unsent', 'over'].includes(standing)) return;
    // A voided sale only records what its card was charged.
    const saved = await this.#saver.close(sale, { prepare: () => standing !== 'voided' && this.#park(sale) });
    if (saved === 'overtaken') return this.#sendToPark(sale);
    if (saved) await this.#endParking(sale);
  }

  async #endParking(sale: Transaction): Promise<void> {
    await this.#creditReturns.returnAll(sale);
    await this.cancelTransaction(false, sale);
    // The notice of the next sale that waits would replace a mere toast at once.
    this.#toasts.toastUntilRead('Parked. Continue it from the transaction history.');
    this.#log.log('Transaction saved.');
  }

  #park(sale: Transaction): void {
    const userId = this.#state.currentStoreUser?.UserId;
    for (const collection of sale.TransactionDetails.flatMap((line) => line.Collections)) collection.UserId ||= userId;
    // What was ordered online is not agreed by being parked, and a signature would say so.
    if (!isUnseen(sale)) for (const status of sale.TransactionStatuses) status.StatusBy ||= userId;
    sale.addStatus(TransactionStatusCode.PARKED);
  }
}
