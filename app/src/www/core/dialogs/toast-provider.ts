import { inject, Injectable } from '@angular/core';
import {
  MatSnackBar,
  type MatSnackBarConfig,
  type MatSnackBarRef,
  type MatSnackBarVerticalPosition,
  type TextOnlySnackBar,
} from '@angular/material/snack-bar';

const TIMEOUT = 3000;
/** A failure that the next toast replaces sooner has not been read, and stays above the newer text. */
const READING_MS = 2000;

export type ToastRef = MatSnackBarRef<TextOnlySnackBar>;

/** Short notices. A duration of 0 keeps a toast until it is dismissed or replaced. */
@Injectable({ providedIn: 'root' })
export class ToastProvider {
  readonly #snackBar = inject(MatSnackBar);
  #failures: { message: string; since: number }[] = [];

  toast(message: string, action = '', duration = TIMEOUT): ToastRef {
    return this.#open(message, action, { duration, panelClass: 'toast' });
  }

  toastError(
    message: string,
    action = '',
    duration = TIMEOUT,
    verticalPosition: MatSnackBarVerticalPosition = 'bottom',
  ): ToastRef {
    const toast = this.#open(message, action, {
      duration,
      panelClass: verticalPosition === 'top' ? ['toast', 'at-top'] : 'toast',
      verticalPosition,
    });
    this.#failures.push({ message, since: performance.now() });
    return toast;
  }

  #open(message: string, action: string, config: MatSnackBarConfig & { duration: number }): ToastRef {
    const now = performance.now();
    const unread = this.#failures.filter((failure) => failure.message !== message && now - failure.since < READING_MS);
    this.#failures = unread;
    const lines = [...unread.map((failure) => failure.message), message];
    const duration = config.duration && config.duration + unread.length * TIMEOUT;
    return this.#snackBar.open(lines.join('\n'), action, { ...config, duration });
  }
}
