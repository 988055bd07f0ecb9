import { inject, Injectable } from '@angular/core';
import type { Row } from '@core/storage/row';
import { Utilities } from '@core/utilities/utilities';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { Subscriber } from '@model/subscriber/subscriber';
import { sameId } from '@shared/records/same-id';
import { ContactQueries } from '../contact-queries';

type SentSchedule = Pick<Subscriber, 'SubscriberId' | 'IsRecurringTransaction'>;

const MOVED_BY_BILLING = ['LastProcessed', 'DueDateTime', 'NextDueDateTime', 'FailedAttempts'] as const;
/** Stands where a contact's id would. */
const EVERY_CONTACT = 'empty';

/** A subscriber may be billed while it is edited here. Old due dates that went back would have a period billed twice. */
@Injectable({ providedIn: 'root' })
export class SubscriberEdits {
  readonly #factory = inject(ModelFactory);
  readonly #queries = inject(ContactQueries);
  readonly #opened = new Map<string, Subscriber>();

  /** A copy to edit. Saving it is an update: the back-end finds the row by its GUID, and any `Id` will do. */
  open(listed: Subscriber): Subscriber {
    this.#opened.set(listed.SubscriberId, listed);
    return Object.assign(filled(this.#factory.createSubscriber(), listed), { Id: 1 });
  }

  /** Gives the edit what billing has moved meanwhile. False when the back-end does not answer. */
  async catchUp(edited: Subscriber): Promise<boolean> {
    const rows = await this.#read(edited, edited.ContactId);
    const opened = this.#opened.get(edited.SubscriberId);
    const stored = rows?.find((row) => sameId(row.SubscriberId, edited.SubscriberId));
    if (opened && stored) {
      const current = filled(this.#factory.createSubscriber(), stored);
      const untouched = MOVED_BY_BILLING.filter(
        (field) => Utilities.stringify(edited[field]) === Utilities.stringify(opened[field]),
      );
      Object.assign(edited, Object.fromEntries(untouched.map((field) => [field, current[field]])));
    }
    return !!rows;
  }

  /** The stored row of a schedule whose customer may have changed. Null when the back-end does not answer. */
  async find(schedule: SentSchedule): Promise<Row<Subscriber> | null | undefined> {
    const rows = await this.#read(schedule, EVERY_CONTACT);
    return rows && rows.find((row) => sameId(row.SubscriberId, schedule.SubscriberId));
  }

  #read({ IsRecurringTransaction }: SentSchedule, contactId = EVERY_CONTACT): Promise<Row<Subscriber>[] | null> {
    const query = { recurring: !!IsRecurringTransaction };
    return this.#queries.ask(`subscribers/ContactSubscriptions/${contactId}`, query);
  }
}
