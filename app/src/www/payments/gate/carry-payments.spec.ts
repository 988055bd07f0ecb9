/*
 * Checks that an order worked on here can take over a version from elsewhere without losing or
 * doubling what was added. Apart from the test that uses `follow`, the tests build two orders with
 * the same `Id`, call `carryPayments` and read the outcome from the first, which is changed in
 * place. An own row without an id is unsaved, and whether it finds a twin in the newer version
 * decides if it is added.
 */
import { TransactionType } from '@core/state/transaction-type';
import { CUSTOMER, line, openShop } from '@model/transaction/testing/shop';
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';
import { expect, it } from 'vitest';
import { carryPayments } from './carry-payments';

// The last column lists the payment ids afterwards. `[7]` means that the own payment was
// recognised as the stored one and not added again. `[7, 0]` means that both count, the unsaved
// one last with id 0.
it.each([
  ['its own, whose reply was lost', { TenderId: 'own' }, [7]],
  ['its own, which lost its key', {}, [7]],
  ["another till's of the same second", { RegisterId: 'other' }, [7, 0]],
  ["another till's at the same register, of the same second", { TenderId: 'other' }, [7, 0]],
  ['an earlier one of the same till', { PaymentDateTime: '2026-01-01T09:00:00Z' }, [7, 0]],
])('carries a payment onto a version that holds an equal one: %s', (_, differences, ids) => {
  const { sale } = openShop();
  const paid = { PaymentMethodId: 'cash', Amount: 5, RegisterId: 'own', PaymentDateTime: '2026-01-01T10:00:00Z' };
  const lines = [line(12, { TransactionDetailId: 'line' })];
  const own = sale(lines, { Id: 1, Payments: [{ ...paid, TenderId: 'own' }] });

  carryPayments(own, sale(lines, { Id: 1, Payments: [{ ...paid, Id: 7, ...differences }] }), { withStatuses: false });
  expect(own.Payments.map(({ Id }) => Id)).toEqual(ids);
});

it('charges a fixed fee once when two tills are paid by card for one order', () => {
  const { sale, cash } = openShop();
  // The payment method adds this item by itself, so both tills have put a fee of 2 on the order.
  // The unsaved fee is paired with the stored one: 12 + 2 less two payments of 6 leaves 2 due,
  // where a second fee would leave 4.
  cash.AutoAddItemSettings.ItemIds = ['fee'];
  const paid = { PaymentMethodId: 'cash', Amount: 6 };
  const fee = line(2, {}, { ItemId: 'fee' });
  const order = (key: object, payment: object) =>
    sale([line(12, { TransactionDetailId: 'line' }), { ...fee, ...key }], {
      Id: 1,
      Payments: [{ ...paid, ...payment }],
    });
  const own = order({}, { TenderId: 'own' });

  carryPayments(own, order({ TransactionDetailId: 'fee' }, { Id: 7, TenderId: 'other' }), { withStatuses: true });
  expect(own).toMatchObject({ TotalPaid: 12, TotalDue: 2 });
});

const { Booking, Invoice, Quote } = TransactionType;

it.each([
  ['converted elsewhere', Quote, Invoice, Invoice],
  ['made an invoice here', Invoice, Quote, Invoice],
  ['made a booking here, and converted elsewhere', Booking, Invoice, Invoice],
])('a quote that is edited, and %s, keeps the change', (_, here, elsewhere, kept) => {
  const { sale } = openShop();
  const own = sale([line(12)], { Id: 1, TransactionType: Quote });
  own.noteGoods();
  // The type chosen here is kept only with an unsaved status like this one, and while the stored
  // order still has the type it was opened with. Without the status, the second row would fall
  // back to a quote.
  own.addStatus(Status.EDITED);
  own.TransactionType = here;
  carryPayments(own, sale([line(12)], { Id: 1, TransactionType: elsewhere }), { withStatuses: true });
  expect(own.TransactionType).toBe(kept);
});

it('an order that waits in the queue keeps what another window has worked on it, also when it is changed here', () => {
  const { sale } = openShop();
  const own = sale([line(12)]);
  own.noteGoods();
  // A copy plays the version in the queue, and neither order has an `Id` yet.
  const queued = own.remade(own);
  queued.TransactionDetails[0].addProcess(50, '', 1, 'sam');
  expect(own.follow(queued)).toBe(true);
  expect(own.TransactionDetails).toMatchObject([{ Processes: [{ PercentageProcessed: 50 }] }]);
});

// Customer and group are taken from the same version. In the second row "bo" comes without a
// group, so the group becomes null and "hotel" is not left behind.
it.each([
  ['put on the order here, brings their group along', {}, { Customer: CUSTOMER, CustomerGroupContactId: 'hotel' }],
  [
    'who stands on the stored order, is not billed to the group of the one from here',
    { Customer: { ...CUSTOMER, ContactId: 'bo' } },
    { Customer: { ContactId: 'bo' }, CustomerGroupContactId: null },
  ],
])('while another till changes an order, its customer, %s', (_, elsewhere, expected) => {
  const { sale } = openShop();
  const own = sale([line(12)], { Id: 1, Customer: CUSTOMER, CustomerGroupContactId: 'hotel' });
  carryPayments(own, sale([line(12)], { Id: 1, ...elsewhere }), { withStatuses: true });
  expect(own).toMatchObject(expected);
});

// The added service follows the nearest earlier line that has a stored twin, here the one at
// 10:30. Moved to 14:30, that line shifts 11:00 by four hours to 15:00. In the last row just the
// 10:00 line has moved, so 11:00 stays.
it.each([
  ['moves the appointment', ['14:00 sam', '14:30 sam'], '15:00 sam'],
  ['gives it to a colleague', ['10:00 kim', '10:30 kim'], '11:00 kim'],
  ['moves only what comes first', ['09:00 sam', '10:30 sam'], '11:00 sam'],
])('a service that is added while another till %s comes after what it was added to', (_, elsewhere, expected) => {
  const { sale } = openShop();
  const booked = (text: string, TransactionDetailId?: string) => {
    const [time, BookingWith] = text.split(' ');
    return line(12, { TransactionDetailId, BookingDateTime: `2031-03-04T${time}`, BookingWith });
  };
  // Equal ids on both sides pair these lines even when time and colleague differ. The added
  // service has no id, which marks it as new.
  const stored = (starts: string[]) => starts.map((start, index) => booked(start, `line ${index}`));
  const own = sale([...stored(['10:00 sam', '10:30 sam']), booked('11:00 sam')], { Id: 1 });
  carryPayments(own, sale(stored(elsewhere), { Id: 1 }), { withStatuses: true });
  const added = own.TransactionDetails.at(-1);
  expect(`${added?.BookingDateTime?.format('HH:mm')} ${added?.BookingWith}`).toBe(expected);
});
