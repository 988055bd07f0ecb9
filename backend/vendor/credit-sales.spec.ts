/*
 * Buys two kinds of prepaid credit from the vendor company, which is the one case where a sale may
 * be posted into another company. Text message credit is invoiced first and paid afterwards, while
 * route credit must be charged before its invoice is accepted. Both tests try wrong prices, buyers
 * or amounts first, then repeat the successful step to show that credit is added once.
 */
import { expect, it } from 'vitest';
import { useBackend } from '../testing/test-backend';
import { VENDOR } from './vendor-store';

const { open } = useBackend();

const CARD = { number: '4242424242424242', month: 3, year: 2031 };

it('sells credit only at its price and to the caller’s company, and adds it once', async () => {
  const { company, client } = await open();
  const { PaymentMethod } = await client.get<{ PaymentMethod: { PaymentMethodId: string } }>('admin/StoreDetails');
  // ExtraData is a JSON string that names the credit and its count. Count and price must fit one
  // package together, here 500 for 40.
  const invoice = {
    TransactionId: crypto.randomUUID(),
    CustomerId: company.companyId,
    Calc_TotalCalculatedIncludingTax: 40,
    ExtraData: JSON.stringify([{ Key: 'SMS', Value: '500' }]),
  };
  const post = (changes: object, companyId = VENDOR.companyId) =>
    client.post(`Transactions?companyId=${companyId}`, { ...invoice, ...changes });
  const startPayment = (cents: number) =>
    client.post<{ id: string }>(
      `PaymentProcessors/CreateAdyenPaymentSession?amount=${cents}&reference=T-O: ${invoice.TransactionId}&requestRef=A&paymentMethodId=${PaymentMethod.PaymentMethodId}`,
    );

  // These refused posts use the same TransactionId as the good one below. None of them may leave
  // an invoice behind, or the later post would return that instead.
  expect(await post({ Calc_TotalCalculatedIncludingTax: 1 })).toHaveProperty('Error');
  expect(await post({ CustomerId: crypto.randomUUID() })).toHaveProperty('Error');
  expect(await post({}, (await open()).company.companyId)).toHaveProperty('Error');
  expect(await post({})).toMatchObject({ Calc_TotalDue: 40 });
  // Amounts are in cents, so 100 does not match the 40 due. A refusal comes back as a plain
  // string, where a started payment is an object with an id.
  expect(await startPayment(100)).toBeTypeOf('string');

  const { id } = await startPayment(4000);
  await client.post('CardSimulator/SubmitSession', { id, card: CARD });
  await client.post('CardSimulator/SubmitSession', { id, card: CARD });
  expect(await client.post('queuedtextmessages')).toEqual({ prePaidMessageBalance: 1000 });
  expect(await startPayment(4000)).toBeTypeOf('string');
});

it('adds route credit once, for an invoice whose price has been charged, and never deducts below zero', async () => {
  const { company, client } = await open();
  const { PaymentMethod, Items } = await client.get<{
    PaymentMethod: { PaymentMethodId: string; StripeUserId: string };
    Items: { Category: string }[];
  }>('admin/StoreDetails?categoryNames=Route');
  expect(Items.map(({ Category }) => Category)).toEqual(['Route', 'Route', 'Route']);

  const TransactionId = crypto.randomUUID();
  // Keeps one TransactionId for all posts and charges, since the charge is found by that reference
  // and by its exact amount, 2000 cents for a price of 20.
  const post = () =>
    client.post(`Transactions?companyId=${VENDOR.companyId}`, {
      TransactionId,
      CustomerId: company.companyId,
      Calc_TotalCalculatedIncludingTax: 20,
      ExtraData: JSON.stringify([{ Key: 'Route', Value: '100' }]),
    });
  const intend = (cents: number, contactId = company.companyId) =>
    client.post<{ ClientSecret: string }>(
      `StripePayment/GetIntent?amount=${cents}&transactionId=${TransactionId}&saveCard=false&contactId=${contactId}&connectedAccountId=${PaymentMethod.StripeUserId}&paymentMethodId=${PaymentMethod.PaymentMethodId}`,
    );
  const charge = async (cents: number, card = CARD) =>
    client.post('CardSimulator/ConfirmIntent', { clientSecret: (await intend(cents)).ClientSecret, card });
  const balance = (query = '') => client.get(`googlemaps/GetRouteBalance?${query}`);

  expect(await intend(2000, crypto.randomUUID())).toHaveProperty('error');
  // Neither a charge of the wrong amount nor one on the other card lets the invoice through.
  await charge(100);
  await charge(2000, { ...CARD, number: '4000000000000002' });
  expect(await post()).toHaveProperty('Error');
  expect(await balance('deduct=true')).toEqual({ prePaidRouteCalculationBalance: 0 });

  await charge(2000);
  // The second post returns the stored invoice before any credit is delivered. The balance is thus
  // 100 - 1 = 99 after one deduction.
  expect([await post(), await post()]).toMatchObject([{ Calc_TotalDue: 0 }, { Calc_TotalDue: 0 }]);
  expect(await balance('deduct=true')).toEqual({ prePaidRouteCalculationBalance: 99 });
  // The early charge of 1 stays on record although it bought nothing, and only one invoice exists
  // after three posts.
  expect(await company.purchases()).toEqual({ charged: [1, 20], invoiced: [20] });
});
