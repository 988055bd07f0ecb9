import { inject, Injectable } from '@angular/core';
import { toQuery } from '@core/http/backend-call';
import type { CallOutcome } from '@core/http/call-outcome';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { momentIn } from '@core/state/store-times';
import { dayjs, type Dayjs } from '@core/utilities/dates';
import { fillAll } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { DailyTimeLog } from '@model/staff/daily-time-log';
import { shiftsBegunIn } from '@model/staff/shifts-begun';
import type { TimeLog } from '@model/staff/time-log';
import { map, type Observable } from 'rxjs';

/** A `TimeLog` as the back-end sends it. */
export interface TimeLogRecord {
  UserId: string;
  StoreId?: string;
  LogType: boolean;
  LogDateTime: string;
}

/** The body of the employee queries that name stores. Both days count in full. */
export function periodQuery(fromDate: Dayjs, toDate: Dayjs, UserId: string | null, StoreIds: readonly string[]) {
  return {
    FromDate: fromDate.startOf('day').toISOString(),
    ToDate: toDate.endOf('day').toISOString(),
    UserId,
    StoreIds,
  };
}

/** Reads clock-ins and clock-outs, and groups them by user and day. */
@Injectable()
export class TimesheetService {
  readonly #factory = inject(ModelFactory);
  readonly #http = inject(HttpServiceProvider);
  readonly #log = inject(LogProvider);
  readonly #state = inject(StateProvider);

  /** Of the user at the counter. One who has never clocked is answered with no record. */
  getLastTimeLog({ retryOnFailure = true } = {}): Observable<CallOutcome<TimeLogRecord>> {
    const query = toQuery({ userId: this.#state.currentStoreUser?.UserId });
    return this.#http.send({ method: 'GET', path: `TimeLogs/GetLastTimeLog?${query}`, retryOnFailure });
  }

  /** An empty `userId` stands for everybody. Null when the call failed. */
  getDailyTimeLogs(
    fromDate: Dayjs,
    toDate: Dayjs,
    userId: string,
    storeIds: readonly string[],
  ): Observable<DailyTimeLog[] | null> {
    // The days of all these stores, of which the others' hours are left out again.
    const everywhere = (reading: Dayjs) =>
      [reading, ...storeIds.map((id) => momentIn(this.#state, id, reading))].map((moment) => moment.valueOf());
    const first = dayjs(Math.min(...everywhere(fromDate.startOf('day'))));
    const last = dayjs(Math.max(...everywhere(toDate.endOf('day'))));
    // A shift may have ended in any store, also in one where whoever reads this does not work.
    const everyStore = this.#state.Company?.Stores.map(({ StoreId }) => StoreId) ?? storeIds;
    const query = periodQuery(first, last, userId, everyStore);
    const isWanted = ({ TimeLogs: [{ StoreTime }] }: DailyTimeLog) =>
      !StoreTime.isBefore(fromDate, 'day') && !StoreTime.isAfter(toDate, 'day');
    return this.#http
      .postObject<TimeLogRecord[]>('EmployeesReport/QueryTimeLogsByStoreIds', query)
      .pipe(
        map((records) =>
          Array.isArray(records) ? this.prepareDailyTimeLogs(records, storeIds).filter(isWanted) : null,
        ),
      );
  }

  /** With stores, only the shifts that began there. */
  prepareDailyTimeLogs(records: readonly TimeLogRecord[], storeIds?: readonly string[]): DailyTimeLog[] {
    const logs = inOrder(fillAll(this.#factory.createTimeLog, records));
    const days = this.groupByDay(storeIds ? shiftsBegunIn(storeIds, logs) : logs);
    this.#log.log(['Daily time logs: ', days]);
    return days;
  }

  /** The days stand in the order of their earliest logs. */
  groupByDay(logs: readonly TimeLog[]): DailyTimeLog[] {
    const days = new Map<string, DailyTimeLog>();
    for (const log of inOrder(logs)) {
      // By this store's clock, an evening further west would end on the next day and count for nothing.
      const { UserId, StoreTime } = log;
      const key = `${UserId} ${StoreTime.year()} ${StoreTime.month()} ${StoreTime.date()}`;
      const day =
        days.get(key) ??
        Object.assign(this.#factory.createDailyTimeLog(), { UserId, Date: StoreTime.format('dddd L') });
      day.TimeLogs.push(log);
      days.set(key, day);
    }
    for (const day of days.values()) day.calculateTotals();
    return [...days.values()];
  }
}

function inOrder(logs: readonly TimeLog[]): TimeLog[] {
  return logs.toSorted((a, b) => a.LogDateTime.valueOf() - b.LogDateTime.valueOf());
}
