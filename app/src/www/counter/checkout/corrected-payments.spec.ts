/*
 * Puts an order in the cashier's hands, changes the stored order behind it, then saves the
 * cashier's sale and reads back what the backend holds. In the table test a change by the office
 * wins, and the cashier's own change to the payment lasts only where the office did nothing. The
 * second test closes the sale offline, so the two versions first meet when the sync runs. In both,
 * the cashier's copy has to be opened before the backend is patched, or there would be no conflict
 * to settle.
 */
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { Revision } from '@core/storage/revision';
import { StorageProvider } from '@core/storage/storage-provider';
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';
import { SavedTransactions } from '@www/counter/saved-transaction/actions/saved-transactions';
import { CartOpener } from '@www/counter/saved-transaction/cart/cart-opener';
import { watchLateSales } from '@www/payments/gate/late-sales-watch';
import { firstValueFrom } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { openCounter } from '../sale/testing/counter';
import { SaleCloser } from './closing/sale-closer';

/**
 * These words are both the input of the table and part of each test's title, and the body compares
 * them literally.
 */
type Change = 'nothing' | 'corrected to Card' | 'corrected to Bank transfer' | 'deleted';

// Cash of $12 was taken for the order. The cashier has it in "Edit", and somebody else saves it first.
it.each<[office: Change, cashier: Change, stored: string[]]>([
  ['nothing', 'nothing', ['Cash']],
  ['nothing', 'corrected to Card', ['Card']],
  ['nothing', 'deleted', []],
  ['corrected to Card', 'nothing', ['Card']],
  ['corrected to Card', 'corrected to Card', ['Card']],
  ['corrected to Card', 'corrected to Bank transfer', ['Card']],
  ['deleted', 'nothing', []],
  ['deleted', 'corrected to Card', []],
  ['deleted', 'deleted', []],
])('a payment that the office has %s, and the cashier %s, ends as %j', async (office, cashier, methods) => {
  const { backend, state, rules, item, method } = await openCounter();
  // Gives Bank transfer for 'nothing' and 'deleted' too. That does no harm, as the branches for
  // those two do not use the result.
  const methodOf = (change: Change) => method(change === 'corrected to Card' ? 'Card' : 'Bank transfer');
  const row = await backend.addOrder<{ Payments: object[] }>({ lines: [{ item: 'Trousers' }], state: 'paid' });
  await TestBed.inject(CartOpener).edit(TestBed.inject(SavedTransactions).copyOf(row), 'Edit');
  const sale = state.currentTransaction ?? expect.unreachable();
  vi.spyOn(TestBed.inject(Router), 'navigateByUrl').mockResolvedValue(true);

  const { PaymentMethodId } = methodOf(office);
  // The sale in hand was copied from the row earlier and still has the Cash payment. A corrected
  // payment keeps its other fields, so it stays the same payment with another method.
  await backend.patch('Transactions', sale.TransactionId, {
    EditHistory: '',
    Payments:
      office === 'deleted'
        ? []
        : row.Payments.map((paid) => (office === 'nothing' ? paid : { ...paid, PaymentMethodId })),
  });
  // Payments[0] is still the Cash payment here, even in the rows where the office has already
  // deleted it from the backend.
  if (cashier === 'deleted') rules.removePayment(sale, sale.Payments[0]);
  else if (cashier !== 'nothing') rules.changeMethod(sale, sale.Payments[0], methodOf(cashier));
  // Gives the sale something new to save, also in the rows where the cashier leaves the payment
  // alone.
  sale.addTransactionDetail(item('Shirt').makeTransactionDetail(), { persist: false });
  const save = () => TestBed.inject(SaleCloser).submitTransaction(sale, Status.ONACCOUNT);
  // The second save starts when the first has finished. Saving again must neither bring a deleted
  // payment back nor store one twice.
  await save().then(save);

  const [{ Payments }] = await backend.sales<{ Payments: { PaymentMethodId: string }[] }>();
  // A method that the store does not know becomes undefined and fails the comparison, which also
  // checks the number of payments.
  const names = Payments.map(
    (paid) => state.Store?.PaymentMethods.find((known) => known.PaymentMethodId === paid.PaymentMethodId)?.Name,
  );
  expect(names).toEqual(methods);
});

it('a cashier who was paid the rest offline hears what is owing once the office has deleted the first payment', async () => {
  const { backend, state, item, method } = await openCounter();
  const connection = TestBed.inject(ConnectionStatusProvider);
  const warning = vi.spyOn(TestBed.inject(DialogProvider), 'showWarning');
  TestBed.runInInjectionContext(watchLateSales);
  await TestBed.inject(Revision).init();
  const row = await backend.addOrder<{ TransactionId: string }>({ lines: [{ item: 'Trousers' }], state: 'paid' });
  await TestBed.inject(CartOpener).edit(TestBed.inject(SavedTransactions).copyOf(row), 'Edit');
  const sale = state.currentTransaction ?? expect.unreachable();
  vi.spyOn(TestBed.inject(Router), 'navigateByUrl').mockResolvedValue(true);

  // Goes offline before the sale is closed, so that the office's deletion reaches the backend
  // first.
  connection.IsOnline = false;
  sale.addTransactionDetail(item('Shirt').makeTransactionDetail(), { persist: false });
  // With the 12.00 already paid, 6.50 covers the whole 18.50, which is why the sale can be closed
  // as PAID.
  sale.addPayment(6.5, method('Cash'), { persist: false });
  await TestBed.inject(SaleCloser).submitTransaction(sale, Status.PAID);
  await backend.patch('Transactions', row.TransactionId, { EditHistory: '', Payments: [] });
  connection.IsOnline = true;
  await firstValueFrom(TestBed.inject(StorageProvider).syncAllFromClient());

  // The total is still 18.50, but only the offline 6.50 is left as payment: 18.50 - 6.50 = 12.00
  // due.
  expect(await backend.sales()).toMatchObject([{ Calc_TotalDue: 12, Payments: [{ Amount: 6.5 }] }]);
  // Looks at the second argument of the latest warning, and polls because the warning may come
  // after the sync has ended.
  await expect.poll(() => warning.mock.calls.at(-1)?.[1]).toContain('$12.00 is still owing.');
});
