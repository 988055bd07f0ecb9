/*
 * Looks up whether a schedule that was sent earlier has reached the back-end, and warns the
 * cashier about it. `followUp` takes the note that the sale carries and passes it to `find`, whose
 * three outcomes lead to different messages: a row, null or undefined.
 */
import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { LogProvider } from '@core/log/log-provider';
import type { Row } from '@core/storage/row';
import { escapeHtml } from '@core/utilities/escape-html';
import { ModelFactory } from '@model/model-factory';
import type { Subscriber } from '@model/subscriber/subscriber';
import type { Transaction } from '@model/transaction/transaction';
import { StoredRecords } from '@shared/records/stored-records';

/** A schedule that seemed to fail may be stored. When its sale then ends in another way, the cashier is told. */
@Injectable({ providedIn: 'root' })
export class SentSchedules {
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #log = inject(LogProvider);
  readonly #stored = inject(StoredRecords);

  /** Null when the back-end does not answer. */
  async find(schedule: Pick<Subscriber, 'SubscriberId' | 'IsRecurringTransaction'>) {
    const { SubscriberId, IsRecurringTransaction } = schedule;
    // The search takes a model object, so an empty subscriber is given just the two fields that
    // identify the schedule.
    const sought = Object.assign(this.#factory.createSubscriber(), { SubscriberId, IsRecurringTransaction });
    return (await this.#stored.find(sought)) as Row<Subscriber> | null | undefined;
  }

  async followUp({ sentSchedule }: Transaction): Promise<void> {
    // A sale that never sent a schedule has nothing to look up, so callers need not check first.
    if (!sentSchedule) return;
    const stored = await this.find(sentSchedule).catch((error: unknown) => this.#log.handleError(error));
    if (stored) {
      const text = `"${stored.Name}" was saved after all. Do not create it again. If it should not stand, correct it on the customer's page.`;
      // The name is free text, so it is escaped before it goes into the dialog.
      this.#dialogs.showWarning('Schedule saved', escapeHtml(text));
    } else if (stored === null) {
      // Null leaves the question open, so the cashier is asked to check. Undefined matches neither
      // branch and shows nothing.
      const text = "It may have been saved all the same. Please check the customer's page before creating it again.";
      this.#dialogs.showWarning('Schedule may be saved', text);
    }
  }
}
