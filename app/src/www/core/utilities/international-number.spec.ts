import { expect, it } from 'vitest';
import { digitsEitherWay, internationalNumber, isSameNumber } from './international-number';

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

it.each([
  ['61', '0400 777 888', ['+61 400 777 888', '61400777888', '0061 (0)400-777-888', '400777888']],
  ['1', '(202) 555-0143', ['+1 202 555 0143', '12025550143']],
  ['39', '391 234 5678', ['+39 391 234 5678']],
  ['7', '701 234 5678', ['+7 701 234 5678', '77012345678']],
  ['55', '55 99123-4567', ['+55 55 99123-4567', '5555991234567']],
  ['45', '+45 12 34 56 78', ['4512345678', '12345678']],
  [undefined, '0400 777 888', ['0400777888']],
])('in the country %s, knows %s by any way of writing it', (code, first, others) => {
  expect(others.filter((other) => !isSameNumber(first, other, code))).toEqual([]);
});

it('knows a mobile from a landline whose digits only begin alike', () => {
  expect(isSameNumber('391 234 5678', '0123 45678', '39')).toBe(false);
  expect(isSameNumber('', '', '39')).toBe(false);
});

it.each([
  ['0400 7', ['04007', '614007']],
  ['+61 400 7', ['614007', '04007', '4007']],
  ['0061 400', ['0061400', '61400', '0400', '400']],
  ['+44 20 7', ['44207']],
  ['', []],
])('looks for "%s", typed in Australia, as %s', (typed, digits) => {
  expect(digitsEitherWay(typed, '61')).toEqual(digits);
});
