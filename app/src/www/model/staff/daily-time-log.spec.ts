/*
 * Checks the daily totals of work and breaks against short scripts of clock events, including
 * unsorted, repeated and unfinished ones.
 */
import { describe, expect, it } from 'vitest';
import { fillAll } from '../entity';
import { entityWorld } from '../testing/entity-world';

describe('DailyTimeLog', () => {
  // In the first row work is 180 + 280 = 460 minutes and the break 20. The least break is 30, so
  // the missing 10 move from work to break: 450 and 30.
  it.each([
    ['in 09:00, out 12:00, in 12:20, out 17:00', 30, 450, 30],
    ['out 17:00, in 12:20, in 09:00, out 12:00', 0, 460, 20],
    ['in 09:00', 30, 0, 0],
    ['in 09:00, out 09:20', 30, 0, 0],
    ['in 09:00, out 09:00:59', 0, 0, 0],
    ['in 09:00, out 12:00, out 17:00', 0, 480, 0],
    ['in 09:00, out 12:00, in 12:20, in 12:30, out 17:00', 0, 450, 30],
  ])('%s with a least break of %i', (events, MinBreakPerDay, work, breaks) => {
    const { factory } = entityWorld({ company: { MinBreakPerDay } });
    const rows = events.split(', ').map((event) => ({
      LogType: event.startsWith('in'),
      LogDateTime: `2024-03-05T${event.split(' ')[1]}`,
    }));
    const day = Object.assign(factory.createDailyTimeLog(), { TimeLogs: fillAll(factory.createTimeLog, rows) });
    day.calculateTotals();
    expect([day.TotalWorkMinutes, day.TotalBreakMinutes, day.ClockedIn?.format('HH:mm')]).toEqual([
      work,
      breaks,
      '09:00',
    ]);
  });
});
