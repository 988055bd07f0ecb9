/*
 * Lays typed kiosk values over a stored customer with withTyped, then expects the stored fields
 * with just the listed changes on top.
 */
import { expect, it } from 'vitest';
import { filled } from '../entity';
import { entityWorld, json } from '../testing/entity-world';
import { withTyped } from './typed-details';

const STORED = {
  DisplayName: 'Harbour Cafe Pty Ltd',
  FirstName: 'Harbour',
  MiddleName: 'Cafe',
  LastName: 'Pty Ltd',
  Email: 'office@cafe.example, ann@home.example',
  Notes: 'Rings first',
  Street: '1 Quay St',
  Phones: json([
    { Name: 'Work', Number: '+61 2 9555 0101', EnableTextMessage: false },
    { Name: 'Mobile', Number: '400777888', EnableTextMessage: true },
  ]),
};
/**
 * Phones is compared as JSON text, so the keys must stand in the same order as in STORED.
 */
const WORK = { Name: 'Work', Number: '+61 2 9555 0101', EnableTextMessage: false };
const MOBILE = { Name: 'Mobile', Number: '400777888', EnableTextMessage: true };

it.each([
  ['nothing', {}, {}],
  ['the name that is stored', { DisplayName: STORED.DisplayName }, {}],
  [
    'another name',
    { DisplayName: 'Ann Lee' },
    { DisplayName: 'Ann Lee', FirstName: 'Ann', MiddleName: '', LastName: 'Lee' },
  ],
  ['a last name', { LastName: 'Limited' }, { DisplayName: 'Harbour Cafe Limited', LastName: 'Limited' }],
  ['a new phone', { Phone: '0491 570 006' }, { Phones: json([{ ...WORK, Number: '0491 570 006' }, MOBILE]) }],
  ['their other phone', { Phone: '0400777888' }, { Phones: json([{ ...MOBILE, Number: '0400777888' }, WORK]) }],
  ['a new address', { Email: 'new@cafe.example' }, { Email: 'new@cafe.example, ann@home.example' }],
  ['their other address', { Email: 'Ann@home.example' }, { Email: 'Ann@home.example, office@cafe.example' }],
])('%s, typed at the kiosk, changes that alone', (_, typed, changes) => {
  // With this code, 0400777888 is taken for the stored 400777888 and moves to the front instead of
  // replacing the work number.
  const { factory } = entityWorld({ store: { CountryCode: '61' } });
  const contact = filled(factory.createContact(), STORED);
  // withTyped edits the contact it is given, so the second pass starts from the first one's result
  // and must change nothing more.
  for (let time = 1; time <= 2; time++) expect(withTyped(contact, typed)).toMatchObject({ ...STORED, ...changes });
});

it('keeps the first name of a customer who is stored by the display name alone, and corrects the last one', () => {
  const { factory } = entityWorld({});
  // With no name parts stored, "Ann Lee" is split first; otherwise the typed last name would make
  // the display name just "Leigh".
  const contact = filled(factory.createContact(), { DisplayName: 'Ann Lee', FirstName: null, LastName: null });
  expect(withTyped(contact, { LastName: 'Leigh' })).toMatchObject({ DisplayName: 'Ann Leigh', FirstName: 'Ann' });
});
