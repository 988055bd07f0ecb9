/*
 * Checks what an order still has to do, hand over and come for after a void, a return or an
 * exchange. The orders are opened in a test shop; getRefundReturn makes the return, addStatus
 * marks the order, and noteReturn records what came back. Several checks then read the order anew
 * from its JSON, so that they see what storing keeps. One fixed order with known units, minutes
 * and bookings serves the table of cases.
 */
import { TestBed } from '@angular/core/testing';
import { NOT_REACHED } from '@core/http/call-outcome';
import { StorageProvider } from '@core/storage/storage-provider';
import { dayjs } from '@core/utilities/dates';
import { beforeEach, expect, it, vi } from 'vitest';
import { comesBack, unitsOf } from './progress';
import { line, openShop, type Shop } from './testing/shop';
import type { Transaction } from './transaction';
import { TransactionStatusCode as Status } from './transaction-status';
import { noteReturn } from './what-is-left';

const TRACKED = { ProgressTracking: true, CollectionTracking: true };
const at = (hour: number) => `2031-03-04T${hour}:00:00.000Z`;

/** Three shirts, of which the customer has the first at home and the second is half done, two kilos, a fitting, and a fee. */
const ORDER = [
  line(
    6,
    {
      TransactionDetailId: 'shirts-0',
      Quantity: 3,
      TurnaroundTimeMinutes: 10,
      BookingDateTime: at(10),
      Collections: [{ Id: 1 }],
      Processes: [
        { Id: 1, PercentageProcessed: 100 },
        { Id: 2, PercentageProcessed: 50 },
      ],
    },
    TRACKED,
  ),
  line(5, { TransactionDetailId: 'washing-', Amount: 2 }, { ...TRACKED, ItemId: 'washing', SoldBy: 1 }),
  line(9, { TransactionDetailId: 'fitting-', BookingDateTime: at(12) }, { ItemId: 'fitting' }),
  line(2, { TransactionDetailId: 'fee-----' }, { ItemId: 'fee' }),
];

/**
 * The first status decides what isRefund and isVoid say, so an order that starts with ONACCOUNT
 * stays a sale when RETURNED or VOIDED is added after it.
 */
const SAVED = { Id: 1, TransactionStatuses: [{ Status: Status.ONACCOUNT }] };

let shop: Shop;
beforeEach(() => {
  shop = openShop();
});

/** Stores both as the till does after a return on which the cashier has changed the lines. */
function giveBack(change: (lines: Transaction['TransactionDetails'], back: Transaction) => unknown) {
  const order = shop.sale(ORDER, SAVED);
  const back = order.getRefundReturn(Status.RETURNED);
  change(back.TransactionDetails, back);
  // The status has to come before noteReturn, because the note is kept on the order's Returned
  // status.
  order.addStatus(Status.RETURNED);
  // The lines are read from the return again, since a change made with only() puts a new array
  // there.
  noteReturn(order, back.TransactionDetails);
  return { order: shop.sale([], JSON.parse(JSON.stringify(order)) as object), back };
}

/** The units still to be done or handed over, the appointments and their minutes, by item. */
function whatIsLeft(order: Transaction) {
  if (order.isWithdrawn) return 'nothing';
  // Only lines with ProgressTracking show units, so the fitting appears by its booking alone and
  // the fee not at all.
  const tracked = order.keptLines.filter(({ Item }) => Item.ProgressTracking);
  return {
    units: Object.fromEntries(tracked.map((own) => [own.Item.ItemId, unitsOf(own).join()])),
    handedOver: order.TotalItemCollected,
    appointments: order.keptLines.flatMap((own) =>
      own.BookingDateTime
        ? `${own.Item.ItemId} ${own.BookingDateTime.toISOString().slice(11, 13)}h, ${own.minutesLeft}`
        : [],
    ),
    firstAt: order.BookingDateTime?.toISOString(),
  };
}

/**
 * With nothing gone, three shirts at 10 minutes each make 30, the fitting has no turnaround time
 * and shows 0, and the two kilos count as one unit. The one collection makes handedOver 1.
 */
const ALL = {
  units: { shirt: '1,2,3', washing: '1' },
  handedOver: 1,
  appointments: ['shirt 10h, 30', 'fitting 12h, 0'],
  firstAt: at(10),
};
/**
 * Puts a filtered array on the return but leaves the one in lines as it was, so lines[0] is still
 * the shirts and lines[1] the washing. The line objects are shared, so a quantity set there
 * reaches the return.
 */
const only =
  (...ids: string[]) =>
  (lines: Transaction['TransactionDetails'], back: Transaction) =>
    (back.TransactionDetails = lines.filter(({ ItemId = '' }) => ids.includes(ItemId)));

// One shirt back is the one at home: units 2 and 3 stay, and 2 times 10 minutes gives 20. With two
// back, the second comes from the shop and is the untouched unit 3, so the half done unit 2 stays
// with 10 minutes. One kilo back is less than the 2 sold, so unitsBroughtBack gives 0 and the bag
// is still to be done.
it.each<[string, Parameters<typeof giveBack>[0], unknown]>([
  ['everything', () => undefined, 'nothing'],
  ['all but a fee', only('shirt', 'washing', 'fitting'), 'nothing'],
  ['the fee alone', only('fee'), ALL],
  ['a line', only('fitting'), { ...ALL, appointments: ['shirt 10h, 30'] }],
  [
    'the line that was booked first',
    only('shirt'),
    { units: { washing: '1' }, handedOver: 0, appointments: ['fitting 12h, 0'], firstAt: at(12) },
  ],
  [
    'a piece, which the customer had at home',
    (lines, back) => (only('shirt')(lines, back), (lines[0].Quantity = -1)),
    { ...ALL, units: { shirt: '2,3', washing: '1' }, handedOver: 0, appointments: ['shirt 10h, 20', 'fitting 12h, 0'] },
  ],
  [
    'two pieces, the second with the least work',
    (lines, back) => (only('shirt')(lines, back), (lines[0].Quantity = -2)),
    { ...ALL, units: { shirt: '2', washing: '1' }, handedOver: 0, appointments: ['shirt 10h, 10', 'fitting 12h, 0'] },
  ],
  ['half of a weight', (lines, back) => (only('washing')(lines, back), (lines[1].Amount = -1)), ALL],
  ['the whole weight', only('washing'), { ...ALL, units: { shirt: '1,2,3' } }],
])('leaves of an order what has not come back: %s', (_, change, left) => {
  expect(whatIsLeft(giveBack(change).order)).toEqual(left);
});

it('names the appointment that is left in what is written about the order', () => {
  const start = (order: Transaction) => order.replaceTags('{BookingStartTime}');
  expect(start(giveBack(only('shirt')).order)).toBe(start(shop.sale([ORDER[2]], SAVED)));
});

it('leaves nothing of a voided order, and on an exchange what is taken', () => {
  const order = shop.sale(ORDER, SAVED);
  order.addStatus(Status.VOIDED);
  expect(whatIsLeft(order)).toBe('nothing');

  const taken = shop.sale([line(7, { BookingDateTime: at(15), BookingWith: 'sam' }, { ItemId: 'jacket', ...TRACKED })])
    .TransactionDetails[0];
  const exchange = giveBack((_, back) => back.addTransactionDetail(taken, { persist: false }));
  // The old order has lost all its lines. The return begins with RETURNED, yet is not withdrawn,
  // because takesBack needs every line to come back and the jacket does not.
  expect([whatIsLeft(exchange.order), whatIsLeft(shop.sale([], { ...exchange.back }))]).toEqual([
    'nothing',
    { units: { jacket: '1' }, handedOver: 0, appointments: ['jacket 15h, 0'], firstAt: at(15) },
  ]);
  expect(exchange.back.TransactionDetails.filter(comesBack)).toHaveLength(ORDER.length);
});

it('leaves after a part return what the same edit leaves', () => {
  const work = (share: number) => [{ Id: 1, PercentageProcessed: share }];
  for (const [done, other] of [
    [100, 0],
    [50, 100],
    [0, 100],
  ]) {
    const lines = [
      line(6, { TransactionDetailId: 'a', Quantity: 3, TurnaroundTimeMinutes: 10, Processes: work(done) }, TRACKED),
      line(6, { TransactionDetailId: 'b', TurnaroundTimeMinutes: 25, Processes: work(other) }, TRACKED),
    ];
    // Three shirts less the two brought back leave one, so the edited order gets Quantity 1
    // outright and both must agree.
    const [returned, edited] = [shop.sale(lines, SAVED), shop.sale([{ ...lines[0], Quantity: 1 }, lines[1]], SAVED)];
    const back = returned.getRefundReturn(Status.RETURNED).TransactionDetails.slice(0, 1);
    back[0].Quantity = -2;
    returned.addStatus(Status.RETURNED);
    noteReturn(returned, back);
    // This order is not stored and read again, so its totals are worked out afresh here, after the
    // note.
    returned.refreshCalculations();
    expect(returned.AveragePercentProcessed).toBe(edited.AveragePercentProcessed);
    expect(returned.IsDone).toBe(edited.IsDone);
  }
});

it('leaves what only has a day to be ready by, though its id begins alike, and another order gave back the same', () => {
  const order = shop.sale(
    [
      line(6, { TransactionDetailId: '01980a5e-7c10-7001' }, TRACKED),
      line(9, { TransactionDetailId: '01980a5e-7c10-7002' }, { ItemId: 'cake', DueDateTimeTracking: true }),
    ],
    SAVED,
  );
  const back = order.getRefundReturn(Status.RETURNED).TransactionDetails;
  // Without soldOn this cake may be of another order. As the other line does have one, noteReturn
  // goes by that line alone; matching the cake by its ItemId would leave nothing and withdraw the
  // order.
  back[1].soldOn = undefined;
  order.addStatus(Status.RETURNED);
  noteReturn(order, back);
  const stored = shop.sale([], JSON.parse(JSON.stringify(order)) as object);
  expect([stored.isWithdrawn, ...stored.keptLines.map(({ ItemId }) => ItemId)]).toEqual([false, 'cake']);
});

it('leaves what a delivery still has to bring, though nobody tracks it', () => {
  const goods = ['soap', 'hanger'].map((ItemId) => line(9, { TransactionDetailId: ItemId }, { ItemId }));
  // With a delivery date and no tracked line, isAnythingLeft looks at all lines and finds the
  // hanger. Without the date it has no line to look at, so no note is written and the order counts
  // as withdrawn.
  for (const [DeliveryDateTime, kept] of [
    [at(15), ['hanger']],
    [null, []],
  ]) {
    const order = shop.sale(goods, { ...SAVED, DeliveryDateTime });
    const back = order.getRefundReturn(Status.RETURNED).TransactionDetails.slice(0, 1);
    order.addStatus(Status.RETURNED);
    noteReturn(order, back);
    const left = order.isWithdrawn ? [] : order.keptLines.map(({ ItemId }) => ItemId);
    expect(left).toEqual(kept);
  }
});

it('does not take what is handed over after a part return for what came back', () => {
  const { order } = giveBack((lines, back) => (only('shirt')(lines, back), (lines[0].Quantity = -2)));
  // Two came back and one had been collected, so 2 - 1 = 1 came from the shop, which the note
  // keeps as uncollected.
  expect(order.TransactionStatuses.at(-1)?.Notes).toBe('Returned in part: 2 (1 uncollected) of shirts-0');
  order.markProcessed(100);
  order.markCollected();
  // The last shirt and the bag of washing are handed over now, which makes 2; the shirt that went
  // back no longer counts.
  expect(order).toMatchObject({ IsDone: true, FullyCollected: true, TotalItemCollected: 2 });
});

it('knows an order that was returned before its note told the units', () => {
  const returned = (Notes?: string) =>
    shop.sale(ORDER, { Id: 1, TransactionStatuses: [{ Status: 50 }, { Status: 200, Notes }] });
  // Without a note the whole order is taken as returned, while the bare words mark a part return
  // that takes no units off a line.
  expect([returned(), returned('Returned in part')].map(whatIsLeft)).toEqual(['nothing', ALL]);
  // The note does not say how many were uncollected, so the one shirt is taken to be the one at
  // home, and handedOver falls from 1 to 0.
  const ofShirts = returned('Returned in part: 1 of shirts-0');
  expect(whatIsLeft(ofShirts)).toMatchObject({ units: { shirt: '2,3' }, handedOver: 0 });
});

// Each row gives the shirts' new time and the earliest booking expected: 15 leaves the fitting at
// 12 first, and 11 comes before it.
it.each([
  ['booked on its line', at(15), at(12)],
  ['moved', at(11), at(11)],
  ['called off', null, undefined],
])('has the booking of its lines when it is saved, also when the first was %s', async (_, shirts, first) => {
  vi.spyOn(TestBed.inject(StorageProvider), 'saveWithOutcome').mockResolvedValue(NOT_REACHED);
  // The row without a booking also drops the fitting, whose own time at 12 would otherwise be the
  // first.
  const order = shop.sale(first ? ORDER : ORDER.slice(0, 2), SAVED);
  order.TransactionDetails[0].BookingDateTime = shirts ? dayjs(shirts) : null;
  await order.saveWithOutcome();
  expect(order.BookingDateTime?.toISOString()).toBe(first);
});
