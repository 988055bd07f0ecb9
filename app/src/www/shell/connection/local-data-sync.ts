/*
 * Sends what was saved offline and fetches what the device has missed. There are three ways in:
 * initialize for a store that is opened, catchUp for a connection that returns, and pushLeftovers
 * for the ticks in between. The last two meet in one exchange, which waits a limited time for the
 * customers, pushes the queues, and then fills in processors and items. Replies to pushed sales
 * come back through a subscription to TableSync, which updates stock, counters and customers. The
 * promise in #pushedSales ties the two together, so that a push is not over before its replies are
 * taken in.
 */
import { inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IndexedDbProvider } from '@core/databases/indexed-db-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { StoreItems } from '@core/session/store-items';
import { StateProvider } from '@core/state/state-provider';
import { ContactCache } from '@core/storage/contact-cache';
import type { CreditRow } from '@core/storage/credit-queue';
import { Revision } from '@core/storage/revision';
import { StorageProvider } from '@core/storage/storage-provider';
import { StoreLoader } from '@core/storage/store-loader';
import { TableSync } from '@core/storage/table-sync';
import { Utilities } from '@core/utilities/utilities';
import { fillAll } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { NumberedLine } from '@model/transaction/order-numbers';
import { hasMovedBalances } from '@model/transaction/saving/local-balances';
import { raiseCounters } from '@model/transaction/saving/order-counters';
import type { SavedTransaction } from '@model/transaction/transaction';
import { watchStoredSales } from '@www/messaging/actions/watch-stored-sales';
import { watchLateSales } from '@www/payments/gate/late-sales-watch';
import { firstValueFrom, from, of, timeout } from 'rxjs';
import { MissedAnnouncements } from '../notifications/missed-announcements';

/** A slow line answers within this time. */
const CONTACTS_PATIENCE_MS = 20_000;
/**
 * Long enough to be read by someone who has just come back to the counter.
 */
const REFUSAL_TOAST_MS = 10_000;
/**
 * Used to see whether anything is waiting. The order in which the tables are sent is not decided
 * here.
 */
const QUEUES = ['Contacts', 'Transactions', 'InStoreCredits'];

/**
 * Brings the device and the back-end in step. Contacts come down before anything goes up, and credits go last, because
 * a credit may belong to a customer who is still in the queue. No operation rejects.
 */
@Injectable({ providedIn: 'root' })
export class LocalDataSync {
  readonly #announcements = inject(MissedAnnouncements);
  readonly #connectionStatusProvider = inject(ConnectionStatusProvider);
  readonly #contactCache = inject(ContactCache);
  readonly #httpServiceProvider = inject(HttpServiceProvider);
  readonly #indexedDbProvider = inject(IndexedDbProvider);
  readonly #logProvider = inject(LogProvider);
  readonly #modelFactory = inject(ModelFactory);
  readonly #revision = inject(Revision);
  readonly #stateProvider = inject(StateProvider);
  readonly #storageProvider = inject(StorageProvider);
  readonly #storeItems = inject(StoreItems);
  readonly #storeLoader = inject(StoreLoader);
  readonly #toastProvider = inject(ToastProvider);

  /**
   * Settles when the replies received so far are taken in. Each batch includes the promise before
   * it, so waiting for the latest covers them all.
   */
  #pushedSales = Promise.resolve();

  /**
   * The subscriptions belong here because takeUntilDestroyed without an argument needs an
   * injection context. They also hear pushes that other code starts through TableSync.
   */
  constructor() {
    watchLateSales();
    watchStoredSales();
    const { pushes, refusals } = inject(TableSync);
    pushes.pipe(takeUntilDestroyed()).subscribe(({ controller, stored }) => {
      // The call runs up to its first await before the assignment, so #takeIn still reads the
      // previous promise. An await placed ahead of that read would make the new promise wait for
      // itself.
      if (controller === 'Transactions') this.#pushedSales = this.#takeIn(stored as SavedTransaction[]);
    });
    refusals.pipe(takeUntilDestroyed()).subscribe(({ controller, reason }) => {
      void this.#tellStaff(
        `${controller} saved offline were refused by the server (${reason}). They are still saved on this device.`,
      );
    });
  }

  /** For each store that is opened. What was queued before the application was closed goes now. */
  async initialize(): Promise<void> {
    this.#logProvider.log('Initializing from shell component');
    // A step that throws skips those after it, and the error is logged instead of passed on.
    try {
      await this.#revision.init();
      this.#logProvider.log('Revision initialized. Updating contacts...');
      await this.#contactCache.refresh();
      await this.#pushQueues();
      await this.#fetchCounters();
      await this.#indexedDbProvider.addMissingDigits();
    } catch (error) {
      this.#logProvider.handleError(error);
    }
  }

  /** For each return of the connection. */
  async catchUp(): Promise<void> {
    // Not awaited, so that the sales do not wait for announcements.
    void this.#announcements.catchUp();
    await this.#exchange();
  }

  /** For each tick while online: what a failed call has left must not wait for the next reconnection. */
  async pushLeftovers(): Promise<void> {
    // Without an open store database there are no queues to read.
    if (!this.#indexedDbProvider.isStoreDbOpen) return;
    try {
      const queues = await Promise.all(QUEUES.map((table) => this.#storageProvider.getUnsynced(table)));
      // What is due counts even with empty queues, as after a fetch that failed. With nothing due
      // and no rows, the tick ends without an exchange.
      const isBehind = this.#storeItems.areDue || this.#contactCache.isDue;
      if (isBehind) await this.catchUp();
      else if (queues.some((rows) => rows.length)) await this.#exchange();
    } catch (error) {
      this.#logProvider.handleError(error);
    }
  }

  /**
   * Sends the credits by themselves, and tells the staff of those that come back as refused.
   */
  async drainInStoreCreditQueue(): Promise<void> {
    if (!this.#stateProvider.Company) return;
    const refused = await firstValueFrom(this.#storageProvider.syncInStoreCreditsFromClient());
    for (const credit of refused) await this.#tellRefusal(credit);
  }

  /**
   * False as well while no company is loaded.
   */
  get #cachesContacts(): boolean {
    return !!this.#stateProvider.Company?.CacheContacts;
  }

  async #exchange(): Promise<void> {
    try {
      // The sales wait for the customers' changes, but not for an import, or a load that the line has swallowed.
      const contacts = from(this.#contactCache.catchUp());
      // After 20 s the exchange goes on, but the load is not cancelled: giving up on a promise
      // does not stop it, and its customers may still arrive later.
      await firstValueFrom(contacts.pipe(timeout({ first: CONTACTS_PATIENCE_MS, with: () => of(undefined) })));
      await this.#pushQueues();
      await this.#fetchMissingProcessors();
      await this.#storeItems.fetchMissing();
    } catch (error) {
      this.#logProvider.handleError(error);
    }
  }

  async #pushQueues(): Promise<void> {
    await firstValueFrom(this.#storageProvider.syncAllFromClient());
    // Starts after the first push has ended, so customers are sent before credits, and
    // #pushedSales is read late enough to hold the batch that push has set.
    await Promise.all([this.drainInStoreCreditQueue(), this.#pushedSales]);
  }

  /** Whoever has pushed them: a screen may need a sale that is still queued. */
  async #takeIn(sales: SavedTransaction[]): Promise<void> {
    // Stock and counters in memory are those of the open store, so sales of another store are
    // passed over.
    const own = sales.filter(({ StoreId }) => StoreId === this.#stateProvider.Store?.StoreId);
    try {
      await Promise.all([this.#pushedSales, this.#keepNumbersAndStock(own), this.#keepCustomers(own)]);
    } catch (error) {
      this.#logProvider.handleError(error);
    }
  }

  async #keepNumbersAndStock(sales: SavedTransaction[]): Promise<void> {
    const lines = sales.flatMap((sale) => sale.TransactionDetails ?? []);
    // The stock comes from the reply, since other devices sell as well. With 7 here and 5 in the
    // reply the item gets 5, and a 0 is taken over too; a line without a stock leaves the 7. If an
    // item is on several lines, the last one counts.
    for (const line of lines) {
      const item = this.#stateProvider.Store?.getItem(line.ItemId);
      if (item) item.Stock = line.Item?.Stock ?? item.Stock;
    }
    if (lines.length) await this.#raiseCounters(lines);
  }

  async #keepCustomers(sales: SavedTransaction[]): Promise<void> {
    // Sales without a customer drop out here.
    const ids = sales.flatMap(({ Customer }) => Customer?.ContactId ?? []);
    if (!this.#cachesContacts || !ids.length) return;
    const known = await this.#indexedDbProvider.findContactByIdArray(ids);
    // A customer who is not on the device yet has no entry, so the check below gets undefined for
    // them.
    const revisions = new Map(known.map(({ ContactId, Revision }) => [ContactId, Revision]));
    // Rows are replaced only for sales that have moved balances compared with the revision held
    // here, so that other replies do not touch the customer.
    const moved = sales.filter((sale) => hasMovedBalances(sale, revisions.get(sale.Customer?.ContactId ?? '')));
    await this.#indexedDbProvider.bulkPut(
      'Contacts',
      moved.flatMap(({ Customer }) => Customer ?? []),
    );
    this.#logProvider.log('Customer list updated');
  }

  /** The counters only rise: sales that are still queued hold numbers that the back-end has not heard of. */
  async #fetchCounters(): Promise<void> {
    const store = this.#stateProvider.Store;
    // Kept in a variable because another store may be opened during the call; the reply is dropped
    // in that case.
    if (!store || !this.#connectionStatusProvider.IsOnline) return;
    const body = store.Categories.map(({ CategoryId }) => CategoryId);
    const outcome = await firstValueFrom(
      this.#httpServiceProvider.send<{ Key: string; Value: number | string }[]>({
        method: 'POST',
        path: 'Transactions/GetMaxTransactionIds',
        body,
        reportFailure: false,
      }),
    );
    if (outcome.kind !== 'answered' || !outcome.reply || this.#stateProvider.Store?.StoreId !== store.StoreId) return;
    // Shapes each counter like the last line sold in its category, so both sources share one way
    // to raise. A Key of A with the Value '120' becomes the Id 120 in category A.
    await this.#raiseCounters(
      outcome.reply.map(({ Key, Value }) => ({ CategoryId: Key, SeparateSequence: true, Id: Number(Value) })),
    );
  }

  /** A day that began offline would otherwise refuse every terminal payment until the next start. */
  async #fetchMissingProcessors(): Promise<void> {
    // A company without any processors has an empty list too, so it is asked again at each
    // exchange.
    if (this.#stateProvider.PaymentProcessors.length) return;
    const rows = await this.#storeLoader.paymentProcessors();
    this.#stateProvider.PaymentProcessors = fillAll(this.#modelFactory.createPaymentProcessor, rows);
  }

  /**
   * Serves the lines of pushed sales as well as the counters fetched at the start.
   */
  #raiseCounters(lastLines: readonly NumberedLine[]): Promise<void> {
    return raiseCounters({ indexedDbProvider: this.#indexedDbProvider, logProvider: this.#logProvider }, lastLines);
  }

  async #tellRefusal({ ContactId = '', Amount = 0 }: CreditRow): Promise<void> {
    // A failed lookup must not swallow the notice: it then speaks of 5.00 for a customer, without
    // the name.
    const contact = await this.#indexedDbProvider.findContactById(ContactId).catch(() => undefined);
    const credit = `${Utilities.roundCurrency(Amount)} for ${contact?.DisplayName ?? 'a customer'}`;
    // Not awaited, because the push waits for this method, and would otherwise be held up until
    // the staff return.
    void this.#tellStaff(`In-store credit of ${credit} was refused by the server. It is still saved on this device.`);
  }

  async #tellStaff(notice: string): Promise<void> {
    // A toast disappears after its time, so it is held back until there is someone to read it.
    await this.#stateProvider.staffAreBack();
    this.#toastProvider.toastError(notice, '', REFUSAL_TOAST_MS);
  }
}
