/*
 * Exports two sales of one line each in detail and reads the table back by heading, which shows a
 * cell that has slipped into a neighbouring column. Four rows result, sale and line by turns, so
 * each list of expected cells has the same order.
 */
import { TestBed } from '@angular/core/testing';
import { CUSTOMER, GST, line, openShop, STATE_TAX } from '@model/transaction/testing/shop';
import { describe, expect, it } from 'vitest';
import { ExportRows } from './export-rows';

describe('ExportRows', () => {
  it.each([true, false])('keeps every cell under its heading (progress tracking: %s)', (tracksProgress) => {
    const shop = openShop();
    shop.state.enableProgressTracking = tracksProgress;
    const shirts = line(10, { Quantity: 3, GroupId: 4, TransactionDetailTaxes: [STATE_TAX] }, { CategoryId: 'clean' });
    const sales = [
      shop.sale([shirts], {
        Customer: { ...CUSTOMER, Id: 7, Notes: 'Tall,thin\r\nNo starch' },
        ExtraData: '[{"Key":"Rack","Value":"B2"}]',
        Payments: [{ PaymentMethodId: 'cash', Amount: 5, PaymentDateTime: '2030-01-02T15:04:05' }],
      }),
      shop.sale([line(11, { TransactionDetailTaxes: [GST] })]),
    ];
    const [header, ...rows] = TestBed.inject(ExportRows).of(sales, { detailed: true });
    // Some headings occur more than once, "Notes" for example: 0 is the sale's, 1 the customer's
    // and 2 the line's.
    const column = (heading: string, nth = 0) => {
      const index = header.flatMap((name, position) => (name === heading ? position : []))[nth];
      return rows.map((row) => row.at(index));
    };

    expect(header.includes('Duration')).toBe(tracksProgress);
    // A sale's row ends before the 11 line columns, while a line's row is as long as the header.
    expect(rows.map(({ length }) => header.length - length)).toEqual([11, 0, 11, 0]);
    expect(column('Customer No.')).toEqual(['7', ' ', '', ' ']);
    expect(column('Created by')).toEqual(['Customer', ' ', 'Customer', ' ']);
    expect([column('State'), column('GST')]).toEqual([
      ['$3.00', ' ', '$0.00', ' '],
      ['$0.00', ' ', '$1.00', ' '],
    ]);
    // "Room" is a customer field: empty for the customer who lacks it, but a space for the second
    // sale, which has no customer.
    expect([column('Rack'), column('Room')]).toEqual([
      ['B2', ' ', '', ' '],
      ['', ' ', ' ', ' '],
    ]);
    expect(column('Payments')[0]).toMatch(/^Cash: \$5.00 on \S+2030 {2}15:04:05$/);
    expect(column('Notes', 1)[0]).toBe('Tall - thin -- No starch');
    // The amounts cover the whole quantity: $30.00 for three shirts, $3.00 tax, $33.00 together.
    expect(rows[1].slice(-11)).toEqual([
      'Shirt - 4',
      'Cleaning',
      '',
      '3',
      '$0.00',
      '$30.00',
      '$3.00',
      '$33.00',
      '',
      '$0.00',
      '',
    ]);
  });
});
