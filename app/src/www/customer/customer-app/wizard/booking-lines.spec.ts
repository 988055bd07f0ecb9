/*
 * Checks isSameBooking by replacing one field of a fixed booking at a time and comparing the two.
 */
import { dayjs } from '@core/utilities/dates';
import type { Transaction } from '@model/transaction/transaction';
import { expect, it } from 'vitest';
import { isSameBooking } from './booking-lines';

const place = (Latitude: number) => JSON.stringify({ Latitude, Longitude: 151 });
const asked = {
  TransactionDetails: [{ ItemId: 'shirt', Quantity: 2 }],
  PickupDateTime: dayjs('2027-01-04T10:00'),
  PickupAddress: place(-33),
  DeliveryAddress: place(-33),
  Notes: 'Ring twice',
};

// With slots of 15 minutes, 10:07 is 7 minutes from 10:00 and still the same booking, while 10:15
// is 15 away and not, because the limit itself is excluded.
it.each([
  [{}, true],
  [{ PickupDateTime: dayjs('2027-01-04T10:07') }, true],
  [{ PickupDateTime: dayjs('2027-01-04T10:15') }, false],
  [{ TransactionDetails: [{ ItemId: 'shirt', Quantity: 1 }] }, false],
  [{ DeliveryAddress: place(-34) }, false],
  [{ Notes: 'Ring once' }, false],
])('tells the booking that was asked for from an earlier version with %j', (stored, isSame) => {
  expect(isSameBooking(asked as Transaction, { ...asked, ...stored } as Transaction, 15)).toBe(isSame);
});
