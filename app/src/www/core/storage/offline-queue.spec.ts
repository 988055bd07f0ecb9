/*
 * Plays random steps on two application windows and checks that each accepted change reaches the
 * back-end exactly once. fast-check draws the steps, `Shop` carries them out on one of its two
 * `TillWindow` objects and notes what was accepted, and at the end those notes are compared with
 * the back-end's rows. Both windows use the same local databases, so what one queues the other may
 * push. `Shop.open` has to come before the steps, and the final check after the last of them.
 */
import { type HttpInterceptorFn, provideHttpClient, withInterceptors } from '@angular/common/http';
import type { ApplicationRef } from '@angular/core';
import { createApplication } from '@angular/platform-browser';
import type { TestCompany } from '@backend/testing/controls-client';
import { coreTestProviders, openDatabases, signInTestSession, skipResendPauses } from '@www/testing/test-session';
import * as fc from 'fast-check';
import { firstValueFrom, last, race, ReplaySubject, switchMap, throwError } from 'rxjs';
import { expect, it } from 'vitest';
import { IndexedDbProvider } from '../databases/indexed-db-provider';
import { LoggedOutError } from '../http/call-outcome';
import { ConnectionStatusProvider } from '../http/connection-status-provider';
import { newGuid } from '../utilities/guid';
import type { StoredRow } from './row';
import { StorageProvider } from './storage-provider';
import { SyncStatus } from './sync-status';

type NotedRow = StoredRow & { TransactionId?: string; ContactId?: string; Notes?: string };

/** One window of the application: its own services, on the databases that all windows share. */
class TillWindow {
  readonly storage: StorageProvider;
  readonly db: IndexedDbProvider;
  readonly connection: ConnectionStatusProvider;

  private constructor(
    private readonly app: ApplicationRef,
    private readonly closed: ReplaySubject<void>,
  ) {
    this.storage = app.injector.get(StorageProvider);
    this.db = app.injector.get(IndexedDbProvider);
    this.connection = app.injector.get(ConnectionStatusProvider);
  }

  static async open(backend: TestCompany): Promise<TillWindow> {
    const closed = new ReplaySubject<void>();
    // `last()` holds back the early events of a request, such as the one that says it was sent;
    // that event would win the race at once and closing could no longer end the request. The
    // `ReplaySubject` also fails requests that start after the close.
    const endsWithWindow: HttpInterceptorFn = (request, next) =>
      race(closed.pipe(switchMap(() => throwError(() => LoggedOutError))), next(request).pipe(last()));
    const providers = [...coreTestProviders(), provideHttpClient(withInterceptors([endsWithWindow]))];
    const window = new TillWindow(await createApplication({ providers }), closed);
    await openDatabases(window.db, backend);
    window.connection.IsOnline = false;
    return window;
  }

  /** What the shell does when the connection returns. */
  async reconnect(): Promise<void> {
    this.connection.IsOnline = true;
    await firstValueFrom(this.storage.syncFromServer('Contacts'));
    await firstValueFrom(this.storage.syncAllFromClient());
    await firstValueFrom(this.storage.syncInStoreCreditsFromClient());
  }

  /** As abrupt as a power cut: no reply arrives and nothing more is written. */
  close(): void {
    this.connection.IsOnline = false;
    // The databases close before the pending requests fail, so code that reacts to the failure can
    // no longer write.
    this.db.companyDB.close();
    this.db.storeDb.close();
    this.closed.next();
    this.app.destroy();
  }
}

/** The browser opens six connections, of which the test's own calls need some. */
const MOST_HELD = 3;

/** Two windows, one customer, and a record of what the cashier was told is saved. */
class Shop {
  readonly #contactId = newGuid();
  readonly #windows: TillWindow[] = [];
  /**
   * Kept so that `release` and the final check can wait for pushes that `reconnect` left running.
   */
  readonly #pushes: Promise<void>[] = [];
  /** Each accepted change appends a word to the row's notes, so one that is lost or doubled shows. */
  readonly #saleNotes = new Map<string, string>();
  #contactNotes = '';
  #credits = 0;
  #changes = 0;
  #held = 0;

  constructor(private readonly backend: TestCompany) {}

  async open(): Promise<void> {
    await this.backend.call('POST', 'Contacts', { ContactId: this.#contactId, DisplayName: 'Ada', Notes: '' });
    this.#windows.push(await TillWindow.open(this.backend), await TillWindow.open(this.backend));
    // Brings the new contact into the shared local table, where `editContact` reads it. Then this
    // window goes offline again, so both start the steps offline.
    await this.#windows[0].reconnect();
    this.#windows[0].connection.IsOnline = false;
  }

  async sell(at: number): Promise<void> {
    await this.#saveSale(at, { TransactionId: newGuid(), Id: 0, Revision: 0, Notes: '' });
  }

  async amendSale(at: number): Promise<void> {
    await this.#unblockOnlineSave(at);
    const sale = await this.#lastSale(at);
    if (sale) await this.#saveSale(at, sale);
  }

  /** The cart stores its edit copy right after a save, and clears the edit copies for the next sale. */
  async clearCart(at: number): Promise<void> {
    const sale = await this.#lastSale(at);
    if (!sale) return;
    const { storage } = this.#windows[at];
    // Neither step may harm a queued sale: the edit copy must not take its place, and clearing the
    // edit copies must not remove it.
    await firstValueFrom(storage.saveOfflineToSync('Transactions', { ...sale, SyncStatus: SyncStatus.Modified }));
    await storage.removeModified('Transactions');
  }

  async editContact(at: number): Promise<void> {
    await this.#unblockOnlineSave(at);
    const contact = await this.#windows[at].db.table<NotedRow>('Contacts').get(this.#contactId);
    // The old notes are read before the save is awaited, so two edits must not overlap. The test
    // awaits its steps one by one.
    this.#contactNotes += await this.#saveWithNewWord(at, 'Contacts', { ...contact });
  }

  async giveCredit(at: number): Promise<void> {
    // Each credit is 1, so the contact's balance at the end must equal the number of credits
    // given.
    await firstValueFrom(this.#windows[at].storage.saveInStoreCredit({ ContactId: this.#contactId, Amount: 1 }));
    this.#credits++;
  }

  goOffline(at: number): void {
    this.#windows[at].connection.IsOnline = false;
  }

  /** Goes on as soon as the push has ended, or something of it waits for a held reply. */
  async reconnect(at: number): Promise<void> {
    let hasEnded = false;
    this.#pushes.push(this.#windows[at].reconnect().then(() => void (hasEnded = true)));
    // A push with a held reply cannot end until a later step releases it, so waiting for the push
    // alone would block the test. The loop looks again at least every 20 ms.
    const isHeld = async () => (await this.backend.calls()).some((call) => call.outcome === 'held');
    while (!hasEnded && !(await isHeld()))
      await Promise.race([this.#pushes.at(-1), new Promise((go) => setTimeout(go, 20))]);
  }

  /** The connection flickers: a push starts, its reply is slow, and the till is offline again. */
  async flicker(at: number, slowPath: string): Promise<void> {
    // After three flickers without a release, the fourth first lets the held replies go and counts
    // from 1 again.
    if (this.#held === MOST_HELD) await this.release();
    this.#held++;
    // The hold has to be in place before the push starts, or the reply could slip through.
    await this.backend.hold({ path: slowPath, times: 1 });
    await this.reconnect(at);
    this.goOffline(at);
  }

  async release(): Promise<void> {
    this.#held = 0;
    // The replies are let go first, since the pushes awaited next may depend on them.
    await this.backend.release();
    await Promise.all(this.#pushes);
  }

  async restart(at: number): Promise<void> {
    this.#windows[at].close();
    // The new window finds what the old one had queued, because the databases outlive the window.
    this.#windows[at] = await TillWindow.open(this.backend);
  }

  async expectEverythingArrivedOnce(): Promise<void> {
    await this.backend.comeBack();
    await Promise.all(this.#pushes);
    // With the earlier pushes ended, both windows push at the same time what is still queued.
    await Promise.all(this.#windows.map((window) => window.reconnect()));

    const sales = (await this.backend.sales<NotedRow & { CustomerId: string }>()).filter(
      (sale) => sale.CustomerId === this.#contactId,
    );
    // Sorted, because the order of arrival does not matter. A sale accepted as change 1 and
    // amended as change 3 must read `change1 change3 `; a lost change lacks its word, and a sale
    // stored twice adds a pair.
    expect(sales.map((sale) => [sale.TransactionId, sale.Notes]).sort()).toEqual([...this.#saleNotes].sort());
    expect(await this.backend.record('Contacts', this.#contactId)).toMatchObject({
      Notes: this.#contactNotes,
      InStoreCredits: this.#credits,
    });
    for (const table of ['Contacts', 'Transactions', 'InStoreCredits']) {
      // Asking one window is enough, as both read the same tables.
      expect(await this.#windows[0].storage.getUnsynced(table)).toEqual([]);
    }
  }

  close(): void {
    for (const window of this.#windows) window.close();
  }

  async #lastSale(at: number): Promise<NotedRow | undefined> {
    // A `Map` keeps the order of first insertion, so amending a sale does not move it, and the
    // last key is the sale that was accepted most recently as new.
    return this.#windows[at].db.table<NotedRow>('Transactions').get([...this.#saleNotes.keys()].at(-1) ?? '');
  }

  async #saveSale(at: number, sale: NotedRow): Promise<void> {
    const id = String(sale.TransactionId);
    const word = await this.#saveWithNewWord(at, 'Transactions', Object.assign(sale, { CustomerId: this.#contactId }));
    // A save that was not accepted yields no word, so its sale is not expected at the back-end.
    if (word) this.#saleNotes.set(id, (this.#saleNotes.get(id) ?? '') + word);
  }

  /** Answers with the word when the save was accepted. */
  async #saveWithNewWord(at: number, controller: string, row: NotedRow): Promise<string> {
    // The number rises for failed saves too, so no word is used twice: if the second save fails,
    // the next word is still `change3 `. The space keeps `change1` apart from `change12`.
    const word = `change${++this.#changes} `;
    const outcome = await this.#windows[at].storage.saveWithOutcome(controller, { ...row, Notes: row.Notes + word });
    return outcome.kind === 'answered' ? word : '';
  }

  /** An online save of a queued row waits for the running push. */
  async #unblockOnlineSave(at: number): Promise<void> {
    // The running push may be waiting for a held reply, which only `release` lets go. Offline, a
    // save returns before it asks for the push lock.
    if (this.#windows[at].connection.IsOnline) await this.release();
  }
}

const PUSHES = ['Transactions/UpdateMulti', 'Contacts/UpdateMulti'];
const at = fc.constantFrom(0, 1);
/**
 * The weights add up to 15, so on average 6 steps in 15 change data and 2 set up a fault.
 */
const anyStep = fc.oneof(
  { weight: 6, arbitrary: fc.record({ act: fc.constantFrom('sell', 'amendSale', 'editContact', 'giveCredit'), at }) },
  {
    weight: 4,
    arbitrary: fc.record({ act: fc.constantFrom('clearCart', 'goOffline', 'reconnect', 'restart', 'release'), at }),
  },
  {
    weight: 3,
    arbitrary: fc.record({ act: fc.constant('flicker'), at, path: fc.constantFrom(...PUSHES, 'Contacts/GetAll') }),
  },
  {
    weight: 2,
    arbitrary: fc.record({
      fault: fc.constantFrom('fail', 'cut', 'dropReply'),
      path: fc.constantFrom(...PUSHES, 'Transactions', 'Contacts', 'InStoreCredits'),
    }),
  },
);

/**
 * Derived from the generator, so the fixed example below has to match the steps it can draw.
 */
type Step = typeof anyStep extends fc.Arbitrary<infer T> ? T : never;

/** Always tried, whatever the seed. */
const SALE_DURING_A_PUSH: Step[] = [
  { act: 'sell', at: 0 },
  { act: 'flicker', at: 0, path: 'Transactions/UpdateMulti' },
  { act: 'sell', at: 1 },
];

it(
  'brings every accepted sale, contact edit and credit to the back-end exactly once, whatever happens',
  { timeout: 300_000 },
  async () => {
    const { backend } = await signInTestSession();
    skipResendPauses();

    await fc.assert(
      fc.asyncProperty(fc.array(anyStep, { minLength: 10, maxLength: 25 }), async (steps) => {
        // Each run has a contact of its own, by which the final check leaves out the sales of
        // earlier runs.
        const shop = new Shop(backend);
        try {
          await shop.open();
          for (const step of steps) {
            // Fault steps have a path as well, so they must be recognised before the flicker
            // steps.
            if ('fault' in step) await backend[step.fault]({ path: step.path, times: 1 });
            else if ('path' in step) await shop.flicker(step.at, step.path);
            else await shop[step.act](step.at);
          }
          await shop.expectEverythingArrivedOnce();
        } finally {
          // Runs after a failed check too, so no window stays open into the next run.
          shop.close();
          await backend.comeBack();
        }
      }),
      { numRuns: 30, endOnFailure: true, examples: [[SALE_DURING_A_PUSH]] },
    );
  },
);
