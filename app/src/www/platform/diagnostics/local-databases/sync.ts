/*
 * Polls the store's database and puts the contacts and sales that wait to be sent into two
 * signals. Before it clears anything it counts the work held only on this device, and asks for
 * consent when there is some. Re-creating loads both databases first and the revision records
 * after them. Whether the store's database is open decides if the queues are read, if there is
 * anything to warn about, and if the databases must be restored when the page closes.
 */
import { Component, DestroyRef, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IndexedDbProvider } from '@core/databases/indexed-db-provider';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { Revision } from '@core/storage/revision';
import { parseJson } from '@core/utilities/json';
import type { Contact } from '@model/contact/contact';
import { fillAll, filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { Transaction } from '@model/transaction/transaction';
import { KIT } from '@shared/kit';
import { timer } from 'rxjs';
import { StatusPipe } from '@shared/pipes/lookup-pipes';
import { SAMPLE_INVOICE } from './sample-invoice';

const REFRESH_MS = 2000;
/**
 * The keys are table names to read, and the values end the warning, as in "3 unsent sale(s)". A
 * table left out here would be deleted without being counted.
 */
const QUEUES = { Transactions: 'sale(s)', Contacts: 'contact(s)', InStoreCredits: 'in-store credit(s)' };

/** Shows what waits to be sent. Deletes and re-creates the company's and the store's database. The session's is never touched. */
@Component({
  imports: [KIT, StatusPipe],
  templateUrl: './sync.html',
  host: { class: 'page' },
})
export class SyncComponent {
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #db = inject(IndexedDbProvider);
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #log = inject(LogProvider);
  readonly #revision = inject(Revision);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);

  protected readonly Contacts = signal<Contact[]>([]);
  protected readonly Transactions = signal<Transaction[]>([]);

  constructor() {
    // The first tick comes at once, the next ones every two seconds. A tick does not wait for the
    // read before it. takeUntilDestroyed without an argument needs an injection context, hence the
    // constructor.
    timer(0, REFRESH_MS)
      .pipe(takeUntilDestroyed())
      .subscribe(() => {
        // The databases may be deleted while they are read.
        this.#showQueues().catch((error: unknown) => this.#log.log(error));
      });
    // A till that went back to work without its databases could keep no sale.
    inject(DestroyRef).onDestroy(() => {
      // A destroy hook cannot be awaited, so the databases go on loading after the page is gone.
      if (!this.#db.isStoreDbOpen) void this.createLocalDatabase();
    });
  }

  protected syncToServer(): void {
    this.#log.log('Syncing data to server ...');
    // This only raises the request; whoever listens to the subject does the sending.
    if (this.#connection.IsOnline) this.#state.syncRequested.next();
    else this.#toasts.toast('There is no connection. What is unsynced will be sent when it returns.');
  }

  protected async clearDataBase(): Promise<void> {
    if (await this.#mayClear()) await this.#db.clearDatabases();
  }

  protected async createLocalDatabase(): Promise<void> {
    const store = this.#state.Store;
    // Without a store there are no ids to load the databases by.
    if (!store) return;
    // The two loads run side by side. If either fails, the revision step below is not reached.
    await Promise.all([this.#db.loadStoreDataBase(store.StoreId), this.#db.loadGlobalDataBase(store.CompanyId)]);
    // Without their revision records the queues would not be pushed before the next start.
    await this.#revision.init();
  }

  protected async recreateLocalDatabase(): Promise<void> {
    // A refusal leaves the databases as they are. After consent the order matters: the deletion
    // must be complete before loading starts, or it could hit the new databases.
    if (!(await this.#mayClear())) return;
    await this.#db.clearDatabases();
    await this.createLocalDatabase();
  }

  protected testTransaction(): void {
    // The filled sale is dropped, so this tries only the creating and filling.
    filled(this.#factory.createTransaction(), parseJson<object>(SAMPLE_INVOICE));
  }

  async #showQueues(): Promise<void> {
    // Between deleting and re-creating there is nothing to read, and the lists keep what they last
    // showed.
    if (!this.#db.isStoreDbOpen) return;
    const [contacts, sales] = await Promise.all([
      this.#db.getObjectsToSync<object>('Contacts'),
      this.#db.getObjectsToSync<object>('Transactions'),
    ]);
    // Filling repeats with every tick and would flood the log. Both reads are awaited beforehand,
    // so the muted part is synchronous.
    this.#log.muted(() => {
      this.Contacts.set(fillAll(this.#factory.createContact, contacts));
      this.Transactions.set(fillAll(this.#factory.createTransaction, sales));
    });
  }

  async #mayClear(): Promise<boolean> {
    const losses = await this.#keptOnlyHere();
    // With nothing to lose, no question is asked.
    if (!losses.length) return true;
    const text = `This device holds ${losses.join(', ')}. They exist nowhere else, and will be lost for good.`;
    return this.#dialogs.confirm({ title: 'Delete unsent work?', text, yes: 'Yes, delete' });
  }

  async #keptOnlyHere(): Promise<string[]> {
    // The databases are gone already.
    if (!this.#db.isStoreDbOpen) return [];
    // The counts start together; they are promises until the return statement awaits them.
    const queues = Object.entries(QUEUES).map(async ([table, rows]) => ({
      count: (await this.#db.getObjectsToSync(table)).length,
      rows: `unsent ${rows}`,
    }));
    const edited = await this.#db.getModified<object>('Transactions', this.#state.Store?.StoreId ?? '');
    // Of the modified sales, only those that are a cart or must still be finished count as
    // unsaved.
    const unsaved = fillAll(this.#factory.createTransaction, edited).filter(
      (sale) => sale.cartOf || sale.mustBeFinished,
    );
    // Counts of 2, 0 and 1 in the queues and no unsaved sale give "2 unsent sale(s)" and "1 unsent
    // in-store credit(s)". An empty result lets the clearing go ahead unasked.
    return [...(await Promise.all(queues)), { count: unsaved.length, rows: 'unsaved sale(s)' }]
      .filter(({ count }) => count > 0)
      .map(({ count, rows }) => `${count} ${rows}`);
  }
}
