/*
 * Checks which differences between a stored text and a file's cell are put down to a spreadsheet
 * program and which to a person. The tables give the stored text first, while the function takes
 * the cell first.
 */
import { describe, expect, it } from 'vitest';
import { damageIn, isSpreadsheetFormOf } from './spreadsheet-texts';

describe('texts that went through a spreadsheet program', () => {
  it.each([
    ['0012', '12'],
    ['12.50', '12.5'],
    ['+61400111222', '61400111222'],
    ['9312345678901', '9.31235E+12'],
    ['9312345678901', '9,31235E+12'],
    ['9300000000019', '9.3E+12'],
    ['10-12', '10-Dec'],
    ['1/2', '01. Feb'],
    ['1-2', '2026-02-01'],
    ['1-2-3', '1/02/2003'],
    ['Größe Łódź', 'Größe ?ód?'],
    ['Größe Łódź', 'Größe Lódz'],
    ['ნინო', '????'],
  ])('%s may come back as %s', (own, cell) => {
    expect(isSpreadsheetFormOf(cell, own)).toBe(true);
  });

  it.each([
    ['0012', '13'],
    ['9312345678901', '9.31236E+12'],
    ['10-12', '12-14'],
    ['1-2', '1-Box'],
    ['1-2-3', '3-2-1'],
    ['Größe', 'Grosse'],
    ['Größe', 'Größ?'],
    ['Мыло', 'Soap'],
    ['AB12', 'AB13'],
  ])('%s that has become %s was changed by a person', (own, cell) => {
    // Rounded to six digits, 9312345678901 is 9.31235E+12, so a cell ending in 36 was edited.
    expect(isSpreadsheetFormOf(cell, own)).toBe(false);
  });

  it('tells what is lost for good', () => {
    const texts = ['9.31235E+12', '6,14E+10', '?? ????', '1E5', 'Why?', '?', undefined];
    // "1E5" has no plus sign after the E, and one question mark alone is not enough.
    expect(texts.map((text) => !!damageIn(text))).toEqual([true, true, true, false, false, false, false]);
  });
});
