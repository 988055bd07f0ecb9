/*
 * Empties the whole catalogue after one confirmation. The back-end deletes first, and the items
 * held on this device go only once it has answered true, so a failed or refused request leaves the
 * lists and the register layouts as they were.
 */
import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { Busy } from '@core/state/busy';
import { NOT_DELETED } from '@shared/records/record-writer';
import { HeldItems } from './held-items';

@Injectable({ providedIn: 'root' })
export class CatalogueDeletion {
  readonly #busy = inject(Busy);
  readonly #dialogs = inject(DialogProvider);
  readonly #held = inject(HeldItems);
  readonly #http = inject(HttpServiceProvider);
  readonly #toasts = inject(ToastProvider);

  /** Asks, then deletes every item of the store. Tells whether they are gone. */
  async deleteAll(title: string, text: string): Promise<boolean> {
    if (!(await this.#dialogs.confirm({ title, text, yes: 'Yes, delete all items' }))) return false;

    // Three answers are told apart: null is reported as a failure, true as done, and anything else
    // as a refusal because of transactions.
    const reply = await this.#busy.during(this.#http.delete('items/deleteall', ''));
    if (reply === null) {
      this.#toasts.toastError(NOT_DELETED);
    } else if (reply === true) {
      // The filter matches each held item, so the layouts lose their copies in the same step.
      this.#held.remove(() => true);
      this.#toasts.toast('All items deleted successfully.');
    } else {
      this.#dialogs.showMessage(
        'Cannot remove all items',
        'You have some transactions that prevent all items to be deleted. Please remove all transactions and try again.',
        'OK',
      );
    }
    // Declining, a failure and a refusal all give false, so a caller can act on true alone.
    return reply === true;
  }
}
