/*
 * Pins down how `merge` joins three versions of the same data, and when `saysTheSame` takes two
 * values for equal. A table drives the merging: each row holds the versions and the expected
 * result, and one test body runs them all under the shared `RULES`. The rows lead from plain
 * fields and JSON texts to lists, where ids, places and order decide which entries belong
 * together. Two more tests take the comparison by itself and the merging of long lists.
 */
import { expect, it } from 'vitest';
import { merge, type MergeRules, saysTheSame } from './merge';

/**
 * A group of one, such as `Coverage`, makes an edited list hold whole instead of being joined
 * entry by entry. `Hour` and `Minute` keep 17:00 and 16:30 from becoming 17:30, a time that nobody
 * chose.
 */
const RULES: MergeRules = {
  listKeys: { list: 'ItemId' },
  inseparable: [['Coverage'], ['Hour', 'Minute']],
  ownTexts: ['Body'],
};
/**
 * The null and the number matter: a form that hands back '' for `SKU` and '6.5' for `Price` has
 * changed nothing, so the stored values win in that row.
 */
const opened = { Name: 'Shirt', Price: 6.5, SKU: null, Stock: 4 };

// After its title a row gives the data as opened, edited and stored, then the result. In the row
// of the raised Saturday, no entry has an `ItemId`, so the first ones pair up by their place.
// Joined, they would be a Sunday at 75, which neither side entered, so both are kept. Monday was
// changed only in the stored list and comes out at 20. Where an id repeats, as in the renamed
// group, it names nothing, and those entries pair up by content or place as well.
it.each<[string, unknown, unknown, unknown, unknown]>([
  ['two fields', opened, { ...opened, Price: 7 }, { ...opened, Name: 'Tee' }, { ...opened, Price: 7, Name: 'Tee' }],
  ['the same field twice', opened, { ...opened, Price: 7 }, { ...opened, Price: 8 }, { ...opened, Price: 7 }],
  [
    'what a form only touched',
    opened,
    { ...opened, SKU: '', Price: '6.5' },
    { ...opened, SKU: 'S', Price: 8 },
    { ...opened, SKU: 'S', Price: 8 },
  ],
  [
    'a field that was emptied',
    opened,
    { ...opened, Name: '' },
    { ...opened, Stock: 3 },
    { ...opened, Name: '', Stock: 3 },
  ],
  ['a field of another device', {}, {}, { pin: '1' }, { pin: '1' }],
  ['a field that another device removed', { pin: '1', a: 1 }, { pin: '1', a: 2 }, { a: 1 }, { a: 2 }],
  ['a field that was removed here', { pin: '1', a: 1 }, { a: 1 }, { pin: '1', a: 2 }, { a: 2 }],
  ['a JSON text', '{"a":1,"b":{"c":1}}', '{"a":2,"b":{"c":1}}', '{ "b": {"c":3}, "a": 1 }', '{"a":2,"b":{"c":3}}'],
  ['a JSON text that was empty', null, '["x"]', '["y"]', '["x","y"]'],
  ['a text that only looks like JSON', '[a', '[b', '[c', '[b'],

  ['ids added on both sides', ['a'], ['a', 'b'], ['a', 'c'], ['a', 'b', 'c']],
  ['the same id added twice', ['a'], ['a', 'b'], ['c', 'a', 'b'], ['c', 'a', 'b']],
  ['removals', ['a', 'b', 'c', 'd'], ['a', 'c', 'd'], ['a', 'b', 'd'], ['a', 'd']],
  ['a list that was emptied here', ['a', 'b'], [], ['a', 'b', 'c'], ['c']],
  ['an order that was changed here', ['a', 'b', 'c'], ['c', 'a', 'b'], ['a', 'b', 'x', 'c'], ['c', 'a', 'b', 'x']],
  ['an order that was changed elsewhere', ['a', 'b', 'c'], ['a', 'b', 'x', 'c'], ['c', 'a', 'b'], ['c', 'a', 'b', 'x']],
  [
    'entries by their ids',
    [
      { ItemId: 'a', Price: 1 },
      { ItemId: 'b', Price: 1 },
      { ItemId: 'c', Price: 1 },
    ],
    [
      { ItemId: 'a', Price: 2 },
      { ItemId: 'b', Price: 2 },
      { ItemId: 'c', Price: 1 },
    ],
    [
      { ItemId: 'a', Price: 1, Duration: 5 },
      { ItemId: 'c', Price: 3 },
    ],
    [
      { ItemId: 'a', Price: 2, Duration: 5 },
      { ItemId: 'c', Price: 3 },
    ],
  ],
  [
    'a group that is renamed while one of its buttons is removed',
    ['a', 'b', 'a'].map((ItemId) => ({ ItemId, GroupName: 'Old' })),
    ['a', 'b', 'a'].map((ItemId) => ({ ItemId, GroupName: 'New' })),
    ['a', 'a'].map((ItemId) => ({ ItemId, GroupName: 'Old' })),
    ['a', 'a'].map((ItemId) => ({ ItemId, GroupName: 'New' })),
  ],
  [
    'lines without ids',
    [{ Text: 'a' }, { Text: 'b' }, { Text: 'c' }],
    [{ Text: 'a' }, { Text: 'B' }, { Text: 'c' }],
    [{ Text: 'new' }, { Text: 'a' }, { Text: 'b' }, { Text: 'C' }, { Text: 'd' }],
    [{ Text: 'new' }, { Text: 'a' }, { Text: 'B' }, { Text: 'C' }, { Text: 'd' }],
  ],
  [
    'a raised Saturday, which a Sunday has replaced elsewhere',
    [
      { Day: 6, Rate: 50 },
      { Day: 1, Rate: 10 },
    ],
    [
      { Day: 6, Rate: 75 },
      { Day: 1, Rate: 10 },
    ],
    [
      { Day: 0, Rate: 50 },
      { Day: 1, Rate: 20 },
    ],
    [
      { Day: 6, Rate: 75 },
      { Day: 0, Rate: 50 },
      { Day: 1, Rate: 20 },
    ],
  ],
  [
    'a phone number that was typed twice',
    [{ Type: 'Mobile', Number: '' }],
    [{ Type: 'Mobile', Number: '0412' }],
    [{ Type: 'Mobile', Number: '0411' }],
    [{ Type: 'Mobile', Number: '0412' }],
  ],
  ['lines that are alike', ['-', 'a', '-'], ['-', 'a', '-', '-'], ['-', '-'], ['-', '-', '-']],
  [
    'corners that were drawn anew',
    { Coverage: [{ lat: 1 }, { lat: 2 }] },
    { Coverage: [{ lat: 3 }, { lat: 4 }] },
    { Coverage: [{ lat: 5 }, { lat: 6 }, { lat: 7 }] },
    { Coverage: [{ lat: 3 }, { lat: 4 }] },
  ],
  [
    'a time of day',
    '{"Hour":16,"Minute":0}',
    '{"Hour":17,"Minute":0}',
    '{"Hour":16,"Minute":30}',
    '{"Hour":17,"Minute":0}',
  ],
  [
    'entries of one type',
    [],
    [{ type: 'text', name: 'Pet' }],
    [{ type: 'text', name: 'Car' }],
    [
      { type: 'text', name: 'Pet' },
      { type: 'text', name: 'Car' },
    ],
  ],
  [
    'a new entry that was left blank here',
    null,
    [{ ItemId: 'a', Book: '', Tax: 'x' }],
    [{ ItemId: 'a', Book: 'vip', Tax: '' }],
    [{ ItemId: 'a', Book: 'vip', Tax: 'x' }],
  ],
  [
    'a text that a person wrote',
    { Body: '{"a":1}' },
    { Body: '{ "a": "1" }' },
    { Body: '{"a":1,"b":2}' },
    { Body: '{ "a": "1" }' },
  ],
])('merges %s', (_, before, edited, stored, merged) => {
  // The name 'list' makes `ItemId` the key of a list at the top. Fields further down go by their
  // own names. A merged JSON text is compared as a string, so the order of its fields counts:
  // those of the edited text come first.
  expect(merge({ opened: before, edited, stored }, RULES, 'list')).toEqual(merged);
});

it('takes no notice of how a value is written', () => {
  // Three differences in writing at once: a record against its JSON text, 1 against "1", and a
  // null against a field that is absent.
  expect(saysTheSame({ a: [1, { b: null }] }, '{"a":["1",{}]}')).toBe(true);
  // Zero is a value and not a blank, unlike null, undefined and false.
  expect(saysTheSame({ a: 0 }, { a: '' })).toBe(false);
  expect(saysTheSame(['a', 'b'], ['b', 'a'])).toBe(false);
  // As JSON the two bodies would say the same. `ownTexts` has them compared as written, and the
  // rule reaches `Body` because each field is compared under its own name.
  expect(saysTheSame({ Body: '{"a":1}' }, { Body: '{"a":"1"}' }, RULES)).toBe(false);
});

// Entries find their partners through maps keyed by id, not by a search through the other list for
// each of them, which 20,000 entries would make slow.
it('joins lists of thousands at once', () => {
  // The change is spread last, so its `Price` replaces the 1 but keeps its position. The order of
  // the fields stays the same in every text, which the exact comparison below needs.
  const list = (change: (place: number) => object) =>
    Array.from({ length: 20_000 }, (_, place) => ({ ItemId: `item ${place}`, Price: 1, ...change(place) }));
  const opened = JSON.stringify(list(() => ({})));
  // Odd places are edited to 2 and even ones are stored as 3, so no entry was changed on both
  // sides. Place 3 must end up at 2 and place 4 at 3.
  const edited = JSON.stringify(list((place) => (place % 2 ? { Price: 2 } : {})));
  const stored = JSON.stringify(list((place) => (place % 2 ? {} : { Price: 3 })));
  expect(merge({ opened, edited, stored }, RULES, 'list')).toBe(
    JSON.stringify(list((place) => ({ Price: place % 2 ? 2 : 3 }))),
  );
});
