import type { Dayjs } from '@core/utilities/dates';
import { escapeHtml } from '@core/utilities/escape-html';
import { merge, mergedList, type Versions } from '@core/utilities/merge';
import type { Shift, UserScheduleRange } from '@model/staff/user-schedule-range';

const HOURS_A_DAY = 24;

const startOf = ({ FromHour, FromMin }: Shift) => FromHour * 60 + FromMin;
const endOf = ({ ToHour, ToMin }: Shift) => ToHour * 60 + ToMin;

/** Both devices' changes. */
export function mergedShifts(versions: Versions<Shift[]>): Shift[] {
  return mergedList(versions, { mergeEntry: (shift) => [mergedShift(shift)] });
}

/** When both have moved the same start or end, ours holds: half of each would be a shift that nobody planned. */
function mergedShift(versions: Versions<Shift>): Shift {
  const { opened, edited, stored } = versions;
  const isContested = [startOf, endOf].some((timeOf) => new Set([opened, edited, stored].map(timeOf)).size === 3);
  return isContested ? edited : merge(versions);
}

/** Nine to five for the first; then two hours, after a break of one. */
export function shiftAfter(last: Shift | undefined): Shift {
  const onTheClock = (hour: number) => (hour > HOURS_A_DAY ? hour - HOURS_A_DAY : hour);
  const [FromHour, ToHour] = last ? [last.ToHour + 1, last.ToHour + 3].map(onTheClock) : [9, 17];
  return { FromHour, FromMin: 0, ToHour, ToMin: 0 };
}

export function shiftErrors(shifts: readonly Shift[]): string[] {
  return shifts.flatMap((shift, index) => {
    const isReversed = startOf(shift) >= endOf(shift);
    const overlaps = index > 0 && endOf(shifts[index - 1]) > startOf(shift);
    return [
      ...(isReversed ? [`Shift ${index + 1}: start time must be before end time.`] : []),
      ...(overlaps ? [`Shift ${index + 1} must starts after the end of shift ${index}`] : []),
    ];
  });
}

/** A range that ends on the day is a one-off. */
export function repeatsAfter({ EndDate }: Pick<UserScheduleRange, 'EndDate'>, day: Dayjs): boolean {
  return !EndDate?.isSame(day, 'day');
}

/** What a change of upcoming shifts reaches: "Ann's Sunday schedule up to 02/03/2031.", as HTML. */
export function upcomingShifts(displayName: string, day: Dayjs, until: Dayjs | null | undefined): string {
  const weekday = day.locale('en').format('dddd');
  return `${escapeHtml(displayName)}'s ${weekday} schedule${until ? ` up to ${until.format('L')}` : ''}.`;
}
