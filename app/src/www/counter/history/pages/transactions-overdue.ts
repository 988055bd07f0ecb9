/*
 * Looks up the transaction number in the route and lists what is found. Each new route parameter
 * or repeated search runs `search()`, which clears the shared history, loads into it and then
 * decides between a toast, the detail view and the plain list. The list reads its rows and loading
 * state from that shared service.
 */
import { Component, inject, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { TransactionHistoryService } from '@www/counter/saved-transaction/queries/transaction-history-service';
import { TransactionsList } from '@www/counter/transaction-list/list/transactions-list';
import { asapScheduler, merge, observeOn } from 'rxjs';
import { HistoryPages } from './history-pages';

/** The transactions found for a number. A single one opens at once. */
@Component({
  selector: 'transactions-overdue',
  imports: [TransactionsList],
  template: `
    <transactions-list
      [transactions]="history.Transactions()"
      [isLoading]="history.isLoading()"
      [hasFailed]="history.hasFailed()"
      [pageSetter]="history.pageSetter"
      [customerApp]="isOfOtherStore()"
      (customerClicked)="pages.selectContact($event)"
      (retry)="search()"
    />
  `,
  host: { class: 'page' },
})
export class TransactionsOverdue {
  protected readonly history = inject(TransactionHistoryService);
  protected readonly pages = inject(HistoryPages);
  readonly #route = inject(ActivatedRoute);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #log = inject(LogProvider);
  readonly #busy = inject(Busy);

  protected readonly isOfOtherStore = signal(false);
  private readonly list = viewChild.required(TransactionsList);

  constructor() {
    // `paramMap` covers a new number, `searchRepeated` the same one again. `paramMap` emits while
    // being subscribed to, so `asapScheduler` moves the search out of the constructor.
    merge(this.#route.paramMap, this.history.searchRepeated)
      .pipe(observeOn(asapScheduler), takeUntilDestroyed())
      .subscribe(() => void this.search());
  }

  protected async search(): Promise<void> {
    const number = this.#route.snapshot.paramMap.get('transactionId');
    this.#log.log(`Transaction Id: ${number}`);
    this.history.clear();
    // The old results are already cleared by now, so a missing number or a refusal leaves an empty
    // list, not one for another number.
    if (!number || this.pages.refusesWhileItemsLoad()) return;
    // A falsy outcome ends here, before an empty list could be reported as "Transaction not
    // found".
    if (!(await this.#busy.during(this.history.show(this.history.getTransactionByTransactionNumber(number))))) return;

    const found = this.history.Transactions();
    this.#log.log(['Found transaction: ', found]);
    const storeId = this.#state.Store?.StoreId;
    // One match is enough for the whole result. In store A, a transaction of store B that is
    // outsourced to A counts as ours.
    const isOurs = found.some(({ StoreId, OutsourcedStoreId }) => [StoreId, OutsourcedStoreId].includes(storeId));
    this.isOfOtherStore.set(!isOurs);
    if (found.length === 0) this.#toasts.toastError('Transaction not found');
    // Two or more stay in the list for the user to pick from.
    if (found.length === 1) await this.list().showTransactionDetail(found[0], !isOurs);
  }
}
