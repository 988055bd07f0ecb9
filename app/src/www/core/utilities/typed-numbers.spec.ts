/*
 * Pins down how typed amounts are read and written in different cultures. The tables feed
 * `readingsOf` with texts that have one meaning, two meanings or none, with and without the
 * store's own currency letters. The last test sends numbers through `writeNumber` and back through
 * `readingsOf`, so the two must agree on the marks of a culture.
 */
import { describe, expect, it } from 'vitest';
import { readingsOf, writeNumber } from './typed-numbers';

const AU = 'en-AU';
const DE = 'de-DE';
const FR = 'fr-FR';
const CH = 'de-CH';
const IR = 'fa-IR';
const IN = 'hi-IN';

describe('typed numbers', () => {
  // Results are plain text, not numbers, so the zeros typed after the mark stay: "12,50" gives
  // "12.50". A mark before three digits follows the culture: "1.250" is 1250 in German and 1.250
  // in Australian English.
  it.each([
    ['12.50', [AU, DE, FR, CH, IR], '12.50'],
    ['12,50', [AU, DE, FR, CH, IR], '12.50'],
    ['1.250', [AU, CH, IR], '1.250'],
    ['1.250', [DE, 'de-AT', 'pt-BR'], '1250'],
    ['1,250', [AU, IR], '1250'],
    ['1,250', [DE, FR, 'sq-AL', 'Cy-uz-UZ'], '1.250'],
    ['1.250', ['Lt-az-AZ', 'mk-MK'], '1250'],
    ['1,250.00', [AU, DE, FR], '1250.00'],
    ['1.250,00', [AU, DE, FR], '1250.00'],
    ['12.500.000', [AU, DE], '12500000'],
    ['1,20,000', [IN, DE], '120000'],
    ['1 250', [FR, AU], '1250'],
    ['1\u202f250,5', [FR], '1250.5'],
    ['1’250.50', [CH, DE], '1250.50'],
    ['0.125', [DE], '0.125'],
    ['0412', [AU], '0412'],
    ['1250.125', [DE], '1250.125'],
    [',5', [AU], '0.5'],
    ['12.', [AU, DE], '12'],
    ['-12,5', [AU], '-12.5'],
    ['−3', [AU], '-3'],
    ['$12.50', [AU], '12.50'],
    ['-R$1.250,00', ['pt-BR'], '-1250.00'],
    ['12,50 €', [DE], '12.50'],
    ['۱۲٫۵', [IR, AU], '12.5'],
    ['۱۲.۵۰', [IR], '12.50'],
    ['۱۲٬۵۰۰٬۰۰۰', [IR, DE], '12500000'],
    ['\u200f١٢٥٠', ['ar-EG'], '1250'],
    ['१२.५', [IN], '12.5'],
    ['１２．５', ['ja-JP'], '12.5'],
  ])('reads "%s" in %j as %s', (text, cultures, expected) => {
    // The culture is part of the compared list so that a failure names it.
    for (const culture of cultures)
      expect([culture, ...readingsOf(text, { Culture: culture })]).toEqual([culture, expected]);
  });

  // The mark is neither the decimal nor the group mark of these cultures, so both readings remain.
  it.each([
    ['1.250', FR],
    ['1.250', 'sv-SE'],
    ['1,250', CH],
  ])('finds "%s" ambiguous in %s', (text, culture) => {
    // `sort()` compares as text, which puts 1.25 before 1250 as well.
    expect(readingsOf(text, { Culture: culture }).map(Number).sort()).toEqual([1.25, 1250]);
  });

  // Letters are dropped just where they stand for the store's own currency, at either end. "kr" in
  // a CHF store, or letters between digits, leave no reading, and `[0]` is then undefined.
  it.each([
    ['CHF 12.50', { Culture: CH, CurrencyCode: 'CHF' }, '12.50'],
    ['-chf12.50', { Culture: CH, CurrencyCode: 'CHF' }, '-12.50'],
    ['12,50 kr', { Culture: 'sv-SE', CurrencyCode: 'SEK' }, '12.50'],
    ['12,50 kr.', { Culture: 'da-DK', CurrencyCode: 'DKK' }, '12.50'],
    ['12.500 $', { Culture: 'es-CL', CurrencyCode: 'CLP' }, '12500'],
    ['R 12.50', { Culture: 'en-ZA', CurrencyCode: 'ZAR', CurrencyDisplay: 'R ' }, '12.50'],
    ['12 kr', { Culture: CH, CurrencyCode: 'CHF' }, undefined],
    ['12 CHF 50', { Culture: CH, CurrencyCode: 'CHF' }, undefined],
  ])('reads "%s" in %j as %s', (text, store, expected) => {
    expect(readingsOf(text, store)[0]).toBe(expected);
  });

  // A sign must come first, and the last group needs three digits, which rules out "5-" and
  // "1,250,00".
  it.each(['', '-', '.', 'abc', '5-', '1:30', '12/05', '1e5', '1.2.3', '1,250,00', '12,3456,789', '1 2', '3 kg', '$'])(
    'takes "%s" for no number',
    (text) => {
      for (const Culture of [AU, DE, FR]) expect(readingsOf(text, { Culture })).toEqual([]);
    },
  );

  it('writes what it reads back, in every kind of culture', () => {
    const write = (value: number | null, culture: string, cents = false) => writeNumber(value, culture, { cents });
    // Cents fill up to two decimals and never cut: 0.125 keeps its three.
    expect([write(12.5, AU, true), write(12.5, DE, true), write(0.125, DE, true)]).toEqual(['12.50', '12,50', '0,125']);
    expect([write(null, DE, true), write(NaN, AU), write(-3, AU, true)]).toEqual(['', '', '-3.00']);
    expect(writeNumber(12_500_000, DE, { cents: true, groups: true })).toBe('12.500.000,00');
    for (const culture of [AU, DE, FR, CH, IR, 'de-AT', 'fr-CH', 'en-ZA', 'es-ES']) {
      for (const value of [1250, 1.125, -0.5, 1234567.891]) {
        // Comparing with a list of one also proves that the written text is not ambiguous. 1.125
        // is the hard case, with three digits after its mark.
        expect(readingsOf(write(value, culture), { Culture: culture }).map(Number)).toEqual([value]);
        const grouped = writeNumber(value, culture, { cents: true, groups: true });
        expect(readingsOf(grouped, { Culture: culture }).map(Number)).toEqual([value]);
      }
    }
  });
});
