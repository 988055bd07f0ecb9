/*
 * Drives `PaymentService` through a test counter and checks what each payment or refund sends,
 * shows and ends with. A test opens a fresh counter, starts an attempt, feeds replies to the
 * pending request with `answer` or a cashier's choice with `press`, and reads `attempt.result`,
 * which stays undefined while the attempt is open. The first block covers payments and receipts.
 * The second covers refunds, where the earlier payments on the sale decide which request goes out,
 * against which sale or reference, or whether one goes out at all.
 */
import { TestBed } from '@angular/core/testing';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { Utilities } from '@core/utilities/utilities';
import { PaymentMethodUse } from '@model/payment-method/payment-method';
import { describe, expect, it } from 'vitest';
import { dialogTexts, openCardCounter, pass, press, start } from '../testing/card-counter';
import { PaymentResultStatus } from './payment-result';

const { Success, Fail, OffLineFail } = PaymentResultStatus;
/**
 * Builds the payments a sale already holds by one method. The index gives each its reference, so
 * `paid('online', 5, 20)` yields PSP0 for 5 and PSP1 for 20, and a test can tell which one a
 * refund was sent against. A negative amount stands for an earlier refund.
 */
const paid = (PaymentMethodId: string, ...amounts: number[]) => ({
  Payments: amounts.map((Amount, index) => ({ Amount, PaymentMethodId, ProcessorRef: `PSP${index}` })),
});

describe('the payment service', () => {
  // Each row ends at a different check: cash has no processor and simply succeeds, stripe and
  // ownPay stop at the connection check, and the unknown processor is refused after the lookup
  // fails.
  it.each([
    ['cash', false, Success],
    ['stripe', false, OffLineFail],
    ['ownPay', false, OffLineFail],
    ['unknown', true, Fail],
  ] as const)('answers for %s (online: %s) without a request', async (name, isOnline, Status) => {
    const { calls, methods, payments, sale } = openCardCounter();
    TestBed.inject(ConnectionStatusProvider).IsOnline = isOnline;
    // Starts with leftovers of an earlier attempt. They must be blank afterwards even when the
    // attempt ends offline, or a later payment could carry the wrong reference.
    const transaction = sale({ ProcessorRef: 'earlier', ProcessorReceipt: 'earlier' });
    const { result } = await start(payments.processTransactionPayment(transaction, methods[name], 5));
    expect([result?.Status, calls(), dialogTexts()]).toEqual([Status, [], []]);
    expect(transaction).toMatchObject({ ProcessorRef: '', ProcessorReceipt: '' });
  });

  it('charges no card for what the customer pays from their credit, though the method was once a card method', async () => {
    const { calls, methods, payments, sale } = openCardCounter();
    const { other, stripe } = methods;
    // One method has a terminal and the other goes through Stripe, so both routes to a card are
    // shown to be cut off by the balance check, with and without a transaction.
    for (const method of [other, stripe]) {
      method.UsedFor = PaymentMethodUse.StoreCredit;
      const attempts = [
        payments.processTransactionPayment(sale(), method, 5),
        payments.processPayment('Batch payment', method, 5),
      ];
      for (const attempt of attempts) expect((await start(attempt)).result?.Status).toBe(Success);
    }
    expect(calls()).toEqual([]);
  });

  it.each([
    ['Inv-S: 7&amount=1', '/invoice/7&amount=1'],
    ['T-SR: 8', '/transaction/8'],
    ['Batch payment', 'This payment is a batch payment'],
  ])('sends "%s" once, in currency units, with its link', async (reference, link) => {
    const { calls, methods, payments, state } = openCardCounter();
    methods.other.EnableTipping = true;
    await start(payments.processPayment(reference, methods.other, 19.99));
    const [{ query, ...call }] = calls();
    // Without a retry, a request whose answer got lost is not sent again and cannot charge the
    // card twice.
    expect(call).toMatchObject({ retryOnFailure: false, checkToken: false, body: methods.other });
    // The first reference contains `&amount=1`, so an amount that is still 19.99 shows that the
    // reference does not spill into the other parameters.
    expect(query).toMatchObject({ amount: '19.99', transactionId: reference, requestRef: state.requestRef });
    expect(JSON.parse(Utilities.decodeBase64(query['appInfo']))).toMatchObject({
      metadata: { Transaction: link.replace(/^\//, `${Utilities.getHost()}/`), RequestRef: state.requestRef },
      tenderOption: 'AskGratuity',
    });
  });

  it('formats both kinds of receipt, and reports one that it cannot read', () => {
    const { payments, sale, seen } = openCardCounter();
    const rows = ['key=merchantTitle&name=Shop', 'key=tip&name=Tip%2010%25&value=1.20', 'key=filler', 'key=x&name=OK'];
    // Only two of the four rows survive: merchantTitle is a dropped heading and filler has neither
    // name nor value. "Tip 10%" and "1.20" fill the 12 columns exactly, while "OK" is padded up to
    // them.
    expect(payments.getReceipt(JSON.stringify(rows.map((Text) => ({ Text }))), 12)).toBe(
      'Tip 10% 1.20\nOK          \n',
    );
    // Cut into threes, the text gives aaa, bbb, ccc, ddd and E, and the first two lines are left
    // out as the heading.
    expect(payments.getReceipt('aaabbbcccdddE', 3)).toBe('ccc\nddd\nE');

    const transaction = sale({ ProcessorReceipt: 'kept' });
    // This is valid JSON but not a list, so formatting throws. The error is reported and the
    // receipt already on the transaction stays.
    payments.setTransactionReceipt(transaction, '{"rows":1}', 12);
    expect([transaction.ProcessorReceipt, seen.reports[1]]).toEqual(['kept', 'Error when using setReceipt']);
  });
});

describe('a refund', () => {
  // The 0.1 and 0.7 row guards the comparison in cents: as floating-point numbers they add up to
  // slightly less than 0.8, so a plain comparison would refuse a full refund.
  it.each([
    { held: paid('own', 20, 20), amount: -30, toasts: [] },
    { held: paid('own', 0.1, 0.7), amount: -0.8, toasts: [] },
    {
      held: paid('own', 20, 20),
      amount: -50,
      toasts: ['Payment is more than the amount paid by this payment method.'],
    },
    { held: paid('other', 50), amount: -5, toasts: ['Payment is not made using this payment method.'] },
  ])("of $amount on the own terminal is held to the method's payments", async ({ held, amount, toasts }) => {
    const { calls, methods, payments, sale, seen } = openCardCounter();
    await start(payments.processTransactionPayment(sale(held), methods.ownPay, amount));
    expect(seen.toasts).toEqual(toasts);
    expect(calls('ProcessRefund').map(({ query }) => Number(query['amount']))).toEqual(toasts.length ? [] : [-amount]);
  });

  it('of a return goes against the returned sale, also in a second part', async () => {
    const { calls, methods, payments, sale, state } = openCardCounter();
    // The returned sale took 40 and the return has already given back 15, so exactly the 25 asked
    // for is left. The first refund alone must not hide the payment of 40.
    const returnOrRefundingTransaction = sale({ TransactionId: 'original', ...paid('own', 40) });
    state.putInHand({ currentTransaction: undefined, returnOrRefundingTransaction });
    await start(payments.processTransactionPayment(sale(paid('own', -15)), methods.ownPay, -25));
    expect(calls()).toMatchObject([
      { retryOnFailure: false, query: { transactionId: 'sale-1', xTransactionId: 'original' } },
    ]);
  });

  it('of what was paid in exchange goes against the exchange', async () => {
    const { calls, methods, payments, sale, state } = openCardCounter();
    // The sale in hand holds 5 of its own by this method, enough for the refund, so it is refunded
    // against itself although a returned sale with 40 is also at hand.
    const returnOrRefundingTransaction = sale({ TransactionId: 'original', ...paid('other', 40) });
    state.putInHand({ currentTransaction: undefined, returnOrRefundingTransaction });
    await start(payments.processTransactionPayment(sale(paid('other', 5)), methods.other, -5));
    expect(calls()).toMatchObject([{ query: { transactionId: 'sale-1', xTransactionId: 'sale-1' } }]);
  });

  it('online goes in cents against the largest payment, and a refusal can be read first', async () => {
    const { answer, calls, methods, payments, sale, seen } = openCardCounter();
    const attempt = await start(
      payments.processTransactionPayment(sale(paid('online', 5, 20)), methods.online, -12.345),
    );
    // 12.345 becomes 1235 cents, and PSP1 is chosen because its 20 is more than the 5 of PSP0.
    expect(calls()[0].query).toEqual({ amount: '1235', reference: 'Refund: sale-1', previousReference: 'PSP1' });
    await answer('ProcessEcommerceRefund', { status: 'refused', message: 'Too late' });
    // The toast is up while the result is still held back, which leaves the cashier time to read
    // it before the attempt ends.
    expect([seen.toasts, attempt.result]).toEqual([['Too late'], undefined]);
    await pass(2000);
    expect(attempt.result?.Status).toBe(Fail);
  });

  it('online goes against the payment of which most is left, after refunds with and without a reference', async () => {
    const { calls, methods, payments, sale } = openCardCounter();
    const held = paid('online', 20, 14, -20, -2);
    // The refund of 20 lost its reference but must still count against PSP0, leaving 0 there. The
    // refund of 2 then leaves 12 on PSP1. If the first were skipped, PSP0 would seem the fullest
    // and be picked wrongly.
    held.Payments[2].ProcessorRef = '';
    await start(payments.processTransactionPayment(sale(held), methods.online, -12));
    expect(calls()).toMatchObject([{ query: { amount: '1200', previousReference: 'PSP1' } }]);
  });

  it.each([
    ['Refunded', Success],
    ['Not refunded', Fail],
  ])('online that gets no answer is "%s" once the cashier has found out', async (choice, status) => {
    const { answer, methods, payments, sale } = openCardCounter();
    const attempt = await start(payments.processTransactionPayment(sale(paid('online', 20)), methods.online, -12));
    await answer('ProcessEcommerceRefund', null);
    // A missing answer is not taken as a refusal: the attempt stays open until the cashier
    // decides.
    expect([attempt.result, dialogTexts()]).toEqual([undefined, [expect.stringContaining('may still have been')]]);
    await press(choice);
    expect(attempt.result?.Status).toBe(status);
  });

  it('on the own terminal that gets no answer is asked about as a refund, since the money may be back already', async () => {
    const { answer, methods, payments, sale } = openCardCounter();
    const attempt = await start(payments.processTransactionPayment(sale(paid('own', 20)), methods.ownPay, -12));
    // Both the refund request and the query that follows it go unanswered, and only then is the
    // cashier asked.
    await answer('ProcessRefund', null);
    await answer('GetPaymentResult', null);
    expect(dialogTexts().at(-1)).toContain('The payment terminal may still have refunded the card.');
    await press('Not refunded');
    expect(attempt.result?.Status).toBe(Fail);
  });

  it('online cannot span two payments', async () => {
    const { calls, methods, payments, sale } = openCardCounter();
    // The two payments hold 40 together, but a single online refund goes against one of them, so
    // 20 is the limit and nothing is sent for 30.
    const attempt = await start(payments.processTransactionPayment(sale(paid('online', 20, 20)), methods.online, -30));
    await pass(2500);
    expect(dialogTexts()).toEqual([expect.stringMatching(/Amount mismatch.*which is: \$20\.00\./)]);
    expect([attempt.result?.Status, calls()]).toEqual([Fail, []]);
  });
});
