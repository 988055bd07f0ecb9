/*
 * Tests the batch actions on orders from a shop fixture, with HTTP, offline storage, the payment
 * processor and the toasts replaced by spies. Most tests act through BatchActionsService and then
 * compare what was charged, what was posted and what the user was told. The customer rules of a
 * selection are plain functions and are tested without those spies.
 */
import { TestBed } from '@angular/core/testing';
import { InterruptedWork } from '@core/dialogs/interrupted-work';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { StorageProvider } from '@core/storage/storage-provider';
import { ContactType } from '@model/contact/contact-type';
import { filled } from '@model/entity';
import { TriggerAction } from '@model/templates/trigger-action';
import { CUSTOMER, line, openShop } from '@model/transaction/testing/shop';
import { ActionsProvider } from '@www/messaging/actions/actions-provider';
import { PaymentResult, PaymentResultStatus } from '@www/payments/charging/payment-result';
import { PaymentService } from '@www/payments/charging/payment-service';
import { PaymentGate } from '@www/payments/gate/payment-gate';
import { StoredVersions } from '@www/payments/gate/stored-versions';
import { firstValueFrom, of } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { BatchActionsService } from './batch-actions-service';
import { billedCustomer, commonPayer } from './selection-customer';

/**
 * The status is what each charge will report, success unless a test asks for something else. It
 * must be given here or mocked again before the batch call, since the result is built once.
 */
function setUp(status = PaymentResultStatus.Success) {
  const shop = openShop();
  vi.spyOn(TestBed.inject(StorageProvider), 'saveOfflineToSync').mockReturnValue(of({}));
  vi.spyOn(TestBed.inject(StoredVersions), 'glance').mockResolvedValue(null);
  // These rights are getters, so they are spied on with 'get'; both are granted to keep a missing
  // right from being the reason for a refusal.
  for (const right of ['mayMarkPaid', 'mayRefund'] as const)
    vi.spyOn(TestBed.inject(PaymentGate), right, 'get').mockReturnValue(true);
  // Both kinds of toast end up in one list, by text only and in the order shown, so an exact
  // comparison also proves that nothing else was said.
  const toasts: string[] = [];
  for (const kind of ['toast', 'toastError'] as const) {
    vi.spyOn(TestBed.inject(ToastProvider), kind).mockImplementation((text: string) => toasts.push(text) as never);
  }
  return {
    ...shop,
    /** A stored one. */
    sale: (lines: object[], fields: object = {}) => shop.sale(lines, { Id: 1, ...fields }),
    toasts,
    batch: TestBed.inject(BatchActionsService),
    send: vi.spyOn(TestBed.inject(HttpServiceProvider), 'send').mockReturnValue(of({ kind: 'answered', reply: [] })),
    charge: vi
      .spyOn(TestBed.inject(PaymentService), 'processPayment')
      .mockReturnValue(of(PaymentResult.create(status, '', 'ref'))),
  };
}

// The first order owes 10.1 and the second 25.2 less the 5 already paid, so 20.2; the processor
// sees a single charge of 30.3, and each order gets a payment row over its own part.
it('charges the rounded sum once, and posts only the new rows', async () => {
  const { batch, sale, cash, charge, send } = setUp();
  const open = sale([line(10.1, { Id: 1 }, { CollectionTracking: true })], { Id: 1 });
  const partPaid = sale([line(25.2, { Id: 2 })], {
    Id: 2,
    Payments: [{ Id: 9, Amount: 5 }],
    TransactionStatuses: [{ TransactionStatusId: 's', Status: 70 }],
  });

  await firstValueFrom(batch.markPaid([open, partPaid], cash, { invoiceId: 'inv' }));

  expect(charge.mock.calls).toEqual([['Inv-S: inv', cash, 30.3, undefined]]);
  const [first, second] = [open, partPaid].map(({ TransactionId }) => ({ TransactionId }));
  const body = {
    Payments: [
      { ...first, Amount: 10.1, ProcessorRef: 'ref' },
      { ...second, Amount: 20.2 },
    ],
    Statuses: [
      { ...first, Status: 70 },
      { ...second, Status: 140 },
    ],
    TransactionIds: ['W1', 'W2'],
  };
  // Arrays inside toMatchObject must have the same length, so the stored payment 9 or the stored
  // status 's' would fail the test if it were posted again.
  expect(send.mock.calls).toMatchObject([[{ path: 'batch/MarkPaid?invoiceId=inv', body }]]);
});

it('changes nothing when the payment fails or would claim points', async () => {
  const { batch, sale, cash, points, charge, send, toasts } = setUp(PaymentResultStatus.Fail);
  const sales = [sale([line(10)])];
  points.LoyaltyPointClaimRatio = 100;

  // The elements are awaited one after the other, which fixes the order of the toasts. Points are
  // refused before the processor is called and cash fails at the processor, hence one charge and
  // no post. The order still owes 10 because payments are added only after a successful charge.
  expect([
    await firstValueFrom(batch.markPaid(sales, points)),
    await firstValueFrom(batch.markPaid(sales, cash)),
  ]).toEqual([false, false]);
  expect(toasts).toEqual(['Cannot claim loyalty points upon batch payment.', 'Payment failed. Please try again.']);
  expect([charge.mock.calls.length, send.mock.calls.length, sales[0].TotalDue]).toEqual([1, 0, 10]);
});

it('sends debts that cancel out to no processor, and a negative total to none that refunds against a payment', async () => {
  const { batch, sale, factory, charge, send, toasts } = setUp();
  const stripe = filled(factory.createPaymentMethod(), { PaymentMethodId: 'stripe', StripeUserId: 'acct_1' });
  // The same line with quantity 1 and -1 gives one order that owes 10 and one that is owed 10.
  const [sold, returned] = [1, -1].map((Quantity) => sale([line(10, { Quantity })]));

  expect(await firstValueFrom(batch.markPaid([returned], stripe))).toBe(false);
  // Together the two come to 0, so the charge is left out, yet each order still needs its own
  // payment row of 10 or -10 to be settled.
  await firstValueFrom(batch.markPaid([sold, returned], stripe));

  expect(toasts).toEqual([expect.stringContaining('A card refund must be taken from Refund/Return')]);
  expect(charge).not.toHaveBeenCalled();
  expect(send.mock.calls).toMatchObject([[{ body: { Payments: [{ Amount: 10 }, { Amount: -10 }] } }]]);
});

it('leaves a warning for as long as cash is on no order yet', async () => {
  const { batch, sale, cash, charge, send } = setUp();
  charge.mockReturnValue(of(PaymentResult.create(PaymentResultStatus.Success)));
  const during = vi.spyOn(TestBed.inject(InterruptedWork), 'during');
  await firstValueFrom(batch.markPaid([sale([line(10, { Id: 1 })]), sale([line(20, { Id: 2 })])], cash));
  expect(during.mock.calls[0][0].text).toContain('while W1, W2 were being paid');
  // The order of the calls matters here: the warning must already be in place when the post goes
  // out, not just exist at some time.
  expect(during).toHaveBeenCalledBefore(send);
});

// W1 has no customer, so no credit payment can be added to it and it stays out of the body. W2 is
// paid with 20, which shows up as a credit row of -20.
it('pays by store credit only those that have a customer', async () => {
  const { batch, sale, credit, send, toasts } = setUp();
  await firstValueFrom(
    batch.markPaid([sale([line(10, { Id: 1 })]), sale([line(20, { Id: 2 })], { Customer: CUSTOMER })], credit),
  );

  expect(toasts).toEqual(['Skipped W1 - a store credit payment needs a customer.']);
  expect(send.mock.calls[0][0].body).toMatchObject({ TransactionIds: ['W2'], InStoreCredits: [{ Amount: -20 }] });
});

it('puts no order of another currency into a payment or on a bill', async () => {
  const { batch, sale, cash, charge, toasts, state } = setUp();
  const [ours, theirs] = ['main', 'north'].map((StoreId) => sale([line(10)], { StoreId }));
  // Only the second store gets another currency, so the order from 'north' is left out of the
  // payment, and the charge is 10 instead of 20.
  Object.assign(state.Company?.Stores[1] ?? {}, { CurrencyCode: 'EUR' });

  await firstValueFrom(batch.markPaid([ours, theirs], cash));

  expect(charge.mock.calls).toEqual([['Batch payment', cash, 10, undefined]]);
  expect(batch.billable([ours, theirs])).toEqual([ours]);
  // Paying and billing each report the skipped order, so the list is searched for the message
  // instead of being compared as a whole. The reason starts in lower case because it is joined to
  // the ids.
  expect(toasts).toContainEqual(expect.stringMatching(/^Skipped .* - the store that took it has another currency\.$/));
});

it("waits for each transaction's own actions, and saves one that they changed, or says that it could not", async () => {
  const { batch, sale, toasts } = setUp();
  const [changed, other] = [1, 2].map((Id) => sale([line(10, {}, { CollectionTracking: true })], { Id }));
  changed.markCollected();
  const actions = TestBed.inject(ActionsProvider);
  const steps: string[] = [];
  vi.spyOn(changed, 'submit').mockImplementation(() => Promise.resolve(null).finally(() => steps.push('save 1')));
  // The work ends in a later timer turn, so a caller that did not wait for onDone would show up as
  // a different order of steps. The return value is true only for ALL_ITEMS_COLLECTION, which just
  // the first order fires, so only that one is saved.
  vi.spyOn(actions, 'processAllRegisterTransactionActionsByTrigger').mockImplementation((trigger, acted, onDone) => {
    setTimeout(() => {
      acted.Notes = 'Marked';
      steps.push(`${TriggerAction[trigger]} ${acted.Id}`);
      onDone?.();
    });
    return trigger === TriggerAction.ALL_ITEMS_COLLECTION;
  });

  await firstValueFrom(batch.runCollectionActions([changed, other]));

  expect(steps).toEqual(['ALL_ITEMS_COLLECTION 1', 'ITEM_COLLECTION 1', 'save 1', 'ITEM_COLLECTION 2']);
  expect(toasts).toEqual([expect.stringContaining('could not be saved')]);
  // The mocked action had set the notes to 'Marked'. As the save gave null, the order is filled
  // again from the copy taken before the actions ran.
  expect(changed.Notes).toBe('');
});

it('bills the current group only for its own transactions, and has a payer only for one customer', () => {
  const { factory, sale } = openShop();
  const hotel = filled(factory.createContact(), { ContactId: 'hotel', ContactType: ContactType.Group });
  const guest = sale([], { Customer: { ContactId: 'guest', ContactGroupId: 'hotel' } });
  const stranger = sale([], { Customer: CUSTOMER });
  // This order carries the group itself although its customer is the same as the stranger's, so it
  // counts as the hotel's own.
  const formerGuest = sale([], { Customer: CUSTOMER, CustomerGroupContactId: 'hotel' });

  expect(billedCustomer([guest, formerGuest], hotel)).toBe(hotel);
  // One order from outside the group is enough to keep the hotel off the bill; the customer of the
  // first order is taken instead.
  expect(billedCustomer([stranger, guest], hotel)?.ContactId).toBe('al');
  expect(commonPayer([stranger, formerGuest], hotel)?.ContactId).toBe('al');
  expect(commonPayer([stranger, guest], hotel)).toBeNull();
});

it('leaves out orders whose goods have all had a step that may be taken once', () => {
  const { batch, sale, toasts } = setUp();
  // Order 1 tracks progress on its first line only, order 2 on both. Recording the step on the
  // first line therefore uses it up for order 1, while order 2 still has a line to go.
  const [pressed, partPressed] = [1, 2].map((Id) =>
    sale([line(10, { Id }, { ProgressTracking: true }), line(5, {}, { ProgressTracking: Id === 2 })], { Id }),
  );
  for (const order of [pressed, partPressed]) order.TransactionDetails[0].addProcess(50, '', 1, 'sam', 'press');

  expect(batch.workable([pressed, partPressed], 'press')).toEqual([partPressed]);
  expect(toasts).toEqual([expect.stringContaining('this step can be used only once')]);
  // Without a label there is no step that could be used up, so the same order is let through.
  expect(batch.workable([pressed], '')).toEqual([pressed]);
});
