/*
 * Pins down the exact output of the text helpers for receipts of fixed width, CSV and lists. Most
 * cases are tables of input and expected text, in which each space and line break counts.
 */
import { describe, expect, it } from 'vitest';
import { csvToJson, parseCsv } from './csv';
import { leftAlignRightAlign, rowWithAmount, wordWrap } from './fixed-width';
import { getUnique } from './lists';
import { chunk, replaceAll } from './texts';

describe('fixed-width text', () => {
  // The gap fills the last row only: 15 characters, 5 spaces and 4 for the amount make two rows of
  // 12. Truncating cuts the amount instead, so "Ten chars." leaves room for just "9.".
  it.each([
    ['Total', '9.00', false, 'Total   9.00'],
    ['', '9.00', false, '        9.00'],
    ['Twelve chars', '9.00', false, 'Twelve chars9.00'],
    ['Ten chars.', '9.00', true, 'Ten chars.9.'],
    ['Wraps at the 12', '9.00', false, 'Wraps at the 12     9.00'],
    ['Evening dress\r\n-Silk', '9.00', false, 'Evening dress\r\n-Silk   9.00'],
  ])('lays out %j and %j at width 12', (left, right, truncate, line) => {
    expect(leftAlignRightAlign(left, right, 12, truncate)).toBe(line);
  });

  // "Sequins!" and "12.50" need 13 places, so the amount moves to a row of its own, behind 7
  // spaces.
  it.each([
    ['Shirt', '12.50', 'Shirt  12.50'],
    ['Evening dress', '12.50', 'Evening dress      12.50'],
    ['Sequins!', '12.50', 'Sequins!\r\n       12.50'],
    ['Twelve chars', '9.00', 'Twelve chars\r\n        9.00'],
  ])('keeps the amount of %j, %s, in one piece', (left, amount, row) => {
    expect(rowWithAmount(left, amount, 12)).toBe(row);
  });

  it.each([
    ['wash fold it', 'wash\nfold\nit\n'],
    ['shirts', 'shirts\n'],
    ['alterations', 'altera\ntions\n'],
  ])('wraps %j at width 6', (text, wrapped) => {
    expect(wordWrap(text, 6)).toBe(wrapped);
  });
});

describe('CSV', () => {
  // A final line break adds no record, yet an empty text still gives one record with one empty
  // cell.
  it.each([
    ['a final line break', 'a,b\r\nc,d\r\n', '[["a","b"],["c","d"]]'],
    ['a short last record', 'a,b,c\nd', '[["a","b","c"],["d"]]'],
    ['one column and mixed line breaks', 'a\rb\r\nc\n', '[["a"],["b"],["c"]]'],
    ['empty cells at both ends', ',a,\n,,', '[["","a",""],["","",""]]'],
    ['quoted cells', '"a,b","5"" hem","x\ny"', '[["a,b","5\\" hem","x\\ny"]]'],
    ['an empty text', '', '[[""]]'],
  ])('reads %s', (_case, text, rows) => {
    expect(JSON.stringify(parseCsv(text))).toBe(rows);
  });

  it('takes a delimiter literally', () => {
    expect(parseCsv('a|b,c', '|')).toEqual([['a', 'b,c']]);
  });

  it('writes one record on each line, with only the cells that the row has', () => {
    expect(csvToJson('Name,Price\n"{a},b",5\nTie')).toBe('[{"Name":"{a},b","Price":"5"},\r\n{"Name":"Tie"}]');
  });
});

it('compares by text form, replaces literally and cuts into pieces', () => {
  // The text "1" is dropped because the number 1 came first, and the first form met is the one
  // kept.
  expect(getUnique([2, 1, '1', 2, 'a'])).toEqual([2, 1, 'a']);
  expect(replaceAll('a.b.c', '.', '$&')).toBe('a$&b$&c');
  expect(chunk('abcde', 2)).toEqual(['ab', 'cd', 'e']);
});
