import { inject, Injectable } from '@angular/core';
import {
  MatSnackBar,
  type MatSnackBarConfig,
  type MatSnackBarRef,
  type MatSnackBarVerticalPosition,
  type TextOnlySnackBar,
} from '@angular/material/snack-bar';

const TIMEOUT = 3000;
/** What the next toast replaces sooner has not been read, and stays above the newer text if it must be. */
const READING_MS = 2000;

export type ToastRef = MatSnackBarRef<TextOnlySnackBar>;

interface ToastOptions {
  action?: string;
  duration?: number;
  verticalPosition?: MatSnackBarVerticalPosition;
}

/** Short notices. A duration of 0 keeps a toast until it is dismissed or replaced. */
@Injectable({ providedIn: 'root' })
export class ToastProvider {
  readonly #snackBar = inject(MatSnackBar);
  #unread: { message: string; since: number; toast: ToastRef }[] = [];

  toast(
    message: string,
    action = '',
    duration = TIMEOUT,
    verticalPosition: MatSnackBarVerticalPosition = 'bottom',
  ): ToastRef {
    return this.#open(message, action, { duration, verticalPosition });
  }

  toastError(
    message: string,
    action = '',
    duration = TIMEOUT,
    verticalPosition: MatSnackBarVerticalPosition = 'bottom',
  ): ToastRef {
    return this.toastUntilRead(message, { action, duration, verticalPosition });
  }

  /** For a notice that must be read although others may follow at once. */
  toastUntilRead(
    message: string,
    { action = '', duration = TIMEOUT, verticalPosition = 'bottom' }: ToastOptions = {},
  ): ToastRef {
    const toast = this.#open(message, action, { duration, verticalPosition });
    this.#unread.push({ message, since: performance.now(), toast });
    return toast;
  }

  /** Its text no longer holds, so no later toast repeats it. */
  withdraw(toast: ToastRef | undefined): void {
    this.#unread = this.#unread.filter((notice) => notice.toast !== toast);
    toast?.dismiss();
  }

  #open(message: string, action: string, config: MatSnackBarConfig & { duration: number }): ToastRef {
    const now = performance.now();
    this.#unread = this.#unread.filter((notice) => notice.message !== message && now - notice.since < READING_MS);
    const lines = [...this.#unread.map((notice) => notice.message), message];
    const duration = config.duration && config.duration + this.#unread.length * TIMEOUT;
    const panelClass = config.verticalPosition === 'top' ? ['toast', 'at-top'] : 'toast';
    return this.#snackBar.open(lines.join('\n'), action, { ...config, duration, panelClass });
  }
}
