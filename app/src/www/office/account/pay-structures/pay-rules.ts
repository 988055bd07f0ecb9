/*
 * Makes a new pay rule with starting values that suit its type.
 */
import { dayjs } from '@core/utilities/dates';
import { storedDay } from '@core/utilities/stored-days';
import type { PayStructureRule } from '@model/company/employee-pay-structure';

type RuleType = PayStructureRule['RuleType'];

export function newRule(RuleType: RuleType, day = 0): PayStructureRule {
  const ownFields: Record<RuleType, Partial<PayStructureRule>> = {
    'Day of week': { DayOfWeek: day },
    'Specific date': { Date: storedDay(dayjs()) },
    'Daily overtime': { DailyOverTime: 8 },
    'Weekly overtime': { WeeklyOverTime: 40 },
  };
  // 'Daily overtime' gives a Rate of 50 and a DailyOverTime of 8. `day` counts only for 'Day of
  // week', and is 0 when left out.
  return { RuleType, Rate: 50, ...ownFields[RuleType] };
}
