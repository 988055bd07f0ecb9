/*
 * Checks which lines of a sale get an hour, when each begins and how long it takes. Most cases
 * build a sale, add items by name and compare the text that `bookingsOf` makes once
 * `giveBookedTime` has run. The helpers share `shop`, which is opened anew before each test, so
 * the tables hold only names and plain fields.
 */
import { TransactionType } from '@core/state/transaction-type';
import { dayjs } from '@core/utilities/dates';
import { beforeEach, expect, it } from 'vitest';
import { filled } from '../entity';
import { bookOn, giveBookedTime, isScheduled } from './appointment';
import { handOn } from './handed-on';
import { line, openShop, type Shop } from './testing/shop';
import type { Transaction } from './transaction';
import { TransactionStatusCode as Status } from './transaction-status';

const { Booking, Invoice } = TransactionType;

/** The items of a salon. Only the massage is ticked to be tracked. A slot takes 15 minutes, and $80 of work an hour. */
const ITEMS: Record<string, object> = {
  cut: { price: 40 },
  colour: { price: 80 },
  massage: { price: 40, ProgressTracking: true, TurnaroundTimeMinutes: 45 },
  care: { price: 10, IsAddOn: true },
  shampoo: { price: 20, StockTracking: true },
  fee: { price: 2, CalculatecPricePercentage: 5 },
};

/**
 * The key doubles as `ItemId` and `Name`, so the expected texts can name a line by it.
 */
function made(name: string) {
  const { price, ...item } = ITEMS[name] as { price: number; TurnaroundTimeMinutes?: number };
  const { TurnaroundTimeMinutes } = item;
  return line(price, { TurnaroundTimeMinutes }, { ...item, ItemId: name, Name: name });
}

let shop: Shop;
beforeEach(() => {
  shop = openShop();
  // A $40 cut comes to 30 minutes at this rate, and an $80 colour to 60.
  shop.store.ProductionPerHour = 80;
});

function add(sale: Transaction, names: string): void {
  for (const name of names.split(', '))
    sale.addTransactionDetail(filled(shop.factory.createTransactionDetail(), made(name)), { persist: false });
}

function bookingsOf(sale: Transaction): string {
  // Giving durations also moves the starts, so it comes before anything is read. For "cut, colour"
  // the colour is first booked 15 minutes after the cut, at 10:15; once the cut takes 30,
  // `keepInTurn` moves it to 10:30.
  giveBookedTime(sale, shop.store);
  const told = sale.TransactionDetails.map(({ BookingDateTime, Item, TotalTurnaroundMinutes }) =>
    [Item.Name, BookingDateTime ? `${BookingDateTime.format('HH:mm')} ${TotalTurnaroundMinutes}` : '-'].join(' '),
  );
  return told.join(', ');
}

// In "shampoo, fee, cut" the shampoo holds 10:00 until the cut comes, which clears it and takes
// the hour from the sale. A cut beside a massage gets no minutes, and one added after it gets no
// booking.
it.each([
  ['services that nobody tracks', 'cut, colour', 'cut 10:00 30, colour 10:30 60'],
  [
    'goods, fees and add-ons beside them',
    'cut, shampoo, fee, care, colour',
    'cut 10:00 30, shampoo -, fee -, care -, colour 10:30 60',
  ],
  ['a service after goods', 'shampoo, fee, cut', 'shampoo -, fee -, cut 10:00 30'],
  ['a service after its add-on', 'care, cut', 'care -, cut 10:00 30'],
  ['tracked work after what nobody tracks', 'cut, massage', 'cut 10:00 0, massage 10:15 45'],
  ['tracked work after goods', 'shampoo, massage', 'shampoo -, massage 10:00 45'],
  ['what nobody tracks after tracked work', 'massage, cut', 'massage 10:00 45, cut -'],
  ['goods alone', 'shampoo', 'shampoo 10:00 15'],
])('books %s on a slot that was chosen', (_, names, expected) => {
  const sale = shop.sale([], { BookingDateTime: '2024-03-05T10:00', BookingWith: 'sam', TransactionType: Booking });
  add(sale, names);
  expect(bookingsOf(sale)).toBe(expected);
});

/** An order as the back-end sends it: "cut 10:00 30" takes 30 minutes from 10:00 on, and "fee" none. */
function stored(day: string, lines: string, fields: object = {}): Transaction {
  // `Id` makes `bookNext` ask whether the visit is still to come. `StoreId` marks a row as stored,
  // so one without minutes counts as goods beside stored work.
  const rows = lines.split(', ').map((text) => {
    const [name, time, minutes = 0, Quantity = 1] = text.split(' ');
    const booked = time && { BookingDateTime: dayjs(`${day}T${time}`), BookingWith: 'sam' };
    return {
      ...made(name),
      Id: 7,
      StoreId: 'main',
      TurnaroundTimeMinutes: Number(minutes),
      Quantity: Number(Quantity),
      ...booked,
    };
  });
  return shop.sale(rows, { Id: 7, TransactionType: Booking, ...fields });
}

/**
 * Two days ahead, 10:00 is still to come at whatever hour the tests run.
 */
const TO_COME = dayjs().add(2, 'days').format('YYYY-MM-DD');
const OVER = '2024-03-05';
const CONVERTED = { TransactionType: Invoice, TransactionStatuses: [{ Status: Status.CONVERTED }] };

// In the first case the new cut is booked at 10:45, 15 minutes after the colour; the colour's 60
// minutes then move it by 45 to 11:30. A returned cut leaves 0 minutes, so what is taken in
// exchange starts at 10:00 too.
it.each([
  ['a coming visit', TO_COME, {}, 'cut 10:00 30', 'colour, cut', 'colour 10:30 60, cut 11:30 30'],
  ['a coming visit that was invoiced', TO_COME, { TransactionType: Invoice }, 'cut 10:00 30', 'cut', 'cut 10:30 30'],
  ['a visit from before its services took time', TO_COME, {}, 'cut 10:00', 'cut', 'cut 10:30 30'],
  ['a visit that is being paid ahead', TO_COME, CONVERTED, 'cut 10:00 30', 'cut, massage', 'cut -, massage 10:30 45'],
  ['a visit that is over', OVER, {}, 'cut 10:00 30', 'cut, massage', 'cut -, massage 10:30 45'],
  ['a bill without a service', OVER, CONVERTED, 'fee', 'cut', 'cut -'],
  ['tracked work', TO_COME, {}, 'massage 10:00 45', 'cut, massage', 'cut -, massage 10:45 45'],
  ['a supplement that was booked online', TO_COME, {}, 'massage 10:00 45, cut 10:45', 'massage', 'massage 10:45 45'],
  [
    'a service that is exchanged',
    TO_COME,
    { BookingDateTime: `${TO_COME}T10:00` },
    'cut 10:00 30 -1',
    'colour',
    'colour 10:00 60',
  ],
  [
    'work that was taken off the calendar',
    TO_COME,
    { BookingDateTime: `${TO_COME}T10:00` },
    'massage',
    'massage',
    'massage -',
  ],
  ['a service whose time was typed', TO_COME, {}, 'cut 10:00 45', 'cut', 'cut 10:00 45, cut 10:45 30'],
  ['goods that stand on the calendar', TO_COME, {}, 'cut 10:00 30, cut 10:30', 'cut', 'cut 10:30 0, cut 10:30 30'],
])('adds to %s', (_, day, fields, lines, names, expected) => {
  const sale = stored(day, lines, fields);
  add(sale, names);
  // Stored lines come first in the text, so its tail holds the added ones.
  expect(bookingsOf(sale).slice(-expected.length)).toBe(expected);
});

it('a copy of an appointment has time for what is added, and none for the goods of the first', () => {
  // `startOver` clears each `Id` but leaves `StoreId`, so the colour, stored without time beside
  // the cut, still counts as goods.
  const copy = () => handOn(stored(TO_COME, 'cut 10:00 30, colour').copyAsNew(), 'Duplicate', { store: shop.store });
  const sale = copy();
  add(sale, 'cut, cut');
  expect(bookingsOf(sale)).toBe('cut 10:00 30, colour -, cut 10:30 30, cut 11:00 30');

  const slot = { BookingDateTime: dayjs(`${TO_COME}T14:00`), BookingWith: 'sam' };
  const moved = copy();
  for (const own of moved.TransactionDetails) own.BookingDateTime = null;
  add(moved, 'cut');
  bookOn(moved, slot);
  expect(bookingsOf(moved)).toBe('cut 14:00 30, colour -, cut 14:30 30');

  // Whoever walked in last time had no hour at all.
  const walkedIn = handOn(stored(TO_COME, 'colour').copyAsNew(), 'Duplicate', { store: shop.store });
  add(walkedIn, 'cut');
  bookOn(walkedIn, slot);
  // No stored line had time here, so the colour is a service, and its 60 minutes push the cut from
  // 14:15 to 15:00.
  expect(bookingsOf(walkedIn)).toBe('colour 14:00 60, cut 15:00 30');

  const goods = shop.sale([made('shampoo')]);
  bookOn(goods, slot);
  expect(bookingsOf(goods)).toBe('shampoo 14:00 15');
});

it('a customer goes from one colleague to the next', () => {
  const sale = shop.sale([], { BookingDateTime: `${TO_COME}T10:00`, BookingWith: 'sam' });
  add(sale, 'colour, cut, cut');
  // `giveBookedTime` passes `isForAll`, so a change of staff does not break the chain. Without it
  // this cut would stay at 10:15, while the colour lasts until 11:00.
  sale.TransactionDetails[1].BookingWith = 'kim';
  expect(bookingsOf(sale)).toBe('colour 10:00 60, cut 11:00 30, cut 11:30 30');
});

it('a service whose item tells its time keeps that when it is booked from its line', () => {
  const sale = shop.sale([line(40, {}, { TurnaroundTimeMinutes: 60 })], { TransactionType: Booking });
  const [cut] = sale.TransactionDetails;
  // The 0 must not replace the item's 60 minutes, nor may the price, which would give 30.
  cut.takeBooking({ BookingDateTime: dayjs(`${TO_COME}T10:00`), BookingWith: 'sam', TurnaroundTimeMinutes: 0 });
  expect(bookingsOf(sale)).toBe('Shirt 10:00 60');
});

// `visit` and `made` count days from today. An hour lapses when its day is over and it is not
// before `TransactionDateTime`: -1 with -2 has lapsed, -2 with -1 has not. With a status on the
// sale, that no longer matters.
it.each([
  ['that is yet to come', 1, -2, [], true],
  ['that has gone by in the cart', -1, -2, [], false],
  ['that was entered once it was over', -2, -1, [], true],
  ['of an order', -1, -2, [{ Status: Status.BOOKED }], true],
])('a booking for an hour %s is scheduled or not', (_, visit, made, TransactionStatuses, expected) => {
  const day = (days: number) => dayjs().add(days, 'days');
  const fields = { TransactionDateTime: day(made), TransactionStatuses };
  const sale = stored(day(visit).format('YYYY-MM-DD'), 'cut 10:00 30, colour 10:30 60', fields);
  expect(isScheduled(sale)).toBe(expected);
  // Only one of them has been given another day.
  sale.TransactionDetails[0].BookingDateTime = day(1);
  // One lapsed line is enough: in the cart case the colour still stands on yesterday.
  expect(isScheduled(sale)).toBe(expected);
});
