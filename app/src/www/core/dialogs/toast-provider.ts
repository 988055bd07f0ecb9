import { inject, Injectable } from '@angular/core';
import {
  MatSnackBar,
  type MatSnackBarRef,
  type MatSnackBarVerticalPosition,
  type TextOnlySnackBar,
} from '@angular/material/snack-bar';

const TIMEOUT = 3000;

export type ToastRef = MatSnackBarRef<TextOnlySnackBar>;

/** One-line notices. A duration of 0 keeps a toast until it is dismissed or replaced. */
@Injectable({ providedIn: 'root' })
export class ToastProvider {
  readonly #snackBar = inject(MatSnackBar);

  toast(message: string, action = '', duration = TIMEOUT): ToastRef {
    return this.#snackBar.open(message, action, { duration, panelClass: 'toast' });
  }

  toastError(
    message: string,
    action = '',
    duration = TIMEOUT,
    verticalPosition: MatSnackBarVerticalPosition = 'bottom',
  ): ToastRef {
    return this.#snackBar.open(message, action, {
      duration,
      panelClass: verticalPosition === 'top' ? ['toast', 'at-top'] : 'toast',
      verticalPosition,
    });
  }
}
