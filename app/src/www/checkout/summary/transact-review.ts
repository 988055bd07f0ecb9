/*
 * Presents a sale that was just saved and ties its end to the page's destruction. The constructor
 * takes the sale from the shared state, fills a copy from it and prepares the actions on that
 * copy. Finishing only notifies the rating prompt and navigates to the cart; ngOnDestroy then runs
 * the actions and, if the state still holds this sale, starts the next one. Without a closed sale
 * there is no copy, so the page goes to the cart and ngOnDestroy does nothing.
 */
import { Component, computed, inject, type OnDestroy, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Router } from '@angular/router';
import { LogProvider } from '@core/log/log-provider';
import { joinRoute } from '@core/routing/join-route';
import { StateProvider } from '@core/state/state-provider';
import { TransactionType } from '@core/state/transaction-type';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { Transaction } from '@model/transaction/transaction';
import { BackToolbar } from '@shared/back-toolbar/back-toolbar';
import { RatingPromptProvider } from '@shared/rating/rating-prompt-provider';
import { CustomerFigures } from '@www/sale/customer/customer-figures';
import { TransactService } from '@www/sale/transact-service';
import { SavedTransactions } from '@www/transaction/actions/saved-transactions';
import { SaleCloser } from '../closing/sale-closer';
import { TransactionDetailsReview } from '../details-review/transaction-details-review';
import { ActionChecklist } from '../register-actions/action-checklist';
import { ChosenActions } from '../register-actions/chosen-actions';
import { ChangeDue } from '../tender/change-due';

/** The receipt shows the customer's balances, which are worth a short wait. */
const CUSTOMER_DETAILS_WAIT_MS = 2000;

/** The summary page of a saved sale. Leaving it, by any road, runs the chosen actions and ends the sale. */
@Component({
  selector: 'transact-review',
  imports: [ActionChecklist, BackToolbar, MatButton, TransactionDetailsReview],
  providers: [ChosenActions],
  templateUrl: './transact-review.html',
  styleUrl: './transact-review.scss',
  host: { class: 'page' },
})
export class TransactReview implements OnDestroy {
  protected readonly state = inject(StateProvider);
  protected readonly chosen = inject(ChosenActions);
  readonly #changeDue = inject(ChangeDue);
  readonly #factory = inject(ModelFactory);
  readonly #figures = new CustomerFigures();
  readonly #rating = inject(RatingPromptProvider);
  readonly #router = inject(Router);
  readonly #saved = inject(SavedTransactions);
  readonly #transact = inject(TransactService);

  /** The sale that the pay page has just saved; none after a reload, or a step through the browser's history. */
  readonly #sale: Transaction | undefined;
  readonly #copy: Transaction | undefined;

  protected readonly enableFinish = signal(false);
  /**
   * The copy stays the same object while its fields change. Reading changes() ties the signal to
   * the saved transactions, and the equality that is never true lets each recomputation reach the
   * template, which would otherwise see no difference.
   */
  protected readonly insertedTransaction = computed(
    () => {
      this.#saved.changes();
      return this.#copy;
    },
    { equal: () => false },
  );
  /** The page is being left to edit, continue or pay the sale again. */
  protected editClicked = false;

  constructor() {
    const sale = this.state.currentTransaction;
    if (!sale || !inject(SaleCloser).isClosed(sale)) {
      inject(LogProvider).log('Cart empty; navigate to cart');
      this.#openCart();
      return;
    }
    this.#sale = sale;
    this.#copy = filled(this.#factory.createTransaction(), sale);
    void this.#awaitCustomerDetails(sale, this.#copy);
    // Reads convertingTransaction, so it has to come before the next line clears it.
    this.chosen.refreshActions(this.#copy, { converting: !!this.state.convertingTransaction });
    this.state.convertingTransaction = undefined;
    this.state.returnOrRefundingTransaction = undefined;
    this.#leaveServiceQueue();
  }

  ngOnDestroy(): void {
    if (!this.#copy) return;
    this.#transact.forgetPreference();
    this.#transact.selectedPriceBook.set(undefined);
    // An edit, a duplicate or a return may have put its own sale there already.
    if (this.state.currentTransaction === this.#sale) this.#startNextSale();
    // The state may hold the next sale by now, so the actions get the copy and not
    // state.currentTransaction.
    this.chosen.runSelectedActions(this.#copy);
    this.#changeDue.show(this.#copy.totalChangeDue);
  }

  protected processActions(): void {
    this.#rating.onTransactionFinished();
    this.#openCart();
  }

  #openCart(): void {
    // Replaces the history entry, so that the browser's back button does not return to this
    // summary.
    void this.#router.navigateByUrl(joinRoute(this.state.appRoot, 'transact/cart'), { replaceUrl: true });
  }

  #startNextSale(): void {
    this.state.currentTransaction = this.#factory.createTransaction();
    // On the way to an edit, the transaction type and editAction stay as they are; otherwise both
    // are reset for the new sale.
    if (this.editClicked) return;
    this.#transact.setTransactionType(TransactionType.Invoice);
    this.state.editAction = undefined;
  }

  async #awaitCustomerDetails(sale: Transaction, copy: Transaction): Promise<void> {
    // Finishing is enabled by the loaded details or by this limit, whichever comes first: after
    // 300 ms if they take 300 ms, after 2000 ms if they take 5 seconds. A sale without a customer
    // does not wait.
    const limit = setTimeout(() => this.enableFinish.set(true), CUSTOMER_DETAILS_WAIT_MS);
    if (sale.Customer) {
      await this.#figures.loadCustomerDetails(sale.Customer.ContactId);
      copy.Customer = sale.Customer;
      this.#saved.publish();
    }
    clearTimeout(limit);
    this.enableFinish.set(true);
  }

  #leaveServiceQueue(): void {
    const request = this.state.currentServiceRequest;
    // The request leaves the state only once its deletion has emitted.
    request?.delete(request.QueuedServiceRequestId).subscribe(() => (this.state.currentServiceRequest = undefined));
  }
}
