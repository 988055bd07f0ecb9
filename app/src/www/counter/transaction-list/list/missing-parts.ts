import { inject, Injectable } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { fillAll } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { Transaction } from '@model/transaction/transaction';
import { SavedTransactions } from '@www/counter/saved-transaction/actions/saved-transactions';
import { firstValueFrom } from 'rxjs';

/** Lets a transaction be shown whose items, payment methods or taxes the store in memory lacks. */
@Injectable({ providedIn: 'root' })
export class MissingPartsLoader {
  readonly #state = inject(StateProvider);
  readonly #factory = inject(ModelFactory);
  readonly #saved = inject(SavedTransactions);
  readonly #toasts = inject(ToastProvider);
  readonly #log = inject(LogProvider);

  /** A copy whose lines have found their items; null when they could not be loaded, which the user has been told. */
  async complete(sale: Transaction): Promise<Transaction | null> {
    const itemIds = sale.TransactionDetails.flatMap(({ ItemId }) => ItemId ?? []);
    const parts = await firstValueFrom(this.#saved.loadMissingParts(itemIds), { defaultValue: null });
    const store = this.#state.Store;
    if (!parts?.Items || !store) {
      this.#toasts.toastError('Error loading items. Please check your internet connection.');
      this.#log.handleError(new Error(`The items of ${sale.TransactionIds} could not be loaded.`));
      return null;
    }
    const ownItems = store.Items.length;
    addNew(store.Items, fillAll(this.#factory.createItem, parts.Items), 'ItemId');
    addNew(store.PaymentMethods, fillAll(this.#factory.createPaymentMethod, parts.PaymentMethods), 'PaymentMethodId');
    addNew(store.Taxes, fillAll(this.#factory.createTax, parts.Taxes), 'TaxId');
    const copy = this.#saved.copyOf(sale);
    // Its lines have copies of their own, and another store's items are not for sale here.
    store.Items.splice(ownItems);
    return copy;
  }
}

function addNew<T>(list: T[], records: T[], key: keyof T): void {
  for (const record of records) {
    if (!list.some((known) => known[key] === record[key])) list.push(record);
  }
}
