import { inject, Injectable } from '@angular/core';
import { newGuid } from '@core/utilities/guid';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { TimeLog } from '@model/staff/time-log';

export const SAVE_FAILED = 'Error saving time log. Please try again later.';

export type TimeLogFields = Partial<
  Pick<TimeLog, 'TimeLogId' | 'UserId' | 'StoreId' | 'LogType' | 'LogDateTime' | 'AnotherDayLoggedInDateTime'>
>;

/** Gives the log as it was stored, or null. Nothing on the screen changes before the back-end has answered. */
@Injectable({ providedIn: 'root' })
export class TimeLogWriter {
  readonly #factory = inject(ModelFactory);
  /** The ids of logs that may have been stored, by what they say: trying again must not add a second one. */
  readonly #unconfirmed = new Map<string, string>();

  /** The back-end stamps the time and the store that are left out. With its own id, a resent log is stored once. */
  async add(fields: TimeLogFields): Promise<TimeLog | null> {
    const entry = JSON.stringify(fields);
    const TimeLogId = this.#unconfirmed.get(entry) ?? newGuid();
    this.#unconfirmed.set(entry, TimeLogId);
    const log = await this.#save(Object.assign(this.#factory.createTimeLog(), { TimeLogId, Revision: 1 }, fields));
    if (log) this.#unconfirmed.delete(entry);
    return log;
  }

  /** Any `Id` marks a log as stored; the back-end finds it by its `TimeLogId`. */
  change(log: TimeLog, changes: TimeLogFields): Promise<TimeLog | null> {
    return this.#save(Object.assign(filled(this.#factory.createTimeLog(), log), changes, { Id: 1 }));
  }

  async #save(log: TimeLog): Promise<TimeLog | null> {
    const { kind, reply } = await log.saveWithOutcome({ cloudOnly: true });
    return kind === 'answered' && reply ? filled(this.#factory.createTimeLog(), reply) : null;
  }
}
