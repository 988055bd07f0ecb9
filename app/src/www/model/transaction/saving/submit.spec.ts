/*
 * Runs whole sales through submit on a signed-in till and compares what it leaves in three places:
 * the returned sale, the device's own tables and the rows of the local back-end. Each test opens
 * its own till, builds a sale, may go offline or make a call fail, submits, and after offline work
 * reconnects so that the queue is pushed. The order matters: numbers and dates are given offline
 * at submit, so the connection is switched before it. Balance tests work with differences from a
 * snapshot, not with the demo store's absolute figures.
 */
import { TestBed } from '@angular/core/testing';
import { IndexedDbProvider } from '@core/databases/indexed-db-provider';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { StateProvider } from '@core/state/state-provider';
import { TransactionType } from '@core/state/transaction-type';
import { StorageProvider } from '@core/storage/storage-provider';
import { dayjs } from '@core/utilities/dates';
import { EmptyGuid } from '@core/utilities/guid';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import { signInTestSession, skipResendPauses } from '@www/testing/test-session';
import { EMPTY, firstValueFrom } from 'rxjs';
import { describe, expect, it, vi } from 'vitest';
import { MeasureUnit } from '../../catalogue/measure-unit';
import type { Contact } from '../../contact/contact';
import { filled } from '../../entity';
import { ModelFactory } from '../../model-factory';
import type { Counter } from '../order-numbers';
import { noteRefund, refundBegunOn } from '../statuses/till-notes';
import type { Transaction } from '../transaction';
import { TransactionStatusCode as Status } from '../transaction-status';

/**
 * Throws with the missing name, so that a changed demo store is not mistaken for a fault in a
 * sale.
 */
function named<T extends { Name?: string }>(rows: T[], name: string): T {
  const row = rows.find(({ Name }) => Name === name);
  if (!row) throw new Error(`The demo store has no ${name}`);
  return row;
}

/** A till on the real storage service and the local back-end. */
async function openTill() {
  const { backend } = await signInTestSession();
  const factory = TestBed.inject(ModelFactory);
  const state = TestBed.inject(StateProvider);
  const db = TestBed.inject(IndexedDbProvider);
  const connection = TestBed.inject(ConnectionStatusProvider);
  const store = state.Store;
  if (!store) throw new Error('No store is signed in');
  connection.IsOnline = true;

  // Lays a saved row over a fresh transaction, so that a test can read computed fields such as
  // TransactionIds and submit the sale again.
  const rebuilt = (saved: object | null) => filled(factory.createTransaction(), saved);
  return {
    backend,
    factory,
    state,
    store,
    db,
    connection,
    rebuilt,
    // Gives a new object and leaves the submitted one as it is. Tests that expect a rejection or
    // null call submit on the sale itself instead.
    submit: async (sale: Transaction) => rebuilt(await sale.submit()),
    pay: (sale: Transaction, amount: number, method: string) =>
      sale.addPayment(amount, named(store.PaymentMethods, method), { persist: false }),

    /** A shirt in the shared sequence, and an alteration in a sequence of its own. */
    newSale() {
      const alterations = store.Categories.find((category) => category.SeparateSequence);
      const alteration = store.Items.filter((item) => item.CategoryId === alterations?.CategoryId).slice(0, 1);
      const sale = factory.createTransaction();
      for (const item of [named(store.Items, 'Shirt'), ...alteration]) {
        sale.addTransactionDetail(item.makeTransactionDetail(), { persist: false });
      }
      sale.addInitialStatus();
      return sale;
    },

    // The connection comes back before the push. Once this resolves, a test can read the queued
    // sales from the back-end.
    async reconnect() {
      connection.IsOnline = true;
      await firstValueFrom(TestBed.inject(StorageProvider).syncAllFromClient());
    },
  };
}

type Till = Awaited<ReturnType<typeof openTill>>;

/**
 * Follows the order of the lines in newSale: [42, 1] means shirt 42 in the shared sequence and
 * alteration 1 in its own.
 */
const numbers = (sale: Transaction) => sale.TransactionDetails.map((line) => line.Id);

describe('order numbers', () => {
  // The first order is submitted a second time, now with a payment, after the second sale has
  // taken number 2. Its lines still carry 1, and raising the counters to them must not lower the
  // 2.
  it('come from the back-end, and an old order does not wind the counters back', async () => {
    const till = await openTill();
    const draft = till.newSale();
    await firstValueFrom(draft.persistChanges());
    expect(await draft.load()).toHaveLength(1);

    const first = await till.submit(draft);
    const second = await till.submit(till.newSale());
    till.pay(first, first.TotalDue, 'Cash');
    await first.submit();

    const prefix = till.store.TransactionsPrefix;
    expect([first.TransactionIds, second.TransactionIds]).toEqual([
      `${prefix}1, ${prefix}A1`,
      `${prefix}2, ${prefix}A2`,
    ]);
    // Two rows, one for each sequence. The row for the device is missing because it is only drawn
    // when numbers are taken offline.
    expect(await till.db.table('Categories').toArray()).toMatchObject([{ MaxId: 2 }, { MaxId: 2 }]);
    expect(await till.backend.sales()).toMatchObject([{ Payments: [{ Amount: first.TotalPaid }] }, { Payments: [] }]);
    // The draft had one stored row before its submit. Settling the saved sale removes it, or the
    // cart would still be there to open after it was sold.
    expect(await draft.load()).toEqual([]);
    expect(till.state.IsBusy).toBe(false);
  });

  it('rise offline in each sequence and stay the same after the push', async () => {
    const till = await openTill();
    // Only the shared sequence gets a counter, so the next shirt is 42. The alterations have no
    // row yet and start at 1.
    await till.db.table<Counter>('Categories').put({ CategoryId: EmptyGuid, MaxId: 41 });
    till.connection.IsOnline = false;
    const sales = [await till.submit(till.newSale()), await till.submit(till.newSale())];
    expect(sales.map(numbers)).toEqual([
      [42, 1],
      [43, 2],
    ]);
    // An offline number is made of the store's prefix, the letter of the sequence, the ids of
    // store and register, two characters for the device, a dot and the counter. Splitting at the
    // known part leaves something like "A0.1" of the first alteration.
    const offline = `${till.store.TransactionsPrefix}A${till.store.Id}.${till.state.currentRegister?.Id}`;
    expect(sales[0].TransactionIds.split(offline)[1]).toMatch(/^[A-Z][0-9A-Z]\.1$/);

    await till.reconnect();
    const stored = (await till.backend.sales()).map((row) => till.rebuilt(row).TransactionIds);
    // Sorted, because the order in which the queue arrives is not what is tested. The numbers must
    // be those given offline, as they may be on a label already.
    expect(stored.toSorted()).toEqual(sales.map((sale) => sale.TransactionIds));
    // The back-end has to count on from the pushed numbers: after 43 and 2 come 44 and 3.
    expect(numbers(await till.submit(till.newSale()))).toEqual([44, 3]);
  });

  it('differ offline for two devices at the same register', async () => {
    const till = await openTill();
    till.connection.IsOnline = false;
    // A draw of 0 gives code 360, which is A0 in base 36. The later 0.999 gives 360 +
    // floor(935.064) = 1295, which is ZZ, so both ends of the range are used.
    const drawn = vi.spyOn(Math, 'random').mockReturnValue(0);
    const ours = await till.submit(till.newSale());
    // The other device's counters stand where ours stood.
    await till.db.table<Counter>('Categories').toCollection().delete();
    drawn.mockReturnValue(0.999);
    const theirs = await till.submit(till.newSale());
    // With the counters gone, both devices count from the start and give equal line numbers. Only
    // the device's two characters keep the full numbers apart.
    expect(numbers(theirs)).toEqual(numbers(ours));
    expect(theirs.TransactionIds).not.toBe(ours.TransactionIds);
  });

  it('differ offline for two sales that are saved at the same moment', async () => {
    const till = await openTill();
    till.connection.IsOnline = false;
    // Reading and raising the counters share one read-write transaction, so the second sale waits
    // and sees the first one's number. Which of them gets 1 is left open, hence the sorting.
    const sales = await Promise.all([till.submit(till.newSale()), till.submit(till.newSale())]);
    expect(sales.map((sale) => numbers(sale)[0]).toSorted()).toEqual([1, 2]);
  });
});

it.each([
  [
    'takes off the note of its own refund, which a version of another device can bring back',
    '$2.00 by Cash',
    undefined,
  ],
  ['leaves the note of a refund that another till has begun', '$5.00 by Cash', '$5.00 by Cash'],
])('%s', async (_name, noted, left) => {
  const till = await openTill();
  const sale = till.newSale();
  noteRefund(sale, noted);
  // The same in both rows. Submit drops a note only if it equals this text, so "$2.00 by Cash"
  // goes and "$5.00 by Cash" stays.
  sale.knownRefund = '$2.00 by Cash';
  expect(refundBegunOn(await till.submit(sale))).toBe(left);
});

describe('balances', () => {
  /** Ben pays 5 by store credit and earns 3 points. `moved` tells how far his balances have moved since. */
  async function saleOnLedgers(till: Till) {
    const stored = () => till.backend.record<Contact>('Contacts', 'Ben Carter');
    // A snapshot from before any payment. All later figures are differences from it, so the demo
    // balances can change without breaking a test.
    const before = await stored();
    const sale = till.newSale();
    sale.Customer = filled(till.factory.createContact(), before);
    // The device needs its own copy of the contact, because the local half of `moved` is read from
    // there.
    await firstValueFrom(sale.Customer.updateLocalDb());
    till.pay(sale, 5, 'Store credit');
    till.pay(sale, 3, 'Member card');

    // Passes a missing contact on as null or undefined, so the comparison fails and shows which
    // side has none.
    const since = (now?: Pick<Contact, 'InStoreCredits' | 'TotalPoints'> | null) =>
      now && [now.InStoreCredits - before.InStoreCredits, now.TotalPoints - before.TotalPoints];
    const moved = async () => ({
      local: since(await till.db.findContactById(before.ContactId)),
      backend: since(await stored()),
    });
    return { sale, moved };
  }

  // Each pair is store credit, then points. Counting a sale twice would show as [-10, 6] instead
  // of [-5, 3].
  const UNMOVED = { local: [0, 0], backend: [0, 0] };
  const MOVED_ONCE = { local: [-5, 3], backend: [-5, 3] };

  it('move once when the first saves fail, and move back with a void', async () => {
    const till = await openTill();
    const { sale, moved } = await saleOnLedgers(till);
    // Both ways of telling the user are replaced, so nothing opens and the calls can be counted. A
    // text containing "outdate" goes to the second, any other to the dialog.
    const showMessage = vi.spyOn(TestBed.inject(DialogProvider), 'showMessage').mockReturnValue(EMPTY);
    const showOutdated = vi.spyOn(TestBed.inject(UtilitiesProvider), 'showOutdatedVersion').mockReturnValue();

    for (const refusal of ['Till closed', 'Your version is outdated']) {
      // The refusal comes in the body of a reply with status 200, so the status alone does not
      // tell that the save failed. Submit rejects with the text itself.
      await till.backend.fail({ path: 'Transactions', times: 1, status: 200, body: { Error: refusal } });
      await expect(sale.submit()).rejects.toBe(refusal);
      // The local balances move before the call is made, so each refusal has to move them back
      // before the next attempt.
      expect(await moved()).toEqual(UNMOVED);
    }
    expect(showMessage.mock.calls).toEqual([['Error placing transaction', 'Till closed', 'OK']]);
    expect(showOutdated).toHaveBeenCalledOnce();
    expect(till.state.IsBusy).toBe(false);

    const saved = await till.submit(sale);
    expect(await moved()).toEqual(MOVED_ONCE);

    // The void goes through the same submit and has to return the 5 of credit and take back the 3
    // points, on the device and at the back-end.
    await saved.getVoidedTransaction(Status.VOIDED, saved).submit();
    expect(await moved()).toEqual(UNMOVED);
  });

  it('move once when the sale was stored but its reply lost', async () => {
    const till = await openTill();
    const { sale, moved } = await saleOnLedgers(till);
    skipResendPauses();
    await till.backend.dropReply({ path: 'Transactions' });
    // No reply means null and not an error. Submit then undoes the local balances, although the
    // back-end has stored the sale and moved its own.
    expect(await sale.submit()).toBeNull();

    await till.backend.comeBack();
    await sale.submit();
    // The repeated submit must find the stored sale: one row, and balances moved once on both
    // sides.
    expect(await moved()).toEqual(MOVED_ONCE);
    expect(await till.backend.sales()).toHaveLength(1);
  });

  it.each([true, false])(
    'move back for a payment that is deleted after its save was lost; online: %s',
    async (isOnline) => {
      const till = await openTill();
      const { sale, moved } = await saleOnLedgers(till);
      sale.addStatus(Status.PAID);
      // Posting directly stores the sale with both payments and PAID while the device learns
      // nothing of it, as after a lost reply.
      await till.backend.call('POST', 'Transactions', sale);

      // A copy, taken before the payments are removed from the list. It tells the later save which
      // payments were deleted on purpose.
      sale.removedPayments = [...sale.Payments];
      for (const payment of sale.Payments) sale.removePayment(payment);
      till.pay(sale, 2, 'Store credit');
      sale.TransactionStatuses.pop();
      sale.addStatus(Status.ONACCOUNT);
      till.connection.IsOnline = isOnline;
      await sale.submit();
      await till.reconnect();

      const TransactionStatuses = [{ Status: Status.COLLECTEDBYSTORE }, { Status: Status.ONACCOUNT }];
      expect(await till.backend.sales()).toMatchObject([{ Payments: [{ Amount: 2 }], TransactionStatuses }]);
      // The stored 5 and 3 are given back and the new 2 is taken: -5 + 5 - 2 = -2 of credit, and 3
      // - 3 = 0 points.
      expect((await moved()).backend).toEqual([-2, 0]);
    },
  );

  it('move once when the device hears of them before the sale is saved again', async () => {
    const till = await openTill();
    const { sale, moved } = await saleOnLedgers(till);
    await till.backend.call('POST', 'Transactions', sale);
    // The device now holds the contact as the back-end has moved it, before submit applies the
    // sale's own sums. Those must not come on top.
    await firstValueFrom(TestBed.inject(StorageProvider).syncFromServer('Contacts'));

    await sale.submit();
    expect(await moved()).toEqual(MOVED_ONCE);
  });

  it('move once when a queued sale is rebuilt and submitted again', async () => {
    const till = await openTill();
    const { sale, moved } = await saleOnLedgers(till);
    till.connection.IsOnline = false;
    // The inner submit queues the sale, the outer one submits the rebuilt copy, still offline. The
    // back-end therefore stays at zero until the reconnect.
    await till.submit(await till.submit(sale));
    expect(await moved()).toEqual({ local: [-5, 3], backend: [0, 0] });

    await till.reconnect();
    expect(await moved()).toEqual(MOVED_ONCE);
  });

  it('of a referrer move on the local copy', async () => {
    const till = await openTill();
    const { sale, moved } = await saleOnLedgers(till);
    sale.Customer = filled(till.factory.createContact(), await till.backend.record('Contacts', 'Alice Morgan'));
    // `moved` still watches the first contact, who is no longer the customer. Without the credit
    // entries only the 3 points are left to reach them, hence [0, 3].
    sale.InStoreCredits = [];
    till.connection.IsOnline = false;
    await sale.submit();
    expect((await moved()).local).toEqual([0, 3]);
  });
});

it("saves what was changed after a lost reply as the next version, beside another till's payment", async () => {
  const till = await openTill();
  const sale = till.newSale();
  // The reply is kept in `first` and not put onto the sale, which goes on without an Id although
  // it is stored.
  const first = await till.backend.call('POST', 'Transactions', sale);
  const Payments = [{ PaymentMethodId: named(till.store.PaymentMethods, 'Cash').PaymentMethodId, Amount: 5 }];
  // The other till saves on top of the stored version, so the payment is something this sale has
  // never heard of.
  await till.backend.call('PUT', 'Transactions/1', { ...first, Payments });

  const Customer = await till.backend.record<Contact>('Contacts', 'Alice Morgan');
  sale.updateFrom({ Customer, Notes: 'No starch', DueDateTime: '2031-02-03T04:00:00.000Z' });
  // Still number 1 in both sequences: the changes went into the stored order. A second order would
  // have taken 2.
  expect(numbers(await till.submit(sale))).toEqual([1, 1]);
  expect(await till.backend.sales()).toMatchObject([
    { Payments, CustomerId: Customer.ContactId, Notes: 'No starch', DueDateTime: '2031-02-03T04:00:00.000Z' },
  ]);
});

it("keeps a field that was typed on a stored sale in the device's copy", async () => {
  const till = await openTill();
  const sale = await till.submit(till.newSale());
  sale.ExtraDataArray[0].Value = 'B7';
  // Read from what was persisted, because the sale in memory would show the typed value in any
  // case.
  expect(till.rebuilt(await firstValueFrom(sale.persistChanges())).ExtraDataArray[0].Value).toBe('B7');
});

it('dates an offline sale by when it was made, not by when its cart was opened', async () => {
  const till = await openTill();
  till.connection.IsOnline = false;
  const opened = dayjs().subtract(14, 'hours');
  const sale = await till.submit(Object.assign(till.newSale(), { TransactionDateTime: opened }));
  const made = sale.TransactionDateTime;
  // The offline save sets the date anew for a sale without Id and line numbers, which moves it
  // from 14 hours ago to now.
  expect(made.diff(opened, 'hours')).toBe(14);

  // By now the lines have numbers, so the sale no longer counts as new and keeps its date through
  // a second submit and the push.
  await till.submit(sale);
  await till.reconnect();
  expect(await till.backend.sales()).toMatchObject([{ TransactionDateTime: made.toISOString() }]);
});

it('keeps the date of a stored order whose lines are all replaced offline', async () => {
  const till = await openTill();
  const order = await till.submit(till.newSale());
  const made = dayjs().subtract(2, 'days');
  // Lines of an unsaved sale have no numbers. Judged by its lines alone the order would look new
  // and get today's date; its own Id prevents that.
  const { TransactionDetails } = till.newSale();
  till.connection.IsOnline = false;
  const edited = await till.submit(Object.assign(order, { TransactionDateTime: made, TransactionDetails }));
  expect(edited.TransactionDateTime.toISOString()).toBe(made.toISOString());
});

it('saves an ordinary sale with one call', async () => {
  const till = await openTill();
  const sale = till.newSale();
  // Customer, due date and payment are all set, so that a needless second save over one of them
  // would show as a second call.
  sale.updateFrom({
    Customer: await till.backend.record('Contacts', 'Ben Carter'),
    DueDateTime: '2031-02-03T04:00:00.000Z',
  });
  till.pay(sale, 5, 'Store credit');
  await sale.submit();
  expect(await till.backend.calls('Transactions')).toHaveLength(1);
});

it('takes back "done" and "collected" when an edit adds work', async () => {
  const till = await openTill();
  const sale = till.newSale();
  sale.markProcessed(100);
  sale.markCollected();
  // The new line comes with no work done, so the order is finished only in part, and its history
  // must end at PROGRESSED.
  sale.addTransactionDetail(named(till.store.Items, 'Trousers').makeTransactionDetail(), { persist: false });
  const saved = await till.submit(sale);
  expect(saved.TransactionStatuses.map((row) => row.Status)).toEqual([Status.COLLECTEDBYSTORE, Status.PROGRESSED]);
});

it('saves a sale online although the counters cannot be read', async () => {
  const till = await openTill();
  // Online, the counters are first read after the save, where a failure is only logged. Offline
  // the same error would stop the submit, since no number could be taken.
  vi.spyOn(till.db.table('Categories'), 'toArray').mockRejectedValue(new Error('Unreadable'));
  expect(numbers(await till.submit(till.newSale()))).toEqual([1, 1]);
});

it('confirms a booking', async () => {
  const till = await openTill();
  const booking = await till.submit(Object.assign(till.newSale(), { Confirmed: false }));
  // No submit follows, so confirming has to bring both the flag and the new status to the back-end
  // by itself.
  await firstValueFrom(booking.confirmTransaction());
  expect(await till.backend.sales()).toMatchObject([
    { Confirmed: true, TransactionStatuses: [{ Status: Status.COLLECTEDBYSTORE }, { Status: Status.CONFIRMED }] },
  ]);
});

it('gives an appointment its time, one service after the other, where no item tells any', async () => {
  const { factory, store, submit } = await openTill();
  const book = async (fields: object) => {
    const sale = Object.assign(factory.createTransaction(), { TransactionType: TransactionType.Booking });
    Object.assign(sale, { BookingDateTime: dayjs('2026-03-02T10:00'), BookingWith: EmptyGuid });
    for (const name of ['Hem dress', 'Take in waist']) {
      // This changes the store's own item, not a copy. The plain run therefore has to come before
      // the one that sets SoldBy, which would otherwise carry over.
      const item = Object.assign(named(store.Items, name), {
        TurnaroundTimeMinutes: 0,
        ProgressTracking: false,
        ...fields,
      });
      const line = item.makeTransactionDetail();
      line.measure(1);
      sale.addTransactionDetail(line, { persist: false });
    }
    const { TransactionDetails } = await submit(sale);
    return TransactionDetails.map((line) => `${line.BookingDateTime?.format('HH:mm')} ${line.TurnaroundTimeMinutes}`);
  };
  // The items say 0 minutes, yet each line gets a length, and each service starts where the one
  // before ends: 10:00 + 26 minutes = 10:26, and below 10:00 + 15 = 10:15.
  expect(await book({})).toEqual(['10:00 26', '10:26 22']);
  expect(await book({ SoldBy: MeasureUnit.Time, UnitText: 'session' })).toEqual(['10:00 15', '10:15 15']);
});
