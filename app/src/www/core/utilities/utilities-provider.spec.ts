/*
 * Checks the injectable helpers against a store that each test sets up: amounts and symbols, the
 * first day of the week, and the upload of a picture. Device names and the shrinking of pictures
 * are tested directly through their own functions. The upload test signs in to a test session
 * first and then reads from its back-end which calls were made.
 */
import { TestBed } from '@angular/core/testing';
import { ModelFactory } from '@model/model-factory';
import type { Store } from '@model/store/store';
import { signInTestSession } from '@www/testing/test-session';
import { firstValueFrom, toArray } from 'rxjs';
import { expect, it } from 'vitest';
import { detectDevice, nameOfDevice } from '../device/device-detector';
import { StateProvider } from '../state/state-provider';
import { dataURLToBlob, shrinkImage } from './images';
import { UtilitiesProvider } from './utilities-provider';

/**
 * The cast lets a test give just the fields that it turns on; undefined stands for no store.
 */
function inStore(store: Partial<Store> | undefined): UtilitiesProvider {
  TestBed.inject(StateProvider).Store = store as Store;
  return TestBed.inject(UtilitiesProvider);
}

it('writes amounts with two decimals, rounding halves away from zero', () => {
  const utilities = inStore(undefined);
  // 1.005 and -2.675 are stored as binary fractions slightly nearer zero than written, so plain
  // rounding would give 1.00 and -2.67. The last amount must lose its minus along with its digits.
  const amounts = [undefined, 1234.5, -2.5, 1.005, -2.675, -0.001];
  expect(amounts.map((amount) => utilities.formatCurrency(amount))).toEqual([
    '0.00',
    '1,234.50',
    '-2.50',
    '1.01',
    '-2.68',
    '0.00',
  ]);
  expect([5, 12.5, 150].map((share) => utilities.formatPercent(share))).toEqual(['05%', '13%', '150%']);
});

// `formatCurrency` keeps two decimals even for the yen. A display that is none of the known words,
// such as "R ", is itself the symbol, space included.
it.each([
  ['AUD', 'symbol', '-A$12.50', 'A$'],
  ['AUD', 'symbol-narrow', '-$12.50', '$'],
  ['JPY', 'code', '-JPY12.50', 'JPY'],
  ['ZAR', 'R ', '-R 12.50', 'R '],
])('shows %s as its %j', (CurrencyCode, CurrencyDisplay, amount, symbol) => {
  const utilities = inStore({ CurrencyCode, CurrencyDisplay });
  expect([utilities.formatCurrency(-12.5, true), utilities.getCurrencySymbol()]).toEqual([amount, symbol]);
});

// Here the currency decides instead: 1234.5675 has no decimals in yen, three in Kuwaiti dinars and
// two in dollars.
it.each([
  ['JPY', '¥1,235'],
  ['KWD', 'KWD1,234.568'],
  ['USD', '$1,234.57'],
])("writes %s with the currency's own decimals", (CurrencyCode, expected) => {
  expect(inStore({ CurrencyCode }).formatInCurrency(1234.5675)).toBe(expected);
});

it("begins the week on the store's first day", () => {
  const utilities = inStore({ FirstDayOfWeek: 1 });
  expect(utilities.getWeekDays().map(({ NumberValue }) => NumberValue)).toEqual([1, 2, 3, 4, 5, 6, 0]);
  // 8 March 2026 is a Sunday, the last day of the week that began on Monday the 2nd; the 9th
  // begins its own week.
  const starts = ['2026-03-08T15:00', '2026-03-09T15:00'].map((date) =>
    utilities.getWeekStart(date).format('ddd D HH:mm'),
  );
  expect(starts).toEqual(['Mon 2 00:00', 'Mon 9 00:00']);
});

// The two Macintosh rows differ in touch points: 5 make it an iPad, and the default 0 a Mac. On
// Android the word "Mobile" tells a phone from a tablet.
it.each([
  ['Mozilla/5.0 (iPad; CPU OS 17_0 like Mac OS X) AppleWebKit/605.1.15 Mobile/15E148', 'iPad'],
  ['Mozilla/5.0 (Linux; Android 14; Pixel 8) AppleWebKit/537.36 Chrome/120.0 Mobile Safari/537.36', 'Mobile phone'],
  ['Mozilla/5.0 (Linux; Android 14; SM-X900) AppleWebKit/537.36 Chrome/120.0 Safari/537.36', 'Tablet'],
  ['Mozilla/5.0 (iPhone; CPU iPhone OS 17_0 like Mac OS X) AppleWebKit/605.1.15 Mobile/15E148', 'iPhone'],
  ['Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/537.36 Chrome/120.0 Safari/537.36', 'Mac'],
  ['Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/605.1.15 Version/17.0 Safari/605.1.15', 'iPad', 5],
  ['Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 Chrome/120.0 Safari/537.36', 'PC'],
])('names the device of %s', (userAgent, name, maxTouchPoints = 0) => {
  expect(nameOfDevice(detectDevice({ userAgent, maxTouchPoints }))).toBe(name);
});

// The longer side becomes 200 and the other follows in proportion; a picture that fits already is
// not enlarged.
it.each([
  [800, 400, [200, 100]],
  [300, 600, [100, 200]],
  [120, 80, [120, 80]],
])('fits a picture of %i by %i into 200 pixels', async (width, height, size) => {
  const original = Object.assign(document.createElement('canvas'), { width, height }).toDataURL('image/png');
  const shrunk = await shrinkImage(dataURLToBlob(original), 200);
  // `shrinkImage` gives bare base64, so the data URL's head is put back before decoding.
  const picture = await createImageBitmap(dataURLToBlob(`data:image/png;base64,${shrunk}`));
  expect([picture.width, picture.height]).toEqual(size);
});

it('uploads a picture, and passes over any other file', async () => {
  const { backend } = await signInTestSession();
  const content = dataURLToBlob(document.createElement('canvas').toDataURL('image/png'));
  // Both files hold the same PNG bytes, so the type alone decides. `toArray` turns a stream
  // without values into an empty list, where `firstValueFrom` alone would reject.
  const upload = (name: string, type: string) => {
    const file = new File([content], name, { type });
    return firstValueFrom(
      TestBed.inject(UtilitiesProvider).uploadImage(TestBed.inject(ModelFactory), file, 200, false).pipe(toArray()),
    );
  };

  expect(await upload('prices.csv', 'text/csv')).toEqual([]);
  const [image] = await upload('logo.png', 'image/png');
  expect(image.Id).toBeGreaterThan(0);
  // One call in the list also proves that the CSV file sent nothing.
  expect(await backend.calls('Images')).toMatchObject([{ query: 'noStoreId=true', body: { Name: 'logo.png' } }]);
});
