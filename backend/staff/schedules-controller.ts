/*
 * Serves the roster's routes: reading up to a week of shifts, saving shifts and deleting them. The
 * schemas cut each date to its calendar day and turn an absent end into `NO_END`, so the handlers
 * can compare days as texts. Both writing routes leave `until` undefined for a single day and hand
 * the stretch on to the roster changes.
 */
import { z } from 'zod';
import { Refusal } from '../frame/errors';
import { route } from '../frame/route';
import { isKey, optionalText, parseList } from '../storage/fields';
import { ownStore, ownUser } from './company-members';
import { clearShifts, planShifts } from './roster-changes';
import { daysAfter, NO_END, schedulesBetween } from './schedules';

const day = z.iso.datetime().transform((anchor) => anchor.slice(0, 10));
const lastDay = z.preprocess((anchor) => (anchor === '' ? null : anchor), day.nullish()).transform((d) => d ?? NO_END);

const [hour, minute] = [z.int().min(0).max(24), z.int().min(0).max(59)];
const shift = z.object({ FromHour: hour, FromMin: minute, ToHour: hour, ToMin: minute });
/**
 * `parseList` yields nothing for broken JSON as well as for an empty list, so both are refused;
 * the text itself passes on unchanged.
 */
const shifts = z.string().refine((text) => parseList(text, shift).length > 0, 'Not a list of shifts');

export const scheduleRoutes = [
  route(
    'GET UserScheduleRanges/GetScheduleRanges',
    { params: { fromDate: day, toDate: day, userId: z.string().default(''), storeId: z.string().default('') } },
    (context, { fromDate, toDate, userId, storeId }) => {
      // The earlier day wins, so at most seven days are read, both ends included.
      const [last] = [toDate, daysAfter(fromDate, 6)].sort();
      const ranges = schedulesBetween({ ...context, storeId }, fromDate, last);
      // The word `null` may arrive in place of a user, and `isKey` alone would take it for a key.
      return isKey(userId) && userId !== 'null' ? ranges.filter(({ UserId }) => UserId === userId) : ranges;
    },
  ),

  // The new shifts are in the query; those of the body are the old ones.
  route(
    'POST UserScheduleRanges',
    {
      params: { weeklyRepeat: z.stringbool(), specificDate: lastDay, selectedDate: day, shifts },
      body: z.object({ UserId: z.string(), StoreId: optionalText }),
    },
    (context, { weeklyRepeat, specificDate, selectedDate, shifts, body }) => {
      const until = weeklyRepeat ? specificDate : undefined;
      // An end on the selected day itself is allowed and covers that one day.
      if (until && until < selectedDate) throw new Refusal('The shifts would end before they begin.');
      const stretch = { userId: ownUser(context, body.UserId), day: selectedDate, until };
      return planShifts(context, stretch, ownStore(context, body.StoreId ?? context.storeId), shifts);
    },
  ),

  route(
    'POST UserScheduleRanges/DeleteSchedule',
    {
      params: { deleteUpcomingShifts: z.stringbool(), selectedDate: day },
      body: z.object({ UserId: z.string(), StoreId: optionalText, EndDate: lastDay }),
    },
    (context, { deleteUpcomingShifts, selectedDate, body }) => {
      const until = deleteUpcomingShifts ? body.EndDate : undefined;
      clearShifts(context, { userId: body.UserId, day: selectedDate, until }, body.StoreId);
      return true;
    },
  ),
];
