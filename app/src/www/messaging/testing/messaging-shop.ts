/*
 * Opens a shop in memory for the messaging tests. It fills the state with a company, three users,
 * a store and a register, and replaces the back-end call, the toasts and the yes/no dialog with
 * fakes that write into arrays. A test queues replies, sends something and then reads what was
 * collected. The arrays are new with each call, so no test sees what another one left.
 */
import { TestBed } from '@angular/core/testing';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { type ToastRef, ToastProvider } from '@core/dialogs/toast-provider';
import type { BackendCall } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { StateProvider } from '@core/state/state-provider';
import { Utilities } from '@core/utilities/utilities';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { line } from '@model/transaction/testing/shop';
import { coreTestProviders } from '@www/testing/test-session';
import { defer, NEVER, of, Subject } from 'rxjs';
import { vi } from 'vitest';

type Fields = Record<string, unknown>;

/**
 * The first phone is not enabled for texts, so finding 0491 570 006 proves that the flag is
 * respected.
 */
export const ALICE = {
  Id: 7,
  ContactId: 'alice',
  FirstName: 'Alice',
  Email: 'alice@example.com',
  Phones: JSON.stringify([
    { Number: '0299990000', EnableTextMessage: false },
    { Number: '0491 570 006', EnableTextMessage: true },
  ]),
};

/** A store whose posts, toasts and questions are collected. The back-end answers with `replies`, and then with `{}`. */
export function openMessagingShop() {
  // Has to come before the first inject, after which the test module can no longer be configured.
  TestBed.configureTestingModule({ providers: coreTestProviders() });
  const factory = TestBed.inject(ModelFactory);
  const state = TestBed.inject(StateProvider);
  const company = (state.Company = Object.assign(factory.createCompany(), { PrePaidTextMessageBalance: 10 }));
  const store = (state.Store = Object.assign(factory.createStore(), { Name: 'Quay Street', CountryCode: '61' }));
  // Sam has both an address and a phone, kim only a phone, and the third user neither, which
  // covers the refusals for staff.
  company.Users = [
    { UserId: 'sam', Email: 'sam@example.com', Phone: '0400111222' },
    { UserId: 'kim', Phone: '0400333444' },
    { UserId: 'unreachable' },
  ].map((user) => filled(factory.createUser(), user));
  store.StoreUsers = company.Users.map((User) =>
    Object.assign(factory.createStoreUser(), { UserId: User.UserId, User }),
  );
  const register = (state.currentRegister = factory.createRegister());

  const posts: (Fields | undefined)[] = [];
  const replies: unknown[] = [];
  vi.spyOn(TestBed.inject(HttpServiceProvider), 'send').mockImplementation(({ body }: BackendCall) =>
    defer(() => {
      // A copy is kept, so later changes to the body do not reach the record. A call without a
      // body is still counted, as undefined.
      posts.push(body ? Utilities.getObjectCopy(body as Fields) : undefined);
      // The length is tested, not the reply, so a queued null is really answered as null.
      return of({ kind: 'answered' as const, reply: replies.length ? replies.shift() : {} });
    }),
  );

  const toasts: string[] = [];
  for (const kind of ['toast', 'toastError'] as const) {
    vi.spyOn(TestBed.inject(ToastProvider), kind).mockImplementation(
      (text: string, _action?: string, duration?: number) => {
        // What only tells that something is under way stays until it is replaced.
        if (duration !== 0) toasts.push(text);
        return { onAction: () => NEVER, dismiss: () => undefined } as Partial<ToastRef> as ToastRef;
      },
    );
  }

  const questions: { title: string; answer: (yes?: boolean) => void }[] = [];
  vi.spyOn(TestBed.inject(DialogProvider), 'showYesNo').mockImplementation((title) => {
    const answers = new Subject<boolean | undefined>();
    // The test answers when it chooses. An answer given before anyone subscribes is lost.
    questions.push({ title, answer: (yes) => answers.next(yes) });
    return answers;
  });

  // The given fields replace the defaults whole: a Customer with only an id has nothing of
  // Alice's.
  const sale = (fields: object = {}) =>
    filled(factory.createTransaction(), {
      TransactionId: 'sale-1',
      Customer: ALICE,
      TransactionDetails: [line(5, {}, { CategoryId: 'clean', ProgressTracking: true, CollectionTracking: true })],
      ...fields,
    });

  return { factory, state, company, store, register, posts, replies, toasts, questions, sale };
}

export type MessagingShop = ReturnType<typeof openMessagingShop>;
