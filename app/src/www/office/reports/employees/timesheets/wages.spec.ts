/*
 * Checks how worked days become wages and export rows. The `timesheets` helper puts one employee
 * under the given rules, at 20 an hour unless a case says otherwise, and runs the days through
 * `updateTimeLogs`; the cases then compare the wage and the rows in `Payments`. One case calls
 * `loadWithWeekBefore` first, so that days before the report count towards its first week. The
 * last two feed the same kind of timesheets to the export functions.
 */
import { dayjs } from '@core/utilities/dates';
import { roundTo } from '@core/utilities/numbers';
import { goByClockOf } from '@core/utilities/store-clock';
import { storedDay } from '@core/utilities/stored-days';
import type { PayStructureRule } from '@model/company/employee-pay-structure';
import { firstValueFrom, of } from 'rxjs';
import { afterEach, describe, expect, it, vi } from 'vitest';
import type { Days } from '../../frame/report-range';
import { employee, workedDays } from '../testing/worked-days';
import { prepareDetailedExport, prepareSummaryExport } from './timesheet-export';
import { updateTimeLogs } from './wages';
import { loadWithWeekBefore } from './week-before';

/**
 * A rate is a percentage on top of the hourly rate: at 20 an hour, 100 pays 40 and 25 pays 25.
 */
const SUNDAYS: PayStructureRule = { RuleType: 'Day of week', DayOfWeek: 0, Rate: 100 };
const SATURDAYS: PayStructureRule = { RuleType: 'Day of week', DayOfWeek: 6, Rate: 25 };
const HOLIDAY: PayStructureRule = { RuleType: 'Specific date', Date: storedDay(dayjs('2025-03-04')), Rate: 150 };
const DAILY: PayStructureRule = { RuleType: 'Daily overtime', DailyOverTime: 8, Rate: 50 };
const WEEKLY: PayStructureRule = { RuleType: 'Weekly overtime', WeeklyOverTime: 40, Rate: 50 };

/** The days are those of March 2025, whose 2nd is a Sunday. */
function timesheets(
  Rules: PayStructureRule[],
  days: number[],
  minutes: number,
  { HourlyRate = 20, firstDayOfWeek = 0 }: { HourlyRate?: number | null; firstDayOfWeek?: number } = {},
) {
  // The structure's `Id` has to equal the user's `PayStructure`; without a match the days are paid
  // by no rule at all.
  const staff = {
    Users: [employee('Ann', { HourlyRate, PayStructure: 'award' })],
    EmployeePayStructures: [{ Id: 'award', Rules }],
    firstDayOfWeek,
  };
  return updateTimeLogs(workedDays('Ann', days, minutes), staff, true);
}

// Undoes the zone that a case below sets, so that it cannot carry over into the next one.
afterEach(() => goByClockOf(undefined));

describe('wages', () => {
  // After the name come the rules, the days, the minutes of each day, the wage and the breakdown.
  // In 'a sixth day' the fifth day brings the week to 2700 minutes, 300 beyond 40 hours, and the
  // sixth lies wholly beyond: 2400 minutes at 20 make 800, 840 at 30 make 420, together 1220. The
  // two Sunday cases differ only in the order of the rules, because the first that decides ends
  // the search.
  it.each<[string, PayStructureRule[], number[], number, number, string]>([
    ['no rules', [], [3], 450, 150, 'base 450'],
    ['daily overtime', [DAILY], [3], 540, 190, 'base 480, Daily overtime 60'],
    ['a short day', [DAILY], [3], 400, 133.33, 'base 400'],
    ['weekly overtime', [WEEKLY], [3, 4, 5, 6, 7], 540, 950, 'base 2400, Weekly overtime 300'],
    ['a sixth day', [WEEKLY], [3, 4, 5, 6, 7, 8], 540, 1220, 'base 2400, Weekly overtime 840'],
    ['the next week', [WEEKLY], [3, 4, 5, 6, 7, 10], 540, 1130, 'base 2940, Weekly overtime 300'],
    ['Sunday before overtime', [SUNDAYS, DAILY], [2], 540, 360, 'Day of week 540'],
    ['Sunday after overtime', [DAILY, SUNDAYS], [2], 540, 190, 'base 480, Daily overtime 60'],
    ['two weekdays', [SATURDAYS, SUNDAYS], [1, 2, 3], 60, 85, 'Day of week 120, base 60'],
    ['a holiday', [HOLIDAY], [3, 4], 60, 70, 'base 60, Specific date 60'],
  ])('%s', (_, rules, days, minutes, wage, breakdown) => {
    const [{ user, group }] = timesheets(rules, days, minutes);
    expect(roundTo(group.TotalWage, 2)).toBe(wage);
    // The expected text has one row for each type of rule, in the order of first payment:
    // Saturday's and Sunday's 60 minutes share 'Day of week 120', ahead of Monday's base.
    expect(user.Payments.map((row) => `${row.PaymentRule?.RuleType ?? 'base'} ${row.Minutes}`).join(', ')).toBe(
      breakdown,
    );
  });

  it.each(['America/New_York', 'Australia/Sydney', 'Pacific/Auckland'])(
    "pays a holiday on the shop's own day in %s",
    (zone) => {
      goByClockOf(zone);
      const wageOn = (day: number) => timesheets([HOLIDAY], [day], 60)[0].group.TotalWage;
      // Only the 4th earns 150 percent extra, 50 instead of 20; a slip of the zone would move the
      // 50 to a neighbouring day.
      expect([3, 4, 5].map(wageOn)).toEqual([20, 50, 20]);
    },
  );

  // Six days of 8 hours from Sunday the 2nd make 48. In weeks from Sunday 8 of them are overtime;
  // in weeks from Monday the 2nd belongs to the week before, which leaves exactly 40 and no
  // overtime.
  it.each([
    [0, 8],
    [1, 0],
  ])('counts overtime by weeks that begin on the store’s day %i', (firstDayOfWeek, overtime) => {
    const [{ group }] = timesheets([WEEKLY], [2, 3, 4, 5, 6, 7], 480, { firstDayOfWeek });
    expect(group.TotalWage).toBe((48 + overtime / 2) * 20);
  });

  it('counts the hours worked before the report in its first week', async () => {
    const staff = {
      Users: [employee('Ann', { HourlyRate: 20, PayStructure: 'award' })],
      EmployeePayStructures: [{ Id: 'award', Rules: [WEEKLY] }],
      firstDayOfWeek: 0,
    };
    const whole = { from: dayjs('2025-03-07'), to: dayjs('2025-03-10').endOf('day') };
    // Comparing days of the month is enough, as both ranges lie within March.
    const load = vi.fn(({ from, to }: Days) =>
      of([3, 4, 5, 6, 7, 10].filter((day) => from.date() <= day && day <= to.date())),
    );
    // The report starts on Friday the 7th, so `days` is 7 and 10, and `before` is 3 to 6.
    const [days, before] = (await firstValueFrom(loadWithWeekBefore(whole, staff, load)))!;
    const [{ user, group }] = updateTimeLogs(
      workedDays('Ann', days, 540),
      staff,
      true,
      workedDays('Ann', before!, 540),
    );
    // The earlier days bring 2160 minutes, so Friday ends at 2700: 240 at base and 300 at half as
    // much again make 230. Monday starts a new week and earns 180. The total of 1080 minutes shows
    // that the earlier days are neither paid nor listed.
    expect([group.TotalWage, group.TotalWorkMinutes]).toEqual([230 + 180, 1080]);
    expect(user.Payments).toMatchObject([{ Minutes: 780 }, { Minutes: 300 }]);

    load.mockClear();
    await firstValueFrom(
      loadWithWeekBefore(whole, { ...staff, EmployeePayStructures: [{ Id: 'award', Rules: [DAILY] }] }, load),
    );
    // Without a weekly rule there is one call, for the report's own days.
    expect(load.mock.calls).toEqual([[whole]]);
  });

  it('counts a missing rate as 0', () => {
    expect(timesheets([DAILY], [3], 540, { HourlyRate: null })[0].group).toMatchObject({
      TotalWorkMinutes: 540,
      TotalWage: 0,
    });
  });

  it('lists the staff by name, those without days only on request, and nobody else', () => {
    const staff = {
      Users: ['bob', 'Zoe', 'Ann'].map((name) => employee(name)),
      EmployeePayStructures: [],
      firstDayOfWeek: 0,
    };
    const days = ['Zoe', 'Gone'].flatMap((name) => workedDays(name, [3], 60));
    const names = (activeOnly: boolean) => updateTimeLogs(days, staff, activeOnly).map(({ user }) => user.DisplayName);
    // Capitals sort before small letters, which puts 'bob' last. 'Gone' has a day but is not among
    // the users, and so gets no timesheet.
    expect([names(true), names(false)]).toEqual([['Zoe'], ['Ann', 'Zoe', 'bob']]);
  });
});

describe('the timesheet files', () => {
  it('break the wage down by rule, for a role that may see it', () => {
    // Sunday's 540 minutes at double pay make 360. Monday falls through to daily overtime: 480
    // minutes for 160 and 60 for 30.
    const sheets = timesheets([SUNDAYS, DAILY], [2, 3], 540);
    const hours = ',Ann,,2,0min,0,18h,1080';
    expect(prepareSummaryExport(sheets, { canViewWages: true })[1].join()).toBe(
      `${hours},20,480,160,540,360,0,0,60,30,0,0`,
    );
    expect(prepareSummaryExport(sheets, { canViewWages: false })[1].join()).toBe(hours);
  });

  it('take the break off once', () => {
    const sheets = timesheets([], [3], 420);
    // Set after the totals were made, so the worked minutes stay 420. An export that took the
    // break off again would show 6h.
    sheets[0].group.DailyTimeLogs[0].TotalBreakMinutes = 60;
    expect(
      prepareDetailedExport(sheets, () => 'Shop')[1]
        .slice(2)
        .join(),
    ).toBe('08:00:00,Shop,15:00:00,Shop,1h,60,7h,420,7h,420');
  });
});
