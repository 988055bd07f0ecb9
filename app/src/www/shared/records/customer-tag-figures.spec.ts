/*
 * Checks how a customer's balance is fetched before a template's tags are filled, with the HTTP
 * call replaced by an observable that each test controls. One test swaps the order's customer
 * while the reply is pending, the other never gets a reply. Both start from a signed-in store user
 * who is online, since without these no request would be made.
 */
import { TestBed } from '@angular/core/testing';
import type { CallOutcome } from '@core/http/call-outcome';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { StateProvider } from '@core/state/state-provider';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { coreTestProviders } from '@www/testing/test-session';
import { NEVER, Subject } from 'rxjs';
import { afterEach, expect, it, vi } from 'vitest';
import { CustomerTagFigures } from './customer-tag-figures';

/**
 * Names a summary tag, without which refresh() returns undefined and sends nothing.
 */
const TEMPLATE = { Template: '{OutstandingBalance}' };

// The second test installs fake timers, which would otherwise stay in place after it.
afterEach(() => vi.useRealTimers());

function openTill() {
  TestBed.configureTestingModule({ providers: coreTestProviders() });
  const factory = TestBed.inject(ModelFactory);
  const connection = TestBed.inject(ConnectionStatusProvider);
  connection.IsOnline = true;
  TestBed.inject(StateProvider).currentStoreUser = factory.createStoreUser();
  const customer = filled(factory.createContact(), { ContactId: 'alice', OutstandingBalance: 26 });
  return { factory, connection, customer, send: vi.spyOn(TestBed.inject(HttpServiceProvider), 'send') };
}

it('reach the customer that the order has by then: it may have been saved meanwhile', async () => {
  const { factory, customer, send } = openTill();
  const order = filled(factory.createTransaction(), { Customer: customer });
  const answer = new Subject<CallOutcome<unknown>>();
  send.mockReturnValue(answer);
  const refreshed = TestBed.inject(CustomerTagFigures).refresh(order, TEMPLATE);
  // Gives the order another customer object with the same ContactId while the call is pending. The
  // figures must land on this one, not on the object that refresh() was called with.
  order.updateFrom({ ...order, Customer: { ContactId: 'alice' } });
  // The reply needs a Contact, even an empty one, or its figures are ignored.
  answer.next({ kind: 'answered', reply: { Contact: {}, OutstandingBalance: 168 } });
  answer.complete();
  await refreshed;
  expect(order.replaceTags('{OutstandingBalance}')).toBe('168.00');
});

it('keep nobody waiting on a line that says nothing, and go on with what is known', async () => {
  // Must come before refresh(), so that the time limit on the call runs on the fake clock.
  vi.useFakeTimers();
  const { connection, customer, send } = openTill();
  const doubts = vi.fn();
  connection.doubts.subscribe(doubts);
  send.mockReturnValue(NEVER);

  const refreshed = vi.fn();
  // Had refresh() found nothing to ask, it would give undefined and the spy would stay uncalled,
  // so this also proves that a request was made.
  void TestBed.inject(CustomerTagFigures).refresh({ Customer: customer }, TEMPLATE)?.then(refreshed);
  await vi.advanceTimersByTimeAsync(3000);
  expect(refreshed).toHaveBeenCalledOnce();
  // Without a reply the balance keeps the 26 it had from openTill().
  expect(customer.OutstandingBalance).toBe(26);
  expect(doubts).toHaveBeenCalledOnce();
});
