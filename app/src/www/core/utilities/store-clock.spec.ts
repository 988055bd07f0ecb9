/*
 * Checks that dates are read, moved and stored by the clock of a chosen store zone, whatever zone
 * the device is in. Each test sets the zone before it makes a date, since a text without an offset
 * is read by the clock in force at that moment.
 */
import { afterEach, expect, it } from 'vitest';
import { dayjs } from './dates';
import { goByClockOf } from './store-clock';
import { fromUtcDayAnchor, plainDate, shownFieldValue, storedDay } from './stored-days';
import { startOfWeek } from './weeks';

// The zone is state of the module, so it would carry over into the next test.
afterEach(() => goByClockOf(undefined));

const MOMENT = 'YYYY-MM-DD HH:mm Z';

it.each([
  // The clocks go forward and back at the end of these nights.
  ['Australia/Sydney', '2026-10-03', '2026-10-04T02:30', '+10:00', '+11:00', 23],
  ['Australia/Sydney', '2026-04-04', '2026-04-05T02:30', '+11:00', '+10:00', 25],
  ['America/New_York', '2026-03-07', '2026-03-08T02:30', '-05:00', '-04:00', 23],
  ['Asia/Tehran', '2026-03-20', '2026-03-21T02:30', '+03:30', '+03:30', 24],
])(
  'goes by the clock of %s on %s and the day after, wherever the device is',
  (zone, day, night, before, after, hours) => {
    goByClockOf(zone);
    const nine = dayjs(`${day}T09:00`);
    // The text with an offset is a true moment and skips the store's clock, so it can serve as the
    // yardstick.
    expect(nine.toISOString()).toBe(dayjs(`${day}T09:00:00${before}`).toISOString());
    expect(nine.add(1, 'day').format(MOMENT)).toBe(`${night.slice(0, 10)} 09:00 ${after}`);
    const [start, end] = [dayjs(night).startOf('day'), dayjs(night).endOf('day')];
    // The day ends a millisecond early and `diff` drops the fraction: 23 hours give 1379 minutes,
    // not 1380.
    expect(end.diff(start, 'minute')).toBe(hours * 60 - 1);
    expect(dayjs(start.toISOString()).format(MOMENT)).toBe(`${night.slice(0, 10)} 00:00 ${before}`);
  },
);

it('begins a week at midnight, also when seen from a day that begins at 1:00 AM', () => {
  goByClockOf('Africa/Cairo');
  const day = dayjs('2026-04-24T12:00');
  // Cairo skips from midnight to 1:00 AM on that Friday, but Monday the 20th has a midnight.
  expect([day.startOf('day'), startOfWeek(day, 1)].map((time) => time.format('DD HH:mm'))).toEqual([
    '24 01:00',
    '20 00:00',
  ]);
});

it.each(['Australia/Sydney', 'America/Los_Angeles', 'Pacific/Auckland', 'Pacific/Honolulu'])(
  'keeps a day the same day in %s',
  (zone) => {
    goByClockOf('Europe/Berlin');
    const stored = storedDay(dayjs('2026-01-05'));
    const berlinMidnight = dayjs('2026-01-05').toISOString();
    const text = plainDate(dayjs('2026-01-05T14:05'), { withTime: true });

    goByClockOf(zone);
    // The odd seconds matter: a time on a full quarter of an hour could be taken for another
    // zone's midnight.
    const lateEvening = dayjs('2026-01-05T23:59:01.002').toISOString();
    for (const marker of [stored, berlinMidnight, lateEvening, '2026-01-05', dayjs('2026-01-05T18:00')])
      expect(fromUtcDayAnchor(marker)?.format('YYYY-MM-DD HH:mm')).toBe('2026-01-05 00:00');
    expect(shownFieldValue(text, 'en-au')).toBe('05/01/2026 02:05 PM');
    expect(shownFieldValue('1234-56-78', 'en-au')).toBe('1234-56-78');
  },
);
