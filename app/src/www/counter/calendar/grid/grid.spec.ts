/*
 * Checks the grid's arithmetic and placement: overlaps, snapping, wall-clock times, working rows,
 * keep rules and the building of columns. The functions are called directly with small objects,
 * and no component is rendered. Positions are in pixels, 23 to a row, so an expected number
 * depends on the step passed with it. One test changes the time zone of the browser itself, so it
 * needs a browser runner and has to put the zone back.
 */
import { TransactionType } from '@core/state/transaction-type';
import { type Dayjs, dayjs } from '@core/utilities/dates';
import type { StoreUser } from '@model/access/store-user';
import { line, openShop } from '@model/transaction/testing/shop';
import { describe, expect, it, onTestFinished } from 'vitest';
import { cdp } from 'vitest/browser';
import type { EventType } from '../calendar-request';
import { CalendarBooking } from './calendar-booking';
import { isKept, type KeepRules, type Layout } from './keep-rules';
import { updateMarginAndWidth } from './overlap-layout';
import { buildColumns } from './schedule-columns';
import { createIntervals, createRegisterTimeIntervals } from './time-intervals';
import { atMinute, snappedMinutes, toPixels } from './wall-clock';

const { Invoice, Booking, PickupDelivery, DropDelivery } = TransactionType;
/**
 * As a Monday it has day() 1, which the roster with DayOfWeek 1 relies on.
 */
const MONDAY = dayjs('2031-03-03');
/**
 * With every switch on, a row of the table below names only the one that it turns off.
 */
const SWITCHES = {
  excludeDone: true,
  excludeConverted: true,
  doneOnly: true,
  excludeDelivered: true,
  excludeOutsourced: true,
};

describe('overlapping cards', () => {
  // Takes minutes of the day and gives each card as left+width in rounded percent. The zeros are
  // placeholders, as updateMarginAndWidth writes its results into the cards themselves.
  const layOut = (...spans: [from: number, to: number][]) => {
    const cards = spans.map(([from, to]) => ({
      topMargin: toPixels(from, 30),
      height: toPixels(to - from, 30),
      column: 0,
      leftMargin: 0,
      width: 0,
    }));
    updateMarginAndWidth(cards);
    return cards.map(({ leftMargin, width }) => `${Math.round(leftMargin)}+${Math.round(width)}`).join(' ');
  };

  it('stand side by side, and widen as far as the way is free', () => {
    // The third card starts at 600, just where the first ends, so it goes back to sub-column 0. It
    // still overlaps the second, which holds it to half the width.
    expect(layOut([540, 600], [570, 630], [600, 660])).toBe('0+50 50+50 0+50');
    // The last card meets only the long first one, so it takes sub-column 1 of 3 and, with nothing
    // to its right at that hour, spreads over two shares: 33+67.
    expect(layOut([540, 660], [540, 570], [540, 570], [600, 630])).toBe('0+33 33+33 67+33 33+67');
  });

  it('do not count touching as overlapping, at any fraction of a pixel', () => {
    // At 30 minutes a row, 20 minutes are 15.33 pixels, which no float holds exactly. 72 such
    // cards fill the day and try the tolerance at many sums.
    const backToBack = Array.from({ length: 72 }, (_, index): [number, number] => [index * 20, index * 20 + 20]);
    expect(new Set(layOut(...backToBack).split(' '))).toEqual(new Set(['0+100']));
  });
});

// 555 is exactly half-way and goes back, while 556 goes on. Minutes outside the day stay outside:
// -31 has a remainder of -1 and gives -30, and 1450 gives the midnight that ends the day.
it.each([
  [555, 540],
  [556, 570],
  [-14, 0],
  [-31, -30],
  [1450, 1440],
])('a drop at minute %i snaps to %i', (dropped, snapped) => {
  // The extra half minute keeps the floor in snappedMinutes from landing a minute too low when the
  // pixels are converted back.
  expect(snappedMinutes(toPixels(dropped + 0.5, 30), 30)).toBe(snapped);
});

it('counts by the wall clock on the day that the clocks change', async () => {
  const { sale } = openShop();
  const browser = cdp() as { send(command: string, settings: object): Promise<void> };
  const setZone = (timezoneId: string) => browser.send('Emulation.setTimezoneOverride', { timezoneId });
  await setZone('Australia/Sydney');
  // Registered before the first expectation, so the zone is reset even when one fails and does not
  // reach later tests.
  onTestFinished(() => setZone(''));
  const day = dayjs('2031-10-05');

  // The clocks skip an hour early that morning, so 600 minutes of elapsed time would end at 11:00.
  expect(atMinute(day, 600).format('HH:mm Z')).toBe('10:00 +11:00');
  expect(createIntervals(day, 30)[20].time.format('HH:mm')).toBe('10:00');
  // 10:00 is minute 600, and 23 * 600 / 30 is 460. A length of 0 falls back to 15 minutes, which
  // is half a row.
  expect(new CalendarBooking(sale([]), undefined, dayjs('2031-10-05T10:00'), 30, 0)).toMatchObject({
    topMargin: 460,
    height: 11.5,
  });

  // There the hour after midnight is left out.
  await setZone('America/Santiago');
  expect(atMinute(dayjs('2031-09-07'), 600).format('HH:mm Z')).toBe('10:00 -03:00');
});

it('opens the register until midnight where its last hour is 0', () => {
  const rows = createRegisterTimeIntervals(dayjs('2025-03-12'), 30, { StartHour: 18, EndHour: 0 });
  // From 18:00 to 24:00 are six hours of two rows each. Taken literally, an EndHour of 0 would
  // leave no working row.
  expect(rows.filter(({ isWorking }) => isWorking)).toHaveLength(12);
});

describe('the keep rules', () => {
  const done = { IsDone: true };
  // The rows expect an untracked Invoice or DropDelivery to pass doneOnly without being done, but
  // not an untracked PickupDelivery.
  const untracked = { ProgressTracking: false };
  // Each row gives the event type, the layout, what differs from the sale below, what differs from
  // the switches, and the verdict. In the last two, a sale outsourced to 'north' is dropped from
  // the calendar of 'main' and kept in that of 'north'.
  it.each<[EventType, Layout, object, Partial<KeepRules>, boolean]>([
    ['booking', 'week', { TransactionType: Booking }, {}, true],
    ['booking', 'staff', { TransactionType: Invoice, Id: 0 }, {}, false],
    ['booking', 'store', { TransactionType: Booking, ...done }, {}, false],
    ['pickup', 'staff', { TransactionType: Invoice, Id: 0 }, {}, false],
    ['pickup', 'store', { TransactionType: Invoice, Id: 0 }, {}, true],
    ['pickup', 'week', { TransactionType: Invoice }, {}, false],
    ['pickup', 'week', { TransactionType: Invoice }, { excludeConverted: false }, true],
    ['delivery', 'staff', {}, {}, false],
    ['delivery', 'staff', { Id: 0 }, {}, true],
    ['delivery', 'week', {}, { doneOnly: false }, true],
    ['delivery', 'week', { TransactionType: Booking, ...done }, {}, false],
    ['delivery', 'staff', { IsCollectedByCustomer: true, ...done }, {}, false],
    ['delivery', 'store', done, {}, false],
    ['delivery', 'store', { TransactionType: DropDelivery, ...done }, {}, true],
    ['delivery', 'store', { TransactionType: Booking, ...done }, { excludeConverted: false }, true],
    ['pickup & delivery', 'staff', { TransactionType: Invoice, ...done }, {}, true],
    ['pickup & delivery', 'week', { TransactionType: Invoice }, {}, false],
    ['pickup & delivery', 'week', { TransactionType: Invoice, ...done }, {}, true],
    ['pickup & delivery', 'staff', { TransactionType: Invoice, ...untracked }, {}, true],
    ['delivery', 'staff', { TransactionType: DropDelivery, ...untracked }, {}, true],
    ['delivery', 'staff', untracked, {}, false],
    ['pickup & delivery', 'week', { IsCollectedByCustomer: true, Id: 0 }, { excludeDelivered: false }, false],
    ['due', 'store', { Id: 0, ...done }, {}, false],
    ['due', 'week', { Id: 0, ...done }, {}, true],
    ['due', 'week', { OutsourcedStoreId: 'north' }, {}, false],
    ['due', 'store', { OutsourcedStoreId: 'north' }, { outsourceStoreId: 'north' }, true],
  ])('%s, %s: %o with %o is kept: %s', (eventType, layout, fields, switches, kept) => {
    const sale = {
      Id: 1,
      TransactionType: PickupDelivery,
      IsDone: false,
      ProgressTracking: true,
      IsCollectedByCustomer: false,
    };
    // The row's fields come last so that they replace the defaults: a saved, tracked
    // PickupDelivery that is not done.
    const transaction = { ...sale, ...fields };
    const rules = { ...SWITCHES, eventType, layout, outsourceStoreId: 'main', ...switches };
    expect(isKept({ transaction, done: transaction.IsDone }, rules)).toBe(kept);
  });
});

it('gives two staff of one name their own cards and shifts, and a sale one colour', () => {
  const { sale } = openShop();
  const booked = (BookingWith: string, BookingDateTime: Dayjs) => line(5, { BookingWith, BookingDateTime });
  // A line with a negative quantity is expected to get no card, though its day and tailor fit.
  const comesBack = { ...booked('a', MONDAY.hour(11)), Quantity: -1 };
  const lines = [
    booked('a', MONDAY.hour(9)),
    booked('b', MONDAY.hour(10)),
    booked('b', MONDAY.add(1, 'week')),
    comesBack,
  ];
  const daySchedules = [{ DayOfWeek: 1, ShiftsList: [{ FromHour: 9, FromMin: 10, ToHour: 10, ToMin: 0 }] }];
  const storeUsers = [{ UserId: 'a', daySchedules }, { UserId: 'b' }].map(
    (user) => ({ ...user, User: { DisplayName: 'Sam' } }) as StoreUser,
  );

  // Without absentees there are no spare columns, so the two columns follow the order of
  // storeUsers. The Id is not 0, since unsaved cards are all red and would make the colour check
  // pass for nothing.
  const [first, second] = buildColumns([sale(lines, { Id: 1, TransactionType: Booking })], {
    ...SWITCHES,
    eventType: 'booking',
    layout: 'staff',
    outsourceStoreId: 'main',
    today: MONDAY,
    firstDay: MONDAY,
    step: 15,
    storeUsers,
    register: undefined,
    isPhone: false,
  });
  // At 15 minutes a row, 9:00 is 23 * 540 / 15 = 828 and 10:00 is 920. The line booked a week
  // later falls on the same weekday but is left out, as lines are matched by date.
  expect([first, second].map(({ bookings }) => bookings.map(({ topMargin }) => topMargin))).toEqual([[828], [920]]);
  expect(first.bookings[0].color).toBe(second.bookings[0].color);
  const working = first.timeIntervals.filter(({ isWorking }) => isWorking).map(({ time }) => time.format('H:mm'));
  // A row works only if its start lies in the shift. 9:00 comes before 9:10, and 10:00 is the end,
  // which is excluded.
  expect(working).toEqual(['9:15', '9:30', '9:45']);
});

it('shows a booking also when its tailor is off that day, or nobody was chosen', () => {
  const { sale } = openShop();
  const staff = ['a', 'b', 'c'].map((UserId) => ({ UserId, User: { DisplayName: UserId } }) as StoreUser);
  // One line is for an absentee, one for nobody, and one for an id that is in neither staff list.
  const lines = ['b', null, 'left'].map((BookingWith) => line(5, { BookingWith, BookingDateTime: MONDAY.hour(9) }));
  const columnsOf = (absentees?: StoreUser[]) =>
    buildColumns([sale(lines, { Id: 1, TransactionType: Booking })], {
      ...SWITCHES,
      eventType: 'booking',
      layout: 'staff',
      outsourceStoreId: 'main',
      absentees,
      today: MONDAY,
      firstDay: MONDAY,
      step: 15,
      register: undefined,
      isPhone: false,
      storeUsers: staff.slice(0, 1),
    }).map(({ DisplayName, bookings }) => `${DisplayName}: ${bookings.length}`);

  // Chosen staff keep an empty column, but a spare one without cards, here that of c, is dropped.
  // The null and the unknown id both end up under 'Not allocated'.
  expect(columnsOf(staff.slice(1))).toEqual(['a: 0', 'b: 1', 'Not allocated: 2']);
  // Without absentees there is no spare column to take the three bookings, so none is shown.
  expect(columnsOf()).toEqual(['a: 0']);
});
