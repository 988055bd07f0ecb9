import { DOCUMENT, inject, Injectable } from '@angular/core';
import { EventType, Router } from '@angular/router';
import { detectDevice } from '@core/device/device-detector';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { IS_ALIVE } from '@core/http/backend-call';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { ErrorQueueProvider } from '@core/log/error-queue-provider';
import { StateProvider } from '@core/state/state-provider';
import { Utilities } from '@core/utilities/utilities';
import { environment } from '@www/environments/environment';
import { RareMails } from '@www/messaging/email/rare-mails';
import {
  EMPTY,
  exhaustMap,
  filter,
  interval,
  map,
  merge,
  type Observable,
  type Subscription,
  switchMap,
  tap,
} from 'rxjs';
import { ErrorViewer } from '../error-viewer/error-viewer';

/** How the bundler and each browser say that a page's code is gone, as it is after an update. */
const STALE_CODE = /Loading chunk \d+ failed|dynamically imported module|Importing a module script failed/i;

/** After these, the router waits for nothing but a page's code. */
const BEFORE_CODE = [EventType.NavigationStart, EventType.RouteConfigLoadStart, EventType.ResolveEnd];
const SILENCE_MS = 4000;

const KIOSK_RENEWAL_MS = 60_000;

type Failure = Partial<Pick<Error, 'message' | 'stack'>>;

const isStaleCode = ({ message = '' }: Failure) => STALE_CODE.test(message);

/**
 * Says when a page's code cannot come, offers a reload when it is gone and, for a store in debug mode, shows or mails every
 * other error.
 */
@Injectable({ providedIn: 'root' })
export class ErrorWatch {
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #dialogProvider = inject(DialogProvider);
  readonly #document = inject(DOCUMENT);
  readonly #http = inject(HttpServiceProvider);
  readonly #logQueueProvider = inject(ErrorQueueProvider);
  readonly #mails = inject(RareMails);
  readonly #router = inject(Router);
  readonly #stateProvider = inject(StateProvider);
  readonly #toastProvider = inject(ToastProvider);

  start(): Subscription {
    const isDebugging = () => !!this.#stateProvider.Store?.DebugMode;
    const failures = this.#logQueueProvider.errorLogged.pipe(map((error): Failure => error ?? {}));
    return merge(
      failures.pipe(
        filter(isStaleCode),
        exhaustMap(() => {
          if (!this.#stateProvider.isWithStaff) return this.#renewKiosk();
          // The line may have died under this very press.
          const answer = this.#http.send({ ...IS_ALIVE, waitsForAnswer: false });
          return answer.pipe(
            switchMap(({ kind }) => (kind === 'answered' ? this.#offerReload() : this.#askForPatience())),
          );
        }),
      ),
      this.#giveUpWithoutLine(),
      failures.pipe(
        filter((failure) => isDebugging() && !isStaleCode(failure)),
        tap((failure) => this.#report(failure)),
      ),
      this.#logQueueProvider.logged.pipe(
        filter(() => environment.production && isDebugging()),
        tap((value) => console.log(value)),
      ),
    ).subscribe();
  }

  /** A line that falls silent fails no request for code, and the router would wait for it. */
  #giveUpWithoutLine(): Observable<unknown> {
    return this.#router.events.pipe(
      switchMap(({ type }) => (BEFORE_CODE.includes(type) ? interval(SILENCE_MS) : EMPTY)),
      tap(() => this.#connection.doubts.next()),
      filter(() => !this.#connection.IsOnline && this.#stateProvider.isWithStaff),
      // None while code is fetched ahead.
      map(() => this.#router.currentNavigation()),
      filter((navigation) => !!navigation),
      switchMap((navigation) => {
        navigation.abort();
        return this.#askForPatience();
      }),
    );
  }

  /** It comes back by itself, and customers have nobody to ask. Code that is missing for good must not keep it reloading. */
  #renewKiosk(): Observable<never> {
    if (this.#connection.IsOnline && performance.now() > KIOSK_RENEWAL_MS) this.#document.location.reload();
    return EMPTY;
  }

  #offerReload(): Observable<unknown> {
    const advice = `${this.#stateProvider.appName} has been updated. "Reload" the page to start using the new update`;
    return this.#dialogProvider.showYesNo('Cannot open the page', advice, 'Reload', 'Cancel').pipe(
      filter(Boolean),
      tap(() => this.#document.location.reload()),
    );
  }

  /** Without a connection a reload could lose the application, and with it the sale in hand. */
  #askForPatience(): Observable<never> {
    this.#toastProvider.toastError('This page is not on this device yet. Open it again when the connection is back.');
    return EMPTY;
  }

  #report(failure: Failure): void {
    if (environment.production) console.error(failure);
    else this.#view(failure);

    const { Logs } = this.#logQueueProvider;
    if (!Logs.length || !failure.message) return;
    this.#logQueueProvider.Logs = [];
    const report = this.#reportText(Logs);
    if (environment.production) void this.#mails.send((mails) => mails.sendLog(report));
  }

  #view({ message, stack }: Failure): void {
    const viewer = this.#dialogProvider.open(ErrorViewer, { width: '95%', height: '95%', maxWidth: '95%' });
    viewer.componentInstance.ErrorText.set(` Error message: ${message} Error stack= ${Utilities.stringify(stack)}`);
  }

  #reportText(logs: string[]): string {
    const { currentVisitorInfo, currentStoreUser, version } = this.#stateProvider;
    try {
      return Utilities.stringify([
        Utilities.stringify(currentVisitorInfo),
        `Current software version: ${version}`,
        ...(currentStoreUser ? [`Current user: ${currentStoreUser.User.DisplayName}`] : []),
        `Device info: ${Utilities.stringify({ ...detectDevice(), userAgent: navigator.userAgent })}`,
        '-'.repeat(59),
        ...logs,
      ]);
    } catch {
      return 'stringify crashed upon converting the error log';
    }
  }
}
