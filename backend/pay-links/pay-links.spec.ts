/*
 * Drives the public payment links from both sides: a stranger opens and pays them, and the shop's
 * own client reads back what was booked. The helper `openShop` sets up a shop and hands out
 * closures over it. A payment test places an order, passes it to `start` with an amount in cents,
 * gives the returned id to `submit`, and then checks `stored`, `charged` or `holders`. The payment
 * block runs once per online method, so these closures hide how a session differs from an intent.
 * Amounts read back are in whole currency units, so 1300 cents come back as 13.
 */
import { toQuery } from '@core/http/backend-call';
import { describe, expect, it } from 'vitest';
import type { Row } from '../testing/controls-client';
import type { OrderRequest } from '../testing/controls-types';
import { clientOf, useBackend } from '../testing/test-backend';
import type { StoredTransaction } from '../transactions/transaction-schema';
import { AMOUNT_CHANGED } from '@model/booking/refusals';

const backend = useBackend();

/**
 * The default number is one that the simulator accepts; a test passes another where it expects a
 * refusal.
 */
const card = (number = '4242424242424242') => ({ number, month: 3, year: 2031 });

type Page = Record<'Store' | 'Company' | 'Transaction' | 'Invoice', Row> & Record<'Templates' | 'Transactions', Row[]>;

/** A shop whose online method is the one named, and a stranger who holds its links. Two shirts cost 13.00. */
async function openShop(methodName: 'Pay online' | 'Stripe' = 'Pay online', stores: 1 | 2 = 1) {
  const { company, client } = await backend.open({ cardMethods: true, stores });
  const stranger = clientOf(company.host);
  const method = await company.record<{ PaymentMethodId: string }>('PaymentMethods', methodName);
  const { RegisterId } = await company.record<{ RegisterId: string }>('Registers', 'Fitting room');
  // The register bound here is the one that a payment through a link must later carry as its
  // `RegisterId`.
  await client.post(`PaymentMethods/SetForEcommerce?registerId=${RegisterId}`, method);
  const { ContactId } = await company.record<{ ContactId: string }>('Contacts', 'Ben Carter');

  // The given fields are spread last, so a test that names its own `lines` replaces the shirts
  // instead of adding to them.
  const order = (fields: Partial<OrderRequest> = {}) =>
    company.addOrder<StoredTransaction>({ customer: 'Ben Carter', lines: [{ item: 'Shirt', quantity: 2 }], ...fields });
  const invoice = (sales: StoredTransaction[]) =>
    client.post<{ InvoiceId: string }>('Invoices', {
      ContactId,
      TransactionIds: JSON.stringify(sales.map(({ TransactionId }) => TransactionId)),
    });

  /** Opens a session or an intent as the page does; gives its id, or nothing when it is refused. */
  async function start(document: { TransactionId: string } | { InvoiceId: string }, amount: number, changes = {}) {
    const payment = { amount, paymentMethodId: method.PaymentMethodId };
    // Both spellings of the target are prepared, but only one is sent: a session takes the
    // `reference` text, an intent the key with the bare id.
    const [reference, key] =
      'TransactionId' in document
        ? [`T-O: ${document.TransactionId}`, { transactionId: document.TransactionId }]
        : [`Inv-O: ${document.InvoiceId}`, { invoiceId: document.InvoiceId }];
    const [path, query] =
      methodName === 'Stripe'
        ? [
            'StripePayment/GetIntent',
            { ...key, description: 'Charge for: 1', connectedAccountId: 'acct_demo', saveCard: false },
          ]
        : ['PaymentProcessors/CreateAdyenPaymentSession', { reference, requestRef: crypto.randomUUID() }];
    // The changes come last, so a test can override what an honest page would send, such as the
    // payment method, the reference or the customer.
    const reply = await stranger.post<{ id?: string; Id?: string }>(
      `${path}?${toQuery({ ...payment, ...query, ...changes })}`,
    );
    expect(reply).not.toHaveProperty('Customer');
    return reply.id ?? reply.Id;
  }

  // The two endpoints report success differently: an intent by the absence of `error`, a session
  // by its result code. A declined card thus gives false instead of throwing.
  async function submit(id?: string, number?: string): Promise<boolean> {
    if (methodName === 'Stripe') {
      return !(await stranger.post('CardSimulator/ConfirmIntent', { clientSecret: id, card: card(number) }))['error'];
    }
    return (
      (await stranger.post('CardSimulator/SubmitSession', { id, card: card(number) }))['resultCode'] === 'Authorised'
    );
  }

  const stored = (sale: StoredTransaction) => client.get<StoredTransaction>(`Transactions/${sale.TransactionId}`);
  const charged = async () => (await company.charges()).map(({ amount }) => amount);
  const holders = async () => (await company.records('StoredCards')).map(({ Holder }) => Holder);
  return { company, client, stranger, RegisterId, ContactId, order, invoice, start, submit, stored, charged, holders };
}

describe('what a link shows', () => {
  it('holds no secret, no contact’s GUID, and of the customer only what the page shows', async () => {
    const { company, client, stranger, order, invoice, stored } = await openShop();
    // Each planted value contains the same word, so one search through the text of all pages finds
    // a leak from any of these fields.
    const secret = { Notes: 'Secret note', PaymentTokens: '{"Stripe":"Secret"}', Street: 'Secret Street' };
    await company.patch('Contacts', 'Daniel Okafor', secret);
    // With `{Email}` as its only tag, this template lets the e-mail address through on the order's
    // payment page, while the plain view still gives just the name.
    await company.patch('PageTemplates', 'Order receipt page', { Template: '{Email}' });
    const sale = await order({ customer: 'Daniel Okafor', state: 'partPaid', paidBy: 'Member card' });
    await client.put('Transactions/1', { ...(await stored(sale)), Memo: 'Secret', EditHistory: 'Secret' });
    const { InvoiceId } = await invoice([sale]);

    // Gives four paths in the order view, pay, invoice view, invoice pay. From `transaction/ab`
    // come `TRANSACTION/AB`, which shows that letter case does not matter, and
    // `transaction/pay/ab`.
    const paths = [`transaction/${sale.TransactionId}`, `invoice/${InvoiceId}`].flatMap((path) => [
      path.toUpperCase(),
      path.replace('/', '/pay/'),
    ]);
    const pages = await Promise.all(paths.map((path) => stranger.get<Page>(`ext/${path}`)));
    const [view, pay, invoiceView] = pages;
    const text = JSON.stringify(pages);

    expect(text).not.toMatch(
      /Secret|"(Processor|ProcessorRef|SupplyPrice|Stock|Pin|Role|Registers|Items|Actions|Phones)"/,
    );
    for (const { ContactId } of await company.records('Contacts')) expect(text).not.toContain(ContactId);
    // An order's id is all it takes to open its page, so the view of an invoice must not give it
    // away.
    expect(JSON.stringify(invoiceView)).not.toContain(sale.TransactionId);
    // The pages that take payment bring two templates, the plain views one.
    expect(pages.map(({ Templates }) => Templates.length)).toEqual([1, 2, 1, 2]);
    expect(view.Transaction['Customer']).toEqual({ DisplayName: 'Daniel Okafor' });
    expect(pay.Transaction['Customer']).toEqual({ DisplayName: 'Daniel Okafor', Email: 'daniel.okafor@example.com' });
    const { userId: UserId, displayName: DisplayName } = company.users.owner;
    expect(view.Store['StoreUsers']).toEqual([{ UserId, User: { UserId, DisplayName } }]);
  });

  it('is nothing for a number, an unknown id or a deleted order, and a voided one cannot be paid', async () => {
    const { client, stranger, order, invoice, stored } = await openShop();
    const [open, voided, deleted] = [await order(), await order({ state: 'voided' }), await order()];
    await client.put('Transactions/1', { ...(await stored(deleted)), TransactionStatuses: [{ Status: 110 }] });
    // Of these four orders only the open one may be offered for payment; the last check of this
    // test relies on that mix.
    const { InvoiceId } = await invoice([open, voided, deleted, await order({ state: 'parked' })]);

    for (const kind of ['transaction', 'transaction/pay', 'invoice', 'invoice/pay']) {
      // The second id consists of characters with a meaning in SQL, and must find nothing, just as
      // an unknown one does.
      for (const id of ['1', "'%", crypto.randomUUID(), deleted.TransactionId]) {
        expect(await stranger.get(`ext/${kind}/${id}`)).toBeNull();
      }
    }
    expect(await stranger.get(`ext/transaction/${voided.TransactionId}`)).toHaveProperty('Transaction');
    // The same voided order still has a view, so it is only the payment page that is withheld.
    expect(await stranger.get(`ext/transaction/pay/${voided.TransactionId}`)).toBeNull();
    expect((await stranger.get<Page>(`ext/invoice/pay/${InvoiceId}`)).Transactions).toMatchObject([{ Id: open.Id }]);
  });
});

describe.each(['Pay online', 'Stripe'] as const)('paying a link with %s', (methodName) => {
  it('opens only for the cents due and the online method of the order’s store', async () => {
    const { company, order, start } = await openShop(methodName, 2);
    const [sale, paid] = [await order(), await order({ state: 'paid' })];
    // The second store's method gets a register for online payments too, so that belonging to
    // another store is what rules it out.
    const elsewhere = await company.patch(
      'PaymentMethods',
      methodName,
      { EcommerceRegisterId: 'r' },
      company.storeIds[1],
    );
    const theirs = await (await openShop(methodName)).company.record('PaymentMethods', methodName);
    // This one has a Stripe account but was not set for online payments.
    const offline = await company.patch('PaymentMethods', 'Card', { StripeUserId: 'acct_demo' });

    // The amount is the right one here, so a refusal can only be due to the method.
    for (const { PaymentMethodId } of [elsewhere, theirs, offline]) {
      expect(await start(sale, 1300, { paymentMethodId: PaymentMethodId })).toBeUndefined();
    }
    // The order is due 1300 cents: neither a part of it nor one cent more is accepted.
    for (const cents of [1, 1301]) expect(await start(sale, cents)).toBeUndefined();
    for (const cents of [0, 1300]) expect(await start(paid, cents)).toBeUndefined();
    // The same order opens with the right amount and method, which shows that the refusals above
    // were not caused by the setup.
    expect(await start(sale, 1300)).toBeDefined();
  });

  it('books once, as a till would, and refuses the card of a second window', async () => {
    const { company, client, RegisterId, order, start, submit, stored, charged } = await openShop(methodName);
    const loyalty = { UsedFor: 10, LoyaltyPointCollectionRatio: 2, LoyaltyContactTypes: '[0]' };
    await company.patch('PaymentMethods', methodName, loyalty);
    const sale = await order({ state: 'partPaid' });
    // Taken before the payment, this copy is out of date when it is put back below. The order read
    // afterwards must still hold both payments.
    const tillsCopy = await stored(sale);
    // Both windows open while 650 cents are due, so the second can only be refused at the moment
    // of submitting.
    const [first, second] = [await start(sale, 650), await start(sale, 650)];

    expect(await submit(first, '4000000000000002')).toBe(false);
    // The declined card has not used up the first session. Submitting it again after success
    // reports success once more, yet the charges below show a single 6.50.
    expect([await submit(first), await submit(first), await submit(second)]).toEqual([true, true, false]);
    expect(await charged()).toEqual([6.5]);
    expect(await client.put('Transactions/1', tillsCopy)).toMatchObject({ Revision: 0 });

    const booked = await stored(sale);
    // Lists must match in length too, so a second booking would fail here. The points follow from
    // the ratio set above: 6.50 paid times 2 gives 13.
    expect(booked).toMatchObject({
      Calc_TotalDue: 0,
      LoyaltyPoints: [{ Points: 13 }],
      TransactionStatuses: [{ Status: 50 }, { Status: 70 }],
      Payments: [
        { Id: sale.Payments[0].Id },
        {
          Amount: 6.5,
          RegisterId,
          PaymentCategories: [{ Amount: 6.5 }],
          PaymentTaxes: [{ Amount: expect.closeTo(0.59) as number }],
        },
      ],
    });
    expect(booked.Payments[1]).not.toHaveProperty('ReceivedByUserId');
    expect(booked.Payments[1]['ProcessorRef']).toBe(methodName === 'Stripe' ? undefined : first);
  });

  it('spreads an invoice’s one charge, and completes what has nothing left to do', async () => {
    const { company, order, invoice, start, submit, stored, charged } = await openShop(methodName);
    // The orders are due 6.50, the full price of the roller and nothing. The invoice must be paid
    // with exactly the sum, and the third order must gain no payment from it.
    const sales = [
      await order({ state: 'partPaid' }),
      await order({ lines: [{ item: 'Lint roller' }] }),
      await order({ state: 'paid' }),
    ];
    const roller = sales[1].Calc_TotalDue;
    expect(await submit(await start(await invoice(sales), 650 + roller * 100))).toBe(true);

    const booked = await Promise.all(sales.map(stored));
    expect(await charged()).toEqual([6.5 + roller]);
    expect(booked.map(({ Payments }) => Payments.map(({ Amount }) => Amount))).toEqual([[6.5, 6.5], [roller], [13]]);
    expect(booked[1].TransactionStatuses.map(({ Status }) => Status)).toEqual([50, 70, 140]);
    expect(await company.records('Invoices')).toMatchObject([{ IsPaid: true }]);
  });

  it('keeps a card only for automatic payments, and then for the order’s own customer', async () => {
    const { company, client, ContactId, order, start, submit, stored, holders } = await openShop(methodName);
    const { ContactId: other } = await company.record('Contacts', 'Alice Morgan');
    // Covers both methods: a session names its customer by the first field, an intent by the
    // second. Neither may decide whose card is kept.
    const naming = { shopperReference: other, contactId: other };
    await submit(await start(await order(), 1300, naming));
    expect(await holders()).toEqual([]);

    const sale = await order();
    const { SubscriberId } = await company.add('Subscribers', { ContactId, AutoPayment: true });
    // The order is tied to the subscriber only now, so it is the `AutoPayment` of its subscriber
    // that makes the difference to the payment above.
    await client.put('Transactions/1', { ...(await stored(sale)), SubscriberId });
    await submit(await start(sale, 1300, naming));
    const { PaymentTokens } = await company.record<{ PaymentTokens?: string }>('Contacts', 'Ben Carter');
    // With Stripe the card's holder is the token saved on the contact; otherwise it is the
    // contact's own id.
    expect(await holders()).toEqual([PaymentTokens ? (JSON.parse(PaymentTokens) as Row)['Stripe'] : ContactId]);
  });
});

describe('a stranger', () => {
  it('can neither use a stored card nor touch a till’s intent', async () => {
    const { company, client, stranger, ContactId, order, start, submit, stored, charged } = await openShop('Stripe');
    await submit(await start(await order(), 1300, { saveCard: true }));
    // The payment just made must have left a stored card, or this line would throw.
    const [{ CardId }] = await company.records('StoredCards');
    const sale = await order();
    const own = await start(sale, 1300);
    expect(
      await stranger.post('CardSimulator/ConfirmIntent', { clientSecret: own, storedCardId: CardId }),
    ).toHaveProperty('error');

    const { PaymentMethodId: paymentMethodId } = await company.record<{ PaymentMethodId: string }>(
      'PaymentMethods',
      'Stripe',
    );
    // Uses the same endpoint as a link, but with a till's description and for 500 of the 1300
    // cents due. A link could not ask for a part; a signed-in till can.
    const atTill = `StripePayment/GetIntent?${toQuery({
      amount: 500,
      transactionId: sale.TransactionId,
      description: 'Payment for in-store transaction',
      connectedAccountId: 'acct_demo',
      paymentMethodId,
      contactId: ContactId,
      saveCard: false,
    })}`;
    expect((await stranger.send('POST', atTill)).status).toBe(401);
    const { Id: tills } = await client.post<{ Id: string }>(atTill);
    const cancel = (id?: string) => stranger.post<boolean>(`StripePayment/CancelIntent?intentId=${id}`);
    expect([await cancel(tills), await cancel(own)]).toEqual([false, true]);

    // Opened while the whole 1300 cents are still due, to be confirmed after the till has booked
    // its part.
    const late = await start(sale, 1300);
    expect([await submit(own), await submit(tills)]).toEqual([false, true]);
    // A till's intent charges the card but books nothing by itself; the till saves the payment, as
    // the next step does.
    expect(await stored(sale)).toMatchObject({ Payments: [] });
    await client.put('Transactions/1', {
      ...(await stored(sale)),
      Payments: [{ PaymentMethodId: paymentMethodId, Amount: 5 }],
    });
    // The till's 5.00 leaves 8.00 due, so the intent over 13.00 no longer fits and must not charge
    // the card.
    expect(await stranger.post('CardSimulator/ConfirmIntent', { clientSecret: late, card: card() })).toEqual({
      error: AMOUNT_CHANGED,
    });
    expect(await charged()).toEqual([13, 5]);
  });

  it('stores no card by naming a customer in a till’s session: the saved payment does', async () => {
    const { client, ContactId, order, start, submit, stored, holders } = await openShop();
    const [theirs, own] = [await order({ customer: 'Alice Morgan' }), await order()];
    const ProcessorRef = await start(own, 1300, { reference: 'T-S: sale', shopperReference: ContactId });
    expect(await submit(ProcessorRef)).toBe(true);

    // The other customer's order has to come first: its empty list also proves that submitting the
    // session stored no card. Once the named customer's own order is saved with the same
    // reference, the card is there.
    for (const [sale, kept] of [
      [theirs, []],
      [own, [ContactId]],
    ] as const) {
      const Payments = [{ PaymentMethodId: 'card', Amount: 13, ProcessorRef }];
      await client.put('Transactions/1', { ...(await stored(sale)), Payments });
      expect(await holders()).toEqual(kept);
    }
  });
});
