/*
 * Checks the exact text of an address in its three forms: first line, second line and the whole.
 * Trailing commas and spaces are part of what is expected.
 */
import { describe, expect, it } from 'vitest';
import { Address, type AddressFields } from './address';

const FULL = {
  Subpremise: '4',
  StreetNumber: '21',
  StreetName: 'Harbour Road',
  CitySuburb: 'Eastfield',
  State: 'QLD',
  ZipPostCode: '4000',
  Country: 'Australia',
};

describe('Address', () => {
  // Each row gives the fields, then the two lines, then the whole text. In the last one a blank
  // suburb and state still show as spaces in the lines, but are left out of the whole.
  it.each<[AddressFields, string, string, string]>([
    [
      FULL,
      '4/21 Harbour Road, Eastfield',
      'QLD 4000, Australia ',
      '4/21 Harbour Road, Eastfield, QLD 4000, Australia ',
    ],
    [{}, '', '', ''],
    [{ CitySuburb: 'Eastfield' }, 'Eastfield', '', 'Eastfield'],
    [{ StreetNumber: '21 Harbour Road' }, '21 Harbour Road, ', '', '21 Harbour Road'],
    [{ Subpremise: '4', CitySuburb: 'Eastfield', State: 'QLD' }, '4/Eastfield', 'QLD ', '4/Eastfield, QLD '],
    [{ CitySuburb: ' ', State: ' ', ZipPostCode: '4000' }, ' ', '  4000, ', '4000'],
  ])('writes %j', (fields, line1, line2, text) => {
    const address = new Address(fields);
    expect([address.getLine1(), address.getLine2(), address.getText()]).toEqual([line1, line2, text]);
  });
});
