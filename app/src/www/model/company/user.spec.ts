/*
 * Checks the timetable, the tags and the wage rows of a user. `rosteredUser` sets up a company
 * with one store, a week that starts on day 1 and a user who works on Monday only. The tests then
 * write the week around a fixed Wednesday or add payments to that user.
 */
import { TestBed } from '@angular/core/testing';
import { dayjs } from '@core/utilities/dates';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import { describe, expect, it } from 'vitest';
import { filled } from '../entity';
import { entityWorld, json } from '../testing/entity-world';

const WEDNESDAY = dayjs('2024-03-06');
const Shifts = json([
  { FromHour: 8, FromMin: 0, ToHour: 16, ToMin: 30 },
  { FromHour: 18, FromMin: 0, ToHour: 20, ToMin: 0 },
]);

function rosteredUser() {
  const { factory } = entityWorld({
    company: { Stores: [{ StoreId: 'north', Name: 'N & E' }] },
    store: { FirstDayOfWeek: 1 },
  });
  const user = filled(factory.createUser(), { UserId: 'u', DisplayName: '<Ann>' });
  // The range for day 2 belongs to another user and must be passed over, which is why Tuesday
  // reads as having no schedule.
  user.updateScheduleRanges(TestBed.inject(UtilitiesProvider).getWeekDays(), [
    { UserId: 'other', DayOfWeek: 2, Shifts },
    { UserId: 'u', DayOfWeek: 1, StoreId: 'north', Shifts },
  ]);
  return user;
}

describe('User', () => {
  it('writes its week as text', () => {
    const user = rosteredUser();
    // 08:00 to 16:30 is 510 minutes and 18:00 to 20:00 is 120, together 630.
    expect(user.totalWorkingMins).toBe(630);
    // The date given is a Wednesday, yet the text starts at the Monday of its week.
    expect(user.replaceTags('{TimeTable}', WEDNESDAY).split('\r\n').slice(0, 10)).toEqual([
      ...['Mon 4 Mar, 2024', '----------------', '08:00 AM - 04:30 PM', '06:00 PM - 08:00 PM', 'Store: N & E', ''],
      ...['Tue 5 Mar, 2024', '----------------', 'No schedule', ''],
    ]);
  });

  it('escapes record values in HTML, and replaces a tag once only', () => {
    const html = rosteredUser().replaceTags('<p>{DisplayName} {DisplayName}</p>{TimeTable}', WEDNESDAY);
    expect(html).toContain(
      '<p>&lt;Ann&gt; {DisplayName}</p><table class="timetable"><thead><tr><th>Mon 4 Mar, 2024</th>',
    );
    expect(html).toContain(
      '<span class="storename">N &amp; E</span></div></td><td><span class="noschedule">No schedule</span>',
    );
  });

  it('keeps one wage row for each kind of rule', () => {
    const user = rosteredUser();
    // Rows are matched by the type of rule and not by its rate, so the payments at 50 and 100 per
    // cent share one: 60 + 30 = 90 minutes and 30 + 20 = 50 in money.
    user.addPayment(60, 30, { RuleType: 'Daily overtime', Rate: 50 });
    user.addPayment(480, 160);
    user.addPayment(30, 20, { RuleType: 'Daily overtime', Rate: 100 });
    expect(user.Payments).toMatchObject([
      { Minutes: 90, Amount: 50 },
      { Minutes: 480, Amount: 160 },
    ]);
  });
});
