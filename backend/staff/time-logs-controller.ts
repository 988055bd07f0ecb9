/*
 * Serves the routes that read a user's latest time log and add, change or delete logs. Adding and
 * changing settle the store through `ownStore`, with the request's or the record's store when the
 * body names none. A clock-out that carries a clock-in time from another day gets up to two more
 * logs around midnight in the store's time zone.
 */
import dayjs from 'dayjs';
import timezone from 'dayjs/plugin/timezone';
import utc from 'dayjs/plugin/utc';
import { z } from 'zod';
import type { StoreContext } from '../frame/context';
import { Refusal } from '../frame/errors';
import { route } from '../frame/route';
import { deleteRoute } from '../settings/record-routes';
import { keyOrNull, optionalDateTime, optionalText } from '../storage/fields';
import { zoneOfStore } from '../stores/store-zone';
import { ownStore, ownUser } from './company-members';
import { daysAfter } from './schedules';
import { type TimeLog, timeLogs } from './time-logs';

dayjs.extend(utc);
dayjs.extend(timezone);

const timeLog = z.object({
  TimeLogId: optionalText,
  UserId: z.string(),
  StoreId: optionalText,
  LogType: z.boolean(),
  LogDateTime: optionalDateTime,
  AnotherDayLoggedInDateTime: optionalDateTime,
});

export const timeLogRoutes = [
  route('GET TimeLogs/GetLastTimeLog', { params: { userId: z.string() } }, (context, { userId }) =>
    timeLogs
      .childrenOf(context, userId)
      .sort((a, b) => a.LogDateTime.localeCompare(b.LogDateTime))
      .at(-1),
  ),

  route('POST TimeLogs', { body: timeLog }, (context, { body }) => {
    // A repeated post returns the stored log here, before it could be split a second time.
    const stored = timeLogs.find(context, body.TimeLogId);
    if (stored) return stored;

    const store = { ...context, storeId: ownStore(context, keyOrNull(body.StoreId) ?? context.storeId) };
    const log = timeLogs.create(store, {
      ...body,
      UserId: ownUser(context, body.UserId),
      LogDateTime: body.LogDateTime ?? context.now,
    });
    // `store` is passed on rather than `context`, so that the log's own store decides the zone.
    if (!log.LogType && body.AnotherDayLoggedInDateTime) splitAtMidnight(store, log, body.AnotherDayLoggedInDateTime);
    return log;
  }),

  route('PUT TimeLogs/:id', { body: timeLog }, (context, { body }) => {
    // The key comes from the body; the one in the path is not read.
    const stored = timeLogs.find(context, body.TimeLogId);
    if (!stored) throw new Refusal('The record no longer exists.');
    const StoreId = ownStore(context, keyOrNull(body.StoreId) ?? stored.StoreId);
    const changes = { LogType: body.LogType, LogDateTime: body.LogDateTime ?? stored.LogDateTime };
    return timeLogs.update(context, { ...stored, StoreId }, changes);
  }),

  deleteRoute(timeLogs),
];

/** Hours are counted day by day. The first day ends just before midnight, which itself belongs to the next. */
function splitAtMidnight(context: StoreContext, { UserId, LogDateTime }: TimeLog, clockedInAt: string): void {
  const timeZone = zoneOfStore(context);
  const nextDay = daysAfter(dayjs(clockedInAt).tz(timeZone).format('YYYY-MM-DD'), 1);
  // In New York, 02:00Z on 8 January is still 7 January, so midnight is 05:00Z and the logs fall
  // at 04:59:59.999Z and 05:01Z.
  const midnight = dayjs.tz(nextDay, timeZone).valueOf();
  const [endOfDay, resumed] = [midnight - 1, midnight + 60_000].map((time) => new Date(time).toISOString());

  // Each log is written only if it lies before the clock-out: one at 05:00:30Z adds just the
  // first.
  if (endOfDay < LogDateTime) timeLogs.create(context, { UserId, LogType: false, LogDateTime: endOfDay });
  if (resumed < LogDateTime) timeLogs.create(context, { UserId, LogType: true, LogDateTime: resumed });
}
