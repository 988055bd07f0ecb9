/*
 * Runs a table of ways to sell, edit, settle, work on or hand back an order, and compares the PAID
 * and COMPLETED rows it ends up with. Each entry of WAYS is a short script over the helpers of
 * openShop and gives the id of the order to look at. Helpers pass on such ids, so they can be
 * nested. A shared list, told, notes completion messages; step empties it before an action, and
 * outcomeOf joins it with the status rows into one string. The ways run one after another, since
 * they share a cart and that list.
 */
import { TestBed } from '@angular/core/testing';
import { toQuery } from '@core/http/backend-call';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import type { EditAction } from '@core/state/state-records';
import { TransactionType } from '@core/state/transaction-type';
import { dayjs } from '@core/utilities/dates';
import { newGuid } from '@core/utilities/guid';
import { Revision } from '@core/storage/revision';
import { StorageProvider } from '@core/storage/storage-provider';
import { TriggerAction } from '@model/templates/trigger-action';
import type { HANDED_ON } from '@model/transaction/handed-on';
import { unitsOf } from '@model/transaction/progress';
import type { Transaction } from '@model/transaction/transaction';
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';
import { PaymentAttempt } from '@www/counter/sale/payments/payment-attempt';
import type { FIRES } from '@www/counter/saved-transaction/actions/event-actions';
import { InPlaceActions } from '@www/counter/saved-transaction/actions/in-place-actions';
import { SavedTransactions } from '@www/counter/saved-transaction/actions/saved-transactions';
import { TransactionCalendar } from '@www/counter/saved-transaction/actions/transaction-calendar';
import { UnitCollection } from '@www/counter/saved-transaction/actions/unit-collection';
import { unitSelection, WorkRecorder } from '@www/counter/saved-transaction/actions/work-recorder';
import { Corrections } from '@www/counter/saved-transaction/lines/corrections';
import { BatchActionsService } from '@www/counter/transaction-list/batch/batch-actions-service';
import { ActionsProvider } from '@www/messaging/actions/actions-provider';
import { watchLateSales } from '@www/payments/gate/late-sales-watch';
import { skipResendPauses } from '@www/testing/test-session';
import { firstValueFrom } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { SaleCloser } from './closing/sale-closer';
import { SalePayment } from './pay-page/sale-payment';
import { addStatusesFor } from './settlement/settlement-rules';
import { SettlementSaver } from './settlement/settlement-saver';
import { type Goods, openRandomCounter } from './testing/random-sales';

/**
 * The whole table runs within a single test for each kind of goods, hence five minutes.
 */
const TIMEOUT_MS = 300_000;
const { PAID, ONACCOUNT, LAYBY, PARKED, COMPLETED } = Status;
const { Invoice, Booking, PickupDelivery } = TransactionType;
const ALL_DONE = { percentOrLabel: 100, notes: '', doneByUser: undefined };

/** How an order comes into the cart, how it is stored, and what else can change its payments or its work. */
type Way = keyof typeof HANDED_ON | keyof typeof FIRES | 'nothing fires';

/**
 * Derived from openShop, so a helper added there can be used in the table at once.
 */
type Shop = Awaited<ReturnType<typeof openShop>>;
/** Gives the id of the order that is looked at. */
type Steps = (shop: Shop, goods: Goods) => Promise<string>;

/**
 * Which rows "Paid" and "Completed" the order then has, and whether the last step told its customer that it is complete: for
 * goods with which nothing has to be done, for those that are worked on or handed over, and for a scarf where it differs.
 */
const WAYS: Record<Way, Record<string, [Steps, untracked: string, tracked: string, scarf?: string]>> = {
  saleClosed: {
    'a new sale': [(shop, goods) => shop.sell([goods]), 'PAID COMPLETED, told', 'PAID'],
    'a sale on account': [(shop, goods) => shop.sell([goods], ONACCOUNT), '', ''],
    'a free sale': [(shop, goods) => shop.give(goods), 'PAID', 'PAID'],
    'a free booking': [(shop, goods) => shop.give(goods, Booking), 'PAID', 'PAID'],
    'a layby': [(shop, goods) => shop.sell([goods], LAYBY), '', ''],
    'a booking that is paid at the till': [
      (shop, goods) => shop.sell([goods], PAID, Booking),
      'PAID COMPLETED, told',
      'PAID',
    ],
    'a refund': [async (shop, goods) => shop.refund(await shop.sell([goods])), 'PAID', 'PAID'],
    'an exchange': [async (shop, goods) => shop.refund(await shop.sell(['shirt']), goods), 'PAID', 'PAID'],
  },
  goodsTakenOff: {
    'the original, when its last open work comes back': [
      async (shop, goods) => shop.refundShirt(await shop.finishFirst(await shop.sell([goods, 'shirt']))),
      'PAID',
      'PAID COMPLETED',
    ],
    'the original, when one of two comes back, and the other is finished': [
      async (shop, goods) => shop.finish(await shop.refundOneOfTwo(goods)),
      'PAID COMPLETED',
      'PAID COMPLETED, told',
    ],
    'the original of a refund': [
      async (shop, goods) => {
        // The refund gets an id of its own, but this entry looks at the original, so the first id
        // is kept and returned.
        const id = await shop.sell([goods]);
        await shop.refund(id);
        return id;
      },
      'PAID COMPLETED',
      'PAID',
    ],
  },
  Edit: {
    'without a change': [async (shop, goods) => shop.edit(await shop.sell([goods])), 'PAID COMPLETED', 'PAID'],
    'with more goods, paid': [
      async (shop, goods) => shop.edit(await shop.sell([goods]), { add: goods, status: PAID }),
      'PAID PAID COMPLETED, told',
      'PAID PAID',
    ],
    'with more goods, not paid': [
      async (shop, goods) => shop.edit(await shop.sell([goods]), { add: goods }),
      'PAID',
      'PAID',
    ],
    'taking off the last open work': [
      async (shop, goods) =>
        shop.edit(await shop.finishFirst(await shop.sell([goods, 'shirt'])), { change: takeOffLast, status: PAID }),
      'PAID PAID COMPLETED, told',
      'PAID PAID COMPLETED, told',
    ],
    'of a booking that was paid online': [
      async (shop, goods) => shop.edit(await shop.bookOnline(goods)),
      'PAID',
      'PAID',
    ],
    'making it cheaper, and the money stays for now': [
      async (shop, goods) => shop.edit(await shop.sell([goods]), { change: sellForOne }),
      'PAID COMPLETED',
      'PAID',
    ],
    'paying by another method': [
      async (shop, goods) => shop.edit(await shop.sell([goods]), { change: shop.takeOffPayment, status: PAID }),
      'PAID PAID COMPLETED',
      'PAID PAID',
    ],
    'paying by a card that has a fee': [
      async (shop, goods) => shop.edit(await shop.sell([goods]), { change: shop.payWithFee, status: PAID }),
      'PAID PAID COMPLETED',
      'PAID PAID',
    ],
    'correcting such a card to cash, and the fee stays': [
      async (shop, goods) => {
        // Two edits: the first pays by card with its fee, the second only changes the method. The
        // expected rows equal those after the first edit, so the correction must not add a PAID
        // row.
        const id = await shop.edit(await shop.sell([goods]), { change: shop.payWithFee, status: PAID });
        return shop.edit(id, { change: shop.correctToCash });
      },
      'PAID PAID COMPLETED',
      'PAID PAID',
    ],
    'giving a price to what was free, paid': [
      async (shop, goods) => shop.edit(await shop.give(goods), { change: sellForOne, status: PAID }),
      'PAID PAID COMPLETED, told',
      'PAID PAID',
    ],
    'with more goods, paid, saved again since no answer came': [
      async (shop, goods) => shop.edit(await shop.sell([goods]), { add: goods, change: shop.payUnheard, status: PAID }),
      'PAID PAID COMPLETED, told',
      'PAID PAID',
    ],
    'with more goods, paid, while another till voided it': [
      async (shop, goods) => shop.edit(await shop.sell([goods]), { add: goods, change: shop.payVoided, status: PAID }),
      'PAID COMPLETED',
      'PAID',
    ],
  },
  Pay: {
    'an order on account': [
      async (shop, goods) => shop.reopen('Pay', await shop.sell([goods], ONACCOUNT)),
      'PAID COMPLETED, told',
      'PAID',
    ],
  },
  Convert: {
    'a booking that was paid online, and edited since': [
      async (shop, goods) => shop.reopen('Convert', await shop.edit(await shop.bookOnline(goods))),
      'PAID COMPLETED, told',
      'PAID',
    ],
    'a booking that was paid at the till': [
      async (shop, goods) => shop.reopen('Convert', await shop.sell([goods], PAID, Booking)),
      'PAID COMPLETED, told',
      'PAID',
    ],
    'a booking that has been handed over': [
      async (shop, goods) => shop.reopen('Convert', await shop.finish(await shop.bookOnline(goods))),
      'PAID COMPLETED',
      'PAID COMPLETED',
    ],
  },
  Continue: {
    'a parked sale': [
      async (shop, goods) => shop.reopen('Continue', await shop.sell([goods], PARKED)),
      'PAID COMPLETED, told',
      'PAID',
    ],
    'a parked booking': [
      async (shop, goods) => shop.reopen('Continue', await shop.sell([goods], PARKED, Booking)),
      'PAID COMPLETED, told',
      'PAID',
    ],
    'a conversion that was parked': [
      async (shop, goods) => shop.reopen('Continue', await shop.parkConversion(await shop.bookOnline(goods))),
      'PAID COMPLETED, told',
      'PAID',
    ],
  },
  Duplicate: {
    'a sale': [
      async (shop, goods) => shop.reopen('Duplicate', await shop.sell([goods])),
      'PAID COMPLETED, told',
      'PAID',
    ],
  },
  Schedule: {
    'a recurring order': [
      async (shop, goods) => {
        // The order looked at is the one that repeat gives back. It stems from an order on
        // account, so neither row is expected.
        await shop.open('Edit', await shop.sell([goods], ONACCOUNT));
        return (await shop.repeat()).TransactionId;
      },
      '',
      '',
    ],
  },
  settled: {
    'paid later': [
      async (shop, goods) => shop.settle(await shop.sell([goods], ONACCOUNT)),
      'PAID COMPLETED, told',
      'PAID',
    ],
    'paid later, with others': [
      async (shop, goods) => shop.settleWithOthers(await shop.sell([goods], ONACCOUNT)),
      'PAID COMPLETED',
      'PAID',
    ],
    'paid later, once it is finished': [
      async (shop, goods) => shop.settle(await shop.finish(await shop.sell([goods], ONACCOUNT))),
      'PAID COMPLETED, told',
      'PAID COMPLETED, told',
    ],
  },
  allDone: {
    'the coat of an exchange': [
      async (shop, goods) => shop.finish(await shop.refund(await shop.sell(['shirt']), goods)),
      'PAID',
      'PAID COMPLETED, told',
    ],
  },
  handedOver: {
    'all of it': [
      async (shop, goods) => shop.finish(await shop.sell([goods])),
      'PAID COMPLETED',
      'PAID COMPLETED, told',
    ],
    'one of two, by its label': [
      async (shop, goods) => shop.takeFirst(await shop.sell([goods, 'shirt'])),
      'PAID',
      'PAID',
    ],
    'all of a booking that was paid online': [
      async (shop, goods) => shop.finish(await shop.bookOnline(goods)),
      'PAID COMPLETED, told',
      'PAID COMPLETED, told',
    ],
  },
  unitsDone: {
    'one of two': [async (shop, goods) => shop.finishFirst(await shop.sell([goods, 'shirt'])), 'PAID', 'PAID'],
  },
  labelScanned: {
    'the last one, which has been handed over': [
      async (shop, goods) => shop.scanAfterHandOver(await shop.sell([goods])),
      'PAID COMPLETED',
      'PAID COMPLETED',
      'PAID COMPLETED, told',
    ],
  },
  confirmed: {
    'a booking that was paid online': [
      async (shop, goods) => shop.confirm(await shop.bookOnline(goods)),
      'PAID',
      'PAID',
    ],
  },
  dueDateMoved: {
    'of a booking that was paid online': [
      async (shop, goods) => shop.moveDueDate(await shop.bookOnline(goods)),
      'PAID',
      'PAID',
    ],
  },
  'nothing fires': {
    'paid by link': [
      async (shop, goods) => shop.payOnline(await shop.sell([goods], ONACCOUNT)),
      'PAID COMPLETED',
      'PAID',
    ],
    'a pickup that is paid by link once it has been handed over': [
      async (shop, goods) => shop.payOnline(await shop.finish(await shop.sell([goods], ONACCOUNT, PickupDelivery))),
      'PAID COMPLETED',
      'PAID COMPLETED',
    ],
    'a booking that was paid online goes to another store': [
      async (shop, goods) => shop.outsource(await shop.bookOnline(goods)),
      'PAID',
      'PAID',
    ],
    'a process is deleted': [
      async (shop, goods) => shop.undoWork(await shop.finish(await shop.sell([goods]))),
      'PAID COMPLETED',
      'PAID',
      'PAID COMPLETED',
    ],
    'the payments are deleted in the office': [
      async (shop, goods) => shop.deletePayments(await shop.finish(await shop.sell([goods]))),
      '',
      '',
    ],
    'handed over offline, while another till added a coat': [
      async (shop, goods) => {
        const id = await shop.sell([goods]);
        // The other till adds and pays for the coat after this one has read the order, so what is
        // marked offline does not cover it. Two payments leave two PAID rows, and COMPLETED has to
        // be missing.
        return shop.workOffline(id, {
          work: finishAtOnce,
          meanwhile: () => shop.edit(id, { add: 'coat', status: PAID }),
        });
      },
      'PAID PAID',
      'PAID PAID',
    ],
  },
};

/**
 * Opens one counter with two stores and adds helpers to it. The spies, the online payment method
 * and the list of messages belong to this one shop, so it is opened once per test.
 */
async function openShop() {
  const counter = await openRandomCounter({ cardMethods: true, stores: 2 });
  const { backend, inHand, read, open, ring, close, method, service, rules } = counter;
  const [saved, work] = [TestBed.inject(SavedTransactions), TestBed.inject(WorkRecorder)];
  // Built within an injection context, which a class needs if it calls inject while it is
  // constructed.
  const payPage = TestBed.runInInjectionContext(() => new SalePayment());
  const told: string[] = [];
  // The real actions are not run. onDone is still called, so a caller that waits for it can go on.
  vi.spyOn(TestBed.inject(ActionsProvider), 'processAllRegisterTransactionActionsByTrigger').mockImplementation(
    (trigger, { TransactionId }, onDone) => {
      // Other triggers go by unrecorded, because the expected strings speak only of completion.
      if (trigger === TriggerAction.TRANSACTION_COMPLETION) told.push(TransactionId);
      onDone?.();
      return false;
    },
  );
  // Picking a slot is answered at once: the order gets its store id, and the result is true, with
  // no dialog to wait for.
  const outsourcing = vi.spyOn(TestBed.inject(TransactionCalendar), 'pickOutsourcingSlot');
  outsourcing.mockImplementation((order, OutsourcedStoreId) => {
    Object.assign(order, { OutsourcedStoreId });
    return Promise.resolve(true);
  });
  TestBed.runInInjectionContext(watchLateSales);
  // Awaited before the first order is made, so that the whole table runs with it in place.
  await TestBed.inject(Revision).init();

  const alice = await counter.contact('Alice Morgan');
  const online = await backend.record('PaymentMethods', 'Pay online');
  const { RegisterId } = await backend.record('Registers', 'Fitting room');
  // Appoints the method for online payments at this register. payOnline later uses the same
  // method's id for its session.
  await backend.call('POST', `PaymentMethods/SetForEcommerce?registerId=${String(RegisterId)}`, online);

  /** What the customer hears counts from the last step of a way. */
  const step = <T>(act: () => Promise<T>): Promise<T> => {
    // Emptied before the action and not after it, so messages sent meanwhile are kept for
    // outcomeOf. After a sale and then a hand-over, only the message of the hand-over can be left.
    told.length = 0;
    return act();
  };
  // Turns an action on an order into a helper from id to id. The order is read anew for each
  // helper, so it starts from what is stored, and the same id comes back, which allows
  // finish(sell(...)).
  const on = (act: (order: Transaction) => Promise<unknown>) => async (id: string) => {
    const order = await read(id);
    await step(() => act(order));
    return id;
  };
  // Closing counts as a step, while the opening and ringing before it do not. Without an argument
  // the sale is closed as paid.
  const end = (status = PAID) => step(() => close(status));

  const ringUp = async (goods: Goods[], type: TransactionType) => {
    await counter.begin();
    await counter.choose(alice);
    // Set before the goods are rung, so they go into a booking or pickup from the start.
    inHand().TransactionType = type;
    for (const each of goods) await ring(each);
  };
  const sell = async (goods: Goods[], status = PAID, type = Invoice) => {
    await ringUp(goods, type);
    return end(status);
  };
  const payOnline = on(async ({ TransactionId, TotalDue }) => {
    // The amount is sent in whole cents. Rounding is needed because 19.99 * 100 gives
    // 1998.9999999999998, which has to become 1999.
    const terms = { amount: Math.round(TotalDue * 100), paymentMethodId: String(online['PaymentMethodId']) };
    const query = toQuery({ ...terms, reference: `T-O: ${TransactionId}`, requestRef: newGuid() });
    // The session's id links the two calls: this one opens it for the amount, and the simulated
    // card then pays into it.
    const { id } = await backend.call('POST', `PaymentProcessors/CreateAdyenPaymentSession?${query}`);
    const card = { number: '4242424242424242', month: 3, year: 2031 };
    await backend.call('POST', 'CardSimulator/SubmitSession', { id, card });
  });
  const marked = async (id: string) => {
    // The original may be marked only some time after its refund is closed, so it is read again
    // until the mark shows. Without the wait, its rows could be looked at too early.
    await expect.poll(async () => (await read(id)).IsReturned).toBe(true);
    return id;
  };
  const takeHome = async (order: Transaction) => {
    // When nothing is owing, only the collection is recorded. An order that still has an amount
    // due goes through SettlementSaver instead, as it is collected before it is paid.
    if (!order.TotalDue) return work.collectAll(order, '');
    // Read before markCollected, because collecting may itself complete the order and the saver is
    // told the state from before.
    const wasCompleted = order.IsCompleted;
    order.markCollected();
    return TestBed.inject(SettlementSaver).save(order, { collected: true, wasCompleted });
  };
  /** Does the work, and hands the goods over. */
  const finish = on(async (order) => {
    // The work comes before the hand-over; goods that do not track progress skip it.
    if (order.ProgressTracking) await work.processAll(order, ALL_DONE);
    await takeHome(order);
  });

  return {
    ...counter,
    sell,
    payOnline,
    finish,
    give: async (goods: Goods, type = Invoice) => {
      await ringUp([goods], type);
      const sale = inHand();
      // The price is changed on the line after ringing, so the totals have to be recalculated
      // before the pay page deals with them.
      sale.TransactionDetails[0].Price = 0;
      sale.refreshCalculations();
      // A free sale goes through the on account button, and the table still expects a PAID row for
      // it.
      await step(() => payPage.onAccountClicked());
      return sale.TransactionId;
    },
    // The online payment is the last step here, so a message sent while the order was being placed
    // does not count.
    bookOnline: async (goods: Goods) => payOnline(await counter.orderOnline(alice, goods)),
    finishFirst: on(async (order) => {
      const [{ Item }] = order.TransactionDetails;
      // An item may track progress, collection, both or neither. With neither, nothing is recorded
      // and the order stays as it was.
      if (Item.ProgressTracking) await work.processUnits(order, ALL_DONE, unitsOfFirst(order));
      if (Item.CollectionTracking) await TestBed.inject(UnitCollection).record(order, unitsOfFirst(order));
    }),
    /** Once all is done. */
    takeFirst: on(async (order) => {
      await work.processAll(order, ALL_DONE);
      // All the work is done by now, but only the first line is handed over. With a shirt as the
      // second line something is left to collect, so COMPLETED must be missing.
      await TestBed.inject(UnitCollection).record(order, unitsOfFirst(order));
    }),
    scanAfterHandOver: on(async (order) => {
      // Untracked goods have no work to enter. The order stays as it was sold, PAID COMPLETED, and
      // without a message, since on has already emptied the list.
      if (order.work === 'untracked') return;
      // The hand-over is stored before the processes are added, so the order already counts as
      // collected when its work is entered.
      await takeHome(order);
      work.addProcesses(order, ALL_DONE, unitsOfFirst(order));
      await saved.save(order, { cloudOnly: true });
    }),
    moveDueDate: on((order) => saved.saveCopy(order, saved.copyOf({ ...order, DueDateTime: dayjs().add(9, 'days') }))),
    confirm: on((order) => TestBed.inject(InPlaceActions).confirm(order)),
    outsource: on((order) => TestBed.inject(InPlaceActions).outsource(order, backend.storeIds[1])),
    undoWork: on(async (order) => {
      const process = order.TransactionDetails[0].Processes.at(0);
      // Goods that needed no work have no process, so nothing is deleted. That is why the hanger
      // and the scarf keep COMPLETED in this entry, while the others lose it.
      if (process) await TestBed.inject(Corrections).deleteProcess(order, process);
    }),
    settle: on(async (order) => {
      const wasCompleted = order.IsCompleted;
      order.addPayment(order.TotalDue, method('Cash'), { persist: false });
      // The payment has to be on the order before its statuses are added, and both before the
      // save, which stores them together.
      addStatusesFor('paid', order);
      await TestBed.inject(SettlementSaver).save(order, { collected: false, wasCompleted });
    }),
    settleWithOthers: on((order) =>
      firstValueFrom(TestBed.inject(BatchActionsService).markPaid([order], method('Cash'))),
    ),
    deletePayments: on(async ({ TransactionId, CustomerId }) => {
      // The payments are deleted by way of an invoice, so one is made for this single order and
      // its id goes into the second call. The ids travel as JSON text, not as an array.
      const invoice = { ContactId: CustomerId, TransactionIds: JSON.stringify([TransactionId]) };
      const { InvoiceId } = await backend.call('POST', 'Invoices', invoice);
      await backend.call('GET', `invoices/DeletePayments?invoiceId=${String(InvoiceId)}`);
    }),
    // The id of the closed sale is returned and not the one that was opened, since a duplicate is
    // stored under another.
    reopen: async (action: EditAction | 'Duplicate', id: string) => {
      await open(action, id);
      return end();
    },
    // Goods are rung before change runs, so a change that pays finds them in the total. Without a
    // status the order is closed on account, and what has become due stays open.
    edit: async (id: string, { add, change, status = ONACCOUNT }: Edit = {}) => {
      await open('Edit', id);
      if (add) await ring(add);
      await change?.(inHand());
      return end(status);
    },
    // Only takes the payment off; the new one comes with the close as PAID that follows in edit.
    takeOffPayment: (sale: Transaction) => rules.removePayment(sale, sale.Payments[0]),
    correctToCash: (sale: Transaction) => rules.changeMethod(sale, sale.Payments[0], method('Cash')),
    payWithFee: async (sale: Transaction) => {
      const card = method('Card');
      // Makes the lint roller the item that this card adds by itself, which serves as its fee.
      card.AutoAddItemSettings.ItemIds = [counter.item('Lint roller').ItemId];
      rules.removePayment(sale, sale.Payments[0]);
      // The amount is passed as a function because the fee item changes TotalDue. The payment
      // below waits for this call, so it covers the fee too.
      await rules.addPaymentMethodItems(sale, card, () => sale.TotalDue, new PaymentAttempt());
      sale.addPayment(sale.TotalDue, card, { persist: false });
    },
    payUnheard: async (sale: Transaction) => {
      sale.addPayment(sale.TotalDue, method('Cash'), { persist: false });
      // The till hears no answer to its first submit, and edit then closes the same sale once
      // more. The table expects a single PAID row on top of the first sale's, so the repetition
      // must not add another.
      await backend.dropReply({ path: 'Transactions', method: 'PUT', times: 11 });
      await TestBed.inject(SaleCloser).submitTransaction(sale, PAID);
    },
    /** By card, which has to be recorded all the same. */
    payVoided: async (sale: Transaction) => {
      sale.ProcessorRef = 'charged';
      sale.addPayment(sale.TotalDue, method('Cash'), { persist: false });
      // The rows are read from the backend and not from the cart, because the patch below sends
      // the complete list with the new one at its end.
      const { TransactionStatuses: rows } = await read(sale.TransactionId);
      const voided = { Status: Status.VOIDED, TransactionStatusId: newGuid(), StatusDateTime: dayjs() };
      // The cart still has the order open at this point, so the close in edit meets an order that
      // has been voided since. The table then expects no second PAID row.
      await backend.patch('Transactions', sale.TransactionId, { TransactionStatuses: [...rows, voided] });
    },
    parkConversion: async (id: string) => {
      await open('Convert', id);
      await service.parkTransaction(false);
      return id;
    },
    refund: async (id: string, exchange?: Goods) => {
      await counter.openReturn(id);
      if (exchange) await ring(exchange);
      const refund = await end();
      // Waits for the original to be marked, but the id of the refund is what is returned. To look
      // at the original, a caller has to keep its own id.
      await marked(id);
      return refund;
    },
    refundOneOfTwo: async (goods: Goods) => {
      const setQuantity = (quantity: number) => {
        // Set straight on the line, so the totals are recalculated right after it.
        inHand().TransactionDetails[0].Quantity = quantity;
        inHand().refreshCalculations();
      };
      await ringUp([goods], Invoice);
      setQuantity(2);
      const id = await end();
      await counter.openReturn(id);
      // Returned goods count below zero, so -1 brings back one of the two that were sold.
      setQuantity(-1);
      await end();
      return marked(id);
    },
    refundShirt: async (id: string) => {
      await counter.openReturn(id);
      // The return opens with the lines of the sale, where the goods come first and the shirt
      // second. With the first line gone, only the shirt is given back.
      inHand().removeTransactionDetail(inHand().TransactionDetails[0]);
      await end();
      return marked(id);
    },
    /** What was recorded by then is sent later. */
    workOffline: async (id: string, { work, meanwhile }: Offline) => {
      // Has to be read before the other till acts, or this copy would already contain the coat and
      // there would be nothing to reconcile.
      const order = await read(id);
      await meanwhile();
      const connection = TestBed.inject(ConnectionStatusProvider);
      connection.IsOnline = false;
      work(order);
      await step(() => order.submit());
      // Back online before the sync, which needs the connection to send what was recorded without
      // it.
      connection.IsOnline = true;
      await firstValueFrom(TestBed.inject(StorageProvider).syncAllFromClient());
      const { IsCollectedByCustomer, FullyCollected } = await read(id);
      // Had the offline hand-over been taken over as it was, the order would count as collected
      // although the coat is not. The check is soft, so a mismatch is reported and the other ways
      // still run.
      expect.soft(IsCollectedByCustomer).toBe(FullyCollected);
      return id;
    },
    outcomeOf: async (id: string) => {
      // The register's actions begin once a sale is stored, and nobody waits for them.
      await new Promise((resolve) => setTimeout(resolve));
      const rows = (await read(id)).TransactionStatuses.map((row) => row.Status);
      // Keeps the stored sequence and leaves out other codes. Status[code] gives the name of a
      // code, so rows of PARKED, PAID and COMPLETED read as PAID COMPLETED.
      const shown = rows.filter((code) => code === PAID || code === COMPLETED).map((code) => Status[code]);
      // Only the length of told matters, as it was emptied before the last step. With neither row
      // and no message the result is an empty string.
      return shown.join(' ') + (told.length ? ', told' : '');
    },
  };
}

/**
 * With none of these set, the order is opened and closed on account without a change.
 */
interface Edit {
  add?: Goods;
  change?: (sale: Transaction) => unknown;
  status?: Status;
}

interface Offline {
  /**
   * Gets the copy that was read before the other till acted, and has to finish synchronously. It
   * leaves the saving to workOffline, which submits the order itself.
   */
  work: (order: Transaction) => void;
  /** On another till. */
  meanwhile: () => Promise<unknown>;
}

function unitsOfFirst({ TransactionDetails: [line] }: Transaction) {
  // One selection for each unit, so a line of two units gives two.
  return unitsOf(line).map((unit) => unitSelection(line, unit));
}

function takeOffLast(sale: Transaction): void {
  // The line to be dropped must have been rung last, as the shirt is in the entry that uses this.
  sale.removeTransactionDetail(sale.TransactionDetails.at(-1) ?? expect.unreachable());
}

function sellForOne(sale: Transaction): void {
  // A price of 1 serves two entries: it makes goods that were sold cheaper, and gives a first
  // price to those that were free.
  sale.TransactionDetails[0].Price = 1;
  sale.refreshCalculations();
}

/**
 * Marks the order in memory only; storing it is up to the caller.
 */
function finishAtOnce(order: Transaction): void {
  order.markProcessed(100);
  order.markCollected();
}

it.each<Goods>(['hanger', 'two dinner suits', 'tie that is not collected', 'scarf that needs no work'])(
  'an order of: %s is completed when it is paid and nothing is left to do, and its customer hears of it then',
  async (goods) => {
    // One shop serves the whole table, so orders pile up in its backend and each way has to make
    // its own.
    const shop = await openShop();
    // One of the ways loses 11 replies in a row, and waiting between the attempts would eat into
    // the timeout.
    skipResendPauses();
    // Both sides are collected and compared once at the end, so a failure shows the differing rows
    // of the whole table and not just the first.
    const [expected, actual]: Record<string, string>[] = [{}, {}];
    for (const [way, rows] of Object.entries(WAYS)) {
      // The type demands an entry for each way but accepts an empty one, which would test nothing.
      expect(Object.keys(rows), way).not.toEqual([]);
      // Where no value for the scarf is given, it falls back to the tracked column.
      for (const [name, [steps, untracked, tracked, scarf = tracked]] of Object.entries(rows)) {
        const row = `${way}: ${name}`;
        // For labelScanned the hanger and the suits expect PAID COMPLETED, each from its own
        // column, while the scarf has a value of its own that ends in told.
        expected[row] = goods === 'hanger' ? untracked : goods.startsWith('scarf') ? scarf : tracked;
        // Awaited row by row, because the ways share the cart, the connection flag and the list of
        // messages.
        actual[row] = await steps(shop, goods).then(shop.outcomeOf);
      }
    }
    expect(actual).toEqual(expected);
  },
  TIMEOUT_MS,
);
