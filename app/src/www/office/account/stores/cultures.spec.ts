/*
 * Checks that what the app writes in a listed culture can be read back. The first test sends dates
 * and times through the store's date adapter and the reader of stored dates; the second sends
 * amounts through several formatters and the reader of typed numbers. Both collect faults as text
 * and compare the list with an empty one at the end, so a single run names all the cultures that
 * fail a check. The culture is a shared setting, so it is put back to English after each test.
 */
import { TestBed } from '@angular/core/testing';
import { type Dayjs, dayjs, useCulture } from '@core/utilities/dates';
import { formatInCurrency, formatMoney } from '@core/utilities/money';
import { formatCount, intlLocaleOf } from '@core/utilities/numbers';
import { plainDate } from '@core/utilities/stored-days';
import { readingsOf, writeNumber } from '@core/utilities/typed-numbers';
import type { Store } from '@model/store/store';
import { readExtraDate } from '@shared/extra-data/extra-data-dates';
import { StoreDateAdapter } from '@shared/providers/store-date-adapter';
import { setUpWidgets } from '@www/testing/render';
import { afterEach, expect, it } from 'vitest';
import { REGIONAL_FIELDS } from './regional-choices';

/**
 * Day and month differ and are both at most 12, so swapping them gives another valid date, 3
 * April, which the comparison then catches.
 */
const DAY = '2026-03-04';
/**
 * Surrounds midnight and noon, where a lost half of the day matters: 00:30 and 12:30 are both
 * 12:30 on a twelve-hour clock.
 */
const TIMES = ['00:30', '09:05', '11:45', '12:00', '12:30', '13:05', '18:00', '23:59'];

afterEach(() => useCulture('en'));

/** Unknown for a language that the browser has no data of. */
function isDayFirst(culture: string): boolean | undefined {
  const locale = intlLocaleOf(culture) ?? '';
  const monthName = new Intl.DateTimeFormat(locale, { month: 'long' }).format();
  // A month name such as M03 is a placeholder used when there are no names for the language, so
  // its field order proves nothing.
  if (!Intl.DateTimeFormat.supportedLocalesOf(locale).length || /^M\d/.test(monthName)) return undefined;
  const fields = { year: 'numeric', month: '2-digit', day: '2-digit' } as const;
  // Names the calendar because some cultures default to another one, such as th-TH to the Buddhist
  // calendar.
  const parts = new Intl.DateTimeFormat(locale, { calendar: 'gregory', ...fields }).formatToParts();
  // Compares positions among the parts. For en-US the month is at 0 and the day at 2, giving
  // false; for en-GB it is the reverse, giving true.
  return parts.findIndex(({ type }) => type === 'day') < parts.findIndex(({ type }) => type === 'month');
}

it('writes dates and times in every culture as they can be read back and printed', async () => {
  const state = setUpWidgets();
  const adapter = TestBed.inject(StoreDateAdapter);
  const faults: string[] = [];
  // Position 1 is the Culture entry, so the order of REGIONAL_FIELDS must hold.
  for (const { id: culture } of REGIONAL_FIELDS[1].choices) {
    await useCulture(culture);
    state.Store = { Culture: culture } as Store;
    adapter.useStoreCulture();

    const check = (what: string, written: string, read: Dayjs | null, pattern: string, expected: string) => {
      // Text that cannot be parsed gives null, which never equals the expected value and so counts
      // as a fault too.
      if (read?.format(pattern) !== expected) faults.push(`${culture}: ${what} ${expected} is ${written}`);
      if (/\p{Cf}/u.test(written)) faults.push(`${culture}: ${what} ${written} has an invisible mark`);
    };
    const shortDay = adapter.format(dayjs(DAY), 'L');
    check('day', shortDay, adapter.parse(shortDay), 'YYYY-MM-DD', DAY);
    const shownDay = dayjs(DAY).format('L');
    check('day', shownDay, adapter.parse(shownDay), 'YYYY-MM-DD', DAY);
    // Looks for the 4 and the 3 where no digit stands before them: 04/03/2026 gives 0 and 3, so
    // the day comes first. The year 2026 contains neither digit and cannot confuse the search.
    const isWrittenDayFirst = shownDay.search(/(?<!\d)0?4/) < shownDay.search(/(?<!\d)0?3/);
    // Where the browser's order is unknown, the written order is compared with itself and passes.
    if (isWrittenDayFirst !== (isDayFirst(culture) ?? isWrittenDayFirst))
      faults.push(`${culture}: ${shownDay} has day and month the wrong way round`);

    for (const time of TIMES) {
      const moment = dayjs(`${DAY}T${time}`);
      const typed = adapter.format(moment, 'LT');
      check('time', typed, adapter.parseTime(typed), 'HH:mm', time);
      // As older versions kept it, and as it is kept now.
      for (const stored of [moment.format('L hh:mm A'), plainDate(moment, { withTime: true })])
        check('moment', stored, readExtraDate(adapter, stored), 'YYYY-MM-DD HH:mm', `${DAY} ${time}`);
    }
  }
  expect(faults).toEqual([]);
});

it('reads an amount that was copied from the screen as the same amount, or asks', () => {
  const WHOLE = [1, 125, 1250, -12_500, 12_500_000];
  const ALL = [...WHOLE, 0.05, 1.25, -12.5, 1250.75];
  // CLP and IRR are written without decimals in their own format, so 1.25 could not survive the
  // trip; they get whole amounts only.
  const CURRENCIES = { CLP: WHOLE, IRR: WHOLE, CHF: ALL, KWD: ALL, SEK: ALL, TND: ALL, USD: ALL };
  const faults: string[] = [];
  for (const { id: Culture } of REGIONAL_FIELDS[1].choices) {
    for (const [CurrencyCode, amounts] of Object.entries(CURRENCIES)) {
      const ownFormat = new Intl.NumberFormat(intlLocaleOf(Culture), { style: 'currency', currency: CurrencyCode });
      for (const CurrencyDisplay of ['code', 'symbol', 'symbol-narrow']) {
        const store = { Culture, CurrencyCode, CurrencyDisplay };
        for (const amount of amounts) {
          const shown = [
            formatMoney(amount),
            formatMoney(amount, store),
            formatInCurrency(amount, store),
            writeNumber(amount, Culture, { cents: true, groups: true }),
            ownFormat.format(amount),
            ...(amounts === WHOLE ? [formatCount(amount, Culture)] : []),
          ];
          for (const text of shown) {
            // One text may have several readings, as 1.250 can mean 1250 or 1.25. It is enough
            // that the right one is among them.
            const readings = readingsOf(text, store, { isPasted: true }).map(Number);
            if (!readings.includes(amount)) faults.push(`${Culture}: ${text} is read as ${readings.join(' or ')}`);
          }
        }
      }
    }
  }
  expect(faults).toEqual([]);
});
