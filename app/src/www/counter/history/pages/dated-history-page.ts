import { Directive, effect, inject, signal, untracked, viewChild } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { dayjs } from '@core/utilities/dates';
import type { Contact } from '@model/contact/contact';
import { shortDate } from '@shared/dates/short-date';
import {
  type HistoryQuery,
  TransactionHistoryService,
} from '@www/counter/saved-transaction/queries/transaction-history-service';
import { TransactionsList } from '@www/counter/transaction-list/list/transactions-list';
import { HistoryPages } from './history-pages';

/** A page of the history that lists the transactions of some days. */
@Directive()
export abstract class DatedHistoryPage {
  protected readonly history = inject(TransactionHistoryService);
  readonly #pages = inject(HistoryPages);
  readonly #state = inject(StateProvider);
  readonly #waitsForItems = signal(false);
  private readonly list = viewChild(TransactionsList);

  protected readonly fromDate = signal(dayjs().startOf('day'));
  protected readonly toDate = signal(dayjs().endOf('day'));

  constructor() {
    this.history.clear();
    // A page opened before the items had arrived would otherwise go on saying that there are no transactions.
    effect(() => {
      if (this.#waitsForItems() && !this.#state.IsLoadingItemsAndImages) untracked(() => this.updateReport());
    });
  }

  /** @param from the first day in the store's short form, as is `to` */
  protected abstract query(from: string, to: string): HistoryQuery;

  protected updateReport(): void {
    this.list()?.selection.pruneSelectionToVisible();
    const mustWait = this.#pages.refusesWhileItemsLoad(() => this.updateReport());
    this.#waitsForItems.set(mustWait);
    if (!mustWait) void this.history.show(this.query(shortDate(this.fromDate()), shortDate(this.toDate())));
  }

  protected async showCustomer(contact: Contact): Promise<void> {
    await this.#pages.selectContact(contact);
    this.updateReport();
  }
}
