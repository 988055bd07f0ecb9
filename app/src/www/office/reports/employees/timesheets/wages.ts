import type { Dayjs } from '@core/utilities/dates';
import { EmptyGuid } from '@core/utilities/guid';
import { fromUtcDayAnchor, plainDate } from '@core/utilities/stored-days';
import { startOfWeek } from '@core/utilities/weeks';
import type { EmployeePayStructure, PayStructureRule } from '@model/company/employee-pay-structure';
import type { User } from '@model/company/user';
import { type DailyTimeLog, DailyTimeLogGroup } from '@model/staff/daily-time-log';
import { numeric, sumOf } from '@model/transaction/line-amounts';

export interface PayRules {
  EmployeePayStructures: readonly Pick<EmployeePayStructure, 'Id' | 'Rules'>[];
  /** The store's, by which weekly overtime counts. 0 is Sunday. */
  firstDayOfWeek: number;
}

/** Who is reported on, and how they are paid. */
export interface Staff extends PayRules {
  Users: readonly User[];
}

/** One employee's days. The wage is broken down by rule in the user's `Payments`. */
export interface Timesheet {
  user: User;
  group: DailyTimeLogGroup;
}

interface WorkedDay {
  day: Dayjs;
  minutes: number;
  /** Of the week so far, this day included. */
  weekMinutes: number;
}

/** The minutes that a rule pays more for; nothing when it leaves the day to the next rule. */
function upliftedMinutes(rule: PayStructureRule, { day, minutes, weekMinutes }: WorkedDay): number | undefined {
  const beyond = (worked: number, hours?: number) => Math.min(Math.max(worked - numeric(hours) * 60, 0), minutes);
  switch (rule.RuleType) {
    case 'Specific date':
      return rule.Date && day.isSame(fromUtcDayAnchor(rule.Date), 'day') ? minutes : undefined;
    case 'Day of week':
      return day.day() === rule.DayOfWeek ? minutes : undefined;
    case 'Daily overtime':
      return beyond(minutes, rule.DailyOverTime);
    case 'Weekly overtime':
      return beyond(weekMinutes, rule.WeeklyOverTime);
  }
}

/** The first rule that decides sets the day's wage, which is not rounded. */
function calculateTotalWage(user: User, rules: readonly PayStructureRule[], worked: WorkedDay): number {
  const pay = (minutes: number, rule?: PayStructureRule) => {
    const amount = (numeric(user.HourlyRate) * minutes * (1 + numeric(rule?.Rate) / 100)) / 60;
    if (minutes > 0) user.addPayment(minutes, amount, rule);
    return amount;
  };
  for (const rule of rules) {
    const uplifted = upliftedMinutes(rule, worked);
    if (uplifted !== undefined) return pay(worked.minutes - uplifted) + pay(uplifted, rule);
  }
  return pay(worked.minutes);
}

function timesheetOf(user: User, days: DailyTimeLog[], weekBefore: DailyTimeLog[], staff: Staff): Timesheet {
  const structure = staff.EmployeePayStructures.find(({ Id }) => Id === user.PayStructure && Id !== EmptyGuid);
  const { UserId, HourlyRate } = user;
  const group = Object.assign(new DailyTimeLogGroup(), { UserId, HourlyRate, DailyTimeLogs: days, TotalWage: 0 });
  group.calculateTotals();

  const weekOf = ({ TimeLogs }: DailyTimeLog) => plainDate(startOfWeek(TimeLogs[0].StoreTime, staff.firstDayOfWeek));
  user.Payments = [];
  let previous = weekBefore.length
    ? {
        week: weekOf(weekBefore[0]),
        weekMinutes: sumOf(weekBefore, ({ TotalWorkMinutes }) => TotalWorkMinutes),
      }
    : undefined;
  for (const worked of days) {
    const { TimeLogs, TotalWorkMinutes: minutes } = worked;
    const [day, week] = [TimeLogs[0].StoreTime, weekOf(worked)];
    const weekMinutes = minutes + (previous?.week === week ? previous.weekMinutes : 0);
    previous = { week, weekMinutes };
    group.TotalWage += calculateTotalWage(user, structure?.Rules ?? [], { day, minutes, weekMinutes });
  }
  return { user, group };
}

/**
 * The staff's timesheets by name, from days in order of time. `activeOnly` leaves out those who have no day. The days of
 * `weekBefore` count towards the first week's overtime and nothing else.
 */
export function updateTimeLogs(
  days: readonly DailyTimeLog[],
  staff: Staff,
  activeOnly: boolean,
  weekBefore: readonly DailyTimeLog[] = [],
): Timesheet[] {
  const daysOf = Map.groupBy(days, ({ UserId }) => UserId);
  const daysBefore = Map.groupBy(weekBefore, ({ UserId }) => UserId);
  return staff.Users.filter(({ UserId }) => !activeOnly || daysOf.has(UserId))
    .sort((a, b) => Number(a.DisplayName > b.DisplayName) - Number(a.DisplayName < b.DisplayName))
    .map((user) => timesheetOf(user, daysOf.get(user.UserId) ?? [], daysBefore.get(user.UserId) ?? [], staff));
}
