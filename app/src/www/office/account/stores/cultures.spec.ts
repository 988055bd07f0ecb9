import { TestBed } from '@angular/core/testing';
import { type Dayjs, dayjs, useCulture } from '@core/utilities/dates';
import { intlLocaleOf } from '@core/utilities/numbers';
import { ExtraFieldType } from '@model/company/extra-field';
import type { Store } from '@model/store/store';
import { readExtraDate, writeExtraDate } from '@shared/extra-data/extra-data-dates';
import { StoreDateAdapter } from '@shared/providers/store-date-adapter';
import { setUpWidgets } from '@www/testing/render';
import { afterEach, expect, it } from 'vitest';
import { REGIONAL_FIELDS } from './regional-choices';

const DAY = '2026-03-04';
const TIMES = ['00:30', '09:05', '11:45', '12:00', '12:30', '13:05', '18:00', '23:59'];

afterEach(() => useCulture('en'));

/** Unknown for a language that the browser has no data of. */
function isDayFirst(culture: string): boolean | undefined {
  const locale = intlLocaleOf(culture) ?? '';
  const monthName = new Intl.DateTimeFormat(locale, { month: 'long' }).format();
  if (!Intl.DateTimeFormat.supportedLocalesOf(locale).length || /^M\d/.test(monthName)) return undefined;
  const fields = { year: 'numeric', month: '2-digit', day: '2-digit' } as const;
  const parts = new Intl.DateTimeFormat(locale, { calendar: 'gregory', ...fields }).formatToParts();
  return parts.findIndex(({ type }) => type === 'day') < parts.findIndex(({ type }) => type === 'month');
}

it('writes dates and times in every culture as they can be read back and printed', async () => {
  const state = setUpWidgets();
  const adapter = TestBed.inject(StoreDateAdapter);
  const faults: string[] = [];
  for (const { id: culture } of REGIONAL_FIELDS[1].choices) {
    await useCulture(culture);
    state.Store = { Culture: culture } as Store;
    adapter.useStoreCulture();

    const check = (what: string, written: string, read: Dayjs | null, pattern: string, expected: string) => {
      if (read?.format(pattern) !== expected) faults.push(`${culture}: ${what} ${expected} is ${written}`);
      if (/\p{Cf}/u.test(written)) faults.push(`${culture}: ${what} ${written} has an invisible mark`);
    };
    const shortDay = adapter.format(dayjs(DAY), 'l');
    check('day', shortDay, adapter.parse(shortDay), 'YYYY-MM-DD', DAY);
    const shownDay = dayjs(DAY).format('L');
    check('day', shownDay, adapter.parse(shownDay), 'YYYY-MM-DD', DAY);
    const isWrittenDayFirst = shownDay.search(/(?<!\d)0?4/) < shownDay.search(/(?<!\d)0?3/);
    if (isWrittenDayFirst !== (isDayFirst(culture) ?? isWrittenDayFirst))
      faults.push(`${culture}: ${shownDay} has day and month the wrong way round`);

    for (const time of TIMES) {
      const moment = dayjs(`${DAY}T${time}`);
      const typed = adapter.format(moment, 'LT');
      check('time', typed, adapter.parseTime(typed), 'HH:mm', time);
      const stored = writeExtraDate(adapter, moment, ExtraFieldType.DateTime);
      check('moment', stored, readExtraDate(adapter, stored), 'YYYY-MM-DD HH:mm', `${DAY} ${time}`);
    }
  }
  expect(faults).toEqual([]);
});
