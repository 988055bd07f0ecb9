/*
 * Checks the shift functions and the editing of filter chips with tables of cases. Shifts are
 * written as text and parsed by shift(), so that inputs and expectations read alike.
 */
import { describe, expect, it } from 'vitest';
import { mergedShifts, shiftAfter, shiftErrors } from './shifts';
import { withEditedChip } from './users-filter';

/**
 * Splits at each non-digit: "9:00-17:30" becomes 9, 0, 17 and 30.
 */
function shift(text: string) {
  const [FromHour, FromMin, ToHour, ToMin] = text.split(/\D/).map(Number);
  return { FromHour, FromMin, ToHour, ToMin };
}

describe('shifts', () => {
  // Hours above 24 wrap, but 24 itself stays: after 22:00 the end would be 25, hence 1:00.
  it.each([
    ['9:00-17:30', '18:00-20:00'],
    ['9:00-21:00', '22:00-24:00'],
    ['9:00-22:00', '23:00-1:00'],
    ['9:00-23:00', '24:00-2:00'],
  ])('after %s comes %s', (last, next) => {
    expect(shiftAfter(shift(last))).toEqual(shift(next));
  });

  // Shifts may touch: an end at 12:00 does not overlap a start at 12:00.
  it.each([
    ['10:30-10:15', ['Shift 1: start time must be before end time.']],
    ['9:00-9:00', ['Shift 1: start time must be before end time.']],
    ['9:00-12:00 12:00-15:00', []],
    ['9:00-12:00 11:00-15:00', ['Shift 2 must starts after the end of shift 1']],
  ])('%s', (shifts, errors) => {
    expect(shiftErrors(shifts.split(' ').map(shift))).toEqual(errors);
  });

  // After the name come the opened, edited, stored and expected shifts, in this order.
  it.each([
    ['another end', '9:00-17:00', '7:00-17:00', '9:00-15:00', '7:00-15:00'],
    ['the same start', '9:00-17:00', '7:00-17:00', '9:30-17:00', '7:00-17:00'],
    ['another time of the day', '9:00-17:00', '7:00-17:00', '13:00-21:00', '7:00-17:00'],
    ['one more shift', '9:00-17:00', '7:00-17:00', '9:00-17:00 18:00-20:00', '7:00-17:00 18:00-20:00'],
    [
      'one that was moved, after one that was deleted',
      '9:00-12:00 13:00-17:00',
      '13:00-17:00',
      '9:00-12:00 14:00-18:00',
      '14:00-18:00',
    ],
    [
      'one shift less, before one that was moved',
      '9:00-12:00 13:00-17:00',
      '9:00-12:00 14:00-18:00',
      '13:00-17:00',
      '14:00-18:00',
    ],
  ])('joins the edited shifts with %s', (_, ...versions) => {
    const [opened, edited, stored, expected] = versions.map((shifts) => shifts.split(' ').map(shift));
    expect(mergedShifts({ opened, edited, stored })).toEqual(expected);
  });
});

// "BOB" repeats the other chip regardless of case, so the edited one goes; "ANN" only differs from
// its own old text and stays.
it.each([
  [' cy ', ['cy', 'bob']],
  ['ANN', ['ANN', 'bob']],
  ['BOB', ['bob']],
  [' ', ['bob']],
])('the first filter chip is edited to %j', (text, chips) => {
  expect(withEditedChip(['ann', 'bob'], 0, text)).toEqual(chips);
});
