/*
 * Checks the day of a delivery after a single move of its pickup. A delivery that would come
 * before the new pickup is expected to move by as many days, and any other to stay.
 */
import { TransactionType } from '@core/state/transaction-type';
import { dayjs } from '@core/utilities/dates';
import { expect, it } from 'vitest';
import { deliveryAfterMove } from './trip-side';

const { Invoice, PickupDelivery } = TransactionType;

// The 7th is a Friday.
it.each([
  ['07 10:00', '11 14:00', '10 15:00', '14 15:00'],
  ['07 10:00', '08 10:00', '10 15:00', '10 15:00'],
  ['07 10:00', '07 16:00', '07 15:00', '08 15:00'],
  // Put off before deliveries came along.
  ['11 10:00', '12 10:00', '10 15:00', '12 15:00'],
  ['11 10:00', '11 10:00', '10 15:00', '10 15:00'],
  ['07 10:00', '11 14:00', '10 15:00', '10 15:00', Invoice],
])('a pickup that moves from %s to %s and a delivery on %s: now on %s', (from, to, delivery, expected, type?) => {
  const at = (time: string) => dayjs(`2031-02-${time}`);
  // Both orders share the delivery and the type, so the pickup is the only difference. From the
  // 7th to the 11th is four days, which takes a delivery on the 10th to the 14th; the same move on
  // an invoice leaves it on the 10th.
  const trips = (pickup: string) => ({
    TransactionType: type ?? PickupDelivery,
    PickupDateTime: at(pickup),
    DeliveryDateTime: at(delivery),
  });
  expect(deliveryAfterMove(trips(from), trips(to))?.format('DD HH:mm')).toBe(expected);
});
