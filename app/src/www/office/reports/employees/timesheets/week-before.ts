import { startOfWeek } from '@core/utilities/weeks';
import { forkJoin, map, type Observable } from 'rxjs';
import type { Days } from '../../frame/report-range';
import type { PayRules } from './wages';

/**
 * Loads a report's days and, where overtime counts by the week, those of its first week that lie before it: a wage must
 * not depend on where the report begins.
 */
export function loadWithWeekBefore<Reply>(
  days: Days,
  { EmployeePayStructures, firstDayOfWeek }: PayRules,
  load: (days: Days) => Observable<Reply | null>,
): Observable<[reply: Reply, weekBefore?: Reply] | null> {
  const firstDay = startOfWeek(days.from, firstDayOfWeek);
  const countsWeeks = EmployeePayStructures.some(({ Rules }) =>
    Rules.some(({ RuleType }) => RuleType === 'Weekly overtime'),
  );
  if (!countsWeeks || !firstDay.isBefore(days.from, 'day')) return load(days).pipe(map((reply) => reply && [reply]));

  const before = { from: firstDay, to: days.from.subtract(1, 'day').endOf('day') };
  return forkJoin([load(days), load(before)]).pipe(map(([reply, earlier]) => reply && earlier && [reply, earlier]));
}
