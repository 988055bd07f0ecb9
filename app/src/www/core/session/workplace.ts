import { Location } from '@angular/common';
import { DOCUMENT, inject, Injectable } from '@angular/core';
import { liveQuery } from 'dexie';
import { firstValueFrom, from, fromEvent, merge, type Observable, switchMap, tap } from 'rxjs';
import { LocalKey } from '../databases/local-key';
import { LocalStorageProvider } from '../databases/local-storage-provider';
import { SESSION_DATABASE } from '../databases/schemas';
import { LogProvider } from '../log/log-provider';
import { joinRoute } from '../routing/join-route';
import { StateProvider } from '../state/state-provider';
import { SyncStatus } from '../storage/sync-status';
import { portalOf } from './portal-of';

const REASON = 'reasonForLeavingStore';

/**
 * The windows of a device share one log-in, and each works only where its calls go. When another window has taken the
 * log-in elsewhere, this one leaves: the page is loaded anew, which leads to the PIN pad, and nothing of the old store stays.
 */
@Injectable({ providedIn: 'root' })
export class Workplace {
  readonly #keys = inject(LocalStorageProvider);
  readonly #location = inject(Location);
  readonly #log = inject(LogProvider);
  readonly #page = inject(DOCUMENT);
  readonly #state = inject(StateProvider);
  readonly #table = inject(SESSION_DATABASE).Local;
  #isLeaving = false;

  /** Also leaves when this window makes no calls, for as long as this is subscribed. */
  watch(): Observable<unknown> {
    const logIn = from(liveQuery(() => this.#table.get(LocalKey.Jwt)));
    return merge(logIn, fromEvent(window, 'focus')).pipe(
      switchMap(() => this.#keys.isLogInLost().catch(() => false)),
      tap((isLost) => isLost && this.leave()),
    );
  }

  leave(): void {
    if (this.#isLeaving) return;
    this.#isLeaving = true;
    this.#log.log('Logged in to a different store. Refreshing the page...');
    this.#closeStore()
      .catch((error: unknown) => this.#log.handleError(error))
      .finally(() => {
        // Its guard leads anybody on to their own pages. A customer's or reseller's would end a log-in that is not theirs.
        this.#location.go(joinRoute(this.#state.appRoot, 'pin'));
        this.#page.location.reload();
      });
  }

  /** Why this window is at the PIN pad, told once. */
  takeReason(): string {
    const reason = sessionStorage.getItem(REASON) ?? '';
    sessionStorage.removeItem(REASON);
    return reason;
  }

  async #closeStore(): Promise<void> {
    const { Store: store, currentTransaction: sale, appRoot } = this.#state;
    if (!store || !this.#location.path().startsWith(appRoot)) return;
    const unsaved = sale?.SyncStatus === SyncStatus.Modified ? sale : undefined;
    const written = unsaved && firstValueFrom(unsaved.persistChanges());
    // A card payment that is under way sees that its log-in has ended, and leaves its warning for the next.
    store.StoreId = '';

    const isKept = !!unsaved && (!!unsaved.cartOf || unsaved.mustBeFinished);
    const claims = await firstValueFrom(this.#keys.getJwt());
    if (claims?.StoreId && !portalOf(claims.Role)) {
      const reason = `Another window has switched to a different store, so this one has left ${store.Name}.`;
      sessionStorage.setItem(REASON, isKept ? `${reason} Its unsaved sale is kept until you return there.` : reason);
    }
    await written;
  }
}
