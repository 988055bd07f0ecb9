/*
 * Checks that an order with unsaved goods or money in a cart is not saved from elsewhere, while
 * one that is merely open stays free for others. openOrder stores an order, opens it in the cart
 * and gives back small steps to change, keep or leave that cart. The first test tries each entry
 * of WAYS on a freshly read copy, then looks at the error, the stored revision and the cart's own
 * record. The second adds a jacket and takes it off again, and asks whether the order can be
 * worked on.
 */
import { createEnvironmentInjector, EnvironmentInjector } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import type { OrderRequest } from '@backend/testing/controls-types';
import type { EditAction } from '@core/state/state-records';
import { TransactionType } from '@core/state/transaction-type';
import type { Transaction } from '@model/transaction/transaction';
import { ActionChoices } from '@www/counter/history/select-n-action/action-choices';
import { ActionRun } from '@www/counter/history/select-n-action/action-run';
import { Feedback } from '@www/counter/history/select-n-action/feedback';
import { RunPayments } from '@www/counter/history/select-n-action/run-payments';
import { TransactionActioner } from '@www/counter/history/select-n-action/transaction-actioner';
import { openCounter } from '@www/counter/sale/testing/counter';
import { EventActions } from '@www/counter/saved-transaction/actions/event-actions';
import { ExtraFieldSetter } from '@www/counter/saved-transaction/actions/extra-field-setter';
import { InPlaceActions } from '@www/counter/saved-transaction/actions/in-place-actions';
import { SavedTransactions } from '@www/counter/saved-transaction/actions/saved-transactions';
import { UnitCollection } from '@www/counter/saved-transaction/actions/unit-collection';
import { unitSelection, WorkRecorder } from '@www/counter/saved-transaction/actions/work-recorder';
import { CartOpener } from '@www/counter/saved-transaction/cart/cart-opener';
import { LineBookings } from '@www/counter/saved-transaction/dialog/line-bookings';
import type { TransactionMenu } from '@www/counter/saved-transaction/menu/transaction-menu';
import { TransactionsListService } from '@www/counter/saved-transaction/transactions-list-service';
import { BatchActionsService } from '@www/counter/transaction-list/batch/batch-actions-service';
import { BatchCommands } from '@www/counter/transaction-list/batch/batch-commands';
import { EntryFormDialogProvider } from '@shared/entry-form/entry-form-dialog-provider';
import { firstValueFrom, of } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { Settlement } from './settlement/settlement';

// What waits in a cart for a stored order must outlive whatever else is done with that order.

const ALL_DONE = { percentOrLabel: 100, notes: '', doneByUser: undefined };

type Counter = Awaited<ReturnType<typeof openCounter>>;
type Way = (order: Transaction, counter: Counter) => Promise<unknown>;
/**
 * Picked by the prefix of their names, so a handler added to TransactionMenu joins this union by
 * itself.
 */
type Choice = Extract<keyof TransactionMenu, `on${string}`>;
/** They save nothing. */
type Message = Extract<Choice, `on${'Print' | 'Email' | 'TextMessage' | 'SendHttpRequest'}Transaction`>;

/**
 * The Record demands an entry for each handler that is not excluded. A new one in the menu fails
 * type checking until it is listed here or counted among the messages.
 */
const FROM_THE_MENU: Record<Exclude<Choice, Message | 'onCustomerDetails'>, Way> = {
  onMarkDone: (order) => TestBed.inject(WorkRecorder).processAll(order, ALL_DONE),
  onMarkCollected: (order) => settle(order, 'collect'),
  onEdit: (order) => TestBed.inject(CartOpener).edit(order, 'Edit'),
  // firstValueFrom rejects when an observable ends without a value. The default lets such a void
  // end quietly, so that the checks after it still run.
  onVoid: (order) => firstValueFrom(TestBed.inject(TransactionsListService).void(order), { defaultValue: null }),
  onRefundReturn: (order) => TestBed.inject(CartOpener).refundReturn(order),
  onConfirm: (order) => TestBed.inject(InPlaceActions).confirm(order),
  onDuplicate: (order) => TestBed.inject(CartOpener).duplicate(order),
  onDelete: (order) => TestBed.inject(InPlaceActions).delete(order, []),
  // The counter's company needs an extra field called Rail; without it the test fails here at
  // once.
  onSetExtraField: (order, { state }) =>
    TestBed.inject(ExtraFieldSetter).set(
      state.Company?.ExtraFields.find(({ Name }) => Name === 'Rail') ?? expect.unreachable(),
      order,
    ),
  onOutsourceTransaction: (order) => TestBed.inject(InPlaceActions).outsource(order, order.StoreId ?? ''),
};

/**
 * Apart from the menu entries the keys are free text, so the type checker does not notice when a
 * new way of saving is left out.
 */
const WAYS: Record<string, Way> = {
  ...FROM_THE_MENU,
  '"Pay"': (order) => settle(order, 'pay'),
  '"More options"': (order) => TestBed.inject(CartOpener).edit(order, 'Pay'),
  'a unit that is done': (order) => TestBed.inject(WorkRecorder).processUnits(order, ALL_DONE, firstUnit(order)),
  'a unit that is handed over': (order) => TestBed.inject(UnitCollection).record(order, firstUnit(order)),
  'a booking that is taken off': (order) =>
    TestBed.inject(LineBookings).removeBooking(order, order.TransactionDetails[0]),
  'another due date': (order) => saved().saveCopy(order, saved().copyOf(order)),
  'an action that marks it': async (order) => {
    const actions = TestBed.inject(EventActions);
    // The action is answered with true without being carried out, so its own outcome plays no part
    // and only the saving that follows is tested.
    vi.spyOn(actions, 'fire').mockResolvedValueOnce(true);
    await actions.run(order, []);
  },
  'a scan': ({ TransactionIds }) => {
    const own = [ActionChoices, ActionRun, Feedback, RunPayments, TransactionActioner];
    // The five classes are provided in an injector of their own, so each scan works with new
    // instances.
    const page = createEnvironmentInjector(own, TestBed.inject(EnvironmentInjector));
    return page.get(ActionRun).searchByTransactionNumber(TransactionIds);
  },
  'a batch': (order) => TestBed.inject(BatchCommands).pay([order]),
  'a bulk invoice that is paid': (order, { method }) =>
    firstValueFrom(TestBed.inject(BatchActionsService).markPaid([order], method('Cash'))),
};

/**
 * Looked up at each call, because TestBed is reset between tests and a service kept in a constant
 * would belong to an earlier one.
 */
const saved = () => TestBed.inject(SavedTransactions);
/**
 * Unit 1 of the first line. The order from openOrder has two shirts there, so one unit is left
 * over.
 */
const firstUnit = ({ TransactionDetails: [line] }: Transaction) => [unitSelection(line, 1)];
const settle = ({ TransactionId: transactionId }: Transaction, mode: 'pay' | 'collect') =>
  firstValueFrom(TestBed.inject(Settlement).open({ transactionId, mode }));

async function openOrder(order: Partial<OrderRequest> = {}, action: EditAction = 'Edit') {
  const counter = await openCounter();
  const { backend, state, item, method, factory } = counter;
  // Whatever dialog is opened closes at once with this answer, so a way that asks a question does
  // not hang.
  vi.spyOn(TestBed.inject(DialogProvider), 'openDialog').mockReturnValue({
    afterClosed: () => of('voidOnly'),
  } as never);
  vi.spyOn(TestBed.inject(EntryFormDialogProvider), 'showExtraFieldDialog').mockReturnValue(of('B7'));
  // order is spread last, so a caller can replace the lines too.
  const row = await backend.addOrder({ lines: [{ item: 'Shirt', quantity: 2 }], ...order });
  // Fetches the stored record each time, so a way starts from what the backend holds and not from
  // the object in the cart.
  const read = async () => saved().copyOf(await backend.record('Transactions', String(row['TransactionId'])));
  await TestBed.inject(CartOpener).edit(await read(), action);
  const sale = state.currentTransaction ?? expect.unreachable();
  return {
    ...counter,
    read,
    sale,
    // addJacket and takeCash do not persist, so their changes are kept only once this has been
    // awaited.
    keep: () => firstValueFrom(sale.persistChanges()),
    addJacket: () => sale.addTransactionDetail(item('Jacket').makeTransactionDetail(), { persist: false }),
    takeCash: () => sale.addPayment(5, method('Cash'), { persist: false }),
    serveNext: () => state.putInHand({ currentTransaction: factory.createTransaction() }),
  };
}

it.each([
  ['goods', 'in use'],
  ['goods', 'left'],
  ['money', 'in use'],
  ['money', 'left'],
])('nothing saves a stored order whose cart holds %s and is %s', async (what, cart) => {
  const counter = await openOrder();
  const { read, sale, toastError } = counter;
  (what === 'goods' ? counter.addJacket : counter.takeCash)();
  await counter.keep();
  if (cart === 'left') counter.serveNext();
  const { Revision } = await read();
  // Counts lines and payments in the stored rows of the cart, also after another sale has taken
  // its place in hand. With goods, the line of shirts and the jacket make 2 lines.
  const held = async () => (await sale.load()).map((row) => [row.TransactionDetails.length, row.Payments.length]);
  const before = [[sale.TransactionDetails.length, sale.Payments.length]];

  for (const [way, save] of Object.entries(WAYS)) {
    // Without this, the message of an earlier way would satisfy the check for the present one.
    toastError.mockClear();
    await save(await read(), counter);
    expect(toastError.mock.calls, way).toContainEqual([
      expect.stringMatching(/^1 is in the cart with (unsaved changes|an unsaved payment)\. Finish it there first\.$/),
    ]);
    // The message alone would not show that nothing was stored; an unchanged revision does.
    expect((await read()).Revision, way).toBe(Revision);
    expect(await held(), way).toEqual(before);
  }
  // Reading without the intent to change stays possible, even for an order that was just refused
  // in all these ways.
  expect(await saved().refreshAll([await read()], { toChange: false }), 'a printed list').toBe(true);
});

it.each([
  ['edit it', {}, 'Edit'],
  ['pay for a booking', { type: TransactionType.Booking }, 'Pay'],
  [
    'convert a pickup that is yet to be confirmed',
    { type: TransactionType.PickupDelivery, confirmed: false },
    'Convert',
  ],
  ['continue a parked sale whose day is over', { state: 'parked', dueAt: '2026-01-05T04:00:00.000Z' }, 'Continue'],
] as const)('whoever has only opened an order to %s keeps nobody from working on it', async (_, order, action) => {
  const { read, sale, keep, addJacket, serveNext } = await openOrder(order, action);
  const mayWork = async () => !!(await saved().reload((await read()).TransactionId));
  // The jacket has to block the order first. Otherwise the true further down could come from a
  // check that blocks nothing.
  const jacket = addJacket();
  await keep();
  expect(await mayWork()).toBe(false);

  // The cart still has the order open, but its contents are again those that were stored, so
  // others may go on.
  sale.removeTransactionDetail(jacket);
  await keep();
  expect(await mayWork(), 'in use').toBe(true);
  serveNext();
  expect(await mayWork(), 'left').toBe(true);
});
