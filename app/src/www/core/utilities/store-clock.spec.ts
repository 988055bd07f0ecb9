import { afterEach, beforeEach, expect, it } from 'vitest';
import { dayjs, useCulture } from './dates';
import { foreignZoneName, fromStoreClock, onStoreClock, storeDelay, toStoreIso } from './store-clock';

// Sydney's clocks go back an hour in the early morning of 6 April 2031, and forward on 5 October.

beforeEach(() => useCulture('en-AU', 'Australia/Sydney'));
afterEach(() => useCulture('en'));

it.each([
  ['2031-04-05T14:00:00.000Z', '2031-04-06T01:00:00.000+11:00'],
  ['2031-04-05T23:00:00.000Z', '2031-04-06T09:00:00.000+10:00'],
  ['2031-10-04T15:59:59.999Z', '2031-10-05T01:59:59.999+10:00'],
  ['2031-10-04T22:00:00.000Z', '2031-10-05T09:00:00.000+11:00'],
])('reads %s as %s, and back', (moment, reading) => {
  expect(toStoreIso(dayjs(moment))).toBe(reading);
  expect(fromStoreClock(onStoreClock(dayjs(moment))).toISOString()).toBe(moment);
});

it('counts a delay in days of the store', () => {
  const friday = fromStoreClock(dayjs('2031-10-03'), 10, 30);
  expect(toStoreIso(storeDelay({ Days: 3 }, friday))).toBe('2031-10-06T10:30:00.000+11:00');
  expect(toStoreIso(storeDelay({ Days: 1, FixedHour: 9 }, friday))).toBe('2031-10-04T09:00:00.000+10:00');
});

it('names the zone only to a visitor from another', async () => {
  expect(foreignZoneName()).toContain('Eastern');
  await useCulture('en-AU');
  expect(foreignZoneName()).toBeUndefined();
  expect(toStoreIso(dayjs('2031-04-05T10:00'))).toMatch(/^2031-04-05T10:00:00.000/);
});
