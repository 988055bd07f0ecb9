/*
 * Pins down which changes `goodsOf` treats as an edit. Every case starts from a newly filled sale,
 * makes one change in place, and compares the text from before with the text from after; the flag
 * says whether they must differ.
 */
import { dayjs } from '@core/utilities/dates';
import { expect, it } from 'vitest';
import { filled } from '../../entity';
import { CUSTOMER, GST, line, openShop } from '../testing/shop';
import type { Transaction } from '../transaction';
import { TransactionStatusCode as Status } from '../transaction-status';
import { goodsOf } from './essence';

const BOOKED = { BookingDateTime: '2026-03-02T09:00:00.000Z', BookingWith: 'sam' };

// Unknown fields count by default, hence Lavender is an edit, but empty values are left out of the
// text, so an empty Perfume is not. Calc_TotalDue is skipped for its prefix, and Confirmed is
// written as true whatever its value.
it.each<[string, boolean, (sale: Transaction) => unknown]>([
  ['another time of a booking', true, ({ TransactionDetails: [own] }) => (own.BookingDateTime = dayjs())],
  ['another person for a booking', true, ({ TransactionDetails: [own] }) => (own.BookingWith = 'ann')],
  ['a discount on the whole', true, (sale) => (sale.SurchargeDiscountPercentage = -10)],
  ['a tax that is taken off a line', true, ({ TransactionDetails: [own] }) => (own.TransactionDetailTaxes = [])],
  ['a value in a field that nobody has thought of', true, (sale) => Object.assign(sale, { Perfume: 'Lavender' })],
  ['nothing in such a field', false, (sale) => Object.assign(sale, { Perfume: '' })],
  ['a payment', false, (sale) => Object.assign(sale, { Payments: [{ Amount: 5 }], Calc_TotalDue: 1 })],
  ['that it has yet to be confirmed', false, (sale) => (sale.Confirmed = false)],
  ['a status', false, (sale) => sale.addStatus(Status.ONACCOUNT)],
  ['recorded work', false, ({ TransactionDetails: [own] }) => own.addProcess(50, '', 1, 'sam')],
  ['the next revision', false, (sale) => Object.assign(sale, { Revision: 8, LastModified: '2026-03-03' })],
])('%s is an edit: %s', (_, isEdit, change) => {
  const { factory } = openShop();
  // The line starts with a booking and a tax so that the cases above have something to alter or
  // remove.
  const row = {
    Id: 1,
    Customer: CUSTOMER,
    TransactionDetails: [line(5, { ...BOOKED, TransactionDetailTaxes: [GST] })],
  };
  const sale = filled(factory.createTransaction(), row);
  const before = goodsOf(sale);
  change(sale);
  expect(goodsOf(sale) !== before).toBe(isEdit);
});
