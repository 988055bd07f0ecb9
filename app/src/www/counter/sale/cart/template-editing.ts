/*
 * Stores the cart's current transaction in the record it was composed for, a subscriber or a
 * bundle item. Both saves take the record and the sale from the shared state, and resolve to false
 * without writing when either is missing or the app is busy. The cart is left as it is: the caller
 * clears it after a true result.
 */
import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { joinRoute } from '@core/routing/join-route';
import { StateProvider } from '@core/state/state-provider';
import { Utilities } from '@core/utilities/utilities';
import { omit } from '@model/json-twins';
import { giveBookedTime } from '@model/transaction/appointment';
import type { Transaction } from '@model/transaction/transaction';
import { RecordWriter } from '@shared/records/record-writer';
import { SAVE_FAILED } from '../sale-saver';
import type { BundleReturn } from './bundle-return';

/** The cart also composes what is not a sale: a subscriber's template, or a bundle. Each save is true once stored. */
@Injectable({ providedIn: 'root' })
export class TemplateEditing {
  readonly #router = inject(Router);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #writer = inject(RecordWriter);

  async saveSubscription(): Promise<boolean> {
    const { currentSubscriber: subscriber, currentTransaction: sale, IsBusy } = this.#state;
    if (IsBusy || !subscriber || !sale) return false;
    // Comes before the save, because this same sale object is handed over as the subscriber's new
    // Transaction.
    giveBookedTime(sale, this.#state.Store);
    const saved = await this.#writer.save(subscriber, { changes: { Transaction: sale }, failed: SAVE_FAILED });
    if (!saved) return false;
    this.#toasts.toast('Subscription saved successfully.');
    return true;
  }

  /** Leads back to the item's page. */
  async saveBundle(): Promise<boolean> {
    const { currentBundleItem: item, currentTransaction: sale, Store: store, IsBusy } = this.#state;
    if (IsBusy || !item || !sale || !store) return false;
    const saved = await this.#writer.save(item, { changes: { Bundle: bundleText(sale) }, failed: SAVE_FAILED });
    if (!saved) return false;
    // The ids are read from the saved record, not from the item that was read before the save.
    const { ItemId, Id } = saved.record;
    const info: BundleReturn = { bundleId: ItemId, isNew: saved.isNew };
    // Not awaited, so true means stored, not that the item's page is already open. The info
    // travels with this navigation and is not part of the address.
    void this.#router.navigateByUrl(joinRoute(this.#state.appRoot, `settings/itemsettings/item/${Id}`), { info });
    return true;
  }
}

/**
 * Keeps just the lines of the sale, under the one key TransactionDetails. Each line goes without
 * Item and offered, and each of its taxes without TransactionDetailTaxId and Tax.
 */
function bundleText(sale: Transaction): string {
  const TransactionDetails = sale.TransactionDetails.map((line) => ({
    ...omit(line, ['Item', 'offered']),
    TransactionDetailTaxes: line.TransactionDetailTaxes.map((tax) => omit(tax, ['TransactionDetailTaxId', 'Tax'])),
  }));
  return Utilities.stringify({ TransactionDetails });
}
