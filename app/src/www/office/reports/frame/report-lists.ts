import type { ComponentType } from '@angular/cdk/portal';
import { inject, Injectable, Injector } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { LogProvider } from '@core/log/log-provider';
import { inSlices } from '@core/utilities/slices';
import type { Contact } from '@model/contact/contact';
import { fillAll } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { Transaction } from '@model/transaction/transaction';
import { SavedTransactions } from '@www/counter/saved-transaction/actions/saved-transactions';
import type { TransactionListFilter } from '@www/counter/saved-transaction/transaction-list-filter';
import { TransactionsListService } from '@www/counter/saved-transaction/transactions-list-service';
import { TransactionsPopup } from '@www/counter/transaction-list/popup/transactions-popup';
import { Subject } from 'rxjs';

const ROWS_PER_SLICE = 200;

interface Listing {
  filters?: TransactionListFilter[];
  /** The customer that the list is about. */
  contact?: Contact;
}

/** Opens the lists of transactions behind a report's figures. List it in the `providers` of the page. */
@Injectable()
export class ReportLists {
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #injector = inject(Injector);
  readonly #lists = inject(TransactionsListService);
  readonly #log = inject(LogProvider);
  readonly #saved = inject(SavedTransactions);

  /** Emits when a list has closed in which transactions were paid or changed: the report's figures are old then. */
  readonly changed = new Subject<void>();

  /** The filters are the application's: the dialog has its own, and the old ones come back when it has closed. */
  open<Dialog, Result = unknown>(dialog: ComponentType<Dialog>, { filters = [] }: Listing = {}) {
    const before = this.#lists.initiallySelectedFilters;
    const changes = this.#saved.changes();
    this.#lists.initiallySelectedFilters = filters;
    const ref = this.#dialogs.openFullScreen<Dialog, Result>(dialog, { injector: this.#injector });
    ref.afterClosed().subscribe(() => {
      this.#lists.initiallySelectedFilters = before;
      if (this.#saved.changes() !== changes) this.changed.next();
    });
    return ref;
  }

  /** `load` gives the transactions' records, or null when it fails. */
  showTransactions(load: () => Promise<object[] | null>, listing: Listing = {}): Promise<void> {
    const popup = this.open(TransactionsPopup, listing).componentInstance;
    const fill = async () => {
      popup.isLoading.set(true);
      const rows = await load();
      popup.transactions.set(await this.#transactionsOf(rows ?? []));
      popup.hasFailed.set(!rows);
      popup.isLoading.set(false);
    };
    popup.currentContact.set(listing.contact);
    popup.retry.subscribe(() => void fill());
    return fill();
  }

  async #transactionsOf(rows: object[]): Promise<Transaction[]> {
    const transactions: Transaction[] = [];
    for await (const slice of inSlices(rows, ROWS_PER_SLICE))
      transactions.push(...this.#log.muted(() => fillAll(this.#factory.createTransaction, slice)));
    return transactions;
  }
}
