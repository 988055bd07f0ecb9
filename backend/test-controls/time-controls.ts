import dayjs from 'dayjs';
import { z } from 'zod';
import { doDueWork } from '../clock';
import { holdLedgers, releaseLedgers } from '../ledgers/ledger';
import { control } from './control';

/** The same time of a later day, and at least 24 hours for each: the day on which the clocks go forward has only 23. */
function daysAfter(now: string, days: number): string {
  const [sameTime, wholeDays] = [dayjs(now).add(days, 'days'), dayjs(now).add(days * 24, 'hours')];
  return (sameTime.isAfter(wholeDays) ? sameTime : wholeDays).toISOString();
}

export const timeControls = {
  advance: control({ days: z.number() }, (context, { days }) =>
    doDueWork({ ...context, now: daysAfter(context.now, days) }),
  ),
  holdLedgers: control({}, holdLedgers),
  releaseLedgers: control({}, releaseLedgers),
};
