import { computed, inject, Injectable } from '@angular/core';
import { toObservable } from '@angular/core/rxjs-interop';
import type { Contact } from '@model/contact/contact';
import {
  BehaviorSubject,
  combineLatest,
  filter,
  firstValueFrom,
  type Observable,
  Subject,
  take,
  takeUntil,
} from 'rxjs';
import { IndexedDbProvider } from '../databases/indexed-db-provider';
import { LocalKey } from '../databases/local-key';
import { LocalStorageProvider } from '../databases/local-storage-provider';
import { DialogProvider } from '../dialogs/dialog-provider';
import { MDialog } from '../dialogs/m-dialog/m-dialog';
import { ConnectionStatusProvider } from '../http/connection-status-provider';
import { LogProvider } from '../log/log-provider';
import { StateProvider } from '../state/state-provider';
import { getObjectCopy } from '../utilities/json';
import { formatCount } from '../utilities/numbers';
import { StorageProvider } from './storage-provider';

const CONTACTS = 'Contacts';
/** Long enough to see the bar full. */
const CLOSE_AFTER_MS = 500;

/** Keeps the device's copy of the company's contacts current. */
@Injectable({ providedIn: 'root' })
export class ContactCache {
  readonly #connectionStatusProvider = inject(ConnectionStatusProvider);
  readonly #dialogProvider = inject(DialogProvider);
  readonly #indexedDbProvider = inject(IndexedDbProvider);
  readonly #localStoreProvider = inject(LocalStorageProvider);
  readonly #logProvider = inject(LogProvider);
  readonly #stateProvider = inject(StateProvider);
  readonly #storageProvider = inject(StorageProvider);
  readonly #isStaffAtWork = toObservable(
    computed(() => this.#stateProvider.isWithStaff && !!this.#stateProvider.currentStoreUser),
  );
  readonly #stopped = new Subject<void>();
  #lastInLine = Promise.resolve();

  /** Changes may have been announced unheard, or could not be fetched. */
  isDue = false;

  /** What was missed is there now: whoever keeps customers in memory reads them again. */
  readonly caughtUp = new Subject<void>();

  /** Loads the latest changes; or everything, once after each cutover of the company's ledgers. */
  refresh(): Promise<void> {
    return this.#inTurn(async () => {
      const cutover = this.#stateProvider.Company?.LedgerCutoverAt;
      const seen = await firstValueFrom(this.#localStoreProvider.getItem(LocalKey.LedgerCutoverSeen));
      const full = !(await this.#indexedDbProvider.getRevision(CONTACTS)) || (!!cutover && cutover !== seen);
      const isLoaded = await this.#getCustomersFromDB({ full });
      if (isLoaded && cutover) {
        await firstValueFrom(this.#localStoreProvider.setItem(LocalKey.LedgerCutoverSeen, cutover));
      }
    });
  }

  /** Fetches what was missed: a few changes, which nobody has to wait for. */
  catchUp(): Promise<void> {
    this.isDue = true;
    return this.#inTurn(async () => {
      // Many may have waited for the same long load.
      if (!this.isDue) return;
      this.isDue = false;
      const isCached = this.#stateProvider.Company?.CacheContacts;
      if (isCached && !(await firstValueFrom(this.#storageProvider.syncFromServer(CONTACTS)))) this.isDue = true;
      this.caughtUp.next();
    });
  }

  /** Takes in a contact that changed elsewhere. A gap in the revisions means that other changes were missed. */
  receive(contact: Contact): Promise<void> {
    return this.#inTurn(async () => {
      const held = await this.#indexedDbProvider.getRevision(CONTACTS);
      const ahead = (contact.Revision ?? 0) - (held?.Revision ?? 0);
      // Only their sales have changed, and this device may know more of their balances.
      if (held && ahead <= 0) return;
      if (held && ahead === 1) {
        // Another window may have written a newer version since.
        await this.#indexedDbProvider.bulkPut(CONTACTS, [getObjectCopy(contact)]);
        await this.#indexedDbProvider.updateRevision(CONTACTS, contact.Revision);
      } else {
        await this.#getCustomersFromDB({ full: !held });
      }
    });
  }

  /** Keeps only what has not been sent. */
  empty(): Promise<void> {
    return this.#inTurn(() => this.#indexedDbProvider.clearCache(CONTACTS));
  }

  /** Makes the copy what the back-end has. Tells whether every customer is back; if not, the next load fetches them all. */
  async rebuild(): Promise<boolean> {
    let isRebuilt = false;
    await this.#inTurn(async () => {
      if (!this.#connectionStatusProvider.IsOnline) return;
      await this.#indexedDbProvider.restartContactsRevision();
      isRebuilt = await this.#getCustomersFromDB({ full: true, replace: true });
    });
    return isRebuilt;
  }

  /** What is heard of during an import on this device waits for its end, or it would look like missed changes. */
  holdDuring<T>(work: Promise<T>): Promise<T> {
    void this.#inTurn(async () => void (await work));
    return work;
  }

  /** Ends a running load; the next one fetches its rows again. */
  stop(): void {
    this.#stopped.next();
  }

  /** Two changes in quick succession would otherwise look like a gap. */
  #inTurn(work: () => Promise<void>): Promise<void> {
    const report = (error: unknown) => {
      this.isDue = true;
      this.#logProvider.handleError(error);
    };
    return (this.#lastInLine = this.#lastInLine.then(work).catch(report));
  }

  /** Whether the cache is current afterwards. The revision rises only when every row is written. */
  async #getCustomersFromDB({ full, replace }: { full: boolean; replace?: boolean }): Promise<boolean> {
    if (!this.#connectionStatusProvider.IsOnline || !this.#stateProvider.Company?.CacheContacts) return false;
    this.#logProvider.log('getting latest customer data...');
    const load = full
      ? this.#storageProvider.loadAllDB<Contact>(CONTACTS)
      : this.#storageProvider.loadLatestDB<Contact>(CONTACTS);
    const result = await firstValueFrom(load.pipe(takeUntil(this.#stopped)), { defaultValue: null });
    if (!result) return false;

    if (replace) await this.#indexedDbProvider.removeOutdated(CONTACTS, result.Collection);
    if (!result.Collection.length) this.#logProvider.log('No contacts updated');
    else if (!(await this.#writeWithProgress(result.Collection))) return false;
    await this.#indexedDbProvider.updateRevision(CONTACTS, result.Revision);
    this.caughtUp.next();
    return true;
  }

  async #writeWithProgress(rows: Pick<Contact, 'ContactId'>[]): Promise<boolean> {
    this.#logProvider.log('result.Collection: ', true);
    this.#logProvider.log(rows, true);
    this.#logProvider.log(`${rows.length} customers loaded. Starting to add into local db`);
    const store = this.#stateProvider.Store;
    if (!store) return false;

    // In the order of their keys, the rows of a page find an empty table empty.
    const inOrder = rows.toSorted((a, b) => (a.ContactId < b.ContactId ? -1 : 1));
    const progress = new BehaviorSubject(0);
    // The rows are written meanwhile: only the dialog waits, for the question about trusting a new device and for the PIN.
    const shown = combineLatest([this.#dialogProvider.conversationOver, this.#isStaffAtWork.pipe(filter(Boolean))])
      .pipe(take(1))
      .subscribe(() => this.#showProgress(formatCount(rows.length, store.Culture), progress));
    try {
      const observer = { next: (percentage: number) => progress.next(percentage) };
      const write = this.#indexedDbProvider.bulkPutRecursive(CONTACTS, inOrder, observer);
      return await firstValueFrom(write.pipe(takeUntil(this.#stopped)), { defaultValue: false });
    } finally {
      shown.unsubscribe();
      progress.complete();
    }
  }

  #showProgress(count: string, progress: Observable<number>): void {
    const dialog = this.#dialogProvider.openDialog(MDialog, { disableClose: true, ariaLabel: 'Loading customers' });
    const { content, showProgressBar, loadedPercentage } = dialog.componentInstance;
    content.set(`Loading ${count} customers. Please wait until this window is closed`);
    showProgressBar.set(true);
    progress.subscribe({
      next: (percentage) => loadedPercentage.set(percentage),
      complete: () => setTimeout(() => dialog.close(), CLOSE_AFTER_MS),
    });
  }
}
