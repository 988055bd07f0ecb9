/*
 * Checks the multi-store reports through the HTTP client: whose calendar and clock apply, which
 * store gets the money, and what stays hidden. Each test opens its own company and compares the
 * answers with the price of one shirt, 6.5. The last test opens a second company to ask for data
 * across the border between the two.
 */
import { expect, it } from 'vitest';
import { useBackend } from '../testing/test-backend';

const { open } = useBackend();

/**
 * Read with the day first, this is 2 March. The American culture given to the second store below
 * would make it 3 February.
 */
const DAY = 'fromDateString=02/03/2026&toDateString=02/03/2026';
const lines = [{ item: 'Shirt' }];

it('reads the dates in the caller’s culture, and cuts the days by each store’s own clock', async () => {
  const { company, client } = await open({ stores: 2 });
  const [first, second] = company.storeIds;
  await company.patch('Stores', first, { TimeZoneId: 'UTC' });
  await company.patch('Stores', second, { TimeZoneId: 'Tokyo Standard Time', Culture: 'en-US' });
  // Eight in the evening of 1 March in UTC is five in the morning of 2 March in Tokyo, so only the
  // second store has a sale on the day asked for.
  for (const storeId of company.storeIds) await company.addOrder({ lines, storeId, at: '2026-03-01T20:00:00.000Z' });

  expect(await client.post(`MultiStoreReports/GetDailyTransactions?${DAY}`, company.storeIds)).toMatchObject({
    list: [{ StoreId: second, Date: '2026-03-02T00:00:00', Total: 6.5, Subtotal: 5.91, TotalTax: 0.59, Due: 6.5 }],
  });
});

it('has the money at the store that took it, under its own method, whichever had the order', async () => {
  const { company, client } = await open({ stores: 2 });
  const [sold, paid] = company.storeIds;
  const order = { lines, state: 'paid', storeId: sold, at: '2026-03-02T10:00:00.000Z' } as const;
  const { TransactionId, Payments } = await company.addOrder<{ TransactionId: string; Payments: object[] }>(order);
  const [{ RegisterId }] = await company.records('Registers', paid);
  // Moves the payment to a register of the second store, while the order stays with the first.
  await company.patch('Transactions', TransactionId, { Payments: [{ ...Payments[0], RegisterId }] });
  await company.addOrder({ ...order, storeId: paid });
  const { PaymentMethodId } = await company.record('PaymentMethods', 'Cash', paid);

  const report = (name: string) => client.post(`MultiStoreReports/GetDaily${name}?${DAY}`, company.storeIds);
  // Both payments of 6.5 now count at the second store, in a single row of 13 under that store's
  // own Cash method. The sales below stay at 6.5 for each store.
  expect(await report('Payments')).toMatchObject({ list: [{ StoreId: paid, Total: 13, PaymentMethodId }] });
  expect(await report('Transactions')).toMatchObject({
    list: [
      { StoreId: sold, Total: 6.5, Due: 0 },
      { StoreId: paid, Total: 6.5, Due: 0 },
    ],
  });
});

it('answers nothing of another company, and no secret of its own', async () => {
  const [{ company, client }, { company: other }] = [await open({ cardMethods: true }), await open()];
  await other.addOrder({ lines, customer: 'Alice Morgan', state: 'partPaid' });
  // The report type is needed by the customer report alone, but is sent with each of these calls.
  const ask = (action: string, storeId: string) => client.post(`MultiStoreReports/${action}?reportType=0`, [storeId]);
  const always = 'fromDate=2000-01-01T00:00:00.000Z&toDate=2100-01-01T00:00:00.000Z';

  for (const action of ['GetDailyTransactions', 'GetMonthlyPayments'])
    expect(await ask(action, other.storeId)).toEqual({ list: [], paymentMethods: [] });
  // These two name a company, so they answer null where the others give empty lists.
  expect(await ask('GetNewVsReturningCustomers', other.storeId)).toBeNull();
  expect(await ask('GetProductivityByStoreIds', other.storeId)).toBeNull();
  expect(await client.get(`MultiStoreReports/GetAccountsReceivable?${always}&storeId=${other.storeId}`)).toEqual([]);

  const own = [await ask('GetDailyPayments', company.storeId), await ask('GetProductivityByStoreIds', company.storeId)];
  // The company has card methods and users, so the answers would show these keys if whole records
  // were sent.
  expect(JSON.stringify(own)).not.toMatch(/"(Processor|Pin|Password\w*)"/);
});
