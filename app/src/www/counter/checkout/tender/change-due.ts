/*
 * Shows the cashier, in a message, the change to hand back, formatted as currency.
 */
import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';

@Injectable({ providedIn: 'root' })
export class ChangeDue {
  readonly #dialogs = inject(DialogProvider);
  readonly #utilities = inject(UtilitiesProvider);

  /** Tells the cashier what to hand back, if anything. */
  show(change: number): void {
    // Zero shows nothing; a negative amount would still be shown.
    if (change)
      this.#dialogs.showMessage(`Total change due: ${this.#utilities.formatCurrency(change, true)}`, '', 'OK');
  }
}
