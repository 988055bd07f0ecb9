import { expect, it } from 'vitest';
import { internationalNumber } from './international-number';

it.each([
  ['0412 345 678', '+61-412 345 678'],
  ['412345678', '+61-412345678'],
  ['+61 412 345 678', '+61-412 345 678'],
  ['+61412345678', '+61-412345678'],
  ['0061 412 345 678', '+61-412 345 678'],
  ['+61 (0)412 345 678', '+61-412 345 678'],
  ['+44 7700 900123', '+44-7700 900123'],
  ['+1-202-555-0143', '+1-202-555-0143'],
  ['+35387 123 4567', '+353-87 123 4567'],
])('addresses %s, as stored in Australia, to %s', (phone, recipient) => {
  expect(internationalNumber(phone, '61')).toBe(recipient);
});
