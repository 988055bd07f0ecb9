/*
 * Checks how the detail boxes are filled from a known customer, and whom the typed text then
 * describes. Each test runs the two functions in their real order: detailBoxes fills the boxes and
 * remembers the known text, the test may type over one, and describedCustomer compares the two.
 */
import { fillAll, filled } from '@model/entity';
import { entityWorld, json } from '@model/testing/entity-world';
import { describe, expect, it } from 'vitest';
import { problemOf } from '../entry/entry-boxes';
import { describedCustomer, detailBoxes } from './customer-details';

it('takes a company that is known by one word as it is, though first and last name are asked for', () => {
  const { factory, store } = entityWorld();
  const settings = Object.assign(store.KioskSettings, { separateFirstLastName: true, customerFields: [] });
  const known = filled(factory.createContact(), { Id: 7, DisplayName: 'Seaview' });
  const boxes = detailBoxes(factory, settings, known);
  expect(boxes.map(({ text }) => text)).toEqual(['Seaview', '']);
  // The display name makes both boxes optional, so the empty last name is no problem.
  expect(boxes.map(problemOf)).toEqual(['', '']);
  expect(describedCustomer(factory, [known], boxes)).toMatchObject({ DisplayName: 'Seaview', typed: {} });

  // A new contact has no display name, which makes both name boxes required.
  const stranger = detailBoxes(factory, settings, factory.createContact());
  expect(stranger.map(problemOf)).toEqual(['First name is required', 'Last name is required']);
});

describe('a household with one number', () => {
  const Phones = json([{ Number: '111' }]);
  const person = (Id: number, FirstName: string) => ({
    Id,
    ContactId: FirstName,
    FirstName,
    LastName: 'Carter',
    DisplayName: `${FirstName} Carter`,
    Email: `${FirstName}@x.io`,
    Phones,
  });

  // 'BEN' still matches Ben, so it is taken as his correction. 'zoé' matches Zoe, whose stored
  // spelling is kept. 'Benna' matches nobody, so the last customer, the new one, gets both name
  // boxes, even the unchanged 'Carter'.
  it.each([
    ['', 'Ben', 'Ben Carter', {}],
    ['BEN', 'Ben', 'BEN Carter', { FirstName: 'BEN' }],
    ['zoé', 'Zoe', 'Zoe Carter', {}],
    ['Benna', undefined, 'Benna Carter', { FirstName: 'Benna', LastName: 'Carter' }],
  ])('typing "%s" over the first name of Ben Carter means: %s', (text, FirstName, DisplayName, typed) => {
    const { factory, store } = entityWorld();
    const settings = Object.assign(store.KioskSettings, { separateFirstLastName: true, customerFields: [] });
    // The order matters: the first is on show, and the last, without Id or name, is the new
    // customer.
    const customers = fillAll(factory.createContact, [person(1, 'Ben'), person(2, 'Zoe'), { Phones }]);
    const boxes = detailBoxes(factory, settings, customers[0]);
    // The empty row leaves the prefilled 'Ben' in the box; it does not clear it.
    if (text) boxes[0].text = text;
    const described = describedCustomer(factory, customers, boxes);
    expect(described).toMatchObject({ DisplayName, typed, shownContactId: 'Ben', Phone1: '111' });
    // An undefined FirstName marks the new customer, who must not inherit Ben's id or email.
    expect([described.ContactId, described.Email]).toEqual(
      FirstName ? [FirstName, `${FirstName}@x.io`] : [customers[2].ContactId, undefined],
    );
  });
});
