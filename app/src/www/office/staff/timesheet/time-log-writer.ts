import { inject, Injectable } from '@angular/core';
import { newGuid } from '@core/utilities/guid';
import { ModelFactory } from '@model/model-factory';
import type { TimeLog } from '@model/staff/time-log';
import { RecordWriter } from '@shared/records/record-writer';

const SAVE_FAILED = 'Error saving time log. Please try again later.';

export type TimeLogFields = Partial<
  Pick<TimeLog, 'TimeLogId' | 'UserId' | 'StoreId' | 'LogType' | 'LogDateTime' | 'AnotherDayLoggedInDateTime'>
>;

/** Gives the log as it was stored, or null once the user has been told why not. */
@Injectable({ providedIn: 'root' })
export class TimeLogWriter {
  readonly #factory = inject(ModelFactory);
  readonly #writer = inject(RecordWriter);
  /** The ids of logs that may have been stored, by what they say: trying again must not add a second one. */
  readonly #unconfirmed = new Map<string, string>();

  /** The back-end stamps the time and the store that are left out. With its own id, a resent log is stored once. */
  async add(fields: TimeLogFields, failed = SAVE_FAILED): Promise<TimeLog | null> {
    const entry = JSON.stringify(fields);
    const TimeLogId = this.#unconfirmed.get(entry) ?? newGuid();
    this.#unconfirmed.set(entry, TimeLogId);
    const log = Object.assign(this.#factory.createTimeLog(), { TimeLogId, Revision: 1 }, fields);
    const saved = await this.#writer.save(log, { failed });
    if (saved) this.#unconfirmed.delete(entry);
    return saved?.record ?? null;
  }

  async change(log: TimeLog, changes: TimeLogFields): Promise<TimeLog | null> {
    const saved = await this.#writer.save<TimeLog>(this.#writer.open(log), { changes, failed: SAVE_FAILED });
    return saved?.record ?? null;
  }
}
