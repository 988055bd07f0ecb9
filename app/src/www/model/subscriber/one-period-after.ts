import type { Dayjs } from '@core/utilities/dates';
import type { Subscriber } from './subscriber';

type Interval = Pick<Subscriber, 'Days' | 'Months' | 'Years'>;

/** A schedule that began on the 31st comes back to that day after a shorter month. */
export function onePeriodAfter(due: Dayjs, { Days, Months, Years }: Interval, firstDay: number): Dayjs {
  const next = due.add(Days, 'days').add(Months, 'months').add(Years, 'years');
  const wasCutShort = !Days && due.date() === due.daysInMonth() && due.date() < firstDay;
  return wasCutShort ? next.date(Math.min(firstDay, next.daysInMonth())) : next;
}

/** The first date of the schedule after that moment. */
export function firstDueAfter(moment: Dayjs, due: Dayjs, interval: Interval, firstDay = due.date()): Dayjs {
  if (!(interval.Days || interval.Months || interval.Years)) return due;
  let next = due;
  while (next.valueOf() <= moment.valueOf()) next = onePeriodAfter(next, interval, firstDay);
  return next;
}
