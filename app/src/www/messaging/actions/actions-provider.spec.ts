/*
 * Checks which automated actions run for an event, in what order and at what time. The real
 * `ActionsProvider` works on a made-up shop under a fake clock, so pauses and waits pass only when
 * a test advances the time. Printing is replaced by spies that write to `done`, while mails,
 * questions and toasts are collected by the shop. A typical test adds actions, starts a run,
 * answers its questions, lets the timers go and then compares these records.
 */
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { DesktopBridge } from '@core/desktop/desktop-bridge';
import type { DesktopChannel } from '@core/desktop/desktop-channel';
import { TransactionType } from '@core/state/transaction-type';
import { dayjs } from '@core/utilities/dates';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import { fillAll, filled } from '@model/entity';
import { ActionType } from '@model/templates/action';
import { TriggerAction } from '@model/templates/trigger-action';
import { line } from '@model/transaction/testing/shop';
import type { Transaction } from '@model/transaction/transaction';
import { TransactionStatusCode } from '@model/transaction/transaction-status';
import { environment } from '@www/environments/environment';
import { PrintServiceProvider } from '@www/print/print-service-provider';
import { of } from 'rxjs';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { ALICE, type MessagingShop, openMessagingShop } from '../testing/messaging-shop';
import { ActionsProvider } from './actions-provider';

const { OPENDRAWER, PRINT, EMAIL, TEXTMESSAGE, MARKALLDONE, MARKALLCOLLECTED, SENDHTTPREQUEST } = ActionType;
const { All, Invoice, Quote, Booking, PickupDelivery, DropDelivery } = TransactionType;
/**
 * For a drop delivery, send-at code 1 counts from the delivery time.
 */
const BY_DELIVERY = { TransactionType: DropDelivery, ActionEvent: 1 };
/**
 * The day is padded to two digits, as ISO dates need: `day(1)` gives 2026-03-01T00:00:00.000Z.
 */
const day = (date: number) => `2026-03-${String(date).padStart(2, '0')}T00:00:00.000Z`;

let shop: MessagingShop;
let actions: ActionsProvider;
/**
 * What happened, in order: print jobs by their method's name, "over" for the end of a run, and
 * what single tests add.
 */
let done: string[];

/**
 * The id is the row's index as text, so the first action of a test is '0'. Unless `fields` says
 * otherwise, the action points at template 't' and keeps the factory's trigger, which has to be
 * the one that `run` fires.
 */
function add(Type: ActionType, fields: object = {}, options: object = {}): void {
  const ActionId = String(shop.store.Actions.length);
  const row = { ActionId, Name: ActionType[Type], Type, RecipientId: 't', ExtraData: JSON.stringify(options) };
  shop.store.Actions.push(filled(shop.factory.createAction(), { ...row, ...fields }));
  shop.register.RegisterActions.push(ActionId);
}

/**
 * Returns what the provider returns: whether the caller still has to save the sale.
 */
function run(sale: Transaction = shop.sale(), silent = false): boolean {
  const onDone = () => done.push('over');
  const triggers = [TriggerAction.ADD_NEW_TRANSACTION];
  return actions.processTransactionActions(sale, shop.register.RegisterActions, triggers, { silent, onDone });
}

beforeEach(() => {
  // Now is the start of 1 March, so a mail without any delay or base time is dated `day(1)`.
  vi.useFakeTimers({ now: new Date(day(1)) });
  shop = openMessagingShop();
  const { store, factory } = shop;
  store.PrintTemplates = [filled(factory.createPrintTemplate(), { PrintTemplateId: 't' })];
  store.EmailTemplates = [filled(factory.createEmail(), { EmailTemplateId: 't', Template: 'Mail' })];
  actions = TestBed.inject(ActionsProvider);
  done = [];
  const printing = TestBed.inject(PrintServiceProvider);
  for (const job of ['printTransaction', 'printClosureReport', 'openDrawer'] as const) {
    // The spies keep the real print service from running and leave its method's name instead.
    vi.spyOn(printing, job).mockImplementation(() => void done.push(job));
  }
});

afterEach(() => {
  vi.useRealTimers();
  // The environment is one object shared by all tests, so a change to it would leak into the next
  // one.
  environment.isDesktopApp = false;
});

describe('a run over a transaction', () => {
  it('goes in strict order, with a pause after the printer, and ends only after the marking', async () => {
    add(OPENDRAWER);
    add(PRINT, { Confirmation: true });
    // Not part of this run, because its trigger is another one. The id 'deleted' below has no
    // action and is dropped too.
    add(PRINT, { TriggerAction: TriggerAction.PAYMENT });
    add(MARKALLDONE);
    shop.register.RegisterActions.unshift('deleted');
    const sale = shop.sale();
    actions.allActionsProcessed.subscribe(({ IsDone }) => done.push(`done: ${IsDone}`));

    // An unconfirmed marking changes the sale in memory only, so the caller is told to save it.
    expect(run(sale)).toBe(true);
    await vi.advanceTimersByTimeAsync(499);
    // One millisecond before the pause after the drawer ends, the next action has not yet asked
    // its question.
    expect([done, shop.questions]).toEqual([['openDrawer'], []]);
    await vi.advanceTimersByTimeAsync(60_000);
    // However long the question stays open, the run waits for its answer.
    expect(shop.questions).toMatchObject([{ title: 'Confirm "PRINT"' }]);
    shop.questions[0].answer(true);
    await vi.advanceTimersByTimeAsync(499);
    expect(sale.IsDone).toBe(false);
    // 499 + 51 = 550 ms: the pause of 500 ms after printing, then the 50 ms that close a run.
    await vi.advanceTimersByTimeAsync(51);
    // `allActionsProcessed` emits before `onDone` is called, and by then the sale is marked.
    expect(done).toEqual(['openDrawer', 'printTransaction', 'done: true', 'over']);
  });

  it('asks nothing over the PIN pad, but once somebody has the counter again', async () => {
    const router = TestBed.inject(Router);
    // Empty routes are enough, since `ActionContext` looks only at the router's address and
    // whether it is navigating.
    router.resetConfig(['pin', 'cart'].map((path) => ({ path, children: [] })));
    const open = (path: string) => router.navigateByUrl(path, { skipLocationChange: true });
    add(PRINT, { Confirmation: true });
    await open('/pin');
    run();
    await vi.advanceTimersByTimeAsync(60_000);
    expect(shop.questions).toEqual([]);
    await open('/cart');
    await vi.advanceTimersByTimeAsync(100);
    expect(shop.questions).toHaveLength(1);

    // The lock closes it unanswered.
    shop.store.StoreId = 'main';
    // A question closed without an answer is repeated only while the same store is open, which is
    // told by its `StoreId`. Hence the id set above.
    run();
    await vi.advanceTimersByTimeAsync(100);
    shop.questions[1].answer(undefined);
    // The PIN pad opens within the 500 ms that `confirm` waits before it asks again, so the
    // repeated question is held back until the cart is open.
    await open('/pin');
    await vi.advanceTimersByTimeAsync(60_000);
    expect(shop.questions).toHaveLength(2);
    await open('/cart');
    await vi.advanceTimersByTimeAsync(100);
    expect(shop.questions).toHaveLength(3);
  });

  it('saves a confirmed marking before the next step, and does not ask about what is done already', async () => {
    add(MARKALLCOLLECTED, { Confirmation: true });
    // The same marking twice: after the first one there is nothing left for the second to do, so
    // it must not ask.
    add(MARKALLCOLLECTED, { Confirmation: true });
    add(PRINT);
    const sale = shop.sale();
    vi.spyOn(sale, 'saveWithOutcome').mockImplementation(() => {
      // Notes the state at the moment of saving, which proves that the marking came first.
      done.push(`saved, collected: ${sale.IsCollectedByCustomer}`);
      return Promise.resolve({ kind: 'answered', reply: null });
    });

    // False, because a confirmed marking is saved by the run itself and not by its caller.
    expect(run(sale)).toBe(false);
    shop.questions[0].answer(true);
    await vi.runAllTimersAsync();
    expect(done).toEqual(['saved, collected: true', 'printTransaction', 'over']);
    expect(shop.questions).toHaveLength(1);
  });

  it('goes on after a refusal, a failure and a missing template', async () => {
    add(PRINT, { Confirmation: true });
    add(OPENDRAWER);
    for (const type of [EMAIL, TEXTMESSAGE, SENDHTTPREQUEST]) add(type, { RecipientId: 'deleted' });
    // Replaces the spy from the setup, so "openDrawer" is not noted here. The error must not keep
    // `onDone` from being called.
    vi.spyOn(TestBed.inject(PrintServiceProvider), 'openDrawer').mockImplementation(() => {
      throw new Error('No drawer');
    });

    for (const silent of [true, false]) {
      run(shop.sale(), silent);
      shop.questions.at(-1)?.answer(false);
      await vi.runAllTimersAsync();
      // Three toasts, one each for the mail, the text message and the request without a template;
      // a silent run shows none of them.
      expect(shop.toasts.filter((toast) => toast.includes('was skipped'))).toHaveLength(silent ? 0 : 3);
    }
    expect(done).toEqual(['over', 'over']);
  });

  // Outsourcing status 1 asks for a sale with an `OutsourcedStoreId`, 0 for one without. A payment
  // filter needs at least one payment that counts as the given method.
  it.each([
    [{ TransactionType: Quote }, {}, false],
    [{ TransactionType: Quote }, { TransactionType: Quote }, true],
    [{ OutsourcingStatus: 1 }, {}, false],
    [{ OutsourcingStatus: 0 }, { OutsourcedStoreId: 'plant' }, false],
    [{ OutsourcingStatus: 1 }, { OutsourcedStoreId: 'plant' }, true],
    [{ PaymentMethodId: 'cash' }, { Payments: [{ PaymentMethodId: 'card', Amount: 5 }] }, false],
    [{ PaymentMethodId: 'cash' }, { Payments: [{ PaymentMethodId: 'cash', Amount: 5 }] }, true],
    [{ PaymentMethodId: 'cash' }, { Payments: [{ PaymentMethodId: 'their card', Amount: 5 }] }, false],
    [{ PaymentMethodId: 'cash' }, { Payments: [{ PaymentMethodId: 'their cash', Amount: 5 }] }, true],
  ])('with the filter %j and the sale %j opens the drawer: %s', async (options, sale, opens) => {
    // Two methods belong to another store. A payment by that store's "Cash" passes the filter for
    // this store's "Cash", while its "Card" does not.
    const methods = [
      { PaymentMethodId: 'cash', StoreId: 'here', Name: 'Cash' },
      { PaymentMethodId: 'their card', StoreId: 'there', Name: 'Card' },
      { PaymentMethodId: 'their cash', StoreId: 'there', Name: 'Cash' },
    ];
    Object.assign(shop.store, { StoreId: 'here', PaymentMethods: fillAll(shop.factory.createPaymentMethod, methods) });
    add(OPENDRAWER, {}, options);
    run(shop.sale(sale));
    await vi.runAllTimersAsync();
    expect(done.includes('openDrawer')).toBe(opens);
  });

  // Where `SEND_AT` has no entry for the type and code, as for a quote with code 2, the mail
  // counts from now, which is day 1. Both codes of a drop delivery lead to the delivery time.
  it.each([
    [All, 1, 1],
    [Invoice, 0, 1],
    [Invoice, 1, 10],
    [Invoice, 2, 11],
    [Quote, 1, 12],
    [Quote, 2, 1],
    [Booking, 1, 11],
    [PickupDelivery, 1, 13],
    [PickupDelivery, 2, 14],
    [DropDelivery, 1, 14],
    [DropDelivery, 2, 14],
  ])('for type %i and send-at code %i mails on day %i', async (type, ActionEvent, date) => {
    add(EMAIL, {}, { TransactionType: type, ActionEvent });
    const sale = shop.sale({ TransactionDetails: [line(5, { BookingDateTime: day(11) }, { ProgressTracking: true })] });
    // The times fall on different days, so the mail's date tells which one was used; the two
    // booking dates share day 11. `All` is a filter rather than the type of a sale, so an invoice
    // takes its place.
    Object.assign(sale, {
      TransactionType: type === All ? Invoice : type,
      DueDateTime: dayjs(day(10)),
      BookingDateTime: dayjs(day(11)),
      ExpirationDateTime: dayjs(day(12)),
      PickupDateTime: dayjs(day(13)),
      DeliveryDateTime: dayjs(day(14)),
    });
    run(sale);
    await vi.runAllTimersAsync();
    expect(shop.posts).toMatchObject([{ DateToSend: day(date) }]);
  });

  // One day before 11 March is 10 March. One day before 1 March 20:00 is already past, and without
  // an appointment there is nothing to count from, so neither is mailed.
  it.each([
    ['next week', day(11), day(10)],
    ['in less than a day', '2026-03-01T20:00:00.000Z', undefined],
    ['at no time yet', null, undefined],
  ])('reminds the day before of an appointment %s', async (_, BookingDateTime, date) => {
    add(EMAIL, {}, { TransactionType: Booking, ActionEvent: 1, Delay: { Days: -1 } });
    const TransactionDetails = [line(5, { BookingDateTime }, { ProgressTracking: true })];
    run(shop.sale({ TransactionType: Booking, TransactionDetails }));
    await vi.runAllTimersAsync();
    expect(shop.posts.map((post) => post?.['DateToSend'])).toEqual(date ? [date] : []);
  });

  // Without a due date the goods are never late, so a mail one day after it is dropped. Without a
  // delay it is no such reminder, and after a payment it counts as a follow-up, so both of these
  // go out.
  it.each([
    ['late', TriggerAction.ADD_NEW_TRANSACTION, { Days: 1 }, 0],
    ['due today', TriggerAction.ADD_NEW_TRANSACTION, {}, 1],
    ['a pleasure', TriggerAction.PAYMENT, { Days: 1 }, 1],
  ])('of goods without a due date, a mail that they are %s goes out: %s', async (_, TriggerAction, Delay, count) => {
    add(EMAIL, { TriggerAction }, { TransactionType: Invoice, ActionEvent: 1, Delay });
    // `run` would fire the trigger for a new transaction, so the row's own trigger is passed here.
    actions.processTransactionActions(shop.sale(), ['0'], [TriggerAction]);
    await vi.runAllTimersAsync();
    expect(shop.posts).toHaveLength(count);
  });

  // With delivery on 10 March at noon, a delay of -1 day or a fixed hour of 8 lies before it and
  // announces a van that has already come. One day later is 11 March, when the shop may ask how it
  // was. A mail upon completion is dropped only if it has a delay, as it then reminds of goods
  // still waiting.
  it.each([
    ['order is late, for an invoice', {}, { TransactionType: Invoice, ActionEvent: 1 }, 0],
    ['goods still wait', { TriggerAction: TriggerAction.TRANSACTION_DONE }, { Delay: { Days: 7 } }, 0],
    ['order is ready', { TriggerAction: TriggerAction.TRANSACTION_DONE }, {}, 1],
    [
      'shop says thank you',
      { TriggerAction: TriggerAction.ALL_ITEMS_COLLECTION },
      { TransactionType: Invoice, ActionEvent: 1 },
      1,
    ],
    ['van comes tomorrow', {}, { ...BY_DELIVERY, Delay: { Days: -1 } }, 0],
    ['van comes today', {}, { ...BY_DELIVERY, Delay: { FixedHour: 8 } }, 0],
    ['shop asks how it was', {}, { ...BY_DELIVERY, Delay: { Days: 1 } }, 1],
    ['shop says thank you', { TriggerAction: TriggerAction.ALL_ITEMS_COLLECTION }, BY_DELIVERY, 1],
  ])('once all is handed over, a mail that the %s goes out: %s', async (_, fields, options, count) => {
    add(EMAIL, fields, options);
    const TransactionStatuses = [{ Status: TransactionStatusCode.COLLECTEDBYCUSTOMER }];
    const times = { DueDateTime: day(10), DeliveryDateTime: '2026-03-10T12:00:00.000Z' };
    // The sale takes over the action's transaction type where one is given, so the type filter
    // cannot be what stops a mail.
    const sale = shop.sale({ ...options, ...times, TransactionStatuses });
    actions.processTransactionActions(sale, ['0'], [shop.store.Actions[0].TriggerAction]);
    await vi.runAllTimersAsync();
    expect(shop.posts).toHaveLength(count);
  });
});

it('asks all the questions of a closure at once', () => {
  const fields = { TriggerAction: TriggerAction.REGISTER_CLOSURE, Confirmation: true };
  shop.store.EmailTemplates[0].Recipient = 'owner@example.com';
  add(PRINT, fields);
  // Its template is missing, so it is passed over without a question: three actions, two
  // questions.
  add(PRINT, { ...fields, RecipientId: 'deleted' });
  add(EMAIL, fields);

  actions.processRegisterClosureActions(shop.factory.createRegisterClosure());
  expect(shop.questions).toHaveLength(2);
  // Answers the mail's question while the one for the print is still open. The mail leaves at once
  // and nothing is printed, because no action of a closure waits for another.
  shop.questions[1].answer(true);
  expect([done, shop.posts]).toMatchObject([[], [{ Recipient: 'owner@example.com' }]]);
});

describe('an API request', () => {
  const sendSync = vi.fn<DesktopChannel['sendSync']>();

  async function send(): Promise<void> {
    // The name holds characters with a meaning in addresses, JSON or headers, a line break, and
    // two letters beyond ASCII, of which only "é" is in Latin-1.
    run(shop.sale({ Customer: { ...ALICE, FirstName: 'A"&x=#\r\nBé’' } }));
    await vi.runAllTimersAsync();
  }

  beforeEach(() => {
    // The same placeholder stands in the address, the body and a header, so one value shows all
    // three encodings.
    const template = {
      HttpRequestTemplateId: 't',
      Name: 'Courier',
      RequestType: 'POST',
      Template: 'https://courier.example/jobs?name={FirstName}',
      RequestBody: '{"name":"{FirstName}"}',
      RequestHeaders: '[{"Key":"X-Name","Value":"{FirstName}"}]',
    };
    shop.store.HttpRequestTemplates = [filled(shop.factory.createHttpRequestTemplate(), template)];
    add(SENDHTTPREQUEST);
    // Takes the place of the desktop shell. The shared `sendSync` is reset for each test, so calls
    // and prepared answers do not carry over.
    const channel = { sendSync: sendSync.mockReset(), send: vi.fn(), on: vi.fn() };
    vi.spyOn(TestBed.inject(DesktopBridge), 'channel', 'get').mockReturnValue(channel);
  });

  it('encodes each value for its place, and reports success only when the shell does', async () => {
    environment.isDesktopApp = true;
    // The shell reports an error as a text, which is truthy too, so only a real `true` may count
    // as success.
    sendSync.mockReturnValueOnce(true).mockReturnValueOnce('Error: invalid address');
    await send();
    await send();

    // The address is percent-encoded throughout. The body gets JSON escapes for the quote and the
    // line break. In the header the line break becomes a space and "’" is percent-encoded, while
    // "é" stays.
    expect(sendSync).toHaveBeenCalledWith({
      name: 'POST',
      payload: [
        'https://courier.example/jobs?name=A%22%26x%3D%23%0D%0AB%C3%A9%E2%80%99',
        '{"name":"A\\"&x=#\\r\\nBé’"}',
        '[{"Key":"X-Name","Value":"A\\"&x=# Bé%E2%80%99"}]',
      ],
    });
    // The request that left brings two toasts, one for the request and one for the action; the
    // failed one brings only its own.
    expect(shop.toasts).toEqual([
      '"Courier" request sent successfully.',
      'SENDHTTPREQUEST processed successfully.',
      '"Courier" request could not be sent. Check its API template.',
    ]);
  });

  it('gives way to one notice in the web build', async () => {
    vi.spyOn(TestBed.inject(UtilitiesProvider), 'getAppDownloadUrl').mockReturnValue(of('https://download.example'));
    await send();
    await send();
    expect(sendSync).not.toHaveBeenCalled();
    // Two runs, but a single notification: the second does not add another.
    expect(shop.state.notifications).toMatchObject([{ Header: 'Use desktop version to send API requests' }]);
  });
});
