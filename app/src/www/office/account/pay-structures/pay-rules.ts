import { dayjs, type Dayjs } from '@core/utilities/dates';
import type { PayStructureRule } from '@model/company/employee-pay-structure';

type RuleType = PayStructureRule['RuleType'];

/** A calendar day is kept as its midnight in UTC, so that it is the same day wherever it is read. */
export function storedDay(localDay: Dayjs): string {
  return `${localDay.locale('en').format('YYYY-MM-DD')}T00:00:00.000Z`;
}

export function newRule(RuleType: RuleType, day = 0): PayStructureRule {
  const ownFields: Record<RuleType, Partial<PayStructureRule>> = {
    'Day of week': { DayOfWeek: day },
    'Specific date': { Date: storedDay(dayjs()) },
    'Daily overtime': { DailyOverTime: 8 },
    'Weekly overtime': { WeeklyOverTime: 40 },
  };
  return { RuleType, Rate: 50, ...ownFields[RuleType] };
}
