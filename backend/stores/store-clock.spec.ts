/*
 * Checks that dates read by a store's clock come out the same on a device in another zone. The
 * main test gathers answers with the process in the store's own zone, moves the process to the
 * device's zone, hands the store's zone to `goByClockOf` and expects equal answers. The process
 * zone and that clock are both shared state, so the hook after each test puts them back.
 */
import { dayjs, type Dayjs, ISO_WITH_OFFSET } from '@core/utilities/dates';
import { foreignZoneName, goByClockOf } from '@core/utilities/store-clock';
import { afterEach, expect, it } from 'vitest';

// The interface's dates. They are tried here because only Node can move to another zone.

const { TZ } = process.env;
const moveTo = (zone: string | undefined) => {
  // Node turns an assigned `undefined` into the text 'undefined', so a zone that was not set
  // before has to be deleted.
  if (zone) process.env['TZ'] = zone;
  else delete process.env['TZ'];
};
afterEach(() => {
  moveTo(TZ);
  goByClockOf(undefined);
});

const HOUR_MS = 3_600_000;
const UNITS = ['year', 'month', 'week', 'day', 'hour', 'minute'] as const;
/**
 * These also serve as hours counted from midnight: on a day without a clock change, 26 gives 02:30
 * the next day and -1 gives 23:30 the day before.
 */
const AMOUNTS = [-40, -31, -1, 0, 1, 7, 26, 90];

/** Whatever the interface asks of a date. */
function answersOf(moment: number): unknown[] {
  const date = dayjs(moment);
  // Carries no offset, so parsing it again has to choose one, which is ambiguous in an hour that
  // the clocks repeat.
  const reading = date.format('YYYY-MM-DDTHH:mm');
  const text = (date: Dayjs) => `${date.format(ISO_WITH_OFFSET)} ${date.toISOString()}`;
  return [
    text(date),
    date.format('L LT dddd'),
    ...UNITS.flatMap((unit) => [date.startOf(unit), date.endOf(unit)]).map(text),
    ...AMOUNTS.flatMap((amount) => UNITS.map((unit) => text(date.add(amount, unit)))),
    ...AMOUNTS.map((amount) => text(date.startOf('day').hour(amount).minute(30))),
    ...AMOUNTS.map((amount) => date.diff(date.startOf('day').add(amount, 'day'), 'day')),
    text(date.date(31)),
    text(date.month(1)),
    text(date.year(2024)),
    text(date.day(3)),
    text(dayjs(reading)),
    text(dayjs(reading.slice(0, 10))),
    text(dayjs(date.format('D/M/YYYY H:mm'), 'D/M/YYYY H:mm', true)),
    text(dayjs(date.toDate())),
    text(dayjs(date.format(ISO_WITH_OFFSET))),
    text(dayjs(date.format('YYYY-MM-DD HH:mm Z'), 'YYYY-MM-DD HH:mm Z')),
    date.isSame(date.startOf('day'), 'day'),
    date.isSame(moment),
    date.utc().format(),
    dayjs(NaN).isValid(),
    dayjs(null).format(),
  ];
}

it.each([
  ['America/New_York', 'America/Los_Angeles'],
  ['Australia/Sydney', 'Europe/London'],
  ['Europe/London', 'Australia/Sydney'],
  ['Australia/Lord_Howe', 'UTC'],
  ['America/Santiago', 'Asia/Tokyo'],
  ['UTC', 'America/St_Johns'],
])('gives a shop in %s the same dates in %s', (store, device) => {
  const moments = Array.from({ length: 2 * 365 * 24 }, (_, hours) => Date.UTC(2025, 0) + hours * HOUR_MS + 1_234_567);
  const offsetAt = (moment: number) => new Date(moment).getTimezoneOffset();

  // `offsetAt` reads the process zone, so this move must precede the filter, which then finds the
  // store's clock changes. Since 171 is 7 × 24 + 3, the other samples fall three hours later in
  // the day each time.
  moveTo(store);
  // Every hour around a change of the clocks, and now and then another.
  const tried = moments.filter(
    (moment, hours) => hours % 171 === 0 || offsetAt(moment - 13 * HOUR_MS) !== offsetAt(moment + 13 * HOUR_MS),
  );
  const atTheCounter = tried.map(answersOf);
  moveTo(device);
  goByClockOf(store);
  expect(tried.map(answersOf)).toEqual(atTheCounter);
});

it('names the zone only to a reader whose clock differs', () => {
  // Melbourne changes its clocks together with Sydney; Brisbane has no daylight saving time.
  moveTo('Australia/Melbourne');
  goByClockOf('Australia/Sydney');
  expect(foreignZoneName()).toBeUndefined();
  moveTo('Australia/Brisbane');
  goByClockOf('Australia/Sydney');
  expect(foreignZoneName()).toContain('Eastern');
});
