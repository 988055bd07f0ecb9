/*
 * Plays a till, a paying visitor and a Stripe link against the simulated card processors. openWith
 * prepares a company with one named payment method, and the tests then check both the replies and
 * the ledger of approved charges, since a correct reply alone would not show that money moved
 * twice. The request reference ties calls together: repeating it means the same attempt, a new one
 * means a new attempt.
 */
import { toQuery } from '@core/http/backend-call';
import { describe, expect, it } from 'vitest';
import { clientOf, useBackend } from '../testing/test-backend';

const { open } = useBackend();
const card = (number: string) => ({ number, month: 3, year: 2031 });

async function openWith(methodName: string) {
  const { company, client } = await open({ cardMethods: true });
  const method = await company.record<{ PaymentMethodId: string }>('PaymentMethods', methodName);
  // Terminal calls carry their terms in the query and the whole payment method as the body.
  const post = (path: string, query: Parameters<typeof toQuery>[0]) => client.post(`${path}?${toQuery(query)}`, method);
  const amounts = async () => (await company.charges()).map(({ amount }) => amount);
  // The visitor is made from the host alone and calls the public routes, as a customer's browser
  // would.
  return { company, visitor: clientOf(company.host), paymentMethodId: method.PaymentMethodId, post, amounts };
}

describe('the simulated terminal', () => {
  const attempt = { amount: 19.99, transactionId: 'sale', requestRef: 'A' };

  it('approves by itself, and charges once however often it is asked', async () => {
    const { post, amounts } = await openWith('Pay terminal');
    // Asking for a result before the payment was started answers 18 and charges nothing.
    expect(await post('PaymentProcessors/GetPaymentResult', attempt)).toEqual({ Status: 18 });
    const reply = await post('PaymentProcessors/ProcessPayment', attempt);
    expect(reply).toMatchObject({ Status: 20 });
    // Once approved, the attempt answers the same to a repeat, a cancel or a query, so a till that
    // lost the reply can safely ask again.
    for (const action of ['ProcessPayment', 'CancelPayment', 'GetPaymentResult']) {
      expect(await post(`PaymentProcessors/${action}`, attempt)).toEqual(reply);
    }
    expect(await amounts()).toEqual([19.99]);
  });

  // Each row gives the scripted outcome, the status after the cancel and the amounts charged. In
  // the second row the approval wins over the cancel, so the till has to learn that the money was
  // taken.
  it.each([
    ['inProgress', 0, []],
    ['approveDespiteCancel', 20, [19.99]],
  ] as const)('follows the script %s through a cancel', async (outcome, Status, charged) => {
    const { company, post, amounts } = await openWith('Pay terminal');
    await company.scriptTerminal({ outcome });
    expect(await post('PaymentProcessors/ProcessPayment', attempt)).toMatchObject({ Status: 15 });
    await post('PaymentProcessors/CancelPayment', attempt);
    expect(await post('PaymentProcessors/GetPaymentResult', attempt)).toMatchObject({ Status });
    expect(await amounts()).toEqual(charged);
  });

  it('takes a repeated answer once, and refunds no more than is left', async () => {
    const { company, post, amounts } = await openWith('Countertop terminal');
    // The first step makes the payment stop at a question; the approvals are queued for the calls
    // that follow.
    await company.scriptTerminal(
      { outcome: 'button' },
      ...Array.from({ length: 3 }, () => ({ outcome: 'approve' as const })),
    );
    expect(await post('PaymentProcessors/ProcessPayment', attempt)).toMatchObject({
      Status: 30,
      Buttons: ['No', 'Yes'],
    });
    const click = () => post('PaymentProcessors/ButtonClick', { ...attempt, button: 'Yes' });
    // The second click must repeat the first reply. The ledger at the end shows the sale once.
    expect(await click()).toEqual(await click());

    // Of 19.99, a refund of 15 leaves 4.99: 5 is refused with 10, and 4.99 fits exactly.
    for (const [amount, Status] of [
      [15, 20],
      [5, 10],
      [4.99, 20],
    ]) {
      // The amount in the reference makes each refund an attempt of its own; xTransactionId names
      // the sale being paid back.
      const refund = { amount, transactionId: 'return', xTransactionId: 'sale', requestRef: `R${amount}` };
      expect(await post('PaymentProcessors/ProcessRefund', refund)).toMatchObject({ Status });
    }
    expect(await amounts()).toEqual([19.99, -15, -4.99]);
  });
});

describe('the simulated checkout', () => {
  it('opens no session under the request reference of another payment', async () => {
    const { company, visitor, paymentMethodId } = await openWith('Pay online');
    // The second method gets an online register, so that its session is turned down for the
    // reference and not for lacking one.
    const { PaymentMethodId: other } = await company.patch<{ PaymentMethodId: string }>('PaymentMethods', 'Card', {
      EcommerceRegisterId: 'online',
    });
    // Online amounts are in cents, unlike the currency units of the terminal.
    const payment = { amount: 1250, reference: 'T-S: sale', requestRef: 'A', paymentMethodId };
    const start = (changes = {}) =>
      visitor.post<unknown>(`PaymentProcessors/CreateAdyenPaymentSession?${toQuery({ ...payment, ...changes })}`);

    expect(await start()).toHaveProperty('id');
    // Each change touches one of the three terms that identify a payment: amount, reference and
    // method.
    for (const changes of [{ amount: 1 }, { reference: 'T-S: mine' }, { paymentMethodId: other }]) {
      expect(await start(changes)).toBe('The request reference belongs to another payment.');
    }
    // Identical terms may open another session, so a reloaded pay page still works.
    expect(await start()).toHaveProperty('id');
  });

  it('lets no cent paid to the vendor answer for a till’s open payment', async () => {
    const { company, visitor, paymentMethodId } = await openWith('Pay online');
    const vendors = await company.call<{ PaymentMethod: { PaymentMethodId: string } }>('GET', 'admin/StoreDetails');
    const start = (amount: number, paymentMethodId: string) => {
      const query = toQuery({ amount, reference: 'T-S: sale', requestRef: 'B', paymentMethodId });
      return visitor.post(`PaymentProcessors/CreateAdyenPaymentSession?${query}`);
    };
    // The till's session for 12.50 stays open, while one cent is really paid to the vendor under
    // the same request reference.
    await start(1250, paymentMethodId);
    const { id } = await start(1, vendors.PaymentMethod.PaymentMethodId);
    const paid = await visitor.post('CardSimulator/SubmitSession', { id, card: card('4242424242424242') });

    const payload = JSON.stringify({ paymentRef: 'sale', requestRef: 'B', success: true });
    const notice = { companyId: company.companyId, functionId: 'iframPaymentSuccessful', payload };
    expect(paid).toEqual({ resultCode: 'Authorised' });
    // The company has a charge of its own under this reference, so the vendor's approved one is
    // not consulted and nothing is relayed.
    expect(await visitor.post('Realtime/MessageToCompany', notice)).toBe(false);
  });

  it('relays a notice only for a paid session of that company, and refunds it once', async () => {
    const { company, visitor, paymentMethodId, post, amounts } = await openWith('Pay online');
    const query = toQuery({ amount: 1250, reference: 'T-S: sale', requestRef: 'A', paymentMethodId });
    const { id } = await visitor.post<{ id: string }>(`PaymentProcessors/CreateAdyenPaymentSession?${query}`);
    const submit = (number: string) => visitor.post('CardSimulator/SubmitSession', { id, card: card(number) });
    // The company id is sent in capitals to show that its case does not matter.
    const relay = (companyId: string, functionId = 'iframPaymentSuccessful') =>
      visitor.post<unknown>('Realtime/MessageToCompany', {
        companyId: companyId.toUpperCase(),
        functionId,
        payload: JSON.stringify({ paymentRef: 'sale', requestRef: 'A', success: true }),
      });

    // A number ending in 0002 is declined but leaves the session open, so the next card can still
    // pay it.
    expect(await submit('4000000000000002')).toEqual({ resultCode: 'Refused' });
    expect(await relay(company.companyId)).toBe(false);
    await submit('4242424242424242');
    // Submitting a paid session again reports success without a second charge, as the ledger below
    // confirms.
    expect(await submit('4242424242424242')).toEqual({ resultCode: 'Authorised' });
    expect(await relay(company.companyId)).toBe(true);
    expect(await relay((await open()).company.companyId)).toBe(false);
    // Any other function name fails the input check, so this public route cannot log out a
    // company's devices.
    expect(await relay(company.companyId, 'logout')).toHaveProperty('Error');

    const refund = () =>
      post('PaymentProcessors/ProcessEcommerceRefund', {
        amount: 1250,
        reference: 'Refund: sale',
        previousReference: id,
      });
    // The first refund takes the full 1250 cents; nothing is left for the second.
    expect([(await refund())['status'], (await refund())['status']]).toEqual(['received', 'refused']);
    expect(await amounts()).toEqual([12.5, -12.5]);
  });
});

describe('the simulated Stripe', () => {
  it('links a method through its page, once, and unlinks it', async () => {
    const { company, paymentMethodId, post } = await openWith('Card');
    const status = () => company.call('GET', `StripePayment/ConnectionStatus?paymentMethodId=${paymentMethodId}`);
    const { url } = await company.call<{ url: string }>(
      'GET',
      `StripePayment/ConnectStart?paymentMethodId=${paymentMethodId}`,
    );
    // Fetches the connect page as a browser would. The second visit uses the same address, which
    // has been spent by then.
    const visit = async () => (await fetch(company.host + url)).text();
    expect(await status()).toMatchObject({ connected: false });
    expect(await visit()).toContain('is connected');
    expect(await visit()).toContain('no longer valid');
    expect(await status()).toMatchObject({ connected: true });
    await post('StripePayment/Disconnect', { paymentMethodId });
    expect(await status()).toMatchObject({ connected: false });
  });
});
