/*
 * Checks on which day a delivery lands when its pickup is moved one or more times. Each row
 * replays its moves on a single PutOffDeliveries, because that instance remembers what was agreed
 * first, and feeds the outcome of one move into the next. The last test adds a move that was never
 * stored.
 */
import { TransactionType } from '@core/state/transaction-type';
import { dayjs } from '@core/utilities/dates';
import { expect, it } from 'vitest';
import { PutOffDeliveries } from './put-off-deliveries';

const { Invoice, PickupDelivery } = TransactionType;
/** The van drives on Monday, Wednesday and Friday. */
const VAN = [0, 2, 4, 6];

// The 7th is a Friday.
it.each([
  [['07 10:00', '11 14:00'], '10 15:00', '14 15:00'],
  [['07 10:00', '08 10:00'], '10 15:00', '10 15:00'],
  [['07 10:00', '07 16:00'], '07 15:00', '08 15:00'],
  [['07 10:00', '11 14:00', '18 14:00', '07 10:00'], '10 15:00', '10 15:00'],
  [['07 10:00', '14 10:00', '11 10:00'], '10 15:00', '14 15:00'],
  // Put off before deliveries came along.
  [['11 10:00', '12 10:00'], '10 15:00', '12 15:00'],
  [['11 10:00', '11 10:00'], '10 15:00', '10 15:00'],
  [['07 10:00', '11 14:00'], '10 15:00', '10 15:00', Invoice],
  [['07 10:00', '12 14:00'], '10 15:00', '17 15:00', PickupDelivery, VAN],
  [['07 10:00', '12 14:00', '07 10:00'], '10 15:00', '10 15:00', PickupDelivery, VAN],
  [['07 10:00', '07 16:00'], '07 15:00', '10 15:00', PickupDelivery, VAN],
  // Agreed for a day on which it doesn't drive.
  [['07 10:00', '10 10:00'], '11 15:00', '11 15:00', PickupDelivery, VAN],
])(
  'a pickup that moves along %j and was to be delivered on %s is delivered on %s',
  (pickups, agreed, expected, type?, skipDays?) => {
    // Rows give only the day and the time, within one month, to keep them short.
    const at = (time: string) => dayjs(`2031-02-${time}`);
    const deliveries = new PutOffDeliveries();
    // The first time is the pickup as agreed; each of the others is a move.
    const [first, ...others] = pickups.map(at);
    let order = {
      TransactionId: 'a',
      TransactionType: type ?? PickupDelivery,
      PickupDateTime: first,
      DeliveryDateTime: at(agreed),
    };
    // In the first row the pickup goes from the 7th to the 11th, four days on, so the delivery
    // goes from the 10th to the 14th. With the van, five days on from the 10th is Saturday the
    // 15th, and the next day it drives is Monday the 17th.
    for (const PickupDateTime of others) {
      const moved = { ...order, PickupDateTime };
      order = { ...moved, DeliveryDateTime: deliveries.deliveryOf(moved, order, skipDays) ?? expect.unreachable() };
    }
    expect(order.DeliveryDateTime.format('DD HH:mm')).toBe(expected);
  },
);

// The first move, from the 10th to the 13th, puts the delivery from the 12th to the 15th, and that
// is stored. The move to the 20th is not. Going back to the 10th must still find the 12th, which
// works because the agreement is looked up by the delivery as stored.
it('goes by what was agreed also after a move that could not be saved', () => {
  const at = (day: number) => dayjs(`2031-02-${day} 10:00`);
  const deliveries = new PutOffDeliveries();
  const order = { TransactionId: 'a', TransactionType: PickupDelivery, DeliveryDateTime: at(12) };
  const DeliveryDateTime = deliveries.deliveryOf(
    { ...order, PickupDateTime: at(13) },
    { ...order, PickupDateTime: at(10) },
  );
  const stored = { ...order, PickupDateTime: at(13), DeliveryDateTime };
  // The result is dropped on purpose, as if its save had failed.
  deliveries.deliveryOf({ ...stored, PickupDateTime: at(20) }, stored);
  expect(deliveries.deliveryOf({ ...stored, PickupDateTime: at(10) }, stored)).toEqual(at(12));
});
