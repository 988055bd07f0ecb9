import { DOCUMENT, inject, Injectable } from '@angular/core';
import { EMPTY, exhaustMap, filter, type Observable, switchMap, tap } from 'rxjs';
import { DialogProvider } from '../dialogs/dialog-provider';
import { ToastProvider } from '../dialogs/toast-provider';
import { IS_ALIVE } from '../http/backend-call';
import { ConnectionStatusProvider } from '../http/connection-status-provider';
import { HttpServiceProvider } from '../http/http-service-provider';
import { ErrorQueueProvider } from '../log/error-queue-provider';
import { StateProvider } from '../state/state-provider';

/** How the bundler and each browser say that a page's code is gone, as it is after an update. */
const STALE_CODE = /Loading chunk \d+ failed|dynamically imported module|Importing a module script failed/i;

const KIOSK_RENEWAL_MS = 60_000;

export const isStaleCode = (error: unknown) => STALE_CODE.test((error as Partial<Error> | null)?.message ?? '');

/** Offers a reload when a page's code is gone. Visitors need it too: they may have opened theirs before an update. */
@Injectable({ providedIn: 'root' })
export class StaleCode {
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #dialogs = inject(DialogProvider);
  readonly #errors = inject(ErrorQueueProvider).errorLogged;
  readonly #http = inject(HttpServiceProvider);
  readonly #page = inject(DOCUMENT);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);

  watch(): Observable<unknown> {
    return this.#errors.pipe(
      filter(isStaleCode),
      exhaustMap(() => {
        if (!this.#state.isWithStaff) return this.#renewKiosk();
        // The line may have died under this very press.
        const answer = this.#http.send({ ...IS_ALIVE, waitsForAnswer: false });
        return answer.pipe(
          switchMap(({ kind }) => (kind === 'answered' ? this.#offerReload() : this.askForPatience())),
        );
      }),
    );
  }

  /** Without a connection a reload could lose the application, and with it the sale in hand. */
  askForPatience(): Observable<never> {
    this.#toasts.toastError('This page is not on this device yet. Open it again when the connection is back.');
    return EMPTY;
  }

  /** It comes back by itself, and customers have nobody to ask. Code that is missing for good must not keep it reloading. */
  #renewKiosk(): Observable<never> {
    if (this.#connection.IsOnline && performance.now() > KIOSK_RENEWAL_MS) this.#page.location.reload();
    return EMPTY;
  }

  #offerReload(): Observable<unknown> {
    const advice = `${this.#state.appName} has been updated. "Reload" the page to start using the new update`;
    return this.#dialogs.showYesNo('Cannot open the page', advice, 'Reload', 'Cancel').pipe(
      filter(Boolean),
      tap(() => this.#page.location.reload()),
    );
  }
}
