/*
 * Checks what becomes of an order that is changed at this till while offline and at another till
 * in the meantime. Most tests follow one order of steps: go offline, change the order here, change
 * it in the back-end, come back, then look at the stored order and at the warnings shown. EDITS
 * and WORK list the ways to change it here; takePayment and convert are what the other till does.
 * A payment must leave both kinds standing, whereas a conversion may cost an edit, which then has
 * to be told, but never the work.
 */
import { createEnvironmentInjector, EnvironmentInjector } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { TransactionType } from '@core/state/transaction-type';
import { Revision } from '@core/storage/revision';
import { StorageProvider } from '@core/storage/storage-provider';
import { dayjs } from '@core/utilities/dates';
import { newGuid } from '@core/utilities/guid';
import { refundBegunOn } from '@model/transaction/statuses/till-notes';
import type { SavedTransaction, Transaction } from '@model/transaction/transaction';
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';
import { EntryFormDialogProvider } from '@shared/entry-form/entry-form-dialog-provider';
import type { CalendarBooking } from '@www/counter/calendar/grid/calendar-booking';
import { CalendarBoard } from '@www/counter/calendar/screen/calendar-board';
import { CardActions } from '@www/counter/calendar/screen/card-actions';
import { CardDialogs } from '@www/counter/calendar/screen/card-dialogs';
import { LabelScan } from '@www/counter/history/pages/label-scan';
import { LabelChoice } from '@www/counter/history/pages/process-or-collection';
import { ActionChoices } from '@www/counter/history/select-n-action/action-choices';
import { ActionRun } from '@www/counter/history/select-n-action/action-run';
import { Feedback } from '@www/counter/history/select-n-action/feedback';
import { RunPayments } from '@www/counter/history/select-n-action/run-payments';
import { TransactionActioner } from '@www/counter/history/select-n-action/transaction-actioner';
import { ReturnedOriginal } from '@www/counter/sale/payments/returned-original';
import { ExtraFieldSetter } from '@www/counter/saved-transaction/actions/extra-field-setter';
import { SavedTransactions } from '@www/counter/saved-transaction/actions/saved-transactions';
import { LineBookings } from '@www/counter/saved-transaction/dialog/line-bookings';
import { TransactionHistoryService } from '@www/counter/saved-transaction/queries/transaction-history-service';
import { WorkDialogs } from '@www/counter/saved-transaction/work-dialogs/work-dialogs';
import { watchLateSales } from '@www/payments/gate/late-sales-watch';
import { NewerVersion } from '@www/payments/gate/newer-version';
import { firstValueFrom, of } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { openCounter } from '../sale/testing/counter';

// An order stands in a list here while another till changes it. Then the line dies, and it is changed in place.

const { Invoice, PickupDelivery } = TransactionType;
/**
 * The order starts with its delivery on Thursday and its line booked on Friday; Monday is where
 * the delivery is moved to.
 */
const [THURSDAY, FRIDAY, MONDAY] = ['2031-02-06', '2031-02-07', '2031-02-10'].map((day) => `${day}T04:00:00.000Z`);

/**
 * Opens a counter with one stored order of a single shirt, and returns it together with the means
 * to change it on either side.
 */
async function openShop() {
  const counter = await openCounter();
  const { backend, state } = counter;
  const connection = TestBed.inject(ConnectionStatusProvider);
  // The spy only listens; the warning itself still runs.
  const warning = vi.spyOn(TestBed.inject(DialogProvider), 'showWarning');
  const rail = vi.spyOn(TestBed.inject(EntryFormDialogProvider), 'showExtraFieldDialog');
  // Started before the order exists, so that it is already watching when a test comes back online.
  TestBed.runInInjectionContext(watchLateSales);
  await TestBed.inject(Revision).init();
  const { TransactionId } = await backend.addOrder({ type: PickupDelivery, lines: [{ item: 'Shirt' }] });
  const id = String(TransactionId);
  const stored = () => backend.record<SavedTransaction>('Transactions', id);
  // The line gets a booking so that there is one to take off later.
  const TransactionDetails = (await stored()).TransactionDetails.map((line) => ({ ...line, BookingDateTime: FRIDAY }));
  const row = await backend.patch('Transactions', id, { DeliveryDateTime: THURSDAY, TransactionDetails });
  // A search by number keeps answering with this row, also after the other till has changed the
  // order. A scan therefore works from the old state, which is the case under test.
  vi.spyOn(TestBed.inject(TransactionHistoryService), 'getTransactionByTransactionNumber').mockReturnValue(
    of([row as unknown as SavedTransaction]),
  );
  return {
    ...counter,
    stored,
    shown: TestBed.inject(SavedTransactions).copyOf(row),
    // The texts of all warnings so far, joined; an empty string means that nothing was told.
    told: () => warning.mock.calls.map(([, text]) => text).join(),
    // Goes straight to the back-end, as another till would, and so also works while this one is
    // offline.
    changeElsewhere: (changes: Record<string, unknown>) => backend.patch('Transactions', id, changes),
    // The dialog isn't opened: it answers with the given value, which has to be set before the
    // setter asks for it.
    setRail: (order: Transaction, value: string) => {
      rail.mockReturnValue(of(value));
      const field = state.Company?.ExtraFields.find(({ Name }) => Name === 'Rail') ?? expect.unreachable();
      return TestBed.inject(ExtraFieldSetter).set(field, order);
    },
    // Only flips the flag. Nothing is sent again until comeBack starts the sync.
    goOffline: () => (connection.IsOnline = false),
    comeBack: () => {
      connection.IsOnline = true;
      // Waits for the sync to answer, so that a test reads the back-end after the queue was sent
      // and not before.
      return firstValueFrom(TestBed.inject(StorageProvider).syncAllFromClient());
    },
  };
}

type Shop = Awaited<ReturnType<typeof openShop>>;
/**
 * Returns unknown because the tests wait for a change but don't use its result.
 */
type Change = (shop: Shop) => unknown;

/**
 * Edits of a field, each with what the stored order must hold once the edit has arrived.
 */
const EDITS: Record<string, [Change, own: object]> = {
  'its rail is set': [
    ({ setRail, shown }) => setRail(shown, 'B7'),
    { ExtraData: expect.stringContaining('B7') as unknown },
  ],
  'its delivery is moved': [
    ({ shown: transaction }) => {
      const dialogs = TestBed.inject(CardDialogs);
      // The dialog hands its copy back as it got it, as if the user had agreed without changing
      // anything.
      vi.spyOn(dialogs, 'viewPickupDeliveryDetail').mockImplementation((copy) => Promise.resolve(copy));
      // Just enough of a board for the move. Its event type makes the new date count for the
      // delivery, and following and refilling do nothing.
      const board = {
        eventType: () => 'delivery',
        selectedDate: dayjs,
        follow: () => undefined,
        refill: () => undefined,
      };
      // The screen's own services live in a child injector, so that CardActions gets this board
      // while everything else still comes from the test bed.
      const own = [CardActions, { provide: CalendarBoard, useValue: board }];
      const screen = createEnvironmentInjector(own, TestBed.inject(EnvironmentInjector));
      const card = { transaction } as CalendarBooking;
      return screen.get(CardActions).updateCalendar(card, { bookingDate: dayjs(MONDAY) });
    },
    { DeliveryDateTime: MONDAY },
  ],
  'its booking is taken off': [
    ({ shown }) => TestBed.inject(LineBookings).removeBooking(shown, shown.TransactionDetails[0]),
    { TransactionDetails: [{ BookingDateTime: null }] },
  ],
};

/**
 * At least one line must have its single process at 100 percent. Other lines are allowed, since
 * the conversion adds trousers on which no work was done.
 */
const IS_DONE = {
  TransactionDetails: expect.arrayContaining([
    expect.objectContaining({ Processes: [expect.objectContaining({ PercentageProcessed: 100 })] }),
  ]) as unknown,
};
/**
 * Work differs from an edit in what is expected after a conversion: it must end up on the
 * converted order, without a warning.
 */
const WORK: Record<string, [Change, own: object]> = {
  'it is scanned': [
    ({ shown: { TransactionIds } }) => {
      // These belong to the screen and not to the root, hence an injector for them here too.
      const own = [ActionChoices, ActionRun, Feedback, RunPayments, TransactionActioner];
      const screen = createEnvironmentInjector(own, TestBed.inject(EnvironmentInjector));
      // Set before the search, so that finding the order also marks it done.
      screen.get(ActionChoices).change({ markDone: true, playFeedbackSounds: false });
      return screen.get(ActionRun).searchByTransactionNumber(TransactionIds);
    },
    IS_DONE,
  ],
  'its label is scanned': [
    ({ shown: { TransactionIds } }) => {
      // Closes the question about the label at once, with the answer to process it.
      const choice = { afterClosed: () => of(LabelChoice.Process) } as never;
      vi.spyOn(TestBed.inject(DialogProvider), 'openNarrowVarHeight').mockReturnValue(choice);
      // The answer of the second dialog: fully processed, with no notes and no user named.
      const allDone = { percentOrLabel: 100, notes: '', doneByUser: undefined };
      vi.spyOn(TestBed.inject(WorkDialogs), 'askProcess').mockReturnValue(of(allDone));
      return TestBed.inject(LabelScan).processOrCollection(`${TransactionIds}-1/0`);
    },
    IS_DONE,
  ],
};

/**
 * Changes nothing but the payments, so it touches none of the fields that the edits and the work
 * are about.
 */
const takePayment = ({ changeElsewhere, method }: Shop) => {
  const { PaymentMethodId } = method('Cash');
  const payment = {
    Id: 1,
    PaymentMethodId,
    Amount: 5,
    PaymentDateTime: FRIDAY,
    PaymentTaxes: [],
    PaymentCategories: [],
  };
  return changeElsewhere({ Payments: [payment] });
};
/**
 * The shirt is kept as stored, with its own id, and the trousers get a new one, so that they count
 * as a line that was added.
 */
const convert = async ({ changeElsewhere, item, stored }: Shop) => {
  const { ItemId, Name } = item('Trousers');
  const [shirt] = (await stored()).TransactionDetails;
  const trousers = { ...shirt, TransactionDetailId: newGuid(), ItemId, Item: { ItemId, Name } };
  return changeElsewhere({ TransactionType: Invoice, TransactionDetails: [shirt, trousers] });
};
/**
 * The empty object accepts any first line, but the array still demands exactly two.
 */
const CONVERTED = { TransactionType: Invoice, TransactionDetails: [{}, { Item: { Name: 'Trousers' } }] };

it.each(Object.entries({ ...EDITS, ...WORK }))(
  'when %s, a payment that another till has taken stays, and so does this',
  async (_, [change, own]) => {
    const shop = await openShop();
    shop.goOffline();
    await change(shop);
    await takePayment(shop);
    await shop.comeBack();
    // Both must be there: what was changed here and the 5 that the other till took.
    expect(await shop.stored()).toMatchObject({ ...own, Payments: [{ Amount: 5 }] });
    // Nothing was lost, so nothing may be told.
    expect(shop.told()).toBe('');
  },
);

it.each(Object.entries({ ...EDITS, ...WORK }))(
  'when %s, an order that another till has converted and added to stays so, and an edit that is lost is told',
  async (way, [change, own]) => {
    const shop = await openShop();
    shop.goOffline();
    await change(shop);
    await convert(shop);
    await shop.comeBack();
    expect(await shop.stored()).toMatchObject(CONVERTED);
    // An edit may give way to the conversion, but then a warning has to say so. Work must be on
    // the stored order, and silently.
    if (way in EDITS) expect(shop.told()).toContain('Edited here while offline');
    else expect([await shop.stored(), shop.told()]).toMatchObject([own, '']);
  },
);

// The first edit reaches the back-end through the queue, so the second has to build on the version
// that the sync left behind. If it still went by the version before, the edit could pass for one
// that was overtaken.
it('the edit of an order whose last one was sent from the queue is kept', async () => {
  const shop = await openShop();
  const { shown, setRail } = shop;
  shop.goOffline();
  await setRail(shown, 'B7');
  await shop.comeBack();
  shop.goOffline();
  await setRail(shown, 'C8');
  await takePayment(shop);
  await shop.comeBack();
  expect(await shop.stored()).toMatchObject({ ExtraData: expect.stringContaining('C8') as unknown });
  expect(shop.told()).toBe('');
});

// Both ways leave an edit in the queue that the conversion overtakes, and the warning must name
// what was lost.
it.each(['is worked on before it is sent', 'was queued by an older version of the program'])(
  'an edit that another till has overtaken is told when it %s',
  async (way) => {
    const shop = await openShop();
    const { shown, setRail } = shop;
    const saved = TestBed.inject(SavedTransactions);
    shop.goOffline();
    if (way.startsWith('is')) {
      await setRail(shown, 'B7');
      // Takes the order as this till knows it, with the rail not yet sent, so that the work is
      // submitted on top of the edit.
      const order = (await saved.latestKnown(shown)) ?? expect.unreachable();
      order.markProcessed(100);
      await saved.submit(order);
    } else {
      // Saves the whole order with a changed note, instead of going through the setter for a
      // single field.
      await saved.save(Object.assign(saved.copyOf(shown), { Notes: 'No starch' }));
    }
    await convert(shop);
    await shop.comeBack();
    expect(await shop.stored()).toMatchObject(CONVERTED);
    // The warning has to quote the lost value itself, so that the user can enter it again.
    expect(shop.told()).toContain(way.startsWith('is') ? 'Rail: B7' : 'No starch');
  },
);

// The connection fails halfway: the order can still be read, but marking it as returned has to
// wait for the sync.
it('a refund whose result is known leaves no note when its order is marked as returned', async () => {
  const shop = await openShop();
  const { shown, stored, changeElsewhere, goOffline } = shop;
  const [knownRefund, { TransactionId: transactionId, TransactionIds: number }] = ['$6.50 by Cash', shown];
  const [status, ...others] = (await stored()).TransactionStatuses;
  // Puts the note about the begun refund on the first status in the back-end. The copy in shown
  // was made earlier and lacks it.
  await changeElsewhere({ TransactionStatuses: [{ ...status, Notes: `Refund begun: ${knownRefund}` }, ...others] });
  // Answers once with the order as stored and then cuts the connection, so that what follows the
  // read happens offline.
  vi.spyOn(TestBed.inject(NewerVersion), 'read').mockImplementationOnce(async () => {
    const rows = [await stored()];
    goOffline();
    return rows;
  });
  // The refund carries the same text as the note, and points to the order that it returns.
  const sale = Object.assign(shown.getRefundReturn(Status.RETURNED), {
    knownRefund,
    returnedSale: { transactionId, number },
  });
  await TestBed.inject(ReturnedOriginal).mark(sale);
  await takePayment(shop);
  await shop.comeBack();
  const order = await stored();
  // The first status is kept, the returned one is added after it, and the payment taken in the
  // meantime stays.
  expect(order).toMatchObject({ Payments: [{ Amount: 5 }], TransactionStatuses: [{}, { Status: Status.RETURNED }] });
  // The status stays but its note about the refund must be gone, since the result is known.
  expect(refundBegunOn(order)).toBeUndefined();
});
