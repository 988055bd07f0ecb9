import { describe, expect, it } from 'vitest';
import { joinedContact } from './joined-contact';

const phones = (...list: [number: string, name?: string, texts?: boolean][]) =>
  JSON.stringify(
    list.map(([Number, Name = 'Mobile', EnableTextMessage = false]) => ({ Name, Number, EnableTextMessage })),
  );
const list = (key: string, ...entries: object[]) => ({ [key]: JSON.stringify(entries) });

type Case = [rule: string, first: object, second: object, joined: object];

const CASES: Case[] = [
  [
    'a name stays whole',
    { DisplayName: 'Ann Lee', FirstName: 'Ann', LastName: 'Lee' },
    { DisplayName: 'A. M. Lee', MiddleName: 'M.' },
    { DisplayName: 'Ann Lee', MiddleName: null },
  ],
  [
    'an address stays whole, with its position',
    { Street: '1 Quay St', Country: 'Australia' },
    { Street: '9 Hill Rd', ZipPostCode: '2088', Latitude: -33 },
    { Street: '1 Quay St', ZipPostCode: null, Latitude: null },
  ],
  [
    'a country alone is no address',
    { Country: 'Australia' },
    { Street: '9 Hill Rd', ZipPostCode: '2088' },
    { Street: '9 Hill Rd', ZipPostCode: '2088', Country: null },
  ],
  [
    'each number once, however it is written, and no empty entry',
    { Phones: phones(['0400 777 888', 'Work'], ['', 'Mobile', true]) },
    { Phones: phones(['400777888'], ['(02) 9555 0101', 'Home', true]) },
    { Phones: phones(['0400 777 888', 'Work'], ['(02) 9555 0101', 'Home', true]) },
  ],
  [
    'one phone gets texts, the first contact’s own',
    { Phones: phones(['1'], ['2', 'Mobile', true]) },
    { Phones: phones(['1', 'Mobile', true], ['ask her son', 'Other']) },
    { Phones: phones(['1'], ['2', 'Mobile', true], ['ask her son', 'Other']) },
  ],
  [
    'each address once, and as a note if the editor has no room for it',
    { Email: 'a@x.example', Notes: 'Likes starch' },
    { Email: `A@x.example; b@x.example,${'c'.repeat(190)}@x.example` },
    { Email: 'a@x.example, b@x.example', Notes: `Likes starch\n${'c'.repeat(190)}@x.example` },
  ],
  ['the notes of both', { Notes: 'Likes starch' }, { Notes: 'Has a dog' }, { Notes: 'Likes starch\nHas a dog' }],
  [
    'what is blank',
    { SearchableId: '', Title: 'Dr' },
    { SearchableId: 'C1', Title: 'Ms' },
    { SearchableId: 'C1', Title: 'Dr' },
  ],
  ['no group of their own', { ContactId: 'a' }, { ContactId: 'b', ContactGroupId: 'a' }, { ContactGroupId: null }],
  ['a group of theirs', { ContactId: 'a' }, { ContactId: 'b', ContactGroupId: 'c' }, { ContactGroupId: 'c' }],
  [
    'extra fields one by one',
    list('ExtraData', { Key: 'Starch', Value: '' }, { Key: 'Size', Value: 'L' }),
    list('ExtraData', { Key: 'Starch', Value: 'Light' }, { Key: 'Size', Value: 'M' }),
    list('ExtraData', { Key: 'Size', Value: 'L' }, { Key: 'Starch', Value: 'Light' }),
  ],
  [
    'discounts and taxes store by store',
    list('Preferences', { StoreId: '1', UseTransactionTaxes: true }, { StoreId: '2', UseTransactionTaxes: false }),
    list('Preferences', { StoreId: '1', PriceBookId: 'p' }, { StoreId: '2', PriceBookId: 'p' }),
    list('Preferences', { StoreId: '2', UseTransactionTaxes: false }, { StoreId: '1', PriceBookId: 'p' }),
  ],
  [
    'older preferences whole',
    list('Preferences', { StoreId: '1', UseTransactionTaxes: true }),
    { Preferences: '{"PriceBookId":"p"}' },
    { Preferences: '{"PriceBookId":"p"}' },
  ],
];

describe('two descriptions of one person', () => {
  it.each(CASES)('keep %s', (_, first, second, expected) => {
    const joined = joinedContact({ ...first }, { ...second }, '61');
    expect(joined).toMatchObject(expected);
    expect(joinedContact({ ...first, ...joined }, { ...second }, '61'), 'joined once more').toEqual(joined);
  });
});
