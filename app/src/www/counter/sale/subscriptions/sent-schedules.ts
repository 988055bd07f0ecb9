import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { LogProvider } from '@core/log/log-provider';
import { escapeHtml } from '@core/utilities/escape-html';
import type { Transaction } from '@model/transaction/transaction';
import { SubscriberEdits } from '@www/counter/contacts/subscribers/subscriber-edits';

/** A schedule that seemed to fail may be stored. When its sale then ends in another way, the cashier is told. */
@Injectable({ providedIn: 'root' })
export class SentSchedules {
  readonly #dialogs = inject(DialogProvider);
  readonly #edits = inject(SubscriberEdits);
  readonly #log = inject(LogProvider);

  async followUp({ sentSchedule }: Transaction): Promise<void> {
    if (!sentSchedule) return;
    const stored = await this.#edits.find(sentSchedule).catch((error: unknown) => this.#log.handleError(error));
    if (stored) {
      const text = `"${stored.Name}" was saved after all. Do not create it again. If it should not stand, correct it on the customer's page.`;
      this.#dialogs.showWarning('Schedule saved', escapeHtml(text));
    } else if (stored === null) {
      const text = "It may have been saved all the same. Please check the customer's page before creating it again.";
      this.#dialogs.showWarning('Schedule may be saved', text);
    }
  }
}
