import { Component, computed, effect, inject, type OnDestroy, signal, untracked } from '@angular/core';
import { Router } from '@angular/router';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { joinRoute } from '@core/routing/join-route';
import { refreshKeptStop } from '@core/state/kept-route';
import { StateProvider } from '@core/state/state-provider';
import { TransactionType } from '@core/state/transaction-type';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { extraValue } from '@model/tags/common-tags';
import type { Transaction } from '@model/transaction/transaction';
import { KIT } from '@shared/kit';
import { RatingPromptProvider } from '@shared/rating/rating-prompt-provider';
import { CustomerFigures } from '@www/counter/sale/customer/customer-figures';
import { SaleSaver } from '@www/counter/sale/sale-saver';
import { TransactService } from '@www/counter/sale/transact-service';
import { SavedTransactions } from '@www/counter/saved-transaction/actions/saved-transactions';
import { TransactionDetailsReview } from '@www/counter/saved-transaction/details-review/transaction-details-review';
import { PerformActions } from '@www/counter/saved-transaction/menu/perform-actions';
import { TransactionMenu } from '@www/counter/saved-transaction/menu/transaction-menu';
import { ActionChecklist } from '../register-actions/action-checklist';
import { ChosenActions } from '../register-actions/chosen-actions';
import { ChangeDue } from '../tender/change-due';

/** The receipt shows the customer's balances, which are worth a short wait. */
const CUSTOMER_DETAILS_WAIT_MS = 2000;

/** The summary page of a saved sale. Leaving it, by any road, runs the chosen actions and ends the sale. */
@Component({
  selector: 'transact-review',
  imports: [ActionChecklist, KIT, PerformActions, TransactionDetailsReview, TransactionMenu],
  providers: [ChosenActions],
  templateUrl: './transact-review.html',
  styleUrl: './transact-review.scss',
  host: { class: 'page' },
})
export class TransactReview implements OnDestroy {
  protected readonly state = inject(StateProvider);
  readonly #chosen = inject(ChosenActions);
  readonly #changeDue = inject(ChangeDue);
  readonly #factory = inject(ModelFactory);
  readonly #figures = new CustomerFigures();
  readonly #rating = inject(RatingPromptProvider);
  readonly #router = inject(Router);
  readonly #saved = inject(SavedTransactions);
  readonly #toasts = inject(ToastProvider);
  readonly #transact = inject(TransactService);

  /** The sale that the pay page has just saved; none after a reload, or a step through the browser's history. */
  readonly #sale: Transaction | undefined;
  readonly #copy: Transaction | undefined;

  protected readonly enableFinish = signal(false);
  protected readonly insertedTransaction = computed(
    () => {
      this.#saved.changes();
      return this.#copy;
    },
    { equal: () => false },
  );
  /** The list that the menu works on: a deletion takes the sale out of it. */
  protected readonly standing: Transaction[] = [];
  protected fieldBeingSet = '';
  /** The page is being left to edit, continue or pay the sale again. */
  protected editClicked = false;

  constructor() {
    const sale = this.state.currentTransaction;
    if (!sale || !inject(SaleSaver).isClosed(sale)) {
      inject(LogProvider).log('Cart empty; navigate to cart');
      this.#openCart();
      return;
    }
    this.#sale = sale;
    refreshKeptStop(this.state, sale);
    this.#copy = filled(this.#factory.createTransaction(), sale);
    if (sale.IsVoided) this.#toasts.toast(`${sale.TransactionIds} was saved. It stays voided.`);
    void this.#awaitCustomerDetails(sale, this.#copy);
    this.#chosen.refreshActions(this.#copy, { converting: !!this.state.convertingTransaction });
    // What is saved can no longer be cancelled, so the menu must not offer it.
    const { currentServiceRequest: request } = this.state;
    sale.returnedSale = undefined;
    this.state.putInHand({ currentTransaction: sale });
    request?.delete(request.QueuedServiceRequestId).subscribe();

    this.standing.push(this.#copy);
    const watch = effect(() => {
      if (!this.insertedTransaction()?.IsVoided && this.standing.length) return;
      watch.destroy();
      untracked(() => this.#withdraw());
    });
  }

  ngOnDestroy(): void {
    if (!this.#sale || !this.#copy) return;
    this.#transact.forgetPreference();
    this.#transact.selectedPriceBook.set(undefined);
    // An edit, a duplicate or a return may have put its own sale there already.
    if (this.state.currentTransaction === this.#sale) this.#startNextSale();
    this.#chosen.runSelectedActions(this.#copy);
    this.#changeDue.show(this.#sale.totalChangeDue);
  }

  protected processActions(): void {
    this.editClicked = false;
    this.#rating.onTransactionFinished();
    this.#openCart();
  }

  protected tellFieldSet({ ExtraDataArray }: Transaction): void {
    const entry = ExtraDataArray.find(({ Name }) => Name === this.fieldBeingSet);
    if (entry) this.#toasts.toast(`${entry.Name} set to ${extraValue([entry], entry.Name)}`);
  }

  /** For what was voided or deleted, here or before it was edited: a sale that still stands keeps its receipt. */
  #withdraw(): void {
    this.#chosen.withdraw();
    void this.#transact.cancelTransaction();
  }

  #openCart(): void {
    void this.#router.navigateByUrl(joinRoute(this.state.appRoot, 'transact/cart'), { replaceUrl: true });
  }

  #startNextSale(): void {
    this.state.putInHand({ currentTransaction: this.#factory.createTransaction() });
    if (!this.editClicked) this.#transact.setTransactionType(TransactionType.Invoice);
  }

  async #awaitCustomerDetails(sale: Transaction, copy: Transaction): Promise<void> {
    const limit = setTimeout(() => this.enableFinish.set(true), CUSTOMER_DETAILS_WAIT_MS);
    if (sale.Customer) {
      await this.#figures.loadCustomerDetails(sale.Customer.ContactId);
      copy.Customer = sale.Customer;
      this.#saved.publish();
    }
    clearTimeout(limit);
    this.enableFinish.set(true);
  }
}
