/*
 * Covers the static helpers of `Utilities`: identifiers, JSON, rounding, delays and dates, texts
 * and field lists. Most tests are tables of input and expected result. Two go wider: the JSON copy
 * is compared with a round trip through text for generated values, and `getNextDelay` is tried for
 * sales at every hour of a week. Many helpers are handed to `map` by themselves, so they must work
 * detached from their class and ignore the index that `map` adds.
 */
import * as fc from 'fast-check';
import { describe, expect, it, vi } from 'vitest';
import { dayjs } from './dates';
import { ExtraFieldTarget } from './field-lists';
import { newGuid } from './guid';
import { getNextDelay } from './times';
import { Utilities } from './utilities';

/**
 * One identifier in both its forms, 36 characters and 22.
 */
const GUID = '00112233-4455-6677-8899-aabbccddeeff';
const SHORT = 'MyIRAFVEd2aImaq7zN3u_w';

describe('identifiers', () => {
  it('shortens a GUID in the byte order of the back-end, and back', () => {
    // Upper case gives the same short form, and a text that is no GUID comes back as it was.
    expect([GUID, GUID.toUpperCase(), 'abc', ''].map(Utilities.shortenGuid)).toEqual([SHORT, SHORT, 'abc', '']);
    // Expanding is stricter than shortening: a "+" in place of the "_" gives null, as does an
    // empty text.
    expect([SHORT, SHORT.replace('_', '+'), ''].map(Utilities.expandShortGuid)).toEqual([GUID, null, null]);
    // Spaces are trimmed when a short GUID is inside; any other text keeps them.
    expect([` ${SHORT} `, ' other '].map(Utilities.normalizeGuidParam)).toEqual([GUID, ' other ']);
  });

  it('makes new ones in their fixed forms', () => {
    // The fixed 4 marks a random GUID, and 8, 9, a or b its variant.
    expect(newGuid()).toMatch(/^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/);
    expect(Utilities.createRandomId()).toMatch(/^[\dA-Z]{10}$/);
    // Three plural endings: "ies" turns into "y", "s" is dropped, and so is the "es" of "Taxes".
    expect(['Categories', 'Transactions', 'Taxes'].map(Utilities.getKeyName)).toEqual([
      'CategoryId',
      'TransactionId',
      'TaxId',
    ]);
  });
});

describe('JSON', () => {
  it('copies through a cycle only when it runs over an excluded key', () => {
    const line: Record<string, unknown> = { Name: 'Shirt' };
    const sale = { Lines: [line], TableName: 'x' };
    // The way back to the sale runs over `parent`, which is left out of copies like `TableName`,
    // so the cycle is never entered.
    line['parent'] = sale;
    expect(Utilities.getObjectCopy(sale)).toEqual({ Lines: [{ Name: 'Shirt' }] });
    // `owner` is not left out, so now the cycle is real. Neither helper throws: one gives an empty
    // text, the other null.
    line['owner'] = sale;
    expect(Utilities.stringify(sale)).toBe('');
    expect(Utilities.getObjectCopy(sale)).toBeNull();
  });

  it('copies a value as its JSON text would', async () => {
    // "parent" makes the generated objects hit an excluded key, and "2" is an index-like key,
    // which JavaScript lists before the others.
    const key = fc.constantFrom('Id', 'Name', 'Lines', '2', 'parent');
    const value = fc.anything({ key, withDate: true, withMap: true, withSparseArray: true, withNullPrototype: true });
    // Values that JSON changes: a date object becomes text, NaN becomes null and -0 becomes 0,
    // while a function or undefined vanishes from an object but turns into null in a list.
    const odd = fc.constantFrom<unknown>(dayjs(0), () => 1, -0, NaN, undefined);
    await fc.assert(
      fc.property(fc.oneof(value, fc.array(odd), fc.dictionary(key, odd)), (original) => {
        // The copy need not go through text, but must not differ from it. `toStrictEqual` also
        // tells a missing key from an undefined one, and a hole in a list from a value.
        expect(Utilities.getObjectCopy(original)).toStrictEqual(Utilities.parseJson(Utilities.stringify(original)));
      }),
      { numRuns: 500, seed: 1 },
    );
  });

  // Single quotes may stand for double ones, but an apostrophe within a double-quoted text
  // survives. A line break in a text is dropped, a tab becomes eight non-breaking spaces, and an
  // empty text reads as null.
  it.each([
    ["{'a': 1}", { a: 1 }],
    ['{"a": "it\'s"}', { a: "it's" }],
    ['{"a": "x\ny"}', { a: 'xy' }],
    ['"\t"', '&nbsp;'.repeat(8)],
    ['', null],
  ])('reads %j', (text, value) => expect(Utilities.parseJson(text)).toEqual(value));

  it('names the text that it cannot read', () => {
    expect(() => Utilities.parseJson('{a')).toThrow('Cannot parse string: {aError message: ');
  });
});

describe('numbers', () => {
  // Halves go away from zero. `toBe` tells 0 from -0, so the last row also demands a zero without
  // a sign.
  it.each([
    [1.005, 2, 1.01],
    [2.675, 2, 2.68],
    [-2.5, 0, -3],
    [-0.001, 2, 0],
  ])('rounds %d to %d digits as %d', (value, digits, rounded) =>
    expect(Utilities.roundTo(value, digits)).toBe(rounded),
  );

  // Rule 2 rounds to whole numbers, rule 1 to one decimal, and rule 0 leaves the price alone. The
  // flag matters for exact halves: 1.16 goes up to 1.2 even when ties go down.
  it.each([
    [2.5, 2, true, 3],
    [2.5, 2, false, 2],
    [1.15, 1, true, 1.2],
    [1.15, 1, false, 1.1],
    [1.16, 1, false, 1.2],
    [1.15, 0, true, 1.15],
  ])('rounds the price %d by rule %d, ties up %s, to %d', (value, rounding, tiesUp, rounded) =>
    expect(Utilities.customRound(value, rounding, tiesUp)).toBe(rounded),
  );

  it('takes only a decimal point in an amount', () => {
    // Anchored here so that the expression has to match the whole text; otherwise "12.505" would
    // pass by its first part.
    const amount = new RegExp(`^${Utilities.currencyOnlyRegX}$`);
    expect(['12', '12.5', '12.50', '12,50', '12x5', '12.505'].filter((text) => amount.test(text))).toEqual([
      '12',
      '12.5',
      '12.50',
    ]);
  });
});

describe('times', () => {
  it('writes durations and times of day', () => {
    expect([60, 65, 0.4, -90, 59.6].map(Utilities.getTimeFromMins)).toEqual([
      '1h',
      '1h 5min',
      '0min',
      '-1h 30min',
      '1h',
    ]);
    // Hour 0 stays 00, and 24 counts as 12 AM.
    expect([0, 12, 13, 24].map((hour) => Utilities.militaryToRegular(hour, 5))).toEqual([
      '00:05 AM',
      '12:05 PM',
      '01:05 PM',
      '12:05 AM',
    ]);
  });

  // The start is Friday 6 June 2025. A fixed day may lie before it, as Monday the 2nd does, and
  // may be a skipped day. Delays that run backwards leave a skipped day backwards too: 24 hours
  // earlier is Thursday, and with Thursday skipped it becomes Wednesday.
  it.each([
    [{ Days: 2, SkipDays: [0, 6] }, 'Tue 10 09:30'],
    [{ Days: 2, SkipDays: [0, 6], IncludeSkipDays: true }, 'Mon 09 09:30'],
    [{ Days: 1, SkipDays: [0, 1, 2, 3, 4, 5, 6] }, 'Sat 07 09:30'],
    [{ Hours: 20, FixedHour: 17 }, 'Sat 07 17:00'],
    [{ FixedDay: 1 }, 'Mon 02 09:30'],
    [{ FixedDay: 6, SkipDays: [6] }, 'Sat 07 09:30'],
    [{ Days: -1, FixedHour: 17 }, 'Thu 05 17:00'],
    [{ Days: -1, SkipDays: [3, 4], IncludeSkipDays: true }, 'Tue 03 09:30'],
    [{ Days: -2, SkipDays: [3, 4] }, 'Mon 02 09:30'],
    [{ Hours: -24, SkipDays: [4], IncludeSkipDays: true }, 'Wed 04 09:30'],
  ])('from a Friday, the delay %j ends on %s', (delay, end) => {
    expect(Utilities.getDelay(delay, dayjs('2025-06-06T09:30')).format('ddd DD HH:mm')).toBe(end);
  });

  describe('what a register offers for a sale at any hour of the week', () => {
    // 168 sales at half past each hour, from Sunday 1 June 2025 at 00:30.
    const HOURS = Array.from({ length: 7 * 24 }, (_, hour) => dayjs('2025-06-01T00:30').add(hour, 'hour'));
    const FRIDAY = 5;
    // The expected dates are for a sale on Friday at 18:30. A fixed Friday falls on that very
    // moment, which counts as passed, so it becomes the 13th; Friday at 19:01 is still ahead and
    // stays on the 6th.
    it.each([
      [{ Days: 2 }, 'Sun 08 18:30'],
      [{ Hours: 3, Minutes: 15 }, 'Fri 06 21:45'],
      [{ FixedHour: 17 }, 'Sat 07 17:00'],
      [{ Days: 1, FixedHour: 9 }, 'Sat 07 09:00'],
      [{ FixedDay: 0 }, 'Sun 08 18:30'],
      [{ FixedDay: 1 }, 'Mon 09 18:30'],
      [{ FixedDay: 5 }, 'Fri 13 18:30'],
      [{ FixedDay: 6 }, 'Sat 07 18:30'],
      [{ Days: 3, FixedDay: 1 }, 'Mon 09 18:30'],
      [{ FixedDay: 5, FixedHour: 17 }, 'Fri 13 17:00'],
      [{ FixedDay: 5, FixedMinute: 1, FixedHour: 19 }, 'Fri 06 19:01'],
    ])('by the offset %j lies ahead, on an open day', (offset, onFriday) => {
      // 5 * 24 + 18 = 138, the index of Friday 18:30.
      const offered = getNextDelay(offset, HOURS[FRIDAY * 24 + 18]);
      expect(offered.format('ddd DD HH:mm')).toBe(onFriday);
      // From no closed day to six of them; the fourth list closes the very day that was just
      // offered.
      const closings = [[], [0], [6, 0], [offered.day()], [0, 1, 2, 3, 4, 5]];
      // Failures are gathered as texts, so one assertion covers 5 * 2 * 168 = 1680 combinations
      // and shows each sale that went wrong.
      const wrong = closings.flatMap((SkipDays) =>
        [true, false].flatMap((IncludeSkipDays) =>
          HOURS.filter((sale) => {
            const date = getNextDelay({ ...offset, SkipDays, IncludeSkipDays }, sale);
            return !date.isAfter(sale) || SkipDays.includes(date.day());
          }).map((sale) => `${sale.format('ddd HH:mm')}, closed on ${SkipDays.join()}`),
        ),
      );
      expect(wrong).toEqual([]);
    });
  });

  // 1 January is a Wednesday in 2025 and a Sunday in 2023. With weeks from Sunday, the first week
  // of 2025 is therefore cut short on Saturday the 4th, while that of 2023 runs its full seven
  // days to the 7th.
  it.each([
    [2025, 1, 1, '2025-01-05'],
    [2025, 1, 0, '2025-01-04'],
    [2023, 1, 0, '2023-01-07'],
    [2025, 2, 5, '2025-01-09'],
  ])('ends %d week %d, beginning on weekday %d, on %s', (year, week, firstDay, day) => {
    expect(Utilities.getLastDayOfWeek(year, week, firstDay).format('YYYY-MM-DD HH:mm')).toBe(`${day} 23:59`);
  });

  it('reads a day marker written in any zone as that day', () => {
    // 14:00 UTC on 5 June is midnight of the 6th at UTC+10, and 07:00 on the 6th, taken as UTC, is
    // midnight at UTC-7.
    const days = ['2025-06-05T14:00:00Z', '2025-06-06T07:00:00'].map(Utilities.fromUtcDayAnchor);
    expect(days.map((day) => day?.format('YYYY-MM-DD HH:mm'))).toEqual(['2025-06-06 00:00', '2025-06-06 00:00']);
  });
});

describe('texts and lists', () => {
  // A text message holds 160 characters, or 153 in each part of a longer one, so 307 need three.
  // The euro sign takes two places: 159 + 2 = 161. An emoji switches the whole message to 16-bit
  // units, 70 to a message, and takes two itself: 68 + 2 still fits, 69 + 2 does not.
  it.each([
    ['', 0, 0],
    ['', 160, 1],
    ['', 161, 2],
    ['', 307, 3],
    ['€', 159, 2],
    ['🙂', 68, 1],
    ['🙂', 69, 2],
  ])('sends %j and %d letters in %d segments', (start, letters, segments) => {
    expect(Utilities.getMessageLength(start + 'a'.repeat(letters))).toBe(segments);
  });

  it('moves an element only where it can go', () => {
    // A move that cannot be made gives an empty list, which `join` turns into an empty text.
    const move = (element: string, direction: number, allowFirst = true) =>
      Utilities.move(['a', 'b', 'c'], element, direction, allowFirst).join('');
    expect([move('a', 1), move('c', -1), move('b', 1, false)]).toEqual(['bac', 'acb', 'acb']);
    // Without `allowFirst` the first place is fixed: "a" may not leave it and "b" may not take it.
    expect([move('a', -1), move('c', 1), move('a', 1, false), move('b', -1, false)]).toEqual(['', '', '', '']);
  });

  it('keeps a barcode value from becoming markup', () => {
    const value = '"><img src=x onerror=alert(1)>';
    // Parsed as a page, a value that broke out of its attribute would show up as an additional
    // image. The list also shows that entries are trimmed, blank ones dropped and letters put in
    // upper case.
    const page = new DOMParser().parseFromString(Utilities.getBarcodes(` 12, ,${value}`), 'text/html');
    expect([...page.images].map((image) => [image.alt, new URL(image.src).searchParams.get('value')])).toEqual([
      ['12', '12'],
      [value.toUpperCase(), value.toUpperCase()],
    ]);
  });

  it('refuses a template with a script tag', () => {
    // Stubbed because a refusal alerts the user; the accepted template must not, hence exactly one
    // call.
    const alert = vi.spyOn(window, 'alert').mockImplementation(() => undefined);
    expect(['<b>Description</b>', '< SCRIPT src=x>'].map(Utilities.isSafe)).toEqual([true, false]);
    expect(alert).toHaveBeenCalledOnce();
  });

  it('offers extra fields where their target allows', () => {
    const ExtraFields = [
      { Name: 'Size', Target: ExtraFieldTarget.Customer },
      { Name: 'Rack', Target: ExtraFieldTarget.Transaction },
    ];
    // Type 0 offers both fields, 6 just the customer's, and 1 none.
    const tags = (type: number) => Utilities.addExtraFieldTags(type, ExtraFields).map((tag) => tag.Value);
    expect([tags(0), tags(6), tags(1)]).toEqual([['{Ext-Size}', '{Ext-Rack}'], ['{Ext-Size}'], []]);

    // Called twice because the field lists are static: the second call must not add the extra
    // fields again, so the built-in key still stands right before the extra one.
    Utilities.initFields({ ExtraFields });
    Utilities.initFields({ ExtraFields });
    expect(Utilities.ContactFields.slice(-2).map((field) => field.Key)).toEqual(['SearchableId', 'Ext-Size']);
    expect(Utilities.TransactionFields.slice(-2).map((field) => field.Key)).toEqual(['OutsourcedStoreId', 'Ext-Rack']);
  });
});

// The letter after the apostrophe starts no new word, and double spaces stay. Georgian has capital
// forms in Unicode but does not begin words with them, so that text must not change.
it.each([
  ['ann o’neil', 'Ann O’neil'],
  ['ნინო ბერიძე', 'ნინო ბერიძე'],
  ['élodie  привет', 'Élodie  Привет'],
])('writes %s with the capitals that its script has', (typed, shown) => {
  expect(Utilities.capitalize(typed)).toBe(shown);
});
