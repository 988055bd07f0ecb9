import { TestBed } from '@angular/core/testing';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { StateProvider } from '@core/state/state-provider';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { coreTestProviders } from '@www/testing/test-session';
import { NEVER } from 'rxjs';
import { afterEach, expect, it, vi } from 'vitest';
import { CustomerTagFigures } from './customer-tag-figures';

afterEach(() => vi.useRealTimers());

it('keep nobody waiting on a line that says nothing, and go on with what is known', async () => {
  vi.useFakeTimers();
  TestBed.configureTestingModule({ providers: coreTestProviders() });
  const factory = TestBed.inject(ModelFactory);
  const connection = TestBed.inject(ConnectionStatusProvider);
  const doubts = vi.fn();
  connection.doubts.subscribe(doubts);
  connection.IsOnline = true;
  TestBed.inject(StateProvider).currentStoreUser = factory.createStoreUser();
  vi.spyOn(TestBed.inject(HttpServiceProvider), 'send').mockReturnValue(NEVER);

  const customer = filled(factory.createContact(), { ContactId: 'alice', OutstandingBalance: 26 });
  const refreshed = vi.fn();
  void TestBed.inject(CustomerTagFigures).refresh(customer, { Template: '{OutstandingBalance}' })?.then(refreshed);
  await vi.advanceTimersByTimeAsync(3000);
  expect(refreshed).toHaveBeenCalledOnce();
  expect(customer.OutstandingBalance).toBe(26);
  expect(doubts).toHaveBeenCalledOnce();
});
