/*
 * Drives terminal payments through a test card counter, where a back-end call stays open until the
 * test answers it by name and time moves on with `pass`. A test starts an attempt, then feeds it
 * replies, notices, button presses or elapsed time, and reads the result, the sale, the open
 * dialogs and what `seen` has recorded. The order of these steps is the scenario: swapping an
 * `answer` with a `notify` or a `pass` tests another race. Sales come first, then questions from
 * the terminal, then payments by reference, which have no sale.
 */
import { TestBed } from '@angular/core/testing';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { outcomeOfFailure } from '@core/http/call-outcome';
import { describe, expect, it } from 'vitest';
import { buttonNamed, dialogTexts, openCardCounter, pass, press, start } from '../testing/card-counter';
import { PaymentResultStatus, reasonOf } from './payment-result';

const { Success, Fail, Failure, Cancel, NotFound, InProgress, Button } = PaymentResultStatus;
/**
 * At width 4 this text makes three rows: "head", "head" and "PAID". The result of a sale holds it
 * whole, while `ProcessorReceipt`, and the result of a payment without a sale, are expected to
 * hold just "PAID".
 */
const RECEIPT = { Receipt: 'headheadPAID', ReceiptWidth: 4 };
const APPROVED = { Status: Success, ProcessorRef: 'PSP1', ...RECEIPT };
const WAITING = { Status: InProgress, Receipt: '[]' };
/**
 * The tag in the second message shows that the terminal's words appear in the dialog as plain
 * text. "No" stands first, and the first button is what a question sends when it is closed.
 */
const QUESTION = { Status: Button, Messages: ['Signature', '<b>ok?'], Buttons: ['No', 'Yes'], ...RECEIPT };

/**
 * Returns while `ProcessPayment` is still unanswered, so the test decides what happens first. The
 * amount is positive, which together with `ownPay` turns on the cancel button, the polls and the
 * notices. A refund would get none of them.
 */
async function payOn(terminal: 'ownPay' | 'other') {
  const counter = openCardCounter();
  const sale = counter.sale();
  const attempt = await start(counter.payments.processTransactionPayment(sale, counter.methods[terminal], 12.5));
  return { ...counter, sale, attempt };
}

describe('a terminal payment', () => {
  // The second column holds the triggers that the status announces. An open reply announces none,
  // yet it ends the wait here: another processor is not followed up, so its `InProgress` is not
  // filtered out.
  it.each([
    [Success, ['PAYMENT_SUCCESS']],
    [Fail, ['PAYMENT_FAIL']],
    [Failure, ['PAYMENT_FAIL']],
    [Cancel, ['PAYMENT_FAIL']],
    [NotFound, ['PAYMENT_FAIL']],
    [InProgress, []],
  ])('ends on another processor with its reply %i', async (Status, triggers) => {
    const { answer, attempt, sale, seen } = await payOn('other');
    expect(dialogTexts()).toEqual([expect.stringContaining('Please process the payment on the payment terminal.')]);
    expect(buttonNamed('Cancel payment')).toBeUndefined();
    expect(seen.lockHolds).toBe(1);

    await answer('ProcessPayment', { ...APPROVED, Status });
    // The first reply's reference is written on the sale whatever the status, and the result's own
    // `Ref` then stays empty.
    expect(attempt.result).toEqual({ Status, Receipt: 'headheadPAID', Ref: '' });
    expect(sale).toMatchObject({ ProcessorRef: 'PSP1', ProcessorReceipt: 'PAID' });
    expect(seen).toMatchObject({ triggers, lockHolds: 0 });
    expect(dialogTexts()).toEqual([]);
  });

  it('counts as paid, with a warning and a report, when another processor does not answer', async () => {
    const { answer, attempt, seen } = await payOn('other');
    // `null` is a lost reply, not a refusal. It ends as Success with a warning, while the `Error`
    // and the refused requests of the next tests end as Fail.
    await answer('ProcessPayment', null);
    expect(attempt.result?.Status).toBe(Success);
    expect(dialogTexts()).toEqual([expect.stringContaining('has been marked paid by card')]);
    expect(seen.reports).toEqual([expect.stringContaining('The payment result is null')]);
  });

  it('fails when the back-end turns the request down', async () => {
    const { answer, attempt } = await payOn('other');
    await answer('ProcessPayment', { Error: 'No such terminal' });
    expect(attempt.result?.Status).toBe(Fail);
  });

  it.each([400, 403, 429])('fails when the request is answered %d', async (status) => {
    const { calls, attempt } = await payOn('other');
    // The refusal arrives as a value of the call's outcome, not as a thrown error. Unlike a lost
    // reply, it leaves no warning on the screen.
    calls()[0].outcome.next(outcomeOfFailure({ status }));
    await pass();
    expect([attempt.result?.Status, dialogTexts()]).toEqual([Fail, []]);
  });

  it("ends without a result, and with a warning, when another processor's dialog is closed", async () => {
    const { attempt, calls } = await payOn('other');
    TestBed.inject(DialogProvider).closeAll();
    // Closing makes the race emit `null`, which `takeWhile` turns into an end without a value. The
    // minute that passes shows that neither a cancel nor a query follows the first call.
    await pass(60_000);
    expect([attempt.result, attempt.ended, calls().length]).toEqual([undefined, true, 1]);
    expect(dialogTexts()).toEqual([expect.stringContaining('the card may still have been charged')]);
  });

  it('is polled every 20 s, abandoning a slow query, until the result comes', async () => {
    const { answer, attempt, calls, sale } = await payOn('ownPay');
    await answer('ProcessPayment', WAITING);
    await pass(19_900);
    expect(calls('GetPaymentResult')).toHaveLength(0);
    // 19.9 s and 20.1 s make 40 s, so two polls have fired. The second unsubscribes the first
    // through `switchMap`, which is why just the later one is still observed.
    await pass(20_100);
    expect(calls('GetPaymentResult').map(({ outcome }) => outcome.observed)).toEqual([false, true]);
    await answer('GetPaymentResult', null);
    await pass(20_000);
    await answer('GetPaymentResult', APPROVED);

    expect(attempt.result).toMatchObject({ Status: Success, Ref: 'PSP1' });
    expect(sale).toMatchObject({ ProcessorRef: 'PSP1', ProcessorReceipt: 'PAID' });
    // The third poll, at 60 s, brought the result. Another minute adds no call, so the timer has
    // ended with the wait.
    await pass(60_000);
    expect([calls('ProcessPayment').length, calls('GetPaymentResult').length]).toEqual([1, 3]);
  });

  it('takes its own notice only as a cue to ask, and waits on while the answer is open', async () => {
    const { answer, attempt, calls, notify, sale, seen } = await payOn('ownPay');
    // Each of these differs in one field from a notice for this attempt: an earlier request,
    // another sale, or no payment reference. `#concerns` drops them before a query is sent.
    for (const other of [{ requestRef: 'earlier' }, { paymentRef: 'sale-2' }, { paymentRef: undefined }])
      await notify(other);
    expect(calls('GetPaymentResult')).toHaveLength(0);

    for (const open of [WAITING, null, { Error: 'Try later' }]) {
      await notify();
      await answer('GetPaymentResult', open);
      expect(attempt.ended).toBe(false);
    }
    // The notice reports a failure, but the query that it prompts finds Success, and that decides.
    await notify({ success: false });
    await answer('GetPaymentResult', APPROVED);
    // The first reply comes when the race is over, so its "late" reference must not replace
    // "PSP1".
    await answer('ProcessPayment', { ...APPROVED, ProcessorRef: 'late' });
    expect([attempt.result?.Status, sale.ProcessorRef, seen.triggers]).toEqual([Success, 'PSP1', ['BUTTON_RESULT']]);
  });

  // A verification ends as Success or Fail, so a found `Cancel` becomes Fail. The second row is a
  // card that was charged before the cancel took effect.
  it.each([
    { found: { Status: Cancel }, Status: Fail, Ref: '' },
    { found: APPROVED, Status: Success, Ref: 'PSP1' },
  ])('is verified after a cancel, and ends as $Status', async ({ found, Status, Ref }) => {
    const { answer, attempt, state, sale } = await payOn('ownPay');
    await press('Cancel payment');
    expect(state.IsBusy).toBe(true);
    await answer('CancelPayment', null);
    await answer('GetPaymentResult', found);
    expect(attempt.result).toMatchObject({ Status, Ref });
    expect([sale.ProcessorRef, state.IsBusy]).toEqual([Ref, false]);
  });

  it('is paid by a notice that overtakes the cancel', async () => {
    const { answer, attempt, notify, state } = await payOn('ownPay');
    await press('Cancel payment');
    // The cancel is still unanswered here. The query of the notice wins the race, which
    // unsubscribes the cancel, and that has to release the busy flag too.
    await notify();
    await answer('GetPaymentResult', APPROVED);
    expect([attempt.result?.Status, state.IsBusy]).toEqual([Success, false]);
  });

  it('offers three further checks when the reply is lost', async () => {
    const { answer, attempt } = await payOn('ownPay');
    await answer('ProcessPayment', null);
    // The lost reply starts a verification with three checks left. Queries one to three are each
    // followed by "Check again", which counts down to 0, so the fourth query, answered below,
    // opens a dialog without that button.
    for (let check = 0; check < 3; check++) {
      await answer('GetPaymentResult', WAITING);
      await press('Check again');
    }
    await answer('GetPaymentResult', null);
    expect(buttonNamed('Check again')).toBeUndefined();
    // Index 0 is the wait dialog, which stays open beneath the verification.
    expect(dialogTexts()[1]).toContain('before charging the customer again.');
    await press('Not paid');
    expect([attempt.result?.Status, dialogTexts()]).toEqual([Fail, []]);
  });

  it('takes the verification dialog down when a poll finds the result', async () => {
    const { answer, attempt } = await payOn('ownPay');
    await answer('ProcessPayment', null);
    await answer('GetPaymentResult', null);
    // Polling goes on while the verification dialog waits for the cashier. The poll's result wins
    // the race, and both dialogs go with the losing branches.
    await pass(20_000);
    await answer('GetPaymentResult', APPROVED);
    expect([attempt.result?.Status, dialogTexts()]).toEqual([Success, []]);
  });

  it('leaves nothing behind when its caller drops it', async () => {
    const { answer, attempt, calls, seen } = await payOn('ownPay');
    await answer('ProcessPayment', QUESTION);
    attempt.drop();
    // Ten minutes would hold 30 polls, so a single call shows that the timer has stopped.
    await pass(600_000);
    expect([dialogTexts(), calls().length, seen.lockHolds]).toEqual([[], 1, 0]);
  });
});

describe("a terminal's question", () => {
  it('waits for the cashier through any number of polls', async () => {
    const { answer, attempt, calls, sale, seen } = await payOn('ownPay');
    await answer('ProcessPayment', QUESTION);
    expect(dialogTexts()[1]).toContain('Signature <b>ok?');
    // The limit of 300 s runs from the cashier's choice, not from the opening of the question, so
    // 400 s of waiting must not time out. A poll that finds the same question meanwhile changes
    // nothing.
    await pass(400_000);
    await answer('GetPaymentResult', QUESTION);
    await press('Yes');
    expect(calls('ButtonClick')).toMatchObject([
      { query: { amount: '12.5', transactionId: 'sale-1', button: 'Yes' }, waitsForAnswer: true },
    ]);
    await answer('ButtonClick', APPROVED);
    expect([attempt.result?.Status, sale.ProcessorRef]).toEqual([Success, 'PSP1']);
    expect(seen.triggers).toEqual(['BUTTON_REQUEST', 'BUTTON_RESULT']);
  });

  it('gets the first answer when it is closed without one', async () => {
    const { answer, calls } = await payOn('ownPay');
    await answer('ProcessPayment', QUESTION);
    TestBed.inject(DialogProvider).closeAll();
    await pass();
    expect(calls('ButtonClick')[0].query['button']).toBe('No');
  });

  it('may be followed by others, at once or later, and each is put to the cashier once', async () => {
    const { answer, attempt, calls, sale } = await payOn('ownPay');
    const copy = { ...QUESTION, Messages: ['Print customer copy?'], Receipt: '[]' };
    await answer('ProcessPayment', WAITING);
    await pass(20_000);
    await answer('GetPaymentResult', QUESTION);
    await press('Yes');
    // The answer to a button can itself be a question, which is put at once, without waiting for a
    // poll.
    await answer('ButtonClick', copy);
    expect(dialogTexts().at(-1)).toContain('Print customer copy?');
    await pass(20_000);
    // The poll reports the question that the cashier is looking at. Two dialogs, the wait and the
    // question, show that it was not opened again.
    await answer('GetPaymentResult', copy);
    expect(dialogTexts()).toHaveLength(2);
    await press('No');
    // An open answer also makes `expand` listen for a later question. Without that, "Sign again?"
    // would not be shown.
    await answer('ButtonClick', WAITING);
    expect([attempt.ended, dialogTexts().length]).toEqual([false, 1]);

    await pass(20_000);
    await answer('GetPaymentResult', { ...copy, Messages: ['Sign again?'] });
    expect(dialogTexts().at(-1)).toContain('Sign again?');
    await press('Yes');
    await answer('ButtonClick', APPROVED);
    expect([attempt.result?.Status, sale.ProcessorRef, dialogTexts()]).toEqual([Success, 'PSP1', []]);
    expect(calls('ButtonClick').map(({ query }) => query['button'])).toEqual(['Yes', 'No', 'Yes']);
  });

  it.each(['is lost', 'is refused', 'takes five minutes'])(
    'goes to the verification when the answer %s',
    async (mishap) => {
      const { answer, attempt, calls, state } = await payOn('other');
      await answer('ProcessPayment', QUESTION);
      await press('Yes');
      if (mishap !== 'takes five minutes')
        await answer('ButtonClick', mishap === 'is lost' ? null : { Error: 'Nothing was asked' });
      else {
        // At 299 s nothing has been asked yet, and one second later the limit of 300 s sends a
        // query of its own. Its `null` leads on to the verification, which asks again, so this
        // case needs one answer more than the other two.
        await pass(299_000);
        expect([calls('GetPaymentResult').length, state.IsBusy]).toEqual([0, true]);
        await pass(1000);
        await answer('GetPaymentResult', null);
      }
      await answer('GetPaymentResult', null);
      await press('Check again');
      await answer('GetPaymentResult', APPROVED);
      expect([attempt.result?.Status, state.IsBusy]).toEqual([Success, false]);
    },
  );
});

describe('a reference payment', () => {
  // A notice names an invoice by its bare number, so "77" has to match "Inv-S: 77". Neither an
  // open nor a lost first reply ends the wait, which leaves the decision to a poll or a notice.
  it.each([
    { reference: 'Batch payment', paymentRef: 'Batch payment', first: WAITING },
    { reference: 'Inv-S: 77', paymentRef: '77', first: null },
  ])('"$reference" outlasts open and lost replies', async ({ reference, paymentRef, first }) => {
    const { answer, methods, notify, payments, seen } = openCardCounter();
    const attempt = await start(payments.processPayment(reference, methods.ownPay, 30));
    await answer('ProcessPayment', first);
    await pass(20_000);
    await answer('GetPaymentResult', null);
    expect(attempt.ended).toBe(false);
    await notify({ paymentRef });
    await answer('GetPaymentResult', APPROVED);
    expect([attempt.result, seen.triggers]).toEqual([{ Status: Success, Receipt: 'PAID', Ref: 'PSP1' }, []]);
  });

  it('ends when a poll finds the question whose reply was lost, and warns of a second try', async () => {
    const { answer, methods, payments } = openCardCounter();
    const attempt = await start(payments.processPayment('Batch payment', methods.ownPay, 30));
    await answer('ProcessPayment', null);
    await pass(20_000);
    // Without a sale there is nothing to prompt for, so the question ends the wait instead of
    // opening a dialog.
    await answer('GetPaymentResult', QUESTION);
    expect([attempt.ended, dialogTexts()]).toEqual([true, []]);
    expect(reasonOf(attempt.result, 30)).toContain('Check the payment terminal before trying again.');
  });
});
