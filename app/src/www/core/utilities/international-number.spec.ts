/*
 * Checks how phone numbers are brought into one form, compared, and spelled in the ways a search
 * needs, depending on the store's country code. Tables of examples drive most tests, and the last
 * one sets the ways of writing a number against each other. There `isSameNumber` and `waysToWrite`
 * must agree, since both rest on the same dialled digits.
 */
import { expect, it } from 'vitest';
import { internationalNumber, isSameNumber, waysToBegin, waysToWrite } from './international-number';
import { digitsOf } from './typed-numbers';

// The blanks and hyphens within the national part stay, and only what stands before it is dropped.
// "(0412) 345 678" loses its brackets, its 0 and the blank after them, which gives "412345 678".
it.each([
  ['0412 345 678', '+61-412 345 678'],
  ['412345678', '+61-412345678'],
  ['+61 412 345 678', '+61-412 345 678'],
  ['+61412345678', '+61-412345678'],
  ['0061 412 345 678', '+61-412 345 678'],
  ['+61 (0)412 345 678', '+61-412 345 678'],
  ['(0412) 345 678', '+61-412345 678'],
  ['+44 7700 900123', '+44-7700 900123'],
  ['+1-202-555-0143', '+1-202-555-0143'],
  ['+35387 123 4567', '+353-87 123 4567'],
])('addresses %s, as stored in Australia, to %s', (phone, recipient) => {
  expect(internationalNumber(phone, '61')).toBe(recipient);
});

// Without a country code only the digits themselves are compared. In Brazil "55 99123-4567" has
// eleven digits and begins with 55, so it is read both as a full number and as one of area 55.
it.each([
  ['61', '0400 777 888', ['+61 400 777 888', '61400777888', '0061 (0)400-777-888', '400777888']],
  ['1', '(202) 555-0143', ['+1 202 555 0143', '12025550143']],
  ['39', '391 234 5678', ['+39 391 234 5678']],
  ['7', '701 234 5678', ['+7 701 234 5678', '77012345678']],
  ['55', '55 99123-4567', ['+55 55 99123-4567', '5555991234567']],
  ['45', '+45 12 34 56 78', ['4512345678', '12345678']],
  [undefined, '0400 777 888', ['0400777888']],
])('in the country %s, knows %s by any way of writing it', (code, first, others) => {
  // The ways that are not recognised are gathered, so a failure shows which they are.
  expect(others.filter((other) => !isSameNumber(first, other, code))).toEqual([]);
});

it('knows a mobile from a landline whose digits only begin alike', () => {
  // From abroad the landline is dialled 3912345678, the very digits of the mobile as written. Ten
  // digits are too few in Italy for a full number, so the mobile becomes 393912345678 and the two
  // differ.
  expect(isSameNumber('391 234 5678', '0123 45678', '39')).toBe(false);
  // Equal digits are not enough: an empty number has nothing to dial and matches nobody.
  expect(isSameNumber('', '', '39')).toBe(false);
});

// "0400 77" leaves five digits after the 0, so it is not yet looked for without it. "0400 777"
// leaves six, and from there on each way of writing it counts.
it.each([
  ['0400 7', ['04007', '614007']],
  ['+61 400 7', ['614007', '04007', '4007']],
  ['0061 400', ['0061400', '61400', '0400', '400']],
  ['+44 20 7', ['44207']],
  ['+61', ['61']],
  ['', []],
  ['0400 77', ['040077', '6140077']],
  ['0400 777', ['0400777', '61400777', '610400777', '0061400777', '00610400777', '400777']],
])('looks for "%s", typed in Australia, as %s', (typed, digits) => {
  // The order counts here too: the digits as typed come first.
  expect(waysToBegin(typed, '61')).toEqual(digits);
});

// Each group is one number, as shops store it and customers type it. A spreadsheet has dropped the leading 0 of some.
it.each([
  ['61', ['0400 777 888', '400777888', '+61 400 777 888', '61400777888', '0061 400777888', '+61 (0)400 777 888']],
  ['61', ['(02) 9555 0101', '295550101', '+61 2 9555 0101', '+61 (02) 9555 0101']],
  ['44', ['07700 900123', '7700900123', '+44 7700 900123', '0044 (0)7700 900123']],
  ['49', ['0151 2345678', '1512345678', '+49 151 2345678', '+49 (0)151 2345678']],
  ['33', ['06 12 34 56 78', '612345678', '+33 6 12 34 56 78']],
  ['1', ['(202) 555-0143', '+1 202-555-0143', '12025550143', '001 202 555 0143']],
  ['354', ['555 1234', '+354 555 1234', '00354 5551234', '3545551234']],
  ['65', ['9123 4567', '+65 9123 4567', '6591234567']],
  ['47', ['412 34 567', '+47 412 34 567', '4741234567']],
  ['45', ['45 12 34 56', '+45 45 12 34 56', '4545123456']],
  ['55', ['55 99123-4567', '+55 55 99123-4567']],
  ['61', ['+44 20 7946 0958', '0044 20 79460958', '+44 (0)20 7946 0958']],
])('in the country %s, finds by each way of writing it who is stored in any other: %s', (code, numbers) => {
  // Each way is tried as the typed and as the stored one, also against itself, so six ways make 36
  // pairs. The comparison and the list of spellings must both find the stored number.
  const missed = numbers.flatMap((typed) =>
    numbers
      .filter((stored) => !isSameNumber(typed, stored, code) || !waysToWrite(typed, code).includes(digitsOf(stored)))
      .map((stored) => `${typed} misses ${stored}`),
  );
  expect(missed).toEqual([]);
});
