/*
 * Checks the reports on sales, items, customers, debts and employees against orders placed in a
 * fresh shop. Each test opens its own shop with two stores, the first of which keeps UTC, so that
 * the times of the orders can be read as its days. Sums are compared in whole cents, and ids are
 * turned into names where a reply holds only ids.
 */
import { expect, it } from 'vitest';
import { useBackend } from '../testing/test-backend';

const { open } = useBackend();
const DAYS = 'fromDateString=30/01/2025&toDateString=03/02/2025';
/**
 * The same five days as `DAYS`, for the calls that take times. They match only because the shop's
 * clock is UTC.
 */
const TIMES = { FromDate: '2025-01-30T00:00:00.000Z', ToDate: '2025-02-03T23:59:59.999Z' };
const SHIRT = [{ item: 'Shirt' }];

type Rows = Record<string, unknown>[];
/**
 * Rounds each row before adding, so that the comparison is exact and free of floating-point
 * remainders.
 */
const cents = (rows: Rows, field = 'Total') => rows.reduce((sum, row) => sum + Math.round(Number(row[field]) * 100), 0);

async function openShop() {
  const { company, client } = await open({ stores: 2 });
  await company.patch('Stores', company.storeId, { TimeZoneId: 'UTC' });
  return { company, client };
}

it('shares each sale over its categories and items without losing a cent', async () => {
  const { company, client } = await openShop();
  // Chosen to leave fractions of a cent: a shirt of 6.50 less 25% is 4.875, before the 10% off the
  // whole sale. Rounding each line by itself could then miss the total.
  const lines = [
    { item: 'Wash and fold', amount: 1.11 },
    { item: 'Shirt', discount: 'Staff 25%' },
    { item: 'Lint roller' },
  ];
  for (const day of ['01-31', '02-01', '02-02'])
    await company.addOrder({ customer: 'Alice Morgan', lines, discount: 'Seniors 10%', at: `2025-${day}T10:00Z` });
  // Nothing has been paid on these orders, so what is due is the whole of each sale.
  const stored = cents(await company.sales(), 'Calc_TotalDue');

  const months = await client.get<Rows>(`TransactionsReport/GetMonthlyTransactions?${DAYS}&transactionType=0`);
  expect(months).toMatchObject([
    { Month: 1, Quantity: 1 },
    { Month: 2, Quantity: 2 },
  ]);
  expect(cents(months)).toBe(stored);
  expect(
    cents(
      months.flatMap((month) => month['CategoryTotals'] as Rows),
      'Value',
    ),
  ).toBe(stored);
  expect(cents(await client.get(`ItemsReport/TransactionsByItems?${DAYS}`))).toBe(stored);
  const { ContactId } = await company.record('Contacts', 'Alice Morgan');
  const page = await client.get<Rows[0]>(`Transactions/GetByCustomerId?contactId=${String(ContactId)}&${DAYS}`);
  expect(cents([page], 'TotalIncludingTax')).toBe(stored);
  const employees = await client.post<{ Transactions: Rows }>(`EmployeesReport/EmployeesProductivity?${DAYS}`, [
    company.storeId,
  ]);
  expect(cents(employees.Transactions)).toBe(stored);
});

it('counts quotes only under Quote and All, and nothing that is parked, voided, deleted or another company’s', async () => {
  const [{ company, client }, stranger] = [await openShop(), await openShop()];
  const at = '2025-02-01T10:00Z';
  for (const state of ['unpaid', 'quote', 'parked', 'voided'] as const)
    await company.addOrder({ lines: SHIRT, state, at });
  // Places one more sale and deletes it, so that one sale and one quote are left to count.
  await client.post('Transactions/DeleteTransaction', await company.addOrder({ lines: SHIRT, at }));

  const range = `fromDate=${TIMES.FromDate}&toDate=${TIMES.ToDate}&skip=0&take=10`;
  // Both `null` and a missing type stand for all types, so they give the sale and the quote
  // together.
  for (const [type, Quantity] of [
    ['&transactionType=0', 1],
    ['&transactionType=1', 1],
    ['&transactionType=null', 2],
    ['', 2],
  ]) {
    expect(await client.get(`TransactionsReport/GetDailyTransactions?${DAYS}${type}`)).toMatchObject([{ Quantity }]);
    const path = `TransactionsReport/GetStoreTransactions?${range}${type}`;
    expect(await client.post(path, JSON.stringify(company.storeId))).toMatchObject({ Count: Quantity });
    // For another company the store looks empty, and the reply doesn't tell that it exists.
    expect(await stranger.client.post(path, company.storeId)).toEqual({ Count: 0, Transactions: [] });
  }
  // Takes no type and leaves quotes out, so only the one shirt of 6.50 is counted.
  expect(await client.get(`ItemsReport/TransactionsByItems?${DAYS}`)).toMatchObject([{ Quantity: 1, Total: 6.5 }]);
  // A day that the calendar lacks is refused, not moved into March.
  expect(await client.get('ItemsReport/TransactionsByItems?fromDateString=31/02/2025')).toHaveProperty('Error');
});

it('puts each debt on one account, and a group’s members on the group’s', async () => {
  const { company, client } = await openShop();
  const at = '2025-02-01T10:00Z';
  await company.addOrder({ lines: SHIRT, customer: 'Daniel Okafor', state: 'partPaid', at });
  await company.addOrder({ lines: SHIRT, customer: 'Daniel Okafor', at, storeId: company.storeIds[1] });
  await company.addOrder({ lines: SHIRT, customer: 'Seaview Hotel', at });
  await company.addOrder({ lines: SHIRT, customer: 'Alice Morgan', state: 'paid', at });
  await company.addOrder({ lines: SHIRT, at });
  const names = new Map((await company.records('Contacts')).map((row) => [row['ContactId'], row['DisplayName']]));
  // Sorted, because these orders share one time and the order of the accounts would otherwise rest
  // on a tie.
  const accounts = async (query: object) => {
    const body = { ...TIMES, ExcludePaid: true, ContactType: '', TransactionType: null, StoreIds: [company.storeId] };
    const rows = await client.post<Rows>('CustomersReport/QueryAccountsReceivable', { ...body, ...query });
    return rows.map((row) => [names.get(row['CustomerId']), row['Total'], row['TotalPaid']].join(' ')).sort();
  };

  // Alice has paid, one order has no customer, and Daniel's second order is in the other store, so
  // none of these three shows.
  expect(await accounts({})).toEqual(['Daniel Okafor 6.5 3.25', 'Seaview Hotel 6.5 0']);
  expect(await accounts({ ContactType: 0, ExcludePaid: false })).toEqual([
    'Alice Morgan 6.5 6.5',
    'Daniel Okafor 6.5 3.25',
  ]);
  // Daniel's orders in both stores and the hotel's own make 3 * 6.5 = 19.5, with 3.25 paid.
  expect(await accounts({ ContactType: 10, StoreIds: company.storeIds })).toEqual(['Seaview Hotel 19.5 3.25']);
  expect(await accounts({ StoreIds: [] })).toEqual([]);

  const { ContactId: hotel } = await company.record('Contacts', 'Seaview Hotel');
  // An order stays with the group it was sold to. Daniel's two still count for the hotel after he
  // leaves, and Alice's earlier one doesn't follow her in; otherwise the sums below would change.
  await company.patch('Contacts', 'Daniel Okafor', { ContactGroupId: null });
  await company.patch('Contacts', 'Alice Morgan', { ContactGroupId: hotel });
  const linked = await company.addOrder({ lines: SHIRT, customer: 'Ben Carter', at });
  await company.patch('Transactions', String(linked['TransactionId']), { CustomerGroupContactId: hotel });
  expect(await accounts({ ContactType: 10, ExcludePaid: false })).toEqual(['Seaview Hotel 19.5 3.25']);
});

it('tells new customers from returning ones by the period, the definition and the visits', async () => {
  const { company, client } = await openShop();
  // This is 09:00 UTC on 2 February, a day after her first order, so the two definitions of a new
  // customer give different answers.
  await company.patch('Contacts', 'Alice Morgan', { InsertDateTime: '2025-02-02T20:00:00+11:00' });
  for (const at of ['02-01T09:00', '02-02T10:00', '02-02T15:00'])
    await company.addOrder({ lines: SHIRT, customer: 'Alice Morgan', at: `2025-${at}Z` });
  const visits = async (interval: string, settings: string) => {
    const rows = await client.get<Rows>(
      `CustomersReport/${interval}NewVsReturningCustomerTransactions?${DAYS}&${settings}`,
    );
    return rows.map(({ IsNew, Quantity }) => `${Number(Quantity)} ${IsNew ? 'new' : 'returning'}`);
  };

  // Under 0 her first order, on 1 February, is the new one. Under 1 the day of her record decides,
  // which makes the two orders of 2 February new.
  expect(await visits('Daily', 'defineNew=0')).toEqual(['1 new', '2 returning']);
  expect(await visits('Daily', 'defineNew=1')).toEqual(['1 returning', '2 new']);
  // The two orders of 2 February count as one visit, which leaves two visits, both in the month in
  // which she is new.
  expect(await visits('Monthly', 'defineNew=0&groupDailyVisits=true')).toEqual(['2 new']);
  expect(await client.get(`CustomersReport/MonthlyNewCustomers?${DAYS}`)).toEqual([{ Year: 2025, Month: 2, Total: 1 }]);
});
