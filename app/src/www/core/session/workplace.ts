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
    void this.#closeStore()
      .catch((error: unknown) => this.#log.handleError(error))
      .then((page) => {
        // The guard of the PIN pad leads anybody on to their own pages. Those of a customer or reseller would end the log-in.
        this.#location.go(joinRoute(this.#state.appRoot, page || 'pin'));
        this.#page.location.reload();
      });
  }

  /** Why this window is at the PIN pad or the log-in, told once. */
  takeReason(): string {
    const reason = sessionStorage.getItem(REASON) ?? '';
    sessionStorage.removeItem(REASON);
    return reason;
  }

  /** Gives the page to go on with, if it is not the PIN pad. */
  async #closeStore(): Promise<string | undefined> {
    const { Store: store, currentTransaction: sale, appRoot } = this.#state;
    if (!store || !this.#location.path().startsWith(appRoot)) return undefined;
    const unsaved = sale?.SyncStatus === SyncStatus.Modified ? sale : undefined;
    const written = unsaved && firstValueFrom(unsaved.persistChanges());
    // A card payment that is under way sees that its log-in has ended, and leaves its warning for the next.
    store.StoreId = '';

    const isKept = !!unsaved && (!!unsaved.cartOf || unsaved.mustBeFinished);
    const claims = await firstValueFrom(this.#keys.getJwt());
    const role = portalOf(claims?.Role) && claims?.Role?.toLowerCase();
    if (role || claims?.StoreId) {
      const cause = role
        ? `A ${role} has logged in from another window`
        : 'Another window has switched to a different store';
      const reason = `${cause}, so this one has left ${store.Name}.`;
      sessionStorage.setItem(REASON, isKept ? `${reason} Its unsaved sale is kept until you return there.` : reason);
    }
    await written;
    // The staff's window is no place for the portal of somebody else.
    return role && 'start';
  }
}
