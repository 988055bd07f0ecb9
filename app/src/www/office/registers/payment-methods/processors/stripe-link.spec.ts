/*
 * Checks the timing of the Stripe polling on a fake clock: when it asks, when it gives up, and
 * that it ends silently when stopped or destroyed. Each test starts its own polling against a
 * provider that never reports a connection, then moves the clock and counts the calls.
 */
import { TestBed } from '@angular/core/testing';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { ModelFactory } from '@model/model-factory';
import { StripeProvider } from '@www/payments/stripe/stripe-provider';
import { setUpWidgets } from '@www/testing/render';
import { of } from 'rxjs';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { StripeLink } from './stripe-link';

function startPolling() {
  const [toast, connectionStatus] = [vi.fn(), vi.fn(() => of(null))];
  setUpWidgets(
    StripeLink,
    { provide: StripeProvider, useValue: { connectionStatus } },
    { provide: ToastProvider, useValue: { toast } },
  );
  const link = TestBed.inject(StripeLink);
  // The fake clock must be in place before polling starts, or the interval would be scheduled on
  // real time and advancing would not fire it.
  vi.useFakeTimers();
  link.startStripePolling(
    Object.assign(TestBed.inject(ModelFactory).createPaymentMethod(), { PaymentMethodId: 'card' }),
  );
  // Advances add up, and the result is the total of calls so far, not those of this step.
  const asksAfter = (ms: number) => {
    vi.advanceTimersByTime(ms);
    return connectionStatus.mock.calls.length;
  };
  return { link, toast, asksAfter };
}

describe('StripeLink', () => {
  afterEach(() => vi.useRealTimers());

  it('asks every 2.5 seconds and gives up after three minutes', () => {
    const { toast, asksAfter } = startPolling();
    // The clock reaches 2499, 2500 and 180,000 ms. The last makes 180,000 / 2500 = 72 calls, and
    // exactly three minutes is not yet too long.
    expect([2499, 1, 177_500].map(asksAfter)).toEqual([0, 1, 72]);
    expect(toast).not.toHaveBeenCalled();
    // The 73rd call, at 182,500 ms, is the first past the limit. The rest of the minute adds none.
    expect(asksAfter(60_000)).toBe(73);
    expect(toast.mock.calls).toEqual([['The Stripe connection was not completed. You can try again anytime.']]);
  });

  it.each(['is cancelled', 'loses its editor'])('stops without a word when it %s', (ending) => {
    const { link, toast, asksAfter } = startPolling();
    asksAfter(2500);
    if (ending === 'is cancelled') link.stopStripePolling();
    else TestBed.resetTestingModule();
    expect(asksAfter(200_000)).toBe(1);
    expect(toast).not.toHaveBeenCalled();
  });
});
