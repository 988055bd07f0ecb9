/*
 * Checks how `phoneCell` spreads a contact's phones over the Mobile, Home and Custom columns.
 */
import { Phone } from '@model/contact/phone';
import { expect, it } from 'vitest';
import { phoneCell } from './contact-columns';

/**
 * The index ends each number, so these are 00, 01, 02 and 03, and the two phones named Mobile can
 * be told apart.
 */
const [mobile, custom, workshop, second] = ['Mobile', 'Custom', 'Workshop', 'Mobile'].map(
  (name, index) => new Phone(name, `0${index}`, false),
);

it.each([
  [[mobile], ['00', '', '']],
  [[custom], ['', '', '01']],
  [
    [workshop, custom],
    ['', '', JSON.stringify([workshop, custom])],
  ],
  [
    [mobile, second],
    ['00', '', JSON.stringify([second])],
  ],
  [
    [mobile, workshop],
    ['00', '', JSON.stringify([workshop])],
  ],
])('exports phones by name, and those of other names under Custom', (PhonesList, cells) => {
  expect(['Mobile', 'Home', 'Custom'].map((name) => phoneCell({ PhonesList }, name))).toEqual(cells);
});
