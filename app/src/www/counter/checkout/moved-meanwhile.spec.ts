/*
 * Plays two tills against each other: changes made here go through the sale and the queue, while
 * the other till is a direct patch of the backend. Going offline, submitting, patching and then
 * syncing makes the queued version older than the stored one, and the expectations show which
 * side's values stand. The late-sales watcher and the revision are set up before any order is
 * booked, and warnings are read from a spy on the dialogs.
 */
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { TransactionType } from '@core/state/transaction-type';
import { Revision } from '@core/storage/revision';
import { StorageProvider } from '@core/storage/storage-provider';
import { dayjs } from '@core/utilities/dates';
import type { Transaction } from '@model/transaction/transaction';
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';
import { SavedTransactions } from '@www/counter/saved-transaction/actions/saved-transactions';
import { CartOpener } from '@www/counter/saved-transaction/cart/cart-opener';
import { watchLateSales } from '@www/payments/gate/late-sales-watch';
import { firstValueFrom } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { openCounter } from '../sale/testing/counter';
import { SaleCloser } from './closing/sale-closer';

const { Invoice, Quote, PickupDelivery } = TransactionType;
const [THURSDAY, FRIDAY, MONDAY] = ['2031-02-06', '2031-02-07', '2031-02-10'].map((day) => `${day}T04:00:00.000Z`);

/**
 * The last column is the due date that must win. Friday is entered here in all three cases; it
 * stands when the other till merely adds a note, but gives way to Monday when that till has moved
 * the delivery or set a due date itself.
 */
const CASES: [way: string, type: TransactionType, elsewhere: Record<string, unknown>, due: string][] = [
  ['a pickup whose delivery is moved', PickupDelivery, { DeliveryDateTime: MONDAY }, MONDAY],
  ['a quote that gets a note', Quote, { Notes: 'Ring twice' }, FRIDAY],
  ['a pickup that is converted there, too', PickupDelivery, { TransactionType: Invoice, DueDateTime: MONDAY }, MONDAY],
];

// Three cases, each online and offline, make six runs. The flag is put second because the title
// fills its placeholders in order.
it.each(CASES.flatMap(([way, ...rest]) => [true, false].map((isOnline) => [way, isOnline, ...rest] as const)))(
  'while another till changes it, %s is converted, confirmed, and has a due date (online: %s)',
  async (_, isOnline, type, elsewhere, due) => {
    const { backend, state } = await openCounter();
    const connection = TestBed.inject(ConnectionStatusProvider);
    TestBed.runInInjectionContext(watchLateSales);
    await TestBed.inject(Revision).init();
    // A pickup starts out unconfirmed, so the confirmation expected at the end has to come from
    // converting it. The quote is confirmed from the start.
    const booked = { type, lines: [{ item: 'Trousers' }], confirmed: type !== PickupDelivery };
    const row = await backend.addOrder<{ TransactionId: string }>(booked);
    // For a quote this is false, and spreading false adds no fields.
    const trip = type === PickupDelivery && { DeliveryDateTime: THURSDAY };
    const order = await backend.patch('Transactions', row.TransactionId, { DueDateTime: null, ...trip });
    await TestBed.inject(CartOpener).edit(TestBed.inject(SavedTransactions).copyOf(order), 'Convert');
    const sale = state.currentTransaction ?? expect.unreachable();
    sale.DueDateTime = dayjs(FRIDAY);
    vi.spyOn(TestBed.inject(Router), 'navigateByUrl').mockResolvedValue(true);

    const save = () => TestBed.inject(SaleCloser).submitTransaction(sale, Status.ONACCOUNT);
    connection.IsOnline = isOnline;
    // Offline, the sale is queued before the other till's change arrives; online, it is saved
    // after that change. Swapping the two would leave nothing to reconcile.
    if (!isOnline) await save();
    await backend.patch('Transactions', row.TransactionId, elsewhere);
    // The first press tells the cashier of the change.
    if (isOnline) await save().then(save);
    connection.IsOnline = true;
    await firstValueFrom(TestBed.inject(StorageProvider).syncAllFromClient());
    expect(await backend.sales()).toMatchObject([{ TransactionType: Invoice, Confirmed: true, DueDateTime: due }]);
  },
);

it('whoever has paid out a return offline is warned when another till has voided the order, however much else waits', async () => {
  const { backend, method, state } = await openCounter();
  const connection = TestBed.inject(ConnectionStatusProvider);
  const warning = vi.spyOn(TestBed.inject(DialogProvider), 'showWarning');
  TestBed.runInInjectionContext(watchLateSales);
  await TestBed.inject(Revision).init();
  // Each of the two rows fills a portion of the push.
  const Notes = 'Please fold. '.repeat(4000);
  // Paid in full, so there is money to give back. The notes come to 52,000 characters (13 ×
  // 4,000), and the return below gets the same text.
  const { TransactionId } = await backend.addOrder<Transaction>({ lines: [{ item: 'Trousers' }], state: 'paid' });
  const order = await backend.patch<Transaction>('Transactions', TransactionId, { Notes });
  vi.spyOn(TestBed.inject(Router), 'navigateByUrl').mockResolvedValue(true);
  vi.spyOn(TestBed.inject(Router), 'url', 'get').mockReturnValue('/app/transact/cart');
  await TestBed.inject(CartOpener).refundReturn(TestBed.inject(SavedTransactions).copyOf(order));
  const returned = state.currentTransaction ?? expect.unreachable();
  returned.Notes = Notes;
  // A negative amount is money handed out. These 12 dollars are the sum the warning must name.
  returned.addPayment(-12, method('Cash'), { persist: false });

  connection.IsOnline = false;
  await TestBed.inject(SaleCloser).submitTransaction(returned, Status.PAID);
  // The earlier statuses are included because the patch supplies the whole list, to which the void
  // is added.
  const voided = { TransactionStatuses: [...order.TransactionStatuses, { Status: Status.VOIDED }] };
  await backend.patch('Transactions', TransactionId, voided);
  connection.IsOnline = true;
  await firstValueFrom(TestBed.inject(StorageProvider).syncAllFromClient());
  // Two calls prove that the push really was split, without which the warning would not have been
  // tested across portions.
  expect(await backend.calls('Transactions/UpdateMulti')).toHaveLength(2);
  expect(warning.mock.calls.at(-1)?.[1]).toContain('$12.00 was given back here while offline');
});

it('what another till has set on an order stays when a payment, or an edit in place, waits in the queue here', async () => {
  const { backend, method } = await openCounter();
  const connection = TestBed.inject(ConnectionStatusProvider);
  const saved = TestBed.inject(SavedTransactions);
  const warning = vi.spyOn(TestBed.inject(DialogProvider), 'showWarning');
  TestBed.runInInjectionContext(watchLateSales);
  await TestBed.inject(Revision).init();
  const booked = { lines: [{ item: 'Trousers' }], confirmed: false };
  const { TransactionId } = await backend.addOrder<{ TransactionId: string }>(booked);
  // Reloads the order first, so each round starts from what the previous one left in the backend
  // and only the change made while offline is in conflict.
  const changeHere = async (change: (order: Transaction) => unknown, elsewhere: Record<string, unknown>) => {
    const order = (await saved.reload(TransactionId)) ?? expect.unreachable();
    change(order);
    connection.IsOnline = false;
    await saved.submit(order);
    await backend.patch('Transactions', TransactionId, elsewhere);
    connection.IsOnline = true;
    await firstValueFrom(TestBed.inject(StorageProvider).syncAllFromClient());
  };

  const rail = { ExtraData: '[{"Key":"Rail","Value":"B7"}]', DueDateTime: MONDAY };
  // A payment is added to whatever the other till has set, its new due date included, and nobody
  // needs to be warned.
  await changeHere((order) => order.addPayment(5, method('Cash'), { persist: false }), rail);
  expect(await backend.sales()).toMatchObject([{ ...rail, Payments: [{ Amount: 5 }] }]);
  expect(warning).not.toHaveBeenCalled();

  // Here the due date moved elsewhere beats the edit: the note is not saved, and the warning
  // quotes it so that it isn't lost unnoticed.
  await changeHere((order) => (order.Notes = 'No starch'), { DueDateTime: FRIDAY });
  expect(await backend.sales()).toMatchObject([{ Notes: '', DueDateTime: FRIDAY }]);
  expect(warning.mock.calls.at(-1)?.[1]).toContain('No starch');

  // A confirmation from the other till doesn't displace the note, so both changes stay.
  await changeHere((order) => (order.Notes = 'Ring twice'), { Confirmed: true });
  expect(await backend.sales()).toMatchObject([{ Notes: 'Ring twice', Confirmed: true }]);
});
