/*
 * Drives the two card entries through the counter's payment flow, with fake card kits whose
 * answers the tests give by hand. Each attempt is for 19.99; a test answers the back-end calls in
 * the order in which the entry makes them, then looks at the calls, the dialog texts and the
 * result of the attempt. The cases turn on three outcomes: paid, refused, and unknown. In the
 * unknown case the cashier has to be able to settle the matter, and a refusal must not be mistaken
 * for it.
 */
import { CUSTOMER } from '@model/transaction/testing/shop';
import { type CheckoutHandlers, CheckoutKit } from '@www/integrations/card-kits/checkout-kit';
import { type StripeAnswer, type StripeCard, StripeKit } from '@www/integrations/card-kits/stripe-kit';
import { describe, expect, it, vi } from 'vitest';
import { buttonNamed, dialogTexts, openCardCounter, pass, press, start } from '../testing/card-counter';
import { PaymentResultStatus } from './payment-result';

const { Success, Fail } = PaymentResultStatus;
const Customer = { ...CUSTOMER, PaymentTokens: '{"Stripe":"cus_1"}' };
const PAY = 'Pay $19.99';

/** Tries the two ways out that need no button. */
async function tryToDismiss(): Promise<void> {
  document.querySelector<HTMLElement>('.cdk-overlay-backdrop')?.click();
  // Angular's dialogs recognise Escape by keyCode 27. With key alone nothing would try to close
  // them, and the tests would prove nothing.
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', keyCode: 27, bubbles: true }));
  await pass();
}

describe('the Stripe card entry', () => {
  async function open(fields: object = {}) {
    // Both ways of confirming wait for this one promise, so a test can look at the dialog while
    // Stripe is still silent and settle it later.
    const stripe = Promise.withResolvers<StripeAnswer>();
    // By default isPaid answers false, so an error from Stripe counts as a real decline unless a
    // test says otherwise.
    const card = {
      confirmNewCard: vi.fn<StripeCard['confirmNewCard']>(() => stripe.promise),
      confirmStoredCard: vi.fn<StripeCard['confirmStoredCard']>(() => stripe.promise),
      isPaid: vi.fn<StripeCard['isPaid']>(() => Promise.resolve(false)),
      destroy: vi.fn(),
    };
    const counter = openCardCounter({ provide: StripeKit, useValue: { mountCard: () => Promise.resolve(card) } });
    const attempt = await start(
      counter.payments.processTransactionPayment(counter.sale(fields), counter.methods.stripe, 19.99),
    );
    return { ...counter, attempt, card, stripe };
  }

  // Pays with the one stored card and gives the charge this reply. Null plays the part of an
  // answer that never came.
  async function payByStoredCard(reply: object | null) {
    const entry = await open({ Customer });
    await entry.answer('GetAllCards', {
      data: [{ id: 'pm_1', card: { brand: 'visa', last4: '4242', exp_month: 3, exp_year: 2031 } }],
    });
    expect(dialogTexts()[0]).toContain('Visa **** **** **** 4242 Exp: 3/2031');
    await press('Pay now');
    await entry.answer('ChargeExistingCustomer', reply);
    await pass(1000);
    return entry;
  }

  it('sends one intent for two clicks, and cannot be dismissed until Stripe has answered', async () => {
    const { answer, attempt, calls, card, seen, stripe } = await open();
    // Nothing is awaited after this click, so the second one comes before the page can redraw the
    // button as disabled. The entry itself has to swallow it.
    buttonNamed(PAY)?.click();
    await press(PAY);
    // 19.99 is sent as 1999 cents. toMatchObject also compares the length of an array, so a second
    // call of any kind would fail here.
    expect(calls()).toMatchObject([
      { retryOnFailure: false, query: { amount: '1999', saveCard: 'false', contactId: '' } },
    ]);
    await answer('GetIntent', { Id: 'pi_1', ClientSecret: 'secret' });
    await pass(1000);
    expect(card.confirmNewCard.mock.calls).toEqual([
      ['secret', { billingName: 'Walk-in customer', futureUse: 'on_session' }],
    ]);

    await tryToDismiss();
    // The entry holds the lock from its creation until it is destroyed, so the count is 1 while
    // Stripe is silent and 0 once the dialog has gone.
    expect([attempt.ended, buttonNamed('Close'), seen.lockHolds]).toEqual([false, undefined, 1]);
    stripe.resolve({});
    await pass();
    expect([attempt.result?.Status, seen.lockHolds, card.destroy.mock.calls.length]).toEqual([Success, 0, 1]);
  });

  it('cancels the intent of a declined card, and can then be dismissed', async () => {
    const { answer, attempt, calls, stripe } = await open();
    await press(PAY);
    await answer('GetIntent', { Id: 'pi_1', ClientSecret: 'secret' });
    stripe.resolve({ error: { message: 'Declined.' } });
    await pass(1000);
    expect(dialogTexts()[0]).toContain('Declined.');
    // Once the declined intent is cancelled it can no longer be paid, so the button may start a
    // new one.
    expect([calls('CancelIntent')[0].query['intentId'], buttonNamed(PAY)?.disabled]).toEqual(['pi_1', false]);
    await tryToDismiss();
    // A dismissed dialog closes without a value, which payByStripe turns into Fail.
    expect(attempt.result?.Status).toBe(Fail);
  });

  it('charges no second intent while the first may have been paid', async () => {
    const { answer, attempt, calls, card, stripe } = await open();
    // Undefined means that Stripe could not tell. The first value follows the network error and
    // the next two follow the two presses of the pay button below, so only the last press learns
    // that the intent was paid.
    card.isPaid.mockResolvedValueOnce(undefined).mockResolvedValueOnce(undefined).mockResolvedValueOnce(true);
    await press(PAY);
    await answer('GetIntent', { Id: 'pi_1', ClientSecret: 'secret' });
    stripe.resolve({ error: { message: 'Network error.' } });
    await pass(1000);
    // "Not paid" alone does not open the way to a new intent: the next press asks about the old
    // one again. The first round leaves the attempt open, the second ends it, and GetIntent is
    // still called just once.
    for (const isEnded of [false, true]) {
      await press('Not paid');
      expect(dialogTexts()[0]).toContain('the card may still have been charged');
      await press(PAY);
      await pass();
      expect([attempt.ended, calls('GetIntent').length]).toEqual([isEnded, 1]);
    }
    expect(attempt.result?.Status).toBe(Success);
  });

  it("takes a stored card through its bank's check", async () => {
    const { attempt, card, stripe } = await payByStoredCard({
      error: 'authentication_required',
      ClientSecret: 'secret',
      stripePaymentMethodId: 'pm_1',
    });
    expect(dialogTexts()[0]).toContain('Authentication required, attempting to authenticate...');
    // The secret from the refused charge and the id of the stored card go to Stripe, which lets
    // the customer's bank check the payment.
    expect(card.confirmStoredCard.mock.calls).toEqual([['secret', 'pm_1']]);
    stripe.resolve({});
    await pass();
    expect(attempt.result?.Status).toBe(Success);
  });

  it('does not take a refusal for a charge', async () => {
    const { attempt } = await payByStoredCard({ Error: 'Bad request' });
    // The list has a single text, which shows that no question about a possible charge was opened
    // on top of the entry.
    expect(dialogTexts()).toEqual([expect.stringContaining('Bad request')]);
    expect([attempt.ended, buttonNamed('Pay now')?.disabled]).toEqual([false, true]);
  });

  // Undefined stands for an attempt without a result: after "Not paid" the entry stays open.
  it.each([
    ['Paid', Success],
    ['Not paid', undefined],
  ])('lets the cashier find out whether an unanswered stored card was charged: %s', async (choice, status) => {
    const { attempt } = await payByStoredCard(null);
    // The question must survive both ways out, or the attempt would go on with nobody having said
    // whether the card was charged.
    await tryToDismiss();
    expect(dialogTexts()[1]).toContain('No answer came, so the card may still have been charged.');
    await press(choice);
    expect(attempt.result?.Status).toBe(status);
  });
});

describe("the own pay service's card entry", () => {
  async function open() {
    const card = { submit: vi.fn(), unmount: vi.fn(), showValidation: vi.fn() };
    const mountCard = vi.fn<CheckoutKit['mountCard']>(() => Promise.resolve(card));
    const counter = openCardCounter({ provide: CheckoutKit, useValue: { mountCard } });
    const sale = counter.sale({ Customer: CUSTOMER });
    const attempt = await start(counter.payments.processTransactionPayment(sale, counter.methods.online, 19.99));
    await counter.answer('CreateAdyenPaymentSession', { id: 'session', sessionData: 'data' });
    await counter.answer('GetPaymentMethods', { storedPaymentMethods: [{ id: 'card_1', name: 'visa' }] });
    // The third argument of mountCard holds the callbacks by which the kit reports. The tests call
    // them in the kit's place.
    const kit: CheckoutHandlers = mountCard.mock.calls[0][2];
    kit.onChange(true);
    await pass();
    return { ...counter, attempt, card, kit, sale };
  }

  it('ends on its own notice, after a refused card', async () => {
    const { attempt, calls, card, kit, notify, sale, state } = await open();
    expect(calls('Session')).toMatchObject([
      {
        withAuth: false,
        retryOnFailure: false,
        query: { amount: '1999', reference: 'T-S: sale-1', requestRef: state.requestRef },
      },
    ]);
    await press(PAY);
    // The reason in the notice comes before the kit's bare "Refused" and must stay in view after
    // it.
    await notify({ success: false, reason: 'Expired' });
    kit.onCompleted('Refused');
    await pass();
    expect(dialogTexts()[0]).toContain('Error: Expired');

    // Enter pressed twice may submit only once. Together with the earlier press of the pay button
    // that makes the 2 submissions expected below.
    kit.onEnter();
    kit.onEnter();
    await pass();
    await tryToDismiss();
    // This notice carries the requestRef of another attempt, so it must not end this one, although
    // it has a payment reference.
    await notify({ requestRef: 'earlier', pspReference: 'PSP0' });
    expect([attempt.ended, card.submit.mock.calls.length]).toEqual([false, 2]);
    await notify({ pspReference: 'PSP1' });
    expect([attempt.result?.Status, sale.ProcessorRef]).toEqual([Success, 'PSP1']);
  });

  it('does not call a lost reply a refusal, and is still paid by the notice', async () => {
    const { answer, attempt, notify } = await open();
    await press('Pay now');
    await answer('PayByToken', null);
    expect(dialogTexts()[0]).toContain('the card may still have been charged');
    // The notice reaches the entry apart from the lost reply, so it can still settle the payment
    // and supply the reference.
    await notify({ pspReference: 'PSP1' });
    expect(attempt.result).toMatchObject({ Status: Success, Ref: 'PSP1' });
  });

  it.each(['a stored card', 'a new card'])(
    'lets the cashier find out whether %s was charged when no answer came',
    async (which) => {
      const { answer, attempt, kit } = await open();
      const loseAnswer = async () => {
        await press(which === 'a new card' ? PAY : 'Pay now');
        await (which === 'a new card' ? kit.onError('NETWORK_ERROR') : answer('PayByToken', null));
        await pass();
      };
      // Only the new card goes through "Not paid" first. It is then submitted again, which shows
      // that the question comes back for a second lost answer.
      if (which === 'a new card') {
        await loseAnswer();
        await press('Not paid');
        expect(dialogTexts()).toEqual([expect.stringContaining('the card may still have been charged')]);
      }
      await loseAnswer();
      await press('Paid');
      // The cashier's word makes this a success, not a notice, so there is no processor reference
      // to record.
      expect(attempt.result).toMatchObject({ Status: Success, Ref: '' });
    },
  );

  it('takes no other card after "Authorised", and is paid when closed before the notice', async () => {
    const { answer, attempt, calls } = await open();
    await press('Pay now');
    await tryToDismiss();
    await answer('PayByToken', { resultCode: 'Authorised' });
    expect(calls('PayByToken')).toMatchObject([
      {
        retryOnFailure: false,
        query: { amount: '1999', shopperInteraction: 'ContAuth', storedPaymentMethodId: 'card_1' },
      },
    ]);
    // The card is authorised but the notice with its reference is still to come. Another charge is
    // blocked meanwhile.
    expect([attempt.ended, buttonNamed(PAY)?.disabled]).toEqual([false, true]);
    await press('Close');
    // Closing by hand delivers no reference, so the result rests on isAuthorised() and Ref stays
    // empty.
    expect(attempt.result).toEqual({ Status: Success, Receipt: '', Ref: '' });
  });
});
