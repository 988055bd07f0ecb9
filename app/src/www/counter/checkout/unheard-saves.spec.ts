/*
 * Tests what becomes of a sale that is stored at the back-end while the till misses the reply.
 * openShop fills a cart and hands out the steps; WAYS tells how the till gets into that state and
 * how it tries again, and ELSEWHERE what another till does in between. The usual course is a
 * "before" step, a change made straight at the back-end, an "after" step, and then a look at the
 * stored sales. A second table has two tills add goods to one order, and the single tests follow
 * payments, store credit, points, returns and voids through the same gap.
 */
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { Revision } from '@core/storage/revision';
import { StorageProvider } from '@core/storage/storage-provider';
import { TransactionType } from '@core/state/transaction-type';
import { newGuid } from '@core/utilities/guid';
import { Utilities } from '@core/utilities/utilities';
import type { Transaction } from '@model/transaction/transaction';
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';
import { DroppedSales } from '@www/counter/sale/payments/dropped-sales';
import { SavedTransactions } from '@www/counter/saved-transaction/actions/saved-transactions';
import { CartOpener } from '@www/counter/saved-transaction/cart/cart-opener';
import { TransactionVoider } from '@www/counter/saved-transaction/void/transaction-voider';
import { watchLateSales } from '@www/payments/gate/late-sales-watch';
import { skipResendPauses } from '@www/testing/test-session';
import { firstValueFrom, of } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { openCounter } from '../sale/testing/counter';
import { SaleCloser } from './closing/sale-closer';
import { SalePayment } from './pay-page/sale-payment';

interface Line {
  Quantity: number;
  Item: { Name: string };
  Processes: object[];
}

interface Order {
  TransactionId: string;
  TransactionDetails: Line[];
  Payments: { Amount: number }[];
  TransactionStatuses: { Status: Status }[];
}

/**
 * Navigation is stubbed, so the tests stay where they are, while showWarning is merely watched and
 * still runs. The cart starts with two lines, which come to 18.5 in the assertions below.
 */
async function openShop() {
  const counter = await openCounter();
  const { add, backend, sale, method } = counter;
  const connection = TestBed.inject(ConnectionStatusProvider);
  TestBed.runInInjectionContext(watchLateSales);
  await TestBed.inject(Revision).init();
  skipResendPauses();
  vi.spyOn(TestBed.inject(Router), 'navigateByUrl').mockResolvedValue(true);
  const warning = vi.spyOn(TestBed.inject(DialogProvider), 'showWarning');
  add('Shirt');
  add('Trousers');

  // The status follows from what is still owed: the untouched cart goes on account, and after
  // pay() has brought TotalDue to 0 it is saved as paid. Tests that open another order must pass
  // it in, or the cart from openShop is saved.
  const save = (saved = sale) =>
    TestBed.inject(SaleCloser).submitTransaction(saved, saved.TotalDue ? Status.ONACCOUNT : Status.PAID);
  const push = async () => {
    connection.IsOnline = true;
    await firstValueFrom(TestBed.inject(StorageProvider).syncAllFromClient());
  };
  // Replies are dropped for both methods, so the step may create or update. comeBack follows once
  // the step has settled, so that later calls get their answers again.
  const unheard = async (path: string, step: () => Promise<unknown>) => {
    for (const method of ['POST', 'PUT']) await backend.dropReply({ path, method });
    await step();
    await backend.comeBack();
  };
  return {
    ...counter,
    connection,
    save,
    push,
    unheard,
    // Joins the text, the second argument, of each warning so far. Without warnings it is an empty
    // string, so a negative match on it passes.
    told: () => warning.mock.calls.map(([, text]) => text).join(),
    // Not persisted here: the payment reaches the back-end with the next save, which is the one
    // whose reply gets lost.
    pay: () => sale.addPayment(sale.TotalDue, method('Cash'), { persist: false }),
  };
}

type Shop = Awaited<ReturnType<typeof openShop>>;

/** A new sale arrives at the back-end, and the till does not hear of it. What it does then. */
const WAYS: Record<string, { before: (shop: Shop) => Promise<void>; after: (shop: Shop) => Promise<void> }> = {
  'is saved again': {
    before: ({ unheard, save }) => unheard('Transactions', () => save()),
    // The first press may tell the cashier of a change.
    after: ({ save }) => save().then(() => save()),
  },
  'is queued': {
    async before({ connection, unheard, save }) {
      // The first save arrives unheard. The second is made offline, so the queue holds a sale that
      // the back-end already has.
      await unheard('Transactions', () => save());
      connection.IsOnline = false;
      await save();
    },
    after: ({ push }) => push(),
  },
  'was queued, and is pushed again': {
    async before({ connection, unheard, save, push }) {
      connection.IsOnline = false;
      await save();
      // Here the first save never left the till, so it is the reply to the queue's push that goes
      // missing, hence the other path. The "after" step then pushes once more.
      await unheard('Transactions/UpdateMulti', push);
    },
    after: ({ push }) => push(),
  },
};

/**
 * Appends to the statuses the order has, since the result replaces the whole list when it is
 * patched in.
 */
const withStatus = (code: Status) => (order: Order) => ({
  TransactionStatuses: [...order.TransactionStatuses, { Status: code }],
});

/** What another till makes of it, and what must then be stored. */
const ELSEWHERE: Record<string, [change: (order: Order, shop: Shop) => object, stored: string]> = {
  left: [() => ({}), '1 Shirt, 1 Trousers'],
  'added to': [
    ({ TransactionDetails: [shirt, ...lines] }, { item }) => {
      const { ItemId, Name } = item('Jacket');
      // The shirt's line lends its other fields, but the new line needs an id of its own, or it
      // would pass for the shirt.
      const jacket = { ...shirt, TransactionDetailId: newGuid(), ItemId, Item: { ItemId, Name } };
      return { TransactionDetails: [shirt, ...lines, jacket] };
    },
    '1 Jacket, 1 Shirt, 1 Trousers',
  ],
  'given another quantity': [
    ({ TransactionDetails: [shirt, ...lines] }) => ({ TransactionDetails: [{ ...shirt, Quantity: 2 }, ...lines] }),
    '1 Trousers, 2 Shirt',
  ],
  'relieved of a line': [({ TransactionDetails: lines }) => ({ TransactionDetails: lines.slice(0, 1) }), '1 Shirt'],
  'worked on': [
    ({ TransactionDetails: [shirt, ...lines] }) => ({
      TransactionDetails: [{ ...shirt, Processes: [{ Id: 1, PercentageProcessed: 50 }] }, ...lines],
    }),
    '1 Shirt, begun, 1 Trousers',
  ],
  voided: [withStatus(Status.VOIDED), '1 Shirt, 1 Trousers, VOIDED'],
  returned: [withStatus(Status.RETURNED), '1 Shirt, 1 Trousers, RETURNED'],
};

/**
 * Crosses 3 ways with 7 changes, paid and unpaid, which makes 42 cases.
 */
const CASES = Object.entries(WAYS).flatMap(([way, steps]) =>
  Object.entries(ELSEWHERE).flatMap(([what, [change, stored]]) =>
    [true, false].map((isPaid) => ({ way, what, isPaid, steps, change, stored })),
  ),
);

it.each(CASES)(
  'an unheard sale that $way keeps what it was $what elsewhere (paid: $isPaid)',
  async ({ steps, change, stored, isPaid }) => {
    const shop = await openShop();
    const { backend, pay, told } = shop;
    if (isPaid) pay();
    await steps.before(shop);
    // The other till's change builds on what is stored, so "before" must have brought the sale to
    // the back-end by now.
    const [order] = await backend.sales<Order>();
    await backend.patch('Transactions', order.TransactionId, change(order, shop) as Record<string, unknown>);
    await steps.after(shop);

    const sales = await backend.sales<Order>();
    const ends = [Status.VOIDED, Status.RETURNED];
    // Lines are sorted as text, so their stored order does not matter: "1 Trousers" comes before
    // "2 Shirt". Ending statuses follow unsorted, and other statuses are left out.
    const shown = sales.map(({ TransactionDetails, TransactionStatuses }) =>
      [
        ...TransactionDetails.map(
          ({ Quantity, Item, Processes }) => `${Quantity} ${Item.Name}${Processes.length ? ', begun' : ''}`,
        ).sort(),
        ...TransactionStatuses.flatMap((row) => (ends.includes(row.Status) ? Status[row.Status] : [])),
      ].join(', '),
    );
    // The list must have exactly one entry. A retry that created a second sale would show up as
    // another one, even if its lines were right.
    expect(shown).toEqual([stored]);
    // One payment of 18.5 if it was paid. Booking the retry's payment as a new one would give the
    // amount twice.
    expect(sales[0].Payments.map(({ Amount }) => Amount)).toEqual(isPaid ? [18.5] : []);
    expect(told()).not.toMatch(/by Cash.*given back/);
  },
);

/**
 * Adds three ways in which the back-end has not taken the edit when the other till writes: not yet
 * saved, refused, or still queued. WAYS itself covers the edits that did arrive.
 */
const EDITS: typeof WAYS = {
  ...WAYS,
  'is saved': { before: () => Promise.resolve(), after: WAYS['is saved again'].after },
  'was refused': {
    // Just the PUT is made to fail, as the order exists already and is updated. The save must
    // still resolve, or the step itself would reject.
    before: ({ backend, save }) => backend.fail({ path: 'Transactions', method: 'PUT' }).then(() => save()),
    after: WAYS['is saved again'].after,
  },
  'waits in the queue': {
    // Going offline first makes this save wait. Nothing is sent until push sets the connection
    // online again.
    before({ connection, save }) {
      connection.IsOnline = false;
      return save();
    },
    after: ({ push }) => push(),
  },
};

interface Addition {
  state: 'quote' | 'parked';
  here: string;
  elsewhere: string;
  stored: string;
  /** Nobody can tell there whose equal goods are, so they count as one. */
  except?: string[];
}

/** What two tills add to one order of trousers, which both have open. A quote is converted at the other. */
const ADDED: Addition[] = [
  {
    state: 'quote',
    here: 'Jacket',
    elsewhere: 'Jacket',
    stored: 'Jacket, Jacket, Trousers',
    except: ['waits in the queue'],
  },
  {
    state: 'parked',
    here: 'Jacket',
    elsewhere: 'Jacket',
    stored: 'Jacket, Jacket, Trousers',
    except: ['waits in the queue', 'was refused'],
  },
  {
    state: 'quote',
    here: 'Jacket + Coat',
    elsewhere: 'Jacket + Coat',
    stored: 'Jacket + Coat, Jacket + Coat, Trousers',
    except: ['waits in the queue'],
  },
  {
    state: 'quote',
    here: 'Jacket + Stain removal',
    elsewhere: 'Coat + Stain removal',
    stored: 'Coat + Stain removal, Jacket + Stain removal, Trousers',
  },
  {
    state: 'quote',
    here: 'Trousers + Stain removal',
    elsewhere: 'Coat + Stain removal',
    stored: 'Coat + Stain removal, Trousers + Stain removal',
  },
];

/** "Jacket + Coat" is a group, which takes in the order's own trousers where it begins with them. */
function addGroup({ item }: Shop, order: Transaction, group: string): void {
  const names = group.split(' + ');
  // A group takes the number after the highest in use, so 0 becomes 1, and a single item gets 0,
  // which means no group. Two tills that start from the same stored lines therefore pick the same
  // number for different groups.
  const GroupId = names.length > 1 ? Math.max(...order.TransactionDetails.map((line) => line.GroupId)) + 1 : 0;
  const [trousers] = order.TransactionDetails;
  // The order's own line joins the group and its name is taken off the list. "Trousers + Stain
  // removal" thus adds just the stain removal.
  if (names[0] === trousers.Item.Name) {
    trousers.GroupId = GroupId;
    names.shift();
  }
  for (const name of names) order.addTransactionDetail(item(name).makeTransactionDetail(GroupId), { persist: false });
}

function shownGroups({ TransactionDetails: lines }: Transaction): string {
  // Lines without a group are keyed by their index as text, so each stands alone. A Map tells "1"
  // from 1, which keeps the line at index 1 out of group 1. Two groups stored under one number
  // would come out as one long group.
  const groups = Map.groupBy(lines, ({ GroupId }, index) => GroupId || `${index}`);
  const shown = [...groups.values()].map((group) => group.map(({ Item }) => Item.Name).join(' + '));
  return shown.sort().join(', ');
}

it.each(
  Object.entries(EDITS).flatMap(([way, steps]) =>
    ADDED.flatMap((added) => (added.except?.includes(way) ? [] : { way, steps, ...added })),
  ),
)(
  'a $state order that $way gets $here here and $elsewhere elsewhere',
  async ({ steps, state: orderState, here, elsewhere, stored }) => {
    const shop = await openShop();
    const { backend, state } = shop;
    const saved = TestBed.inject(SavedTransactions);
    const lines = [{ item: 'Trousers' }];
    const { TransactionId } = await backend.addOrder<Order>({ lines, state: orderState });
    const read = async () => saved.copyOf(await backend.record('Transactions', TransactionId));
    // As navigation is stubbed, the url would not follow the opened order, so it is set to the
    // cart by hand.
    vi.spyOn(TestBed.inject(Router), 'url', 'get').mockReturnValue('/app/transact/cart');
    await TestBed.inject(CartOpener).edit(await read(), orderState === 'parked' ? 'Continue' : 'Edit');
    const sale = state.currentTransaction ?? expect.unreachable();
    addGroup(shop, sale, here);
    // The steps call save without an argument, which would submit the cart from openShop. This
    // copy of the shop makes them save the opened order.
    const edit: Shop = { ...shop, save: () => shop.save(sale) };
    await steps.before(edit);
    // Ways that do not go through unheard have not called this yet, and the other till must get
    // through next.
    await backend.comeBack();

    // Read after "before", so it includes this till's goods where the save arrived unheard, and
    // lacks them where it was refused, queued or not made.
    const other = await read();
    Object.assign(other, { TransactionType: TransactionType.Invoice });
    other.addStatus(Status.CONVERTED);
    addGroup(shop, other, elsewhere);
    // Goes straight to the back-end, so this till's own services learn nothing of the other's edit
    // before "after" runs.
    await backend.call('PUT', 'Transactions/1', Utilities.getObjectCopy(other));
    await steps.after(edit);
    const order = await read();
    expect(shownGroups(order)).toBe(stored);
    // This till still holds the order as it was before the conversion, and saving that must not
    // undo it.
    expect(order.TransactionType).toBe(TransactionType.Invoice);
  },
);

it('a cashier who is paid for an unheard sale that was voided hears what to give back', async () => {
  const shop = await openShop();
  const { backend, connection, method, push, sale, save, told, unheard } = shop;
  await unheard('Transactions', () => save());
  const [order] = await backend.sales<Order>();
  await backend.patch('Transactions', order.TransactionId, withStatus(Status.VOIDED)(order));
  connection.IsOnline = false;
  // Part of the 18.5, taken when the stored sale is already voided and the till, being offline,
  // cannot know.
  sale.addPayment(5, method('Cash'), { persist: false });
  await save();
  await push();
  expect(told()).toContain('$5.00 by Cash, taken here while offline, must be given back');
});

it.each(['queued', 'saved again'])(
  'an unheard return that is %s gives its money back once, and marks its original',
  async (way) => {
    const { backend, connection, method, push, save, state, unheard } = await openShop();
    const row = await backend.addOrder<Order>({ lines: [{ item: 'Trousers' }], state: 'paid' });
    vi.spyOn(TestBed.inject(Router), 'url', 'get').mockReturnValue('/app/transact/cart');
    await TestBed.inject(CartOpener).refundReturn(TestBed.inject(SavedTransactions).copyOf(row));
    const returned = state.currentTransaction ?? expect.unreachable();
    returned.addPayment(-12, method('Cash'), { persist: false });
    await unheard('Transactions', () => save(returned));
    // Decides the case: offline, the second save is queued for the push below; online, it goes out
    // at once.
    connection.IsOnline = way === 'saved again';
    await save(returned);
    await push();

    const isReturned = ({ TransactionStatuses }: Order) =>
      TransactionStatuses.some((status) => status.Status === Status.RETURNED);
    const books = async () =>
      (await backend.sales<Order>()).map((order) => [isReturned(order), ...order.Payments.map(({ Amount }) => Amount)]);
    // Polled, as the original may be marked after the push has resolved. Exactly two sales must
    // remain, the original with 12 and the return with -12. A return booked twice would add a row
    // or a payment.
    await expect.poll(books).toEqual([
      [true, 12],
      [true, -12],
    ]);
  },
);

it('whoever cancels an unheard sale that was changed elsewhere hears that it was saved', async () => {
  const shop = await openShop();
  const { backend, sale, save, told, unheard } = shop;
  await unheard('Transactions', () => save());
  const [order] = await backend.sales<Order>();
  await backend.patch('Transactions', order.TransactionId, ELSEWHERE['relieved of a line'][0](order, shop) as never);
  await save();
  // The second save must have told the till that the sale exists. The follow-up below is then
  // given a sale with an Id.
  expect(sale.Id).toBeTruthy();
  await TestBed.inject(DroppedSales).followUp(sale);
  expect(told()).toContain('was saved after all');
});

it.each(Object.keys(WAYS))('an unheard sale that %s takes store credit and gives points once', async (way) => {
  const shop = await openShop();
  const { backend, contact, method, sale } = shop;
  const balances = async () => {
    const { InStoreCredits, TotalPoints } = await contact('Ben Carter');
    return [InStoreCredits, TotalPoints];
  };
  const [credit, points] = await balances();
  sale.updateFrom({ Customer: await contact('Ben Carter') });
  sale.addPayment(5, method('Store credit'), { persist: false });
  sale.addPayment(3, method('Member card'), { persist: false });
  await WAYS[way].before(shop);
  const [{ TransactionId }] = await backend.sales<Order>();
  // Makes the stored sale differ from the till's copy without touching its payments, so the retry
  // meets a changed record.
  await backend.patch('Transactions', TransactionId, { Memo: 'Another till has opened it' });
  await WAYS[way].after(shop);
  // Compared with the balances read before the sale. Booking the payments twice would give 10 less
  // credit and 6 more points.
  expect(await balances()).toEqual([credit - 5, points + 3]);
  expect(await backend.sales()).toMatchObject([{ Payments: [{ Amount: 5 }, { Amount: 3 }] }]);
});

it('an unheard sale is still a new one to its cashier, who may take money for it', async () => {
  const { backend, method, sale, save, service, state, unheard } = await openShop();
  // Takes away the right to mark a transaction paid. The payment below must go through all the
  // same, because this cashier has not yet seen the sale saved.
  Object.assign(state.currentStoreUser?.Role ?? {}, { canMarkTransactionPaid: false });
  service.setTransactionType(TransactionType.Booking);
  await unheard('Transactions', () => save());
  const payment = TestBed.runInInjectionContext(() => new SalePayment());
  // Sets the amount to what is due, so one click on the method pays the full 18.5.
  payment.amountPayingNow.followDue();
  await payment.paymentMethodClicked(method('Cash').PaymentMethodId);

  expect(sale.Id).toBeTruthy();
  expect(await backend.sales()).toMatchObject([{ Payments: [{ Amount: 18.5 }] }]);
});

it('a void that is pushed again gives its store credit back once', async () => {
  const { backend, connection, contact, method, push, sale, save, unheard } = await openShop();
  const credit = async () => (await contact('Ben Carter')).InStoreCredits;
  const before = await credit();
  sale.updateFrom({ Customer: await contact('Ben Carter') });
  sale.addPayment(5, method('Store credit'), { persist: false });
  await save();
  expect(await credit()).toBe(before - 5);

  // The line goes while the cashier reads the question.
  vi.spyOn(TestBed.inject(DialogProvider), 'openDialog').mockImplementation(() => {
    // Set as the dialog opens, so the connection is gone by the time the voider gets its answer,
    // and the void has to wait in the queue.
    connection.IsOnline = false;
    return { afterClosed: () => of('void') } as never;
  });
  const order = TestBed.inject(SavedTransactions).copyOf(await backend.record('Transactions', sale.TransactionId));
  await TestBed.inject(TransactionVoider).void(order, [], 0);
  // The void arrives but its reply is lost, so the next push sends it again. Refunding at both
  // would leave the credit 5 above where it began.
  await unheard('Transactions/UpdateMulti', push);
  await push();
  expect(await credit()).toBe(before);
});
