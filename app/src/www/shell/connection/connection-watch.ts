import { DOCUMENT, inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { LockHolds } from '@core/access/lock-holds';
import { PageAccess } from '@core/access/page-access';
import { changePageUnasked } from '@core/device/double-tap-guard';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { IS_ALIVE } from '@core/http/backend-call';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { joinRoute } from '@core/routing/join-route';
import { StoreItems } from '@core/session/store-items';
import { StateProvider } from '@core/state/state-provider';
import { ContactCache } from '@core/storage/contact-cache';
import { environment } from '@www/environments/environment';
import { Realtime } from '@www/integrations/realtime/realtime';
import {
  defer,
  distinctUntilChanged,
  exhaustMap,
  filter,
  firstValueFrom,
  fromEvent,
  ignoreElements,
  interval,
  map,
  merge,
  type Observable,
  of,
  share,
  skip,
  skipUntil,
  skipWhile,
  type Subscription,
  switchMap,
  take,
  takeUntil,
  tap,
  timeout,
  timer,
} from 'rxjs';
import { LocalDataSync } from './local-data-sync';

/** A connection that drops for a moment is no reason to go offline. */
const GRACE_MS = 3000;
/** A network that swallows requests is as good as none. One that has been slower is given twice its time, up to a limit. */
const IS_ALIVE_PATIENCE_MS = 6000;
const MOST_PATIENCE_MS = 12_000;
/** The realtime service may be blocked or not set up, and queued sales must not wait for it. */
const ASK_AGAIN_MS = 30_000;
const LEAVE_AFTER_MS = 100;
/** The PIN pad is among them, so that a locked counter stays locked. */
const PAGES_THAT_STAY = ['/sync', '/transact/cart', '/transact/pay', '/transact/summary', '/pin'];

/** Decides when the application counts as online. */
@Injectable({ providedIn: 'root' })
export class ConnectionWatch {
  readonly #access = inject(PageAccess);
  readonly #contactCache = inject(ContactCache);
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #dialogProvider = inject(DialogProvider);
  readonly #document = inject(DOCUMENT);
  readonly #httpServiceProvider = inject(HttpServiceProvider);
  readonly #localDataSync = inject(LocalDataSync);
  readonly #lockHolds = inject(LockHolds);
  readonly #logProvider = inject(LogProvider);
  readonly #realtime = inject(Realtime);
  readonly #router = inject(Router);
  readonly #stateProvider = inject(StateProvider);
  readonly #storeItems = inject(StoreItems);

  start(companyId: string): Subscription {
    const host = environment.isMobileApp ? this.#document : window;
    const networkBack = fromEvent(host, 'online').pipe(tap(() => this.#logProvider.log('Server online...')));
    const networkGone = fromEvent(host, 'offline').pipe(tap(() => this.#logProvider.log('Server offline...')));
    const shown = fromEvent(this.#document, 'visibilitychange').pipe(filter(() => !this.#document.hidden));

    // The loss may be too short to be noticed otherwise, or fall into a device's sleep. What is fetched before the connection
    // is back may be old again by then.
    const deaf = this.#realtime.connected(companyId).pipe(
      distinctUntilChanged(),
      tap(() => (this.#contactCache.isDue = true)),
      skipWhile((isConnected) => !isConnected),
      skip(1),
      tap(() => this.#doubtItems()),
      ignoreElements(),
    );
    const reports = merge(this.#realtime.connected(companyId), networkGone.pipe(map(() => false))).pipe(
      filter(() => !this.#document.hidden),
      map((isConnected) => isConnected && navigator.onLine),
      share(),
    );
    const ticks = interval(ASK_AGAIN_MS).pipe(share());
    const answers = this.#aliveOn(merge(shown, ticks));
    const found = merge(reports.pipe(filter(Boolean)), networkBack, answers).pipe(share());
    // Reports are ignored while the page is hidden, so a page that is shown again has to ask.
    const reported = merge(reports.pipe(filter((isConnected) => !isConnected)), shown);
    const confirmed = (doubts: Observable<unknown>, isReported: boolean) =>
      doubts.pipe(
        filter(() => this.#connection.IsOnline),
        exhaustMap(() => this.#confirmLoss(isReported).pipe(takeUntil(found))),
      );
    const lost = merge(confirmed(reported, true), confirmed(this.#connection.doubts, false));

    const pushes = ticks.pipe(
      filter(() => this.#connection.IsOnline),
      exhaustMap(() => this.#localDataSync.pushLeftovers()),
      ignoreElements(),
    );

    return merge(found.pipe(map(() => true)), lost.pipe(map(() => false)), pushes, deaf)
      .pipe(filter((isOnline) => isOnline !== this.#connection.IsOnline))
      .subscribe((isOnline) => this.changeOnlineStatus(isOnline));
  }

  changeOnlineStatus(isOnline: boolean): void {
    this.#connection.IsOnline = isOnline;
    if (isOnline) void this.#localDataSync.catchUp();
    else {
      this.#doubtItems();
      this.#leavePageThatNeedsBackend();
    }
  }

  /** Of all changes that are announced while nobody listens, only the last is heard afterwards. */
  #doubtItems(): void {
    const store = this.#stateProvider.Store;
    if (store) this.#storeItems.completeLater(store);
  }

  #aliveOn(occasions: Observable<unknown>): Observable<unknown> {
    return occasions.pipe(
      filter(() => !this.#connection.IsOnline && navigator.onLine),
      switchMap(() => this.#isAlive()),
      filter(Boolean),
    );
  }

  #confirmLoss(isReported: boolean): Observable<unknown> {
    // A loss is reported once, and what is answered just afterwards was on its way before.
    const answers = isReported ? this.#connection.answers.pipe(skipUntil(timer(GRACE_MS))) : this.#connection.answers;
    const patience = Math.min(Math.max(IS_ALIVE_PATIENCE_MS, 2 * this.#connection.lastAnswerMs), MOST_PATIENCE_MS);
    const asked = timer(GRACE_MS).pipe(
      // A call that nobody answers may hold up the other windows, even if its own is hidden.
      switchMap(() => (isReported && this.#document.hidden ? of(null) : this.#isAlive(patience))),
    );
    return merge(asked, answers.pipe(map(() => true))).pipe(
      take(1),
      filter((isAlive) => isAlive !== null),
      tap((isAlive) => isAlive && this.#connection.verdicts.next(true)),
      filter((isAlive) => !isAlive || !navigator.onLine),
      tap(() => this.#logProvider.log('Server offline...')),
    );
  }

  #isAlive(patience = ASK_AGAIN_MS): Observable<boolean> {
    return defer(() => {
      const start = performance.now();
      return this.#httpServiceProvider.send(IS_ALIVE).pipe(
        map(({ kind }) => kind === 'answered'),
        tap((isAlive) => isAlive && (this.#connection.lastAnswerMs = performance.now() - start)),
        timeout({ first: patience, with: () => of(false) }),
      );
    });
  }

  #leavePageThatNeedsBackend(): void {
    if (!this.#stateProvider.isWithStaff || !this.#access.canGoToCart) return;
    // An open settlement may have the only record of the cash that was taken, and can be saved offline.
    if (this.#lockHolds.isHeld() || PAGES_THAT_STAY.some((page) => this.#router.url.includes(page))) return;
    const cart = joinRoute(this.#stateProvider.appRoot, 'transact/cart');
    void changePageUnasked(async () => {
      this.#dialogProvider.closeAll();
      await firstValueFrom(timer(LEAVE_AFTER_MS));
      await this.#router.navigateByUrl(cart);
    });
  }
}
