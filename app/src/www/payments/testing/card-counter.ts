/*
 * Sets up tests of the payment flows, with the payment service running over a fake back-end,
 * recorded side effects and a fake clock. openCardCounter has to be called first, since pass, and
 * everything that ends in it, needs the fake timers it installs. A test then begins an attempt
 * with start, works the dialogs with press, and settles back-end calls with answer or sends a
 * realtime notice with notify. The seen record collects toasts, reports, triggers and open lock
 * holds for checking.
 */
import type { Provider } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { LockHolds } from '@core/access/lock-holds';
import { ToastProvider } from '@core/dialogs/toast-provider';
import type { BackendCall } from '@core/http/backend-call';
import { type CallOutcome, NOT_REACHED, outcomeOfReply } from '@core/http/call-outcome';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import { fillAll, filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { OwnPayProcessorId } from '@model/payment-method/payment-processor';
import { TriggerAction } from '@model/templates/trigger-action';
import { openShop } from '@model/transaction/testing/shop';
import { ActionsProvider } from '@www/messaging/actions/actions-provider';
import { EmailServiceProvider } from '@www/messaging/email/email-service-provider';
import { WIDGET_PROVIDERS } from '@www/testing/render';
import { type Observable, ReplaySubject } from 'rxjs';
import { onTestFinished, vi } from 'vitest';
import type { PaymentResult } from '../charging/payment-result';
import { PaymentService } from '../charging/payment-service';

interface HeldCall extends BackendCall {
  query: Record<string, string>;
  outcome: ReplaySubject<CallOutcome>;
}

/**
 * Links a payment method to a processor by its PaymentProcessorId. The key 'gone' matches none of
 * those set up below, which gives a method whose processor is missing.
 */
const linkTo = (Key: string) => JSON.stringify({ Key, Value: '[]' });

/** Moves the fake clock, and lets dialogs open and close. */
export async function pass(ms = 0): Promise<void> {
  vi.advanceTimersByTime(ms);
  // Each round renders, then lets one millisecond and the pending promises pass, so that what one
  // round opens can settle in the next. The clock therefore moves three milliseconds more than
  // asked: pass(1000) moves it by 1003.
  for (let round = 0; round < 3; round++) {
    TestBed.tick();
    await vi.advanceTimersByTimeAsync(1);
  }
}

export function dialogTexts(): string[] {
  return [...document.querySelectorAll('mat-dialog-container')].map((dialog) => dialog.textContent);
}

export function buttonNamed(name: string): HTMLButtonElement | undefined {
  // An aria-label outranks the text, and the whole trimmed name must match; the first such button
  // in the page wins.
  return [...document.querySelectorAll('button')].find(
    (button) => (button.ariaLabel ?? button.textContent).trim() === name,
  );
}

export async function press(name: string): Promise<void> {
  const button = buttonNamed(name);
  if (!button) throw new Error(`No button "${name}" in: ${dialogTexts().join(' | ')}`);
  button.click();
  await pass();
}

/** A counter with every kind of card method, on a fake clock. Each call to the back-end waits for the test's answer. */
export function openCardCounter(...providers: Provider[]) {
  const sent: HeldCall[] = [];
  // Records the call at once, even if nobody subscribes. The replaying subject keeps an answer for
  // a late subscriber.
  const send = (call: BackendCall) => {
    const query = Object.fromEntries(new URLSearchParams(call.path.split('?')[1]));
    const outcome = new ReplaySubject<CallOutcome>();
    sent.push({ ...call, query, outcome });
    return outcome;
  };
  const seen = { toasts: [] as string[], reports: [] as string[], triggers: [] as string[], lockHolds: 0 };
  const hold = () => {
    // Goes back to 0 once each hold has been released, so a higher count at the end shows a hold
    // left behind.
    seen.lockHolds++;
    return () => seen.lockHolds--;
  };
  const processTransactionActions = (_sale: unknown, _ids: unknown, [trigger]: TriggerAction[]) =>
    seen.triggers.push(TriggerAction[trigger].replace('PAYMENT_PROCESSOR_', ''));
  // Later providers win in Angular, so the fakes listed last replace whatever a test passes in for
  // the same tokens.
  TestBed.configureTestingModule({
    providers: [
      WIDGET_PROVIDERS,
      providers,
      { provide: HttpServiceProvider, useValue: { send } },
      { provide: LockHolds, useValue: { hold } },
      { provide: ActionsProvider, useValue: { processTransactionActions } },
      { provide: ToastProvider, useValue: { toast: (text: string) => seen.toasts.push(text) } },
      { provide: EmailServiceProvider, useValue: { sendLog: (text: string) => seen.reports.push(text) } },
    ],
  });
  const shop = openShop();
  const factory = TestBed.inject(ModelFactory);
  const state = TestBed.inject(StateProvider);
  state.currentViewSize = ViewSize.LG;
  state.PaymentProcessors = fillAll(factory.createPaymentProcessor, [
    { Id: 1, PaymentProcessorId: 'other' },
    { Id: 2, PaymentProcessorId: OwnPayProcessorId },
  ]);
  const method = (PaymentMethodId: string, fields: object) =>
    filled(factory.createPaymentMethod(), { PaymentMethodId, ...fields });
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] });
  onTestFinished(() => void vi.useRealTimers());

  // Matches a part of the path, so 'Connect' also finds ConnectStart; with no action it returns
  // every call.
  const calls = (action = '') => sent.filter(({ path }) => path.includes(action));
  return {
    state,
    seen,
    calls,
    payments: TestBed.inject(PaymentService),
    sale: (fields: object = {}) => shop.sale([], { TransactionId: 'sale-1', ...fields }),
    methods: {
      cash: method('cash', {}),
      other: method('other', { Processor: linkTo('other') }),
      unknown: method('unknown', { Processor: linkTo('gone') }),
      ownPay: method('own', { Processor: linkTo(OwnPayProcessorId) }),
      online: method('online', { Processor: linkTo(OwnPayProcessorId), EcommerceRegisterId: 'web' }),
      stripe: method('stripe', { StripeUserId: 'acct_1' }),
    },

    /** Answers the latest call of the action; with null, its reply is lost. */
    async answer(this: void, action: string, reply: unknown): Promise<void> {
      const call = calls(action).at(-1);
      if (!call) throw new Error(`${action} was not called`);
      call.outcome.next(reply === null ? NOT_REACHED : outcomeOfReply(reply, 'POST'));
      call.outcome.complete();
      await pass();
    },

    async notify(this: void, notice: object = {}): Promise<void> {
      // The defaults fit the sale that sale() makes and the current request. Fields of the notice
      // replace them, such as success: false for a refusal.
      state.PaymentAuthorization.next({ paymentRef: 'sale-1', requestRef: state.requestRef, success: true, ...notice });
      await pass();
    },
  };
}

/** Starts the attempt. The returned record follows it. */
export async function start(attempt: Observable<PaymentResult>) {
  const seen: { result?: PaymentResult; ended: boolean } = { ended: false };
  const subscription = attempt.subscribe({
    next: (result) => (seen.result = result),
    complete: () => (seen.ended = true),
  });
  await pass();
  // The same object is returned, not a copy, so results that arrive later still show up in it.
  // After drop, nothing more is recorded.
  return Object.assign(seen, { drop: () => subscription.unsubscribe() });
}
