/*
 * Runs real counter actions against a test backend and checks which text messages then wait in its
 * outbox. openShop signs in, starts the stored-sales watcher, replaces the dialogs with fixed
 * answers, sets up the reminders as templates and actions, and returns the helpers that the tables
 * use. The first suite crosses OPENED with DONE: an order is confirmed, opened again from another
 * reply, acted on, and its reminder hours compared. The second takes a finished order through
 * ENDED and compares the message texts. Outbox changes arrive late, so expectations poll instead
 * of reading once.
 */
import { TestBed } from '@angular/core/testing';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { StateProvider } from '@core/state/state-provider';
import { TransactionType } from '@core/state/transaction-type';
import { StorageProvider } from '@core/storage/storage-provider';
import { dayjs } from '@core/utilities/dates';
import { fillAll } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { ActionType } from '@model/templates/action-type';
import { TriggerAction } from '@model/templates/trigger-action';
import type { Transaction } from '@model/transaction/transaction';
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';
import { noteReturn } from '@model/transaction/what-is-left';
import { InPlaceActions } from '@www/counter/saved-transaction/actions/in-place-actions';
import { SavedTransactions } from '@www/counter/saved-transaction/actions/saved-transactions';
import { TransactionCalendar } from '@www/counter/saved-transaction/actions/transaction-calendar';
import { UnitCollection } from '@www/counter/saved-transaction/actions/unit-collection';
import { unitSelection, WorkRecorder } from '@www/counter/saved-transaction/actions/work-recorder';
import { LineBookings } from '@www/counter/saved-transaction/dialog/line-bookings';
import { Corrections } from '@www/counter/saved-transaction/lines/corrections';
import { TransactionHistoryService } from '@www/counter/saved-transaction/queries/transaction-history-service';
import { TransactionsListService } from '@www/counter/saved-transaction/transactions-list-service';
import { BatchActionsService } from '@www/counter/transaction-list/batch/batch-actions-service';
import { WaitingMessages } from '@www/messaging/actions/waiting-messages';
import { watchStoredSales } from '@www/messaging/actions/watch-stored-sales';
import { WIDGET_PROVIDERS } from '@www/testing/render';
import { signInTestSession } from '@www/testing/test-session';
import { firstValueFrom, of } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { calendarPath } from '../calendar/screen/calendar-query';

/**
 * Five minutes, because one test of the first suite goes through the whole DONE table, with a new
 * order for each entry.
 */
const TIMEOUT_MS = 300_000;
/**
 * Midnight a week from now, so the appointments built on it are still ahead. The hours in the
 * tables are hours of this day: ten as ordered, 14 after an edited booking, 16 after outsourcing.
 */
const DAY = dayjs().add(7, 'days').startOf('day');
const BY_BOOKING = { TransactionType: TransactionType.Booking, ActionEvent: 1 };
const BY_DUE_DATE = { TransactionType: TransactionType.Invoice, ActionEvent: 1 };
const IN_A_WEEK = { Delay: { Days: 7 } };

interface Reminder {
  text: string;
  on: TriggerAction;
  options: object;
}
/**
 * One reminder per transaction type with the same text, so that a booking and an invoice each get
 * a single message. The order helper relies on that when it waits for exactly [10].
 */
const OF_APPOINTMENTS = [BY_BOOKING, BY_DUE_DATE].map((options): Reminder => {
  return { text: 'See you soon', on: TriggerAction.TRANSACTION_CONFIRMATION, options };
});
/**
 * The text also serves as the template's id, so each must be unique here. The placeholder is
 * filled with the order's id, which is how "Order 1 is late" comes about.
 */
const OF_GOODS: Reminder[] = [
  { text: 'Order {TransactionId} still waits', on: TriggerAction.TRANSACTION_DONE, options: IN_A_WEEK },
  {
    text: 'Order {TransactionId} is late',
    on: TriggerAction.TRANSACTION_DONE,
    options: { ...BY_DUE_DATE, ...IN_A_WEEK },
  },
  { text: 'Thanks for order {TransactionId}', on: TriggerAction.TRANSACTION_PROCESSED, options: IN_A_WEEK },
];

type Shop = Awaited<ReturnType<typeof openShop>>;

/** Where an order is opened, and so from which reply its model is made. */
const OPENED: Record<string, (shop: Shop, order: Transaction) => Promise<Transaction | undefined>> = {
  'the history': async ({ history }, { TransactionId }) => {
    // From and to are the same day, today, since the history is asked for the day on which the
    // test adds its order, not for the day of the appointment a week ahead.
    const day = dayjs().format('DD/MM/YYYY');
    await history.show(history.getTransactionsByDate(day, day));
    return history.Transactions().find((order) => order.TransactionId === TransactionId);
  },
  "the customer's page": async ({ rowOf }, order) =>
    rowOf(order, `Transactions/GetByCustomerId?contactId=${order.Customer?.ContactId}&pageSize=100&skip=0`),
  'the calendar': async ({ rowOf }, order) => {
    // One day long and starting at DAY, so it holds the order's ten o'clock whether the calendar
    // goes by booking or by due date.
    const period = { start: DAY, end: DAY.add(1, 'day') };
    const eventType = order.TransactionType === TransactionType.Booking ? 'booking' : 'due';
    return rowOf(order, calendarPath({ eventType, view: 'day', period }));
  },
  'a scan': async ({ history, saved }, { TransactionIds }) => {
    const rows = await firstValueFrom(history.getTransactionByTransactionNumber(TransactionIds));
    return saved.copyOf(rows?.[0]);
  },
};

/** What can be done with an order for ten o'clock, and the hours for which its customer is reminded then. */
const DONE: Record<string, [(shop: Shop, order: Transaction) => unknown, hours: number[]]> = {
  nothing: [() => undefined, [10]],
  '"Edit booking"': [({ bookings }, order) => bookings.editBooking(order, order.TransactionDetails[0]), [14]],
  '"Edit booking", once the reminder has gone out': [
    async ({ bookings, backend }, order) => {
      // The text is marked at the backend before the booking is edited. The edit then has to leave
      // that text at 10 and add another for 14, which gives [10, 14]; without the mark the same
      // edit moves the reminder and gives [14].
      const { texts } = await backend.outbox();
      const sent = texts.find(({ TransactionId }) => TransactionId === order.TransactionId);
      await backend.patch('QueuedTextMessages', String(sent?.['QueuedTextMessageId']), { DeliveryStatus: 10 });
      await bookings.editBooking(order, order.TransactionDetails[0]);
    },
    [10, 14],
  ],
  '"Delete booking"': [({ bookings }, order) => bookings.removeBooking(order, order.TransactionDetails[0]), []],
  '"Outsource to"': [({ inPlace, backend }, order) => inPlace.outsource(order, backend.storeIds[1]), [16]],
  '"Permanently delete"': [({ inPlace }, order) => inPlace.delete(order, []), []],
  '"Void"': [({ list }, order) => firstValueFrom(list.void(order)), []],
  '"Permanently delete", once another till has moved it': [
    async ({ bookings, inPlace, saved, waiting }, order) => {
      // The move is made through a second copy, while the delete below is given the order as it
      // was first opened. Waiting for [14] in between makes sure that the move has reached the
      // outbox before the delete starts.
      const elsewhere = saved.copyOf(order);
      await bookings.editBooking(elsewhere, elsewhere.TransactionDetails[0]);
      await expect.poll(() => waiting(order)).toEqual([14]);
      await inPlace.delete(order, []);
    },
    [],
  ],
  'a return': [({ setReturned }, order) => setReturned(order, 2), []],
  'a return that is deleted': [(shop, order) => returnForAWhile(shop, order, 2), [10]],
  'a return of the appointment alone that is deleted': [(shop, order) => returnForAWhile(shop, order, 1), [10]],
};

/**
 * Returns the first lines of an order and then takes the return back. The wait for an empty outbox
 * in the middle matters: without it, a reminder that was never withdrawn would satisfy the final
 * [10] just as well.
 */
async function returnForAWhile({ setReturned, waiting }: Shop, order: Transaction, lines: number): Promise<void> {
  await setReturned(order, lines);
  await expect.poll(() => waiting(order)).toEqual([]);
  await setReturned(order, 0);
}

/**
 * The number is the id of the order that doneOrder adds to a newly opened shop. Adding another
 * order before it would change the expected texts.
 */
const THANKS = 'Thanks for order 1';
/**
 * In alphabetical order, as the copies helper sorts what it returns and toEqual compares position
 * by position.
 */
const ALL = ['Order 1 is late', 'Order 1 still waits', THANKS];

/** What waits for an order that is done, and what still does once this has happened to it. */
const ENDED: Record<string, [(shop: Shop, order: Transaction) => unknown, texts: string[]]> = {
  '"Mark collected"': [({ list }, order) => firstValueFrom(list.markCollected(order, '')), [THANKS]],
  'a unit that is handed over': [({ units }, order) => units.record(order, unitsIn(order, 1)), ALL],
  'the last unit that is handed over': [({ units }, order) => units.record(order, unitsIn(order, 2)), [THANKS]],
  'a batch': [({ batch }, order) => firstValueFrom(batch.markCollected([order], '')), [THANKS]],
  'a hand-over without a line': [
    async (_, order) => {
      // The submit has to happen while the connection counts as offline, and the sync after it is
      // back. In any other order this would be an ordinary online hand-over.
      const connection = TestBed.inject(ConnectionStatusProvider);
      order.markCollected('');
      connection.IsOnline = false;
      await order.submit();
      connection.IsOnline = true;
      await firstValueFrom(TestBed.inject(StorageProvider).syncAllFromClient());
    },
    [THANKS],
  ],
  'a hand-over that is taken back': [
    async ({ list, copies }, order) => {
      // The collection can be picked from the line only once the hand-over is recorded. Waiting
      // for the thanks alone also proves that the two reminders had gone before the deletion
      // brings them back.
      await firstValueFrom(list.markCollected(order, ''));
      await expect.poll(() => copies(order)).toEqual([THANKS]);
      const [{ Collections }] = order.TransactionDetails;
      await TestBed.inject(Corrections).deleteCollection(order, Collections[0]);
    },
    ALL,
  ],
  '"Void"': [({ list }, order) => firstValueFrom(list.void(order)), []],
  '"Permanently delete"': [({ inPlace }, order) => inPlace.delete(order, []), []],
  'a return': [({ setReturned }, order) => setReturned(order, 1), []],
  'a return that is deleted': [
    async ({ setReturned, copies }, order) => {
      // A done order has a single line, so one line returns all of it. Deleting the return
      // restores the two reminders but not the thanks, hence the slice of ALL that leaves out its
      // last text.
      await setReturned(order, 1);
      await expect.poll(() => copies(order)).toEqual([]);
      await setReturned(order, 0);
    },
    ALL.slice(0, 2),
  ],
};

/**
 * Selects units of the first line, counted from 1: a count of 1 gives unit 1, a count of 2 gives
 * both. Larger counts still give two, which is the quantity that doneOrder sells.
 */
const unitsIn = ({ TransactionDetails: [line] }: Transaction, count: number) =>
  [1, 2].slice(0, count).map((unit) => unitSelection(line, unit));

/**
 * The session comes first because everything after it is injected from the TestBed that it sets
 * up. The watcher starts before any order is added, so that no stored sale escapes it.
 */
async function openShop(reminders: Reminder[] = OF_APPOINTMENTS) {
  const { backend } = await signInTestSession({ stores: 2 }, WIDGET_PROVIDERS);
  const [state, factory] = [TestBed.inject(StateProvider), TestBed.inject(ModelFactory)];
  const [saved, inPlace] = [TestBed.inject(SavedTransactions), TestBed.inject(InPlaceActions)];
  TestBed.runInInjectionContext(watchStoredSales);
  const dialogs = TestBed.inject(DialogProvider);
  // Every question is answered at once, so voids and deletions run through without a user: yes to
  // a yes/no question, and "voidOnly" from any other dialog opened through this provider.
  vi.spyOn(dialogs, 'showYesNo').mockReturnValue(of(true));
  vi.spyOn(dialogs, 'openDialog').mockReturnValue({ afterClosed: () => of('voidOnly') } as never);
  const calendar = TestBed.inject(TransactionCalendar);
  // Takes the place of the calendar dialog and moves the line it is given to 14:00. This is where
  // the 14 in the DONE table comes from.
  vi.spyOn(calendar, 'editBooking').mockImplementation((_, transactionDetail) => {
    transactionDetail.BookingDateTime = DAY.hour(14);
    return Promise.resolve({ transactionDetail });
  });
  // Chooses the slot for outsourcing by writing the store and a due time of 16:00 to the order
  // itself. Resolving to true stands for a slot having been picked.
  vi.spyOn(calendar, 'pickOutsourcingSlot').mockImplementation((order, OutsourcedStoreId) => {
    Object.assign(order, { OutsourcedStoreId, DueDateTime: DAY.hour(16) });
    return Promise.resolve(true);
  });

  const store = state.Store ?? expect.unreachable();
  store.TextMessageTemplates = fillAll(
    factory.createTextMessage,
    reminders.map(({ text }) => ({ TextMessageTemplateId: text, Template: text })),
  );
  // Each action points to its template through RecipientId, which holds the same text as the
  // template's id. Its options travel as JSON in ExtraData.
  store.Actions = fillAll(
    factory.createAction,
    reminders.map(({ text, on, options }, index) => ({
      ActionId: `remind ${index}`,
      TriggerAction: on,
      Type: ActionType.TEXTMESSAGE,
      RecipientId: text,
      ExtraData: JSON.stringify(options),
    })),
  );
  // The store's actions are also listed by id at the current register. Without a register the
  // assignment goes to a throwaway object and changes nothing.
  Object.assign(state.currentRegister ?? {}, { RegisterActions: store.Actions.map(({ ActionId }) => ActionId) });

  // Asks for the outbox anew on each call, so a poll sees changes. Texts that have gone out are
  // not filtered away, which is why a sent reminder still counts in [10, 14].
  const texts = async ({ TransactionId }: Transaction) =>
    (await backend.outbox()).texts.filter((text) => text['TransactionId'] === TransactionId);
  /** The hours for which texts about the order wait. */
  const waiting = async (order: Transaction) =>
    (await texts(order)).map(({ DateToSend }) => dayjs(String(DateToSend)).hour());
  return {
    backend,
    saved,
    inPlace,
    waiting,
    // Sorted, so that the order in which the outbox lists the texts does not matter.
    copies: async (order: Transaction) => (await texts(order)).map(({ Copy }) => String(Copy)).sort(),
    batch: TestBed.inject(BatchActionsService),
    units: TestBed.inject(UnitCollection),
    bookings: TestBed.inject(LineBookings),
    history: TestBed.inject(TransactionHistoryService),
    list: TestBed.inject(TransactionsListService),
    /** It is confirmed at the till, and so its customer will be reminded. */
    order: async (type: TransactionType) => {
      // Only a booking has an appointment, and only on its first line; the due time is ten o'clock
      // for both types. Either reminder therefore starts at 10, and returning one line of a
      // booking returns the appointment alone.
      const isBooking = type === TransactionType.Booking;
      const row = await backend.addOrder({
        type,
        customer: 'Alice Morgan',
        confirmed: false,
        dueAt: DAY.hour(10).toISOString(),
        lines: [
          { item: 'Shorten sleeves', ...(isBooking && { bookedAt: DAY.hour(10).toISOString() }) },
          { item: 'Shirt' },
        ],
      });
      const order = saved.copyOf(await backend.record('Transactions', String(row['TransactionId'])));
      await inPlace.confirm(order);
      // No test gets the order before its reminder waits. Otherwise a case that expects an empty
      // outbox could pass before anything had been sent there.
      await expect.poll(() => waiting(order)).toEqual([10]);
      return order;
    },
    /** Two shirts, which are paid and done. */
    doneOrder: async () => {
      const lines = [{ item: 'Shirt', quantity: 2 }];
      const row = await backend.addOrder({ customer: 'Alice Morgan', state: 'paid', dueAt: DAY.toISOString(), lines });
      const order = saved.copyOf(row);
      // Processing all the work to 100 percent is what makes the order done and so sets off the
      // texts of OF_GOODS.
      await TestBed.inject(WorkRecorder).processAll(order, { percentOrLabel: 100, notes: '', doneByUser: undefined });
      return order;
    },
    // Builds the model from the very row that this path replies with, so each way of opening an
    // order is tested with the data it really gets.
    rowOf: async ({ TransactionId }: Transaction, path: string) => {
      const reply = await firstValueFrom(
        TestBed.inject(HttpServiceProvider).get<{ Transactions: Transaction[] }>(path),
      );
      return saved.copyOf(reply?.Transactions.find((row) => row.TransactionId === TransactionId));
    },
    /** As many of its lines. With none, the status is deleted as its history does it. */
    setReturned: async (order: Transaction, lines: number) => {
      // Earlier returns are dropped first, so a call replaces the return instead of adding to it.
      // With no lines, the copy is saved without any returned status.
      const rows = order.TransactionStatuses.filter(({ Status: code }) => code !== Status.RETURNED);
      const copy = saved.copyOf({ ...order, TransactionStatuses: rows });
      if (lines) {
        copy.addStatus(Status.RETURNED);
        noteReturn(copy, copy.getVoidedTransaction(Status.RETURNED).TransactionDetails.slice(0, lines));
      }
      await saved.saveCopy(order, copy);
    },
  };
}

it.each(Object.entries(OPENED))(
  'the reminder of an order that was opened from %s follows whatever is done with it',
  async (_, open) => {
    const shop = await openShop();
    // All cases share one shop, but each has its own order, and the outbox is filtered by order
    // id, so they do not disturb one another.
    for (const [name, [act, hours]] of Object.entries(DONE)) {
      // Outsourcing changes the due time, so it needs the type whose reminder goes by due date.
      // The other cases use a booking, whose reminder goes by the appointment.
      const order = await shop.order(name === '"Outsource to"' ? TransactionType.Invoice : TransactionType.Booking);
      const opened = (await open(shop, order)) ?? expect.unreachable();
      await act(shop, opened);
      await expect.poll(() => shop.waiting(order), { message: name, timeout: 5000 }).toEqual(hours);
    }
  },
  TIMEOUT_MS,
);

it.each(Object.entries(ENDED))('what waits for finished goods hears of %s', async (_, [act, texts]) => {
  const shop = await openShop(OF_GOODS);
  const order = await shop.doneOrder();
  await expect.poll(() => shop.copies(order)).toEqual(ALL);
  // Spied on only after the order's own texts are there, so the results hold just the calls that
  // the action causes. The spy still runs the real method.
  const follow = vi.spyOn(TestBed.inject(WaitingMessages), 'follow');
  await act(shop, order);
  // Some cases expect the texts to stay as they are, such as one unit of two handed over. A poll
  // alone would pass there at once, before the follow-up had run, so late imports and each
  // recorded call are awaited first.
  await vi.dynamicImportSettled();
  await Promise.all(follow.mock.results.map(({ value }) => value as Promise<void>));
  await expect.poll(() => shop.copies(order), { timeout: 5000 }).toEqual(texts);
});
