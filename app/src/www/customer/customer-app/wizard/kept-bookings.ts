import { inject, Injectable } from '@angular/core';
import { IndexedDbProvider } from '@core/databases/indexed-db-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { StorageProvider } from '@core/storage/storage-provider';
import { fillAll, filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { Store } from '@model/store/store';
import type { Transaction } from '@model/transaction/transaction';
import { firstValueFrom } from 'rxjs';

/**
 * The booking in progress, kept in the browser over a log-in or a reload. A till in the same browser keeps its unsaved
 * sales in the same table.
 */
@Injectable({ providedIn: 'root' })
export class KeptBookings {
  readonly #databases = inject(IndexedDbProvider);
  readonly #factory = inject(ModelFactory);
  readonly #log = inject(LogProvider);
  readonly #state = inject(StateProvider);
  readonly #storage = inject(StorageProvider);

  /**
   * The booking of this one's type to go on with: one that is paid, else the oldest. The other unpaid ones go, also those
   * of a former customer.
   */
  async resume(fresh: Transaction, store: Store): Promise<Transaction | undefined> {
    try {
      const kept = (await this.#load(store)).filter((row) => row.TransactionType === fresh.TransactionType);
      const resumed = kept.find((row) => row.isPaidOnline) ?? kept.at(0);
      await this.#remove(fresh, (row) => row.TransactionId !== resumed?.TransactionId && !row.isPaidOnline);
      return resumed;
    } catch (error) {
      this.#log.handleError(error);
      return undefined;
    }
  }

  /** One of either type that was paid for, or whose payment may have got no answer, and that has yet to be placed. */
  async findUnplaced(store: Store): Promise<Transaction | undefined> {
    try {
      const kept = await this.#load(store);
      return kept.find((row) => row.isPaidOnline) ?? kept.findLast((row) => row.isAtPayment);
    } catch (error) {
      this.#log.handleError(error);
      return undefined;
    }
  }

  /** Also recalculates the booking and publishes it. A failure has been logged. */
  async keep(booking: Transaction): Promise<void> {
    await firstValueFrom(booking.persistChanges()).catch(() => undefined);
  }

  async forget(booking: Transaction): Promise<void> {
    await this.#remove(booking, (row) => row.TransactionId === booking.TransactionId || !row.isPaidOnline).catch(
      (error: unknown) => this.#log.handleError(error),
    );
  }

  /** The oldest comes first. Without another customer's, whose notes and addresses they hold. */
  async #load({ StoreId, CompanyId }: Store): Promise<Transaction[]> {
    await this.#databases.loadStoreDataBase(StoreId);
    await this.#databases.loadGlobalDataBase(CompanyId);
    const { ContactId, MergedIds = [] } = this.#state.currentContact ?? {};
    const stored = await this.#factory.createTransaction().load();
    this.#log.log(['Loaded transaction: ', stored]);
    return fillAll(this.#factory.createTransaction, stored)
      .filter((row) => row.isOnlineBooking)
      .filter(
        ({ CustomerId, isPaidOnline }) =>
          !CustomerId || [ContactId, ...MergedIds].includes(CustomerId) || (isPaidOnline && !ContactId),
      )
      .sort((a, b) => a.TransactionDateTime.diff(b.TransactionDateTime));
  }

  #remove({ Controller, TransactionType }: Transaction, goes: (row: Transaction) => boolean): Promise<void> {
    return this.#storage.removeModified(Controller, (stored) => {
      const row = filled(this.#factory.createTransaction(), stored);
      return row.TransactionType !== TransactionType || !row.isOnlineBooking || !goes(row);
    });
  }
}
