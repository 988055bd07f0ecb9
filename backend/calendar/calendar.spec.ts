/*
 * Exercises the calendar endpoints against a test backend: the booking summary, the pickup and
 * delivery list, the due-date list and the rebooking of a single line. Each of these tests opens a
 * fresh shop through openShop, places orders through the company and reads them back through the
 * client. Replies are compared by sorted ids, and the expected lists stand in order of creation,
 * so ids must sort the way they were handed out. The last test needs no backend and asks the route
 * planner directly.
 */
import { describe, expect, it } from 'vitest';
import { directions } from '../maps/directions';
import { SHOP, SUBURBS } from '../maps/gazetteer';
import type { OrderRequest } from '../testing/controls-types';
import { useBackend } from '../testing/test-backend';
import type { StoredTransaction } from '../transactions/transaction-schema';

const { open } = useBackend();

/** Days of March 2031 in Sydney. The 3rd is a Monday. */
const at = (day: number, time = '10:00:00.000') => `2031-03-0${day}T${time}+11:00`;
/**
 * Last millisecond of a day. The pickup and due-date lists are asked up to this moment, while the
 * booking summary is asked up to the next midnight.
 */
const END = '23:59:59.999';

async function openShop() {
  const { company, client } = await open({ stores: 2, staff: ['owner'] });
  // Lines passed in a request replace the default line entirely, because the request is spread
  // last.
  const order = (request: Partial<OrderRequest>) =>
    company.addOrder<StoredTransaction>({ lines: [{ item: 'Hem trousers' }], ...request });
  // Sorting keeps the tests independent of the order of the reply. A refused request has no
  // Transactions, so its ids are undefined.
  const load = async (path: string, fromDate: string, toDate: string, more = {}) => {
    const reply = await client.get<{
      Transactions?: StoredTransaction[];
      Schedules?: { DayOfWeek: number; StoreId: string }[];
    }>(`${path}?${new URLSearchParams({ fromDate, toDate, ...more })}`);
    return { ...reply, ids: reply.Transactions?.map(({ Id }) => Id).sort() };
  };
  return { company, client, order, load };
}

describe('the calendars', () => {
  it('find a sale by any booked line, up to but without the next midnight', async () => {
    const { order, load } = await openShop();
    const booked = (...times: string[]) => order({ lines: times.map((bookedAt) => ({ item: 'Shirt', bookedAt })) });
    // One line on the 3rd and one on the 4th: asking for the 4th must find the sale by its second
    // line.
    const twoDays = await booked(at(3), at(4));
    // Booked exactly on the toDate used below, so it proves that the end of the range is
    // exclusive.
    await booked(at(5, '00:00:00.000'));

    const day = await load('TransactionsReport/GetBookingSummary', at(4, '00:00:00.000'), at(5, '00:00:00.000'));
    // The 3rd is a Monday, so the 4th is a Tuesday, day 2.
    expect(day).toMatchObject({ ids: [twoDays.Id], Schedules: [{ DayOfWeek: 2 }] });
    // A range that runs to the year 9999 is refused instead of being loaded.
    expect(await load('TransactionsReport/GetBookingSummary', at(4), '9999-01-01T00:00:00Z')).toHaveProperty('Error');
  });

  it('list an order at its pickup until it is done, then at its delivery', async () => {
    const { order, load } = await openShop();
    const trip = (day: number) => ({ at: at(day), address: '5 Wattle Glebe' });
    // Four orders cover each mix of done or not done with the 4th as pickup or delivery day.
    const toFetch = await order({ pickup: trip(4), delivery: trip(6) });
    const toBring = await order({ pickup: trip(3), delivery: trip(4), state: 'ready' });
    const fetched = await order({ pickup: trip(4), delivery: trip(6), state: 'ready' });
    const notReady = await order({ pickup: trip(3), delivery: trip(4) });

    const idsOf = async (side = {}) =>
      (await load('Transactions/ByPickupDeliveryDate/', at(4, '00:00:00.000'), at(4, END), side)).ids;
    // Without a side the state decides: toFetch is not done and is picked up on the 4th, toBring
    // is ready and is delivered on the 4th.
    expect(await idsOf()).toEqual([toFetch.Id, toBring.Id]);
    // Naming a side leaves the state out of it, so the order that is already ready shows up at its
    // pickup again.
    expect(await idsOf({ isPickup: true })).toEqual([toFetch.Id, fetched.Id]);
    expect(await idsOf({ isPickup: false })).toEqual([toBring.Id, notReady.Id]);
  });

  it('list a store’s own due work and what it has taken over, with its shifts', async () => {
    const { company, order, load } = await openShop();
    const [, northside] = company.storeIds;
    const [kept, sent] = [await order({ dueAt: at(4) }), await order({ dueAt: at(4) })];
    const theirs = await order({ dueAt: at(5), storeId: northside });
    // Hands the second order to the other store, while it still belongs to the first.
    await company.patch('Transactions', sent.TransactionId, { OutsourcedStoreId: northside });

    // Monday the 3rd to Sunday the 9th, which is also the last day that `at` can write, as it puts
    // a 0 before the digit.
    const week = (more = {}) => load('TransactionsReport/GetByDueDate/', at(3, '00:00:00.000'), at(9, END), more);
    expect((await week()).ids).toEqual([kept.Id, sent.Id]);
    const other = await week({ outsourceStoreId: northside });
    expect(other.ids).toEqual([sent.Id, theirs.Id]);
    // The set folds several shifts into one entry, so a shift of any other store would show as a
    // second one.
    expect(new Set(other.Schedules?.map(({ StoreId }) => StoreId))).toEqual(new Set([northside]));
    // The store of another company is refused, not answered with an empty list.
    expect(await week({ outsourceStoreId: (await open()).company.storeId })).toHaveProperty('Error');
  });

  it('move only the booking of a line, and only of one that still stands', async () => {
    const { company, client, order } = await openShop();
    const sale = await order({ lines: [{ item: 'Hem trousers', quantity: 2, bookedAt: at(3) }] });
    const [line] = sale.TransactionDetails;
    // Sends the line as it was when sold, with the changes on top, the way a client with an old
    // copy would.
    const put = (changes: object, by = client) => by.put('TransactionDetails/1', { ...line, ...changes });

    await put({ BookingDateTime: at(4), BookingWith: 'someone', TurnaroundTimeMinutes: 30, Price: 1 });
    const [stored] = await company.sales<StoredTransaction>();
    // 10:00 on the 4th at +11:00 is 23:00 UTC on the 3rd. Two pieces of 30 minutes make 60, and
    // the sent price of 1 leaves the stored 22 alone.
    expect(stored).toMatchObject({
      BookingDateTime: '2031-03-03T23:00:00.000Z',
      Calc_TotalTurnaroundMinutes: 60,
      TransactionDetails: [{ BookingWith: 'someone', TurnaroundTimeMinutes: 30, Price: 22 }],
    });
    expect(stored.Revision).toBeGreaterThan(sale.Revision);

    const [voided] = (await order({ state: 'voided' })).TransactionDetails;
    expect(await put({ TransactionDetailId: voided.TransactionDetailId })).toHaveProperty('Error');
    expect(await put({ TurnaroundTimeMinutes: -5 })).toHaveProperty('Error');
    // The same line id sent by another company's client finds nothing to move.
    expect(await put({}, (await open()).client)).toHaveProperty('Error');
  });
});

it('drives to the nearest stop first only when it may reorder, and nowhere beyond the gazetteer', () => {
  const [pyrmont, , balmain, , mosman] = SUBURBS;
  const drive = (optimized: boolean, stops = [mosman, pyrmont, balmain]) =>
    directions({ origin: SHOP, destination: SHOP, stops, optimized });
  expect(drive(true).route?.stops).toEqual([pyrmont, balmain, mosman]);
  expect(drive(false).route?.stops).toEqual([mosman, pyrmont, balmain]);
  // Shifting the latitude takes Mosman off the known places, and one unknown stop is enough to
  // leave the whole drive without a route.
  expect(drive(true, [{ ...mosman, lat: -37.8 }])).toEqual({ status: 'ZERO_RESULTS' });
});
