import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { StateProvider } from '@core/state/state-provider';
import { escapeHtml } from '@core/utilities/escape-html';
import type { Contact } from '@model/contact/contact';
import { fillAll } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { Subscriber } from '@model/subscriber/subscriber';
import { RecordWriter } from '@shared/records/record-writer';
import { ContactQueries } from '../contact-queries';

/** The orders and bills of a customer who was deleted would go on, and nobody would notice. */
@Injectable({ providedIn: 'root' })
export class SchedulePause {
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #queries = inject(ContactQueries);
  readonly #state = inject(StateProvider);
  readonly #writer = inject(RecordWriter);

  /** Pauses the customer's subscriptions and recurring transactions, and tells of each. */
  async pauseAll({ ContactId, DisplayName }: Contact): Promise<void> {
    const path = `subscribers/ContactSubscriptions/${ContactId}`;
    const lists = await Promise.all([true, false].map((recurring) => this.#queries.ask<object[]>(path, { recurring })));
    const found = lists.flatMap((rows) => fillAll(this.#factory.createSubscriber, rows ?? []));
    const active = found.filter(({ IsActive }) => IsActive);
    const paused = new Set<Subscriber>();
    for (const subscriber of active) if (await this.#pause(subscriber)) paused.add(subscriber);

    const named = (listed: Subscriber[]) => listed.map(({ Name }) => `"${Name}"`).join(', ');
    const [done, left] = [active.filter((one) => paused.has(one)), active.filter((one) => !paused.has(one))];
    const lines = [
      done.length &&
        `Paused, since ${DisplayName} was deleted: ${named(done)}. Whoever restores the customer has to set this to active again.`,
      left.length && `Still active: ${named(left)}. Please pause this in the reports of the store that it belongs to.`,
      lists.includes(null) &&
        `It could not be checked whether ${DisplayName} has recurring transactions or subscriptions. Please look in the reports.`,
    ].filter((line) => typeof line === 'string');
    if (lines.length) this.#dialogs.showWarning('Recurring transactions', lines.map(escapeHtml).join('<br/><br/>'));
  }

  /** Only the store that owns a schedule can change it. */
  async #pause(subscriber: Subscriber): Promise<boolean> {
    if (subscriber.StoreId !== this.#state.Store?.StoreId) return false;
    return !!(await this.#writer.save(this.#writer.open(subscriber), { changes: { IsActive: false } }));
  }
}
