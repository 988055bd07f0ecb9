/*
 * These browser tests void real order objects against a test backend, with the payment service
 * replaced by a mock, so what is asserted is the rows stored, the toasts shown and how often the
 * card was refunded. A test opens the counter, builds a sale with `paidBy`, starts the void
 * without awaiting it, answers the dialog by its button, then awaits the outcome. Where another
 * till interferes, the test first waits for the dialog, so that the change falls between the first
 * reading of the sale and the cashier's answer.
 */
import { TestBed } from '@angular/core/testing';
import { fillAll } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { TransactionStatusCode } from '@model/transaction/transaction-status';
import { type PaymentResult, PaymentResultStatus } from '@www/payments/charging/payment-result';
import { PaymentService } from '@www/payments/charging/payment-service';
import { skipResendPauses } from '@www/testing/test-session';
import { defer, firstValueFrom, NEVER, type Observable, of } from 'rxjs';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openWorkroom, outcome } from '../testing/workroom';
import { cardPaymentsVoidWillNotRefund, refundOfferOf, wayToRefund } from './refund-offer';

/**
 * The exact name matters: by default a role query also accepts a part of the name, so a wrong
 * amount or a longer label could slip through.
 */
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
/**
 * The amount is part of the label, so pressing this button also checks that the offer came to the
 * full 19.50.
 */
const REFUND = 'Refund $19.50 and void';
/**
 * Every outcome carries the same reference, which the tests later look for in toasts and on the
 * counter transaction's payments.
 */
const result = (Status: PaymentResultStatus) => of({ Status, Ref: 'R-1' } as PaymentResult);

/**
 * Starts a workroom with payment methods of several kinds and hands back the refund mock and
 * `paidBy` beside what the workroom gives. Refunds succeed unless a test replaces the mock's
 * return value.
 */
async function openCounter() {
  const refund = vi.fn<() => Observable<PaymentResult>>(() => result(PaymentResultStatus.Success));
  const workroom = await openWorkroom({ provide: PaymentService, useValue: { processTransactionPayment: refund } });
  const { state, order } = workroom;
  const factory = TestBed.inject(ModelFactory);
  // The key matches the `PaymentProcessorId` registered on the next line. Through that processor A
  // and B become refundable; were the link or its `Id` different, `refundOfferOf` would offer
  // nothing for them.
  const Processor = JSON.stringify({ Key: 'own', Value: '[]' });
  state.PaymentProcessors = fillAll(factory.createPaymentProcessor, [{ Id: 2, PaymentProcessorId: 'own' }]);
  // A and B can be refunded here, Stripe is a card method that a void cannot refund because of its
  // `StripeUserId`, and Coins and Cheque have no processor at all.
  const methods = [
    { Name: 'A', Processor },
    { Name: 'B', Processor },
    { Name: 'Stripe', StripeUserId: 'acct' },
    { Name: 'Coins' },
    { Name: 'Cheque' },
  ];
  // The name doubles as the id, so the tests can write payments as pairs such as `['A', 9]` and
  // compare stored rows in the same form.
  state.Store?.PaymentMethods.push(
    ...fillAll(
      factory.createPaymentMethod,
      methods.map((method) => ({ ...method, PaymentMethodId: method.Name })),
    ),
  );
  // Counts on across calls, since some tests make several sales and their payment ids must not
  // collide.
  let lastPaymentId = 0;
  // Builds a sale from pairs of method id and amount; a negative amount stands for money that an
  // edit has given back. Anything but Coins and Cheque gets a processor reference, which is what
  // marks a payment as having gone through a processor.
  const paidBy = (...payments: (readonly [string, number])[]) => {
    const Payments = payments.map(([PaymentMethodId, Amount], index) => ({
      Id: ++lastPaymentId,
      PaymentMethodId,
      Amount,
      PaymentDateTime: new Date(),
      PaymentTaxes: [],
      PaymentCategories: [],
      ProcessorRef: ['Coins', 'Cheque'].includes(PaymentMethodId) ? '' : `P-${index}`,
    }));
    // The sale has a customer, so voiding it also reads the ledger rows; without one that request
    // would be skipped.
    return order({ customer: 'Ben Carter' }, { Payments });
  };
  return { ...workroom, refund, paidBy };
}

describe('voiding', () => {
  it('offers a refund only when one refund undoes all card payments', async () => {
    const { paidBy, state } = await openCounter();
    // Each case holds the payments, the total offered and the names of the card methods left
    // unrefunded. A with 5 and -2 offers 3, because a negative payment does not spoil the offer
    // but lowers what is held. A with 9 and Coins with -4 offers 5, since the coins handed out
    // come off the card. With -9 nothing is held, so there is neither an offer nor a name to warn
    // about.
    const cases = [
      [
        [
          ['A', 5],
          ['A', 4],
          ['Coins', 10.5],
        ],
        9,
        '',
      ],
      [
        [
          ['A', 5],
          ['B', 4],
        ],
        undefined,
        'A, B',
      ],
      [
        [
          ['A', 5],
          ['Stripe', 4],
        ],
        undefined,
        'A, Stripe',
      ],
      [
        [
          ['A', 5],
          ['A', -2],
        ],
        3,
        '',
      ],
      [[['Coins', 5]], undefined, ''],
      [
        [
          ['A', 9],
          ['Coins', -4],
        ],
        5,
        '',
      ],
      [
        [
          ['A', 9],
          ['Coins', -9],
        ],
        undefined,
        '',
      ],
    ] as const;
    for (const [payments, total, unrefunded] of cases) {
      const sale = await paidBy(...payments);
      const offer = refundOfferOf(sale, state.PaymentProcessors);
      // Both results come from the same offer: a method that is offered is left out of the
      // warning, so the two must agree.
      expect([offer?.total, cardPaymentsVoidWillNotRefund(sale, offer)]).toEqual([total, unrefunded]);
    }
  });

  it('names the way by which what it leaves on a card can be refunded, where that is open', async () => {
    const { paidBy } = await openCounter();
    // The first sale is paid in full with 9.50 and 10, so its total due is 0 and it can be
    // returned. The second has only 9 paid and must go the longer way through "Edit".
    const [inFull, deposit] = [await paidBy(['A', 9.5], ['B', 10]), await paidBy(['A', 5], ['B', 4])];
    const mayAll = { canRefund: true, canEditTransaction: true, canEditTransactionPayment: true };
    expect(wayToRefund(inFull, { canRefund: true })).toBe('To refund them, choose "Refund / Return" instead.');
    expect(wayToRefund(deposit, mayAll)).toMatch(
      /choose "Edit", press the bin under "Payments", then "Pay" and "On account"/,
    );
    // Takes away one right at a time. Without any one of the three the hint is empty, because it
    // would describe steps that this role cannot take.
    for (const right of Object.keys(mayAll)) expect(wayToRefund(deposit, { ...mayAll, [right]: false })).toBe('');
    // The status turns the sale into a layby, and the last step named changes from "On account" to
    // "Layby".
    deposit.addStatus(TransactionStatusCode.LAYBY);
    expect(wayToRefund(deposit, mayAll)).toMatch(/then "Pay" and "Layby"/);

    // These changes build on each other. The missing reference comes last, because from then on
    // the answer is empty whatever else holds.
    inFull.Confirmed = false;
    expect(wayToRefund(inFull, mayAll)).toMatch(/confirm the transaction, then choose "Refund \/ Return"/);
    inFull.Payments[0].ProcessorRef = undefined;
    expect(wayToRefund(inFull, mayAll), 'nothing to refund it by').toBe('');
  });

  it('refunds once, whether clicked twice or asked again from a stale list', async () => {
    const { service, paidBy, stored, refund, toasts } = await openCounter();
    const sale = await paidBy(['A', 19.5]);
    // The stale copy is read before the void and so knows nothing of it, like a list left open on
    // another screen.
    const [stale, list] = [await stored(sale), [sale]];
    // Both calls start before either is awaited. The first enters the transaction id as under way,
    // so the second gets null without opening a dialog, and one press answers them both.
    const voids = Promise.all([outcome(service.void(sale, list)), outcome(service.void(sale, list))]);
    await press(REFUND);
    expect(await voids).toEqual([sale, null]);
    // The counter transaction has been added to the list that was passed in, with the payment
    // negated and the refund's reference in place of the sale's own.
    expect(list[1]).toMatchObject({ IsVoided: true, Payments: [{ Amount: -19.5, ProcessorRef: 'R-1' }] });

    // The stale copy is turned away after the reload, but it is also brought up to date, so it
    // shows as voided from then on.
    expect([await outcome(service.void(stale)), stale.IsVoided]).toEqual([null, true]);
    expect(refund).toHaveBeenCalledOnce();
    expect(toasts).toEqual(['Transaction voided', '1 is voided.']);
  });

  // Each row gives the button, the payments of the sale and the payments expected on the counter
  // transaction. For A 9 and Coins -4 the plain negation would be -9 and 4; as 5 is held by A and
  // 0 by Coins, the rows become -5 and 0, and the zero row is dropped. The button makes no
  // difference to that. In the third case the cheque's 3 comes off the coins before the card,
  // leaving -9 and -2.
  it.each([
    [
      'Refund $5.00 and void',
      [
        ['A', 9],
        ['Coins', -4],
      ],
      [['A', -5]],
    ],
    [
      'Void only',
      [
        ['A', 9],
        ['Coins', -4],
      ],
      [['A', -5]],
    ],
    [
      'Void only',
      [
        ['A', 9],
        ['Coins', 5],
        ['Cheque', -3],
      ],
      [
        ['A', -9],
        ['Coins', -2],
      ],
    ],
    [
      'Yes, void',
      [
        ['Coins', 9],
        ['Cheque', -9],
      ],
      [],
    ],
  ] as const)('by "%s" takes back what edits have left: %j', async (choice, paid, takenBack) => {
    const { service, paidBy, backend } = await openCounter();
    const voiding = outcome(service.void(await paidBy(...paid)));
    await press(choice);
    await voiding;
    const [, counter] = await backend.sales<{ Payments: { PaymentMethodId: string; Amount: number }[] }>();
    expect(counter.Payments.map(({ PaymentMethodId, Amount }) => [PaymentMethodId, Amount])).toEqual(takenBack);
  });

  it('gives back no credit that an edit has paid out', async () => {
    const { service, paidBy, backend, state } = await openCounter();
    // Store credit comes with the workroom's own methods, so its id has to be looked up by name.
    const credit = state.Store?.PaymentMethods.find(({ Name }) => Name === 'Store credit')?.PaymentMethodId ?? '';
    const sale = await paidBy([credit, 12], ['Coins', -5]);
    const { CustomerId: ContactId, TransactionId } = sale;
    // `paidBy` adds only the payment, so the ledger row that spent the 12 is posted by hand. The
    // void reads it back as the credit to restore.
    await backend.call('POST', 'InStoreCredits', { ContactId, TransactionId, Amount: -12 });
    const voiding = outcome(service.void(sale));
    await press('Yes, void');
    await voiding;
    // Of the 12 paid by credit, 5 went out as coins, so 7 is still held. The payment is cut from
    // -12 to -7 and the restored credit from 12 to 7, which leaves the customer with 20 of the
    // original 25.
    expect(await backend.sales()).toMatchObject([{}, { Payments: [{ Amount: -7 }] }]);
    expect(await backend.record('Contacts', 'Ben Carter')).toMatchObject({ InStoreCredits: 25 - 12 + 7 });
  });

  it('asks nothing once the cashier has gone on to another page', async () => {
    const { service, paidBy, backend, toasts } = await openCounter();
    const sale = await paidBy(['Coins', 9]);
    const { href } = location;
    // The address belongs to the whole browser page, so it is put back for the tests that follow,
    // even when this one fails.
    onTestFinished(() => history.replaceState(null, '', href));
    const voiding = outcome(service.void(sale));
    // Runs while the void is still reloading the sale, hence before the question could open. No
    // button is pressed, so a dialog would leave the test hanging.
    history.replaceState(null, '', '#/elsewhere');
    await voiding;
    expect(toasts).toEqual([`You had gone on, so ${sale.TransactionIds} was not voided.`]);
    expect(await backend.sales()).toHaveLength(1);
  });

  it('refunds nothing when another till voided it while the question was open', async () => {
    const { service, paidBy, backend, refund } = await openCounter();
    const sale = await paidBy(['A', 19.5]);
    const voiding = outcome(service.void(sale));
    // Waiting for the question makes sure that the sale was read before the other till's change.
    // Patched any earlier, the sale would be refused at the first reload and this path would go
    // untested.
    await expect.element(page.getByText('Void transaction')).toBeVisible();
    await backend.patch('Transactions', sale.TransactionId, { TransactionStatuses: [{ Status: 100 }] });
    await press(REFUND);
    // Null shows that the void did not begin, and the empty call list that the second reload came
    // before the refund.
    expect([await voiding, refund.mock.calls]).toEqual([null, []]);
  });

  it('asks again when another till changed it, since the save after the refund would be refused', async () => {
    const { service, paidBy, backend, refund, stored } = await openCounter();
    const sale = await paidBy(['A', 19.5]);
    const voiding = outcome(service.void(sale));
    await expect.element(page.getByText('Void transaction')).toBeVisible();
    const row = await backend.record('Transactions', sale.TransactionId);
    // Storing the row again changes its revision without voiding it, so the void starts over
    // instead of being refused.
    await backend.call('PUT', `Transactions/${sale.Id}`, { ...row, Notes: 'Rush' });
    await press(REFUND);
    // The three reads are the one before the question, the one after the first press and the one
    // of the restarted void. Waiting for the third keeps the next press from hitting the old
    // dialog.
    await expect.poll(() => backend.calls('Transactions/GetByTransactionId')).toHaveLength(3);
    expect(refund).not.toHaveBeenCalled();

    await press(REFUND);
    await voiding;
    expect(refund).toHaveBeenCalledOnce();
    // The other till's note has survived, because the restarted void works on the sale as newly
    // read.
    expect(await stored(sale)).toMatchObject({ IsVoided: true, Notes: 'Rush' });
  });

  it('is saved although work is recorded while the card is refunded', async () => {
    const { service, paidBy, backend, refund, stored, toasts } = await openCounter();
    const sale = await paidBy(['A', 19.5]);
    // `defer` runs its body when the refund is subscribed to, so the other till's save falls after
    // the last revision check and before the sale is saved as voided.
    refund.mockReturnValue(
      defer(async () => {
        const row = await backend.record<{ TransactionStatuses: object[] }>('Transactions', sale.TransactionId);
        const TransactionStatuses = [...row.TransactionStatuses, { Status: 80 }];
        await backend.call('PUT', `Transactions/${sale.Id}`, { ...row, TransactionStatuses });
        return firstValueFrom(result(PaymentResultStatus.Success));
      }),
    );
    const voiding = outcome(service.void(sale));
    await press(REFUND);
    await voiding;
    expect(toasts).toEqual(['Transaction voided']);
    // Both statuses must be there: the 80 that was recorded meanwhile and the 100 that the void
    // adds. Losing either would mean that one save had overwritten the other.
    expect((await stored(sale)).TransactionStatuses.map(({ Status }) => Status)).toEqual(
      expect.arrayContaining([80, 100]),
    );
  });

  // `NEVER` neither emits nor completes, so that case ends by the time limit alone.
  it.each([
    ['runs out of time', NEVER, 'did not return a result'],
    ['is offline', result(PaymentResultStatus.OffLineFail), 'while offline'],
    ['is declined', result(PaymentResultStatus.Fail), 'was not successful'],
  ])('voids nothing when the refund %s', async (_, reply, text) => {
    const { service, paidBy, backend, refund, toasts } = await openCounter();
    // Shortens the wait for a refund that gives no answer, so that the first case fails quickly.
    service.refundBeforeVoidTimeout = 20;
    refund.mockReturnValue(reply);
    const voiding = outcome(service.void(await paidBy(['A', 19.5])));
    await press(REFUND);
    expect(await voiding).toBe('nothing');
    expect(toasts).toEqual([expect.stringContaining(text)]);
    // The sale is marked as voided by a PUT, so the absence of one shows that it was left as it
    // was.
    expect(await backend.calls('Transactions')).not.toContainEqual(expect.objectContaining({ method: 'PUT' }));
  });

  // The PUT saves the sale marked as voided, the POST its counter transaction. If the first is
  // refused, the sale stays unvoided; if the second is, the sale is voided already and the message
  // says how to finish. In both cases the money has gone back, so the reference must be shown.
  it.each([
    ['PUT', false, 'The card refund of $19.50 went through (reference R-1) but the void could not be saved.'],
    ['POST', true, 'NOT restored. Void 1 again to finish it. The card refund of $19.50 went through (reference R-1)'],
  ])('names the refund when the %s after it is refused', async (method, isVoided, text) => {
    const { service, paidBy, backend, toasts, state } = await openCounter();
    const sale = await paidBy(['A', 19.5]);
    // The backend answers here, but with an error in the body, so this is a refusal and not a lost
    // connection.
    await backend.fail({ path: 'Transactions', method, status: 200, body: { Error: 'No' } });
    const voiding = outcome(service.void(sale));
    await press(REFUND);
    await voiding;
    expect([sale.IsVoided, toasts.at(-1), state.IsBusy]).toEqual([isVoided, expect.stringContaining(text), false]);
  });

  // A lost reply leaves the till unsure whether its save arrived, so it has to find out without
  // storing a second row.
  it.each(['PUT', 'POST'])('is finished, once, although every reply to its %s is lost', async (method) => {
    const { service, paidBy, backend, toasts } = await openCounter();
    const sale = await paidBy(['Coins', 19.5]);
    skipResendPauses();
    await backend.dropReply({ path: 'Transactions', method });
    const voiding = outcome(service.void(sale));
    await press('Yes, void');
    await voiding;
    expect(toasts.at(-1)).toBe('Transaction voided');
    // Matching against two entries also fixes the length, so a doubled counter transaction would
    // fail here.
    expect(await backend.sales()).toMatchObject([{ Payments: [{ Amount: 19.5 }] }, { Payments: [{ Amount: -19.5 }] }]);
  });

  it('is finished by the same action when its counter transaction was refused', async () => {
    const { service, paidBy, stored, backend, refund, toasts } = await openCounter();
    const sale = await paidBy(['A', 19.5]);
    await backend.fail({ path: 'Transactions', method: 'POST', status: 200, body: { Error: 'No' } });
    const voiding = outcome(service.void(sale));
    await press(REFUND);
    await voiding;
    await backend.comeBack();

    // Works on a fresh copy, as a till would after a restart: what it knows of the refund comes
    // from the note stored with the sale.
    const copy = await stored(sale);
    const list = [copy];
    expect(copy.isVoidUnfinished).toBe(true);
    // At the first try it is finished, and only the note of that stays.
    await backend.fail({ path: 'Transactions', method: 'PUT', status: 200, body: { Error: 'No' }, times: 1 });
    // The first round stores the counter transaction, but the PUT that clears the note is refused,
    // so the void still counts as unfinished. The second finds the counter transaction stored and
    // clears the note. The list stays at two entries, and no button is pressed because an
    // unfinished void asks nothing.
    for (const isUnfinished of [true, false]) {
      await outcome(service.void(copy, list));
      expect([toasts.at(-1), copy.isVoidUnfinished, list.length]).toEqual(['Transaction voided', isUnfinished, 2]);
    }
    expect(refund).toHaveBeenCalledOnce();
    expect(await backend.sales()).toMatchObject([{}, { Payments: [{ Amount: -19.5, ProcessorRef: 'R-1' }] }]);
  });

  it('is offered no more once another till has finished it', async () => {
    const { service, paidBy, backend } = await openCounter();
    const sale = await paidBy(['Coins', 19.5]);
    // Holds back the counter transaction once the sale is saved as voided, which leaves time for
    // the other till to act.
    await backend.hold({ path: 'Transactions', method: 'POST' });
    const voiding = outcome(service.void(sale));
    await press('Yes, void');
    await expect.poll(async () => (await backend.calls('Transactions')).at(-1)?.outcome).toBe('held');
    const row = await backend.record<{ TransactionStatuses: object[] }>('Transactions', sale.TransactionId);
    // Emptying the notes is how the other till's finished void looks in the store: the status
    // stays, the note of unfinished work is gone.
    const TransactionStatuses = row.TransactionStatuses.map((status) => ({ ...status, Notes: '' }));
    await backend.call('PUT', `Transactions/${sale.Id}`, { ...row, TransactionStatuses });
    await backend.release();
    await voiding;
    // The copy on screen must take over the cleared note, or "Void" would still be offered for it.
    expect([sale.IsVoided, sale.isVoidUnfinished]).toEqual([true, false]);
  });

  it('is booked to the register that gives the money back', async () => {
    const { service, paidBy, backend, state } = await openCounter();
    const [front, fitting] = state.Store?.Registers ?? [];
    const sale = await paidBy(['Coins', 9], ['Stripe', 10.5]);
    for (const payment of sale.Payments) payment.RegisterId = front.RegisterId;
    // The void reloads the sale, so the register has to be in the stored row and not just on the
    // object at hand.
    await backend.patch('Transactions', sale.TransactionId, { Payments: sale.Payments });
    state.currentRegister = fitting;
    const voiding = outcome(service.void(sale));
    await press('Yes, void');
    await voiding;
    // The coins leave the drawer of the till that voids, so that row moves to its register. The
    // Stripe money is not refunded here, so its row keeps the register that took it.
    expect((await backend.sales()).at(1)).toMatchObject({
      Payments: [
        { Amount: -9, RegisterId: fitting.RegisterId },
        { Amount: -10.5, RegisterId: front.RegisterId },
      ],
    });
  });

  it('gives nothing back while another till pays out a return', async () => {
    const { service, paidBy, backend, toasts } = await openCounter();
    const sale = await paidBy(['Coins', 19.5]);
    const voiding = outcome(service.void(sale));
    await expect.element(page.getByText('Void transaction')).toBeVisible();
    const row = await backend.record<{ TransactionStatuses: object[] }>('Transactions', sale.TransactionId);
    const [status, ...others] = row.TransactionStatuses;
    // The note on the first status announces a refund that another till has begun but not
    // completed. It is added after the question opened, so the void has to notice it later than
    // its first read.
    const TransactionStatuses = [{ ...status, Notes: 'Refund begun: $19.50 by Coins' }, ...others];
    await backend.call('PUT', `Transactions/${sale.Id}`, { ...row, TransactionStatuses });
    await press('Yes, void');
    await voiding;
    expect([toasts.at(-1), await backend.sales()]).toMatchObject(['Error voiding transaction.', { length: 1 }]);
  });

  it("adds no counter transaction to another till's void", async () => {
    const { service, paidBy, backend, toasts } = await openCounter();
    const sale = await paidBy(['Coins', 19.5]);
    const voiding = outcome(service.void(sale));
    await expect.element(page.getByText('Void transaction')).toBeVisible();
    // This void carries no note of this till's counter transaction, which is how it differs from
    // one that this till saved itself.
    const TransactionStatuses = [{ Status: 100, StatusDateTime: '2026-01-01T10:00:00Z' }];
    await backend.patch('Transactions', sale.TransactionId, { TransactionStatuses });
    skipResendPauses();
    // With the PUT failing, the till finds a voided sale in the store and must not take that for
    // its own success.
    await backend.fail({ path: 'Transactions', method: 'PUT' });
    await press('Yes, void');
    await voiding;
    expect([toasts.at(-1), await backend.sales()]).toMatchObject(['Error voiding transaction.', { length: 1 }]);
    // Although this till's void failed, the sale on screen is refreshed from the store and shows
    // the other till's void.
    expect(sale.IsVoided).toBe(true);
  });

  // Nothing is pressed in this test, so either call would hang if the question opened. Null means
  // that the void did not begin.
  it('stops before the question for a done sale without the right, or without the ledger rows', async () => {
    const { service, order, backend, setRole, toasts } = await openCounter();
    setRole({ canVoidAfterMarkingDone: false });
    expect(await outcome(service.void(await order({ state: 'ready' })))).toBeNull();
    await backend.fail({ path: 'Transactions/GetLedgerRows', status: 200, body: { Error: 'No' } });
    // This sale is not done, so it passes the check of the right, and it has a customer, without
    // whom the failing ledger request would not be sent.
    expect(await outcome(service.void(await order({ customer: 'Ben Carter' })))).toBeNull();
    expect(toasts).toEqual([expect.stringContaining('marked done'), expect.stringContaining('Unable to read')]);
  });

  it('gives stock back, also for an item sold by measure', async () => {
    const { service, order, backend, state } = await openCounter();
    // Changed before the order is made, so that the sale's line is sold by measure and takes 2.5
    // instead of a count.
    await backend.patch('Items', 'Wool wash', { SoldBy: 1 });
    const sale = await order({
      lines: [
        { item: 'Lint roller', quantity: 3 },
        { item: 'Wool wash', amount: 2.5 },
      ],
    });
    const voiding = outcome(service.void(sale, [sale]));
    await press('Yes, void');
    await voiding;
    // Reads the stock from the sale's own lines and from the store's items, which may be separate
    // objects and must both be updated.
    const stocks = sale.TransactionDetails.flatMap(({ Item }) => [
      Item.Stock,
      state.Store?.getItem(Item.ItemId)?.Stock,
    ]);
    expect(stocks).toEqual([40, 40, 40, 40]);
  });
});
