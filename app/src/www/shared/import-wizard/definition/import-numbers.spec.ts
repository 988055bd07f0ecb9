/*
 * Checks how the texts of one column become plain numbers under a decimal mark that the whole
 * column shares. The culture matters where both marks read equally many cells: "1.250 1.300" stays
 * as it is for en-AU but gives 1250 and 1300 for de-DE. Texts that are not one number come back
 * unchanged.
 */
import { describe, expect, it } from 'vitest';
import { plainColumn } from './import-numbers';

describe("a column's numbers", () => {
  it.each([
    ['en-AU', '12.50 1,200.50 1.250', '12.50 1200.50 1.250'],
    ['en-AU', '12,50 1.250', '12.50 1250'],
    ['en-AU', '1.250 1.300', '1.250 1.300'],
    ['de-DE', '1.250 1.300', '1250 1300'],
    ['de-DE', '1.250 12.5', '1.250 12.5'],
    ['de-DE', '1,250 1,300', '1.250 1.300'],
    ['fr-FR', "1\u00a0200,50 1'200", '1200.50 1200'],
    ['fa-IR', '۱۲٫۵ ۱۲٬۵۰۰', '12.5 12500'],
    // Some are written by one mark and some by the other, so it is the store's that counts.
    ['en-AU', '12.50 12,50', '12.50 12,50'],
    ['de-DE', '12.50 12,50', '12.50 12.50'],
    ['en-AU', '12kg -R$1,200.50 AUD12 5€ 7%', '12 -1200.50 12 5 7'],
    ['en-IN', 'Rs.500 kr.1,200.50 USD12.50each approx.5 AB12 -AB.12', '500 1200.50 12.50 5 AB12 -AB.12'],
    ['en-AU', '1:30 12/05/2024 2024-05-12 5- free 1,5 3', '1:30 12/05/2024 2024-05-12 5- free 1.5 3'],
  ])('in %s, %s is %s', (culture, column, expected) => {
    // Splits at ordinary blanks only, so the no-break space in the French amount stays within its
    // cell.
    expect(plainColumn(column.split(' '), { Culture: culture, CurrencyCode: 'AUD' }).join(' ')).toBe(expected);
  });

  it('ignores the words around an amount, and takes no number from what holds several', () => {
    const column = ['Rs. 500', 'USD 12.50 each', 'now only A$ 9.95', '2 for 5.00', 'free'];
    expect(plainColumn(column, { Culture: 'en-IN' })).toEqual(['500', '12.50', '9.95', '2 for 5.00', 'free']);
    const balances = ['owes 25', 'DR 25.00', '25.00 DR', '$25.00'];
    // With `isBare` the words stay and keep a text from being a number, but the currency sign is
    // still removed.
    expect(plainColumn(balances, {}, { isBare: true })).toEqual(['owes 25', 'DR 25.00', '25.00 DR', '25.00']);
  });
});
