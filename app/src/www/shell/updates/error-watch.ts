/*
 * Joins three watches into one subscription, which runs until the caller ends it. The first
 * follows the router's events and gives up a navigation whose code does not come while the line is
 * down. The second takes logged errors while the store is in debug mode, leaving out those about
 * stale code, and shows them or mails them with the collected log. The third prints log entries to
 * the console in production, again in debug mode.
 */
import { inject, Injectable } from '@angular/core';
import { EventType, Router } from '@angular/router';
import { detectDevice } from '@core/device/device-detector';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { ErrorQueueProvider } from '@core/log/error-queue-provider';
import { StateProvider } from '@core/state/state-provider';
import { isStaleCode, StaleCode } from '@core/version/stale-code';
import { Utilities } from '@core/utilities/utilities';
import { environment } from '@www/environments/environment';
import { RareMails } from '@www/messaging/email/rare-mails';
import { EMPTY, filter, interval, map, merge, type Observable, type Subscription, switchMap, tap } from 'rxjs';
import { ErrorViewer } from '../error-viewer/error-viewer';

/** After these, the router waits for nothing but a page's code. */
const BEFORE_CODE = [EventType.NavigationStart, EventType.ResolveEnd];
/** These come for code that is fetched ahead, too, and say nothing about the page that was asked for. */
const OF_ANY_CODE = [EventType.RouteConfigLoadStart, EventType.RouteConfigLoadEnd];
const SILENCE_MS = 4000;

/**
 * Both parts are optional, because the queue may announce an error without handing one over.
 */
type Failure = Partial<Pick<Error, 'message' | 'stack'>>;

/** Says when a page's code cannot come and, for a store in debug mode, shows or mails every error. */
@Injectable({ providedIn: 'root' })
export class ErrorWatch {
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #dialogProvider = inject(DialogProvider);
  readonly #logQueueProvider = inject(ErrorQueueProvider);
  readonly #mails = inject(RareMails);
  readonly #router = inject(Router);
  readonly #staleCode = inject(StaleCode);
  readonly #stateProvider = inject(StateProvider);

  start(): Subscription {
    // A function, so that debug mode is looked up at each error and may be switched on long after
    // the start.
    const isDebugging = () => !!this.#stateProvider.Store?.DebugMode;
    const failures = this.#logQueueProvider.errorLogged.pipe(map((error): Failure => error ?? {}));
    return merge(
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
    // Each event that passes the filter replaces the timer: the two in the list start it anew, any
    // other stops it. It repeats instead of firing once, so a line that is found dead only after
    // the tick at 4 seconds is noticed at 8.
    return this.#router.events.pipe(
      filter(({ type }) => !OF_ANY_CODE.includes(type)),
      switchMap(({ type }) => (BEFORE_CODE.includes(type) ? interval(SILENCE_MS) : EMPTY)),
      tap(() => this.#connection.doubts.next()),
      filter(() => !this.#connection.IsOnline && this.#stateProvider.isWithStaff),
      switchMap(() => {
        // The cancel event that follows stops the timer above. The message sits in the later
        // switchMap and is not cut off by it.
        this.#router.currentNavigation()?.abort();
        return this.#staleCode.askForPatience();
      }),
    );
  }

  #report(failure: Failure): void {
    if (environment.production) console.error(failure);
    else this.#view(failure);

    const { Logs } = this.#logQueueProvider;
    if (!Logs.length || !failure.message) return;
    // The queue gets a new array and the old one goes into the report, so the next error does not
    // send the same lines again. This happens outside production too, where no mail follows.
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
    // This runs while an error is being handled, so a value that cannot be turned into text must
    // not raise another one. A fixed sentence takes the report's place then.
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
