import type { Dayjs } from '@core/utilities/dates';
import type { Subscriber } from './subscriber';

/** A schedule that began on the 31st comes back to that day after a shorter month. */
export function onePeriodAfter(
  due: Dayjs,
  { Days, Months, Years }: Pick<Subscriber, 'Days' | 'Months' | 'Years'>,
  firstDay: number,
): Dayjs {
  const next = due.add(Days, 'days').add(Months, 'months').add(Years, 'years');
  const wasCutShort = !Days && due.date() === due.daysInMonth() && due.date() < firstDay;
  return wasCutShort ? next.date(Math.min(firstDay, next.daysInMonth())) : next;
}
