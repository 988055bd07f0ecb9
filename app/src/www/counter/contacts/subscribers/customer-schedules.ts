/*
 * Finds all schedules of one customer, recurring transactions and subscriptions alike, and either
 * switches them to inactive or moves their template to a new address. Both public methods start
 * from the same lookup, which also says when part of it got no answer. Schedules of the current
 * store are written one by one through the record writer. What could not be done here is named in
 * a single warning at the end, so that the user can finish it by hand. Nothing about a customer is
 * kept between calls.
 */
import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { StateProvider } from '@core/state/state-provider';
import { escapeHtml } from '@core/utilities/escape-html';
import type { Contact } from '@model/contact/contact';
import { fillAll } from '@model/entity';
import { parseRecord } from '@model/json-twins';
import { ModelFactory } from '@model/model-factory';
import type { Subscriber } from '@model/subscriber/subscriber';
import { GoogleMapService } from '@shared/address/google-map-service';
import { RecordWriter } from '@shared/records/record-writer';
import { ContactQueries } from '../contact-queries';
import { followMove, type Move } from '../moved-address';

const TITLE = 'Recurring transactions';

const named = (schedules: Subscriber[]) => schedules.map(({ Name }) => `"${Name}"`).join(', ');

/** A customer's subscriptions and recurring transactions go on as they were made, whatever becomes of the customer. */
@Injectable({ providedIn: 'root' })
export class CustomerSchedules {
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #maps = inject(GoogleMapService);
  readonly #queries = inject(ContactQueries);
  readonly #state = inject(StateProvider);
  readonly #writer = inject(RecordWriter);

  /** Pauses those of a deleted customer, and tells of each: nobody would notice their orders and bills. */
  async pauseAll(customer: Contact): Promise<void> {
    const { found, unchecked } = await this.#schedulesOf(customer);
    const active = found.filter(({ IsActive }) => IsActive);
    const paused = new Set<Subscriber>();
    // The saves run one after another. A schedule of another store, or one whose save gives
    // nothing back, stays out of the set and is reported as still active.
    for (const subscriber of active) if (await this.#pause(subscriber)) paused.add(subscriber);

    const [done, left] = [active.filter((one) => paused.has(one)), active.filter((one) => !paused.has(one))];
    // An empty list gives 0 and a complete lookup gives false. `#warn` drops both, so only the
    // parts that apply are shown.
    this.#warn([
      done.length &&
        `Paused, since ${customer.DisplayName} was deleted: ${named(done)}. Whoever restores the customer has to set this to active again.`,
      left.length && `Still active: ${named(left)}. Please pause this in the reports of the store that it belongs to.`,
      unchecked,
    ]);
  }

  /** Offers to change those that would go on to the address where the customer lived before. */
  async offerMove(customer: Contact, move: Move): Promise<void> {
    const { found, unchecked } = await this.#schedulesOf(customer);
    // The test works on a fresh parse of the stored JSON, because nothing may change before the
    // user has agreed. A template that gives no record counts as an empty one.
    const behind = found.filter(({ TransactionCopy }) => followMove(parseRecord(TransactionCopy) ?? {}, move));
    const [own, others] = [behind.filter((one) => this.#isOwn(one)), behind.filter((one) => !this.#isOwn(one))];

    // It is mostly found by the time of the answer, and must not hold that up.
    if (behind.length && !move.to.Latitude) this.#maps.locate(move.to).subscribe();

    const stillGoing = (schedules: Subscriber[]) => `Still going to ${move.from.trim()}: ${named(schedules)}.`;
    const text = `${stillGoing(own)} Change this to ${move.to.getText().trim()}? Orders that were made already keep their address.`;
    const question = { title: TITLE, text: escapeHtml(text), yes: 'Change address', no: 'Keep as it is' };
    // Without schedules of its own the store is asked nothing, but the warning about the others
    // still follows. A no leaves all templates as they are.
    if (own.length && (await this.#dialogs.confirm(question)))
      for (const subscriber of own) await this.#redirect(subscriber, move);
    this.#warn([
      others.length && `${stillGoing(others)} Please change this in the reports of the store that it belongs to.`,
      unchecked,
    ]);
  }

  async #schedulesOf({ ContactId, DisplayName }: Contact) {
    const path = `subscribers/ContactSubscriptions/${ContactId}`;
    // One request asks for recurring transactions and one for subscriptions, both at once. If the
    // first gives null and the second two rows, `found` holds those two and `unchecked` holds the
    // notice, so a partial answer is still used.
    const lists = await Promise.all([true, false].map((recurring) => this.#queries.ask<object[]>(path, { recurring })));
    return {
      found: lists.flatMap((rows) => fillAll(this.#factory.createSubscriber, rows ?? [])),
      unchecked:
        lists.includes(null) &&
        `It could not be checked whether ${DisplayName} has recurring transactions or subscriptions. Please look in the reports.`,
    };
  }

  /** Only the store that owns a schedule can change it. */
  #isOwn({ StoreId }: Subscriber): boolean {
    return StoreId === this.#state.Store?.StoreId;
  }

  async #pause(subscriber: Subscriber): Promise<boolean> {
    if (!this.#isOwn(subscriber)) return false;
    // Only `IsActive` is handed over as a change. The result becomes a boolean that `pauseAll`
    // sorts by.
    return !!(await this.#writer.save(this.#writer.open(subscriber), { changes: { IsActive: false } }));
  }

  async #redirect(subscriber: Subscriber, move: Move): Promise<void> {
    const copy = this.#writer.open(subscriber);
    // The move is applied to the opened copy, and a copy that it does not concern is not saved.
    if (copy.Transaction && followMove(copy.Transaction, move)) await this.#writer.save(copy);
  }

  #warn(lines: (string | number | false)[]): void {
    const texts = lines.filter((line) => typeof line === 'string');
    // Each text is escaped before joining, since names may contain markup characters while the
    // line breaks between the texts must remain markup. With no texts left, no dialog opens.
    if (texts.length) this.#dialogs.showWarning(TITLE, texts.map(escapeHtml).join('<br/><br/>'));
  }
}
