import { filled } from '@model/entity';
import { entityWorld } from '@model/testing/entity-world';
import { expect, it } from 'vitest';
import { problemOf } from '../entry/entry-boxes';
import { describedCustomer, detailBoxes } from './customer-details';

it('takes a company that is known by one word as it is, though first and last name are asked for', () => {
  const { factory, store } = entityWorld();
  const settings = Object.assign(store.KioskSettings, { separateFirstLastName: true, customerFields: [] });
  const known = filled(factory.createContact(), { Id: 7, DisplayName: 'Seaview' });
  const boxes = detailBoxes(factory, settings, known);
  expect(boxes.map(({ text }) => text)).toEqual(['Seaview', '']);
  expect(boxes.map(problemOf)).toEqual(['', '']);
  expect(describedCustomer(factory, known, boxes)).toMatchObject({ DisplayName: 'Seaview', typed: {} });

  const stranger = detailBoxes(factory, settings, factory.createContact());
  expect(stranger.map(problemOf)).toEqual(['First name is required', 'Last name is required']);
});
