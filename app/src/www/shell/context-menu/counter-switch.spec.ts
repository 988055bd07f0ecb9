/*
 * Runs CounterSwitch against a signed-in test session with two stores and a fresh sale in hand.
 * The first test walks through the ways a store switch is refused or fails, and checks that
 * nothing has moved. The second checks what a successful switch clears, and the third how the
 * customer of the sale follows the register. Each test calls setUp for its own sale and backend.
 */
import { TestBed } from '@angular/core/testing';
import { LocalStorageProvider } from '@core/databases/local-storage-provider';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { InterruptedWork } from '@core/dialogs/interrupted-work';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import { ModelFactory } from '@model/model-factory';
import { signInTestSession } from '@www/testing/test-session';
import { of } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { CounterExit } from '../pin/counter-exit';
import { CounterSwitch } from './counter-switch';

async function setUp() {
  // Two stores are the least that a switch needs: the session starts in one, and the tests move to
  // storeIds[1].
  const { backend } = await signInTestSession({ stores: 2, cacheContacts: false });
  const state = TestBed.inject(StateProvider);
  const factory = TestBed.inject(ModelFactory);
  const sale = factory.createTransaction();
  state.putInHand({ currentTransaction: sale });
  return { backend, state, factory, sale, switches: TestBed.inject(CounterSwitch) };
}

it('keeps the store, the token and the sale when a card was charged or the call fails', async () => {
  const { backend, state, sale, switches } = await setUp();
  const toast = vi.spyOn(TestBed.inject(ToastProvider), 'toast');
  // The getter is replaced on this one sale, so no real card payment has to be made.
  const cardPayment = vi.spyOn(sale, 'HasUnsavedCardPayment', 'get').mockReturnValue(true);
  await switches.switchStore(backend.storeIds[1]);
  expect(toast).toHaveBeenCalledWith(expect.stringContaining('This transaction has card payment(s).'));
  // The refusal must come before the request, or the backend would already have issued a token for
  // the other store.
  expect(await backend.calls('jwt/SwitchStore')).toEqual([]);

  cardPayment.mockRestore();
  // Two promises steer the pretended payment: "begun" tells the test that the work is running, and
  // "paid" keeps it running until the test lets it end.
  const [begun, paid] = [Promise.withResolvers<void>(), Promise.withResolvers<void>()];
  const payment = TestBed.inject(InterruptedWork).during({ title: '', text: '' }, () => {
    begun.resolve();
    return paid.promise;
  });
  // Without this wait the switch could be tried before the work counts as begun.
  await begun.promise;
  await switches.switchStore(backend.storeIds[1]);
  expect(toast).toHaveBeenLastCalledWith(expect.stringContaining('not finished yet in another window'));
  expect(await backend.calls('jwt/SwitchStore')).toEqual([]);
  // The question is answered with yes, and the log-out must still be refused while the payment
  // runs: the token stays and a toast appears.
  const question = vi.spyOn(TestBed.inject(DialogProvider), 'showYesNo').mockReturnValue(of(true));
  await TestBed.inject(CounterExit).logOut();
  expect(question).toHaveBeenCalledOnce();
  expect(TestBed.inject(LocalStorageProvider).Token?.StoreId).toBe(backend.storeId);
  // One toast for the card payment, one for the refused switch and one for the refused log-out.
  expect(toast).toHaveBeenCalledTimes(3);
  paid.resolve();
  // The work has to be over before the next attempt, which would otherwise be refused again and
  // not reach the failing call.
  await payment;
  await backend.fail({ path: 'jwt/SwitchStore' });
  await switches.switchStore(backend.storeIds[1]);
  expect(state.currentTransaction).toBe(sale);
  // The switch sets this flag before the request, so a failure has to take it back.
  expect(state.isNavigating).toBe(false);
  expect(state.Store?.StoreId).toBe(backend.storeId);
  expect(TestBed.inject(LocalStorageProvider).Token?.StoreId).toBe(backend.storeId);
});

it('takes no edit, refund or user along to the other store', async () => {
  const { backend, state, sale, switches } = await setUp();
  state.putInHand({ currentTransaction: sale, editAction: 'Edit', returnOrRefundingTransaction: sale });
  await switches.switchStore(backend.storeIds[1]);
  const { editAction, returnOrRefundingTransaction, currentStoreUser, currentTransaction } = state;
  // Filtering by Boolean leaves just the values that are still set, so a failure shows which one
  // was carried along.
  expect([editAction, returnOrRefundingTransaction, currentStoreUser, currentTransaction].filter(Boolean)).toEqual([]);
});

it("gives an unsaved sale the register's default customer, unless it spends a customer's credit", async () => {
  const { backend, state, factory, sale, switches } = await setUp();
  const { ContactId } = await backend.record<{ ContactId: string }>('Contacts', 'Ben Carter');
  const [first, second] = state.Store?.Registers ?? [];
  // Only the second register gets a default customer. Going to it and back shows the customer
  // being set and then removed.
  second.DefaultCustomerId = ContactId;

  await switches.switchRegister(second.RegisterId);
  expect([sale.CustomerId, sale.Customer?.DisplayName]).toEqual([ContactId, 'Ben Carter']);
  await switches.switchRegister(first.RegisterId);
  expect([sale.CustomerId, sale.Customer]).toEqual([null, null]);

  await switches.switchRegister(second.RegisterId);
  const { PaymentMethodId } = await backend.record('PaymentMethods', 'Store credit');
  // With a store credit payment the sale depends on its customer. The first register has no
  // default, yet Ben Carter must stay.
  sale.Payments.push(Object.assign(factory.createPayment(), { PaymentMethodId }));
  await switches.switchRegister(first.RegisterId);
  expect(sale.CustomerId).toBe(ContactId);
});
