/*
 * Plays through what `SavedTransactions` shows when the till and the back-end know different
 * things: a balance that lags behind a payment, a line that drops during a read, a paid copy that
 * must reach both the screen and the list. Each test opens its own workroom first and injects the
 * service from it afterwards.
 */
import { TestBed } from '@angular/core/testing';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { expect, it } from 'vitest';
import { openWorkroom } from '../testing/workroom';
import { SavedTransactions } from './saved-transactions';

it('leaves the customer of a sale what it has left them until the ledgers have moved, and no other customer', async () => {
  const { backend, order, stored } = await openWorkroom();
  const sale = await order({ customer: 'Ben Carter' });
  const { ContactId } = await backend.record('Contacts', 'Ben Carter');
  // While the ledgers are held, the stored sale already carries the use of 5, but the customer's
  // balance read with it has not moved yet.
  await backend.holdLedgers();
  const InStoreCredits = [{ ContactId, Amount: -5, TransactionId: sale.TransactionId }];
  await backend.call('PUT', 'Transactions/1', { ...sale, InStoreCredits });
  const credit = sale.Customer?.InStoreCredits ?? 0;
  Object.assign(sale.Customer ?? {}, { InStoreCredits: credit - 5 });
  const saved = TestBed.inject(SavedTransactions);
  saved.refill(sale, await stored(sale));
  expect(sale.Customer?.InStoreCredits).toBe(credit - 5);

  await backend.releaseLedgers();
  saved.refill(sale, await stored(sale));
  expect(sale.Customer?.InStoreCredits).toBe(credit - 5);
  // The kept sum belongs to one customer. With another customer's sale as the source, the balance
  // must become that customer's own, here 0.
  saved.refill(sale, await order({ customer: 'Alice Morgan' }));
  expect(sale.Customer?.InStoreCredits).toBe(0);
});

it('goes on with what the till knows when reading the newest version shows that the line is down', async () => {
  const { backend, order, toasts } = await openWorkroom();
  const sale = await order();
  const connection = TestBed.inject(ConnectionStatusProvider);
  // Goes offline at the first doubt, so in the middle of the read. `latestKnown` has started
  // online, gets null without a toast, checks the connection again and falls back to the queue or
  // to `sale` itself.
  connection.doubts.subscribe(() => (connection.IsOnline = false));
  await backend.goDown();
  const working = await TestBed.inject(SavedTransactions).latestKnown(sale);
  expect(working?.TransactionId).toBe(sale.TransactionId);
  expect(toasts).toEqual([]);
});

it('shows what a payment has left the customer, also in the list', async () => {
  const { order, state } = await openWorkroom();
  const saved = TestBed.inject(SavedTransactions);
  const sale = await order({ customer: 'Ben Carter' });
  // `listed` has to be a separate object, since `refillEntry` skips an entry that is the very
  // object it copies from.
  const [listed, paid] = [saved.copyOf(sale), saved.copyOf(sale)];
  const credit = sale.Customer?.InStoreCredits ?? 0;
  const method = state.Store?.PaymentMethods.find(({ Name }) => Name === 'Store credit') ?? expect.unreachable();
  paid.addPayment(5, method, { persist: false });
  Object.assign(paid.Customer ?? {}, { InStoreCredits: credit - 5 });
  saved.applySaved(sale, [listed], paid);
  expect([sale, listed].map(({ Customer }) => Customer?.InStoreCredits)).toEqual([credit - 5, credit - 5]);
});
