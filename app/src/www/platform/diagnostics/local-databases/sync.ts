import { Component, DestroyRef, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { IndexedDbProvider } from '@core/databases/indexed-db-provider';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { Revision } from '@core/storage/revision';
import { parseJson } from '@core/utilities/json';
import type { Contact } from '@model/contact/contact';
import { fillAll, filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { Transaction } from '@model/transaction/transaction';
import { firstValueFrom } from 'rxjs';
import { SAMPLE_INVOICE } from './sample-invoice';

const QUEUES = { Transactions: 'sale(s)', Contacts: 'contact(s)', InStoreCredits: 'in-store credit(s)' };

/** Deletes and re-creates the company's and the store's database. The session's is never touched. */
@Component({
  imports: [MatButton],
  templateUrl: './sync.html',
  host: { class: 'page' },
})
export class SyncComponent {
  readonly #db = inject(IndexedDbProvider);
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #log = inject(LogProvider);
  readonly #revision = inject(Revision);
  readonly #state = inject(StateProvider);

  protected readonly Contacts: Contact[] = [];
  protected readonly Transactions: Transaction[] = [];

  constructor() {
    // A till that went back to work without its databases could keep no sale.
    inject(DestroyRef).onDestroy(() => {
      if (!this.#db.isStoreDbOpen) void this.createLocalDatabase();
    });
  }

  protected syncToServer(): void {
    this.#log.log('Syncing data to server ...');
  }

  protected async clearDataBase(): Promise<void> {
    if (await this.#mayClear()) await this.#db.clearDatabases();
  }

  protected async createLocalDatabase(): Promise<void> {
    const store = this.#state.Store;
    if (!store) return;
    await Promise.all([this.#db.loadStoreDataBase(store.StoreId), this.#db.loadGlobalDataBase(store.CompanyId)]);
    // Without their revision records the queues would not be pushed before the next start.
    await this.#revision.init();
  }

  protected async recreateLocalDatabase(): Promise<void> {
    if (!(await this.#mayClear())) return;
    await this.#db.clearDatabases();
    await this.createLocalDatabase();
  }

  protected testTransaction(): void {
    filled(this.#factory.createTransaction(), parseJson<object>(SAMPLE_INVOICE));
  }

  async #mayClear(): Promise<boolean> {
    const losses = await this.#keptOnlyHere();
    if (!losses.length) return true;
    const question = `This device holds ${losses.join(', ')}. They exist nowhere else, and will be lost for good.`;
    return !!(await firstValueFrom(this.#dialogs.showYesNo('Delete unsent work?', question, 'Yes, delete', 'Cancel')));
  }

  async #keptOnlyHere(): Promise<string[]> {
    // The databases are gone already.
    if (!this.#db.isStoreDbOpen) return [];
    const queues = Object.entries(QUEUES).map(async ([table, rows]) => ({
      count: (await this.#db.getObjectsToSync(table)).length,
      rows: `unsent ${rows}`,
    }));
    const edited = await this.#db.getModified<object>('Transactions', this.#state.Store?.StoreId ?? '');
    const charged = fillAll(this.#factory.createTransaction, edited).filter((sale) => sale.HasUnsavedCardPayment);
    return [...(await Promise.all(queues)), { count: charged.length, rows: 'unsaved sale(s) with a charged card' }]
      .filter(({ count }) => count > 0)
      .map(({ count, rows }) => `${count} ${rows}`);
  }
}
