/*
 * Shows how many customer and transaction rows this device's database holds, and lets the user
 * switch customer caching, rebuild it or clear the transactions. The switch is a company setting
 * saved through the draft, and the cached customers are touched only once that save has succeeded.
 * Work on the tables goes through one helper, which counts the rows again when the work ends, so
 * the two count signals follow the tables.
 */
import { Component, DestroyRef, inject, signal } from '@angular/core';
import { IndexedDbProvider } from '@core/databases/indexed-db-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { ContactCache } from '@core/storage/contact-cache';
import { StorageProvider } from '@core/storage/storage-provider';
import { formatCount } from '@core/utilities/numbers';
import { KIT } from '@shared/kit';
import { CompanyDraft } from './company-draft';

/** The copies of customers and sales on this device. Emptying them never touches work that has not been sent. */
@Component({
  selector: 'local-cache',
  imports: [KIT],
  templateUrl: './local-cache.html',
  styleUrl: '../account.scss',
})
export class LocalCache {
  readonly #busy = inject(Busy);
  readonly #contacts = inject(ContactCache);
  readonly #database = inject(IndexedDbProvider);
  readonly #destroyRef = inject(DestroyRef);
  readonly #draft = inject(CompanyDraft);
  readonly #toasts = inject(ToastProvider);
  protected readonly state = inject(StateProvider);

  protected readonly loadedInMemory = inject(StorageProvider).loadedInMemory;
  protected readonly cachedCustomersCount = signal(0);
  protected readonly cachedTransactions = signal(0);

  constructor() {
    // The signal belongs to StorageProvider, so opening this card resets it for its other readers
    // too.
    this.loadedInMemory.set(0);
    void this.#checkCachedData();
  }

  protected count(rows: number): string {
    return formatCount(rows, this.state.Store?.Culture);
  }

  protected async activateCustomerCache(): Promise<void> {
    if (await this.#draft.saveCompany({ CacheContacts: true })) await this.rebuildCustomerCache();
  }

  /** Saved first: after a failed save the cache is still on, and must not be empty. */
  protected async disableCustomerCache(): Promise<void> {
    if (await this.#draft.saveCompany({ CacheContacts: false })) await this.#change(this.#contacts.empty());
  }

  protected async rebuildCustomerCache(): Promise<void> {
    // On the way from activateCustomerCache the save can outlast this component. No rebuild is
    // begun then, as nothing would be left to stop it.
    if (this.#destroyRef.destroyed) return;
    // Leaving during the rebuild stops it. The watch is dropped afterwards, so that a later
    // destroy does not stop a rebuild that is no longer this one's.
    const unwatch = this.#destroyRef.onDestroy(() => this.#contacts.stop());
    const isRebuilt = await this.#change(this.#contacts.rebuild());
    unwatch();
    if (!isRebuilt) this.#toasts.toastError('Not all customers were loaded. The rest will follow with the next sync.');
  }

  protected async clearTransactionsCache(): Promise<void> {
    await this.#change(this.#database.clearCache('Transactions'));
  }

  #change<T>(work: Promise<T>): Promise<T> {
    // `finally` counts after a failure as well, since part of the rows may have changed by then.
    // It waits for the count and passes on the result of `work`, so the busy state lasts until the
    // figures are fresh.
    return this.#busy.during(work.finally(() => this.#checkCachedData()));
  }

  async #checkCachedData(): Promise<void> {
    this.cachedCustomersCount.set(await this.#database.table('Contacts').count());
    this.cachedTransactions.set(await this.#database.table('Transactions').count());
  }
}
