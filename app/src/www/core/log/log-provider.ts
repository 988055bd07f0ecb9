/*
 * Turns values and errors into masked lines of text and keeps them in the ring of
 * ErrorQueueProvider, for a later report. Both ways in pass through `loggable` or `maskTokens`
 * before a line is stored. Ordinary lines can be muted and are trimmed to the ring's size, while
 * errors are neither.
 */
import { type ErrorHandler, inject, Injectable } from '@angular/core';
import { environment } from '../../environments/environment';
import { errorMessage } from '../utilities/error-message';
import { stringify } from '../utilities/json';
import { ErrorQueueProvider } from './error-queue-provider';
import { loggable, maskTokens, MAX_LOGGED_LENGTH } from './loggable';

const RING_SIZE = 200;
const ERROR_LINE_FAILED = 'Error provider -> Stringify failed.';

/** The log, and the application-wide error handler. */
@Injectable({ providedIn: 'root' })
export class LogProvider implements ErrorHandler {
  readonly #ring = inject(ErrorQueueProvider);
  #isMuted = false;

  log(value: unknown, consoleOnly = false): void {
    if (this.#isMuted || (consoleOnly && environment.production)) return;
    const safe = toLoggable(value);
    if (!environment.production) console.log(timeOfDay(), safe);
    if (consoleOnly) return;

    this.#ring.logged.next(safe);
    // `loggable` only estimates the length, and escaped characters make the text longer, so it is
    // cut once more.
    this.#ring.Logs.push(`${timeOfDay()} Log message: ${stringify(safe).slice(0, MAX_LOGGED_LENGTH)}`);
    // Drops one line at most, so errors that were added on top do not cost the ring its older
    // lines at once.
    if (this.#ring.Logs.length > RING_SIZE) this.#ring.Logs.shift();
  }

  /** For work in bulk, whose lines would cost more than the work and push all others out of the ring. Errors are kept. */
  muted<T>(work: () => T): T {
    // Restores the former state rather than false, or a nested call would end the muting of the
    // outer one.
    const wasMuted = this.#isMuted;
    this.#isMuted = true;
    try {
      return work();
    } finally {
      this.#isMuted = wasMuted;
    }
  }

  handleError(error: unknown): void {
    try {
      // An Error is kept whole here, as `loggable` would reduce it to its message.
      const reported = error instanceof Error ? error : loggable(error);
      const message = maskTokens(errorMessage(reported));
      if (environment.isMobileApp && message.includes('readyState')) return;
      if (!environment.production) console.error(reported);
      const stack = stringify(loggable((error as Partial<Error> | null | undefined)?.stack));
      this.#ring.Logs.push(`${timeOfDay()} Error message: ${message} Error stack= ${stack}`);
      this.#ring.errorLogged.next(error);
    } catch {
      if (environment.production) this.#ring.errorLogged.next(new Error(ERROR_LINE_FAILED));
      else alert(ERROR_LINE_FAILED);
    }
  }
}

function toLoggable(value: unknown): unknown {
  try {
    return loggable(value);
  } catch {
    return 'stringify crashed on log';
  }
}

function timeOfDay(): string {
  return new Date().toTimeString().slice(0, 'HH:mm:ss'.length);
}
