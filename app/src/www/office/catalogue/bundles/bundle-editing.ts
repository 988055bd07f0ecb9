import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { joinRoute } from '@core/routing/join-route';
import { GlobalsProvider } from '@core/session/globals-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Item } from '@model/catalogue/item';
import { fillAll } from '@model/entity';
import { parseRecord } from '@model/json-twins';
import { ModelFactory } from '@model/model-factory';
import type { Transaction } from '@model/transaction/transaction';
import { RecordWriter } from '@shared/records/record-writer';
import { CartOpener } from '@www/counter/saved-transaction/cart/cart-opener';
import { lastValueFrom } from 'rxjs';

const HINT_MS = 10_000;

/** A bundle's lines are composed in the cart, which saves it and leads back to the item's page. */
@Injectable({ providedIn: 'root' })
export class BundleEditing {
  readonly #cart = inject(CartOpener);
  readonly #factory = inject(ModelFactory);
  readonly #globals = inject(GlobalsProvider);
  readonly #router = inject(Router);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #writer = inject(RecordWriter);

  linesOf(bundle: Item): Transaction {
    const stored = parseRecord<{ TransactionDetails?: object[] }>(bundle.Bundle)?.TransactionDetails;
    const transaction = this.#factory.createTransaction();
    transaction.TransactionDetails = fillAll(this.#factory.createTransactionDetail, stored);
    transaction.refreshCalculations();
    return transaction;
  }

  async start(Name: string): Promise<void> {
    if (!(await this.editBundle(Object.assign(this.#factory.createItem(), { Name })))) return;
    this.#toasts.toast('Add items to bundle and set the quantity and discount', 'OK', HINT_MS);
  }

  /** Tells whether the cart has opened. */
  async editBundle(bundle: Item): Promise<boolean> {
    if (this.#cart.refuseWhileCardIsCharged()) return false;
    const currentTransaction = this.linesOf(bundle);
    for (const line of currentTransaction.TransactionDetails) {
      const item = this.#state.Store?.getItem(line.ItemId);
      // A store without taxes leaves those of its sister stores.
      if (item?.ItemTaxes.length) item.taxAnew(line, currentTransaction);
    }
    currentTransaction.refreshCalculations();
    // The sale that is there comes back by itself.
    this.#state.putInHand({
      currentTransaction,
      currentBundleItem: this.#writer.edit(bundle, {}),
    });
    const opened = await this.#router.navigateByUrl(joinRoute(this.#state.appRoot, 'transact/cart'));
    if (!opened) await this.abandon();
    return opened;
  }

  /** Ends a composition that was left unsaved. Its lines go too, or they would become a sale. */
  async abandon(): Promise<void> {
    if (!this.#state.currentBundleItem) return;
    const emptied = this.#globals.cancelAndPrepareForNewTransaction(this.#factory, false);
    await lastValueFrom(emptied, { defaultValue: undefined });
  }
}
