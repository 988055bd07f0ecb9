/*
 * Checks the history lists, the search by number and the batch calls from end to end: each test
 * opens a back-end, makes orders through the company's test controls and reads the answers through
 * a client. Sales get their Ids in the order in which they are made, so many checks just compare
 * Ids. The sequence of a list counts in these checks, unless it is sorted first.
 */
import { TransactionType } from '@core/state/transaction-type';
import { TransactionStatusCode } from '@model/transaction/status-code';
import { describe, expect, it } from 'vitest';
import type { Row } from '../testing/controls-client';
import type { OrderRequest } from '../testing/controls-types';
import { clientOf, useBackend } from '../testing/test-backend';
import type { StoredTransaction as Saved } from '../transactions/transaction-schema';

const { open } = useBackend();
const SHIRTS = [{ item: 'Shirt', quantity: 2 }];
const ids = (rows: Saved[]) => rows.map(({ Id }) => Id);

describe('the history', () => {
  it.each([
    ['en-AU', '05/03/2024'],
    ['en-US', '03/05/2024'],
    ['de-DE', '05.03.2024'],
    ['sv-SE', '2024-03-05'],
  ])("reads the days of %s, whole and by the store's clock", async (Culture, day) => {
    const { company, client } = await open();
    await company.patch('Stores', 'Quay Street', { Culture, TimeZoneId: 'AUS Eastern Standard Time' });
    // Sydney is 11 hours ahead of UTC on this day, so its 5 March runs from 04T13:00:00.000Z to
    // 05T12:59:59.999Z. Orders 2 and 3 lie just inside these limits, orders 1 and 4 just outside.
    for (const at of ['04T12:59:59', '04T13:00:00', '05T12:59:59', '05T13:00:00']) {
      await company.addOrder({ lines: SHIRTS, at: `2024-03-${at}.000Z` });
    }
    const between = async (from: string, to: string) =>
      ids(await client.get<Saved[]>(`Transactions/GetByInsertDate?fromDateString=${from}&toDateString=${to}`));

    expect(await between(day, day)).toEqual([3, 2]);
    // Without a first day the range starts at '0000', which sorts before the stored times, so
    // order 1 joins. Order 4 is still too late.
    expect(await between('', day)).toEqual([3, 2, 1]);
  });

  it('gives every sale with its customer and ledger rows, as a single call does', async () => {
    const { company, client } = await open();
    const at = (time: string) => new Date(`2024-03-05T${time}`).toISOString();
    const sale = await company.addOrder<Saved>({ lines: SHIRTS, customer: 'Ben Carter', at: at('09:00') });
    // The accent and the curly quotes have to survive the list's way of joining stored JSON texts
    // in SQL.
    const InStoreCredits = [{ ContactId: sale.CustomerId, Amount: 5, Notes: 'Café “é”' }];
    const saved = await client.put<Saved>('Transactions/1', { ...sale, InStoreCredits });
    await company.addOrder({ lines: SHIRTS, at: at('10:00') });
    const listed = await client.get<Saved[]>(
      'Transactions/GetByInsertDate?fromDateString=05/03/2024&toDateString=05/03/2024',
    );

    // A listed line names its category by id only, so the category record that the single answer
    // carries is taken out before comparing.
    const TransactionDetails = saved.TransactionDetails.map(({ Category: _, ...line }) => line);
    // The newest sale comes first. It has no customer, which the query has to write as a JSON
    // null: joining a missing value would turn the whole row into NULL.
    expect(listed).toEqual([expect.objectContaining({ Id: 2, Customer: null }), { ...saved, TransactionDetails }]);
    // Without this, the comparison above would also hold if the credit had been saved nowhere.
    expect(saved['InStoreCredits']).toHaveLength(1);
  });

  it('orders a page by what the customers pay', async () => {
    const { company, client } = await open();
    await company.addOrder({ customer: 'Ben Carter', lines: SHIRTS, discount: 'Seniors 10%' });
    const { CustomerId } = await company.addOrder<Saved>({ customer: 'Ben Carter', lines: [{ item: 'Trousers' }] });
    const page = `contactId=${CustomerId}&fromDateString=&toDateString=&sortBy=Total`;
    const { Transactions } = await client.get<{ Transactions: Saved[] }>(`Transactions/GetByCustomerId?${page}`);
    expect(ids(Transactions)).toEqual([2, 1]);
  });

  it('finds late work, trips, and numbers by their sequence', async () => {
    const { company, client } = await open({ stores: 2 });
    const late = { lines: SHIRTS, at: '2024-03-05T01:00:00.000Z' };
    const first = await company.addOrder<Saved>(late);
    await company.addOrder({ ...late, state: 'ready' });
    // Alterations count in a sequence of their own, so this third order has the number 1, as the
    // first one does.
    const hem = await company.addOrder<Saved>({ lines: [{ item: 'Hem trousers' }] });
    await company.addOrder({ lines: SHIRTS, state: 'voided' });
    await client.put('Transactions/1', { ...first, PickupDateTime: '2024-03-06T09:00:00+11:00' });
    const list = async (query: string) => ids(await client.get<Saved[]>(`Transactions/${query}`));
    // The plus of the offset is sent as %2B, because a bare plus in a query is read as a space.
    const trips =
      'Transactions/ByPickupDeliveryDate?fromDate=2024-03-06T00:00:00%2B11:00&toDate=2024-03-06T23:59:59%2B11:00';

    // Order 2 is as old as order 1, but it is ready, and finished work is not late.
    expect(await list('GetOverdueTransactions')).toEqual([1]);
    expect(await client.get(`${trips}&isPickup=true`)).toMatchObject({ Transactions: [{ Id: 1 }] });
    // The pickup time is indexed under its own kind and must not turn up among the deliveries.
    expect(await client.get(`${trips}&isPickup=false`)).toMatchObject({ Transactions: [] });
    expect(await list('GetByTransactionNumber?transactionNumber=1')).toEqual([1]);
    // Naming the category both adds its sequence to the search and keeps out lines of categories
    // with another prefix, so order 1 drops out.
    expect(
      await list(`GetByTransactionNumber?transactionNumber=1&categoryId=${hem.TransactionDetails[0].CategoryId}`),
    ).toEqual([3]);
    // The shared sequence gave 1 and 2 to the first two orders and 3 to the voided one. Voiding
    // leaves two transactions with that number, and sorting makes the check independent of which
    // comes first.
    expect((await list('GetByTransactionNumber?transactionNumber=3')).sort()).toEqual([4, 5]);
    expect(await list('GetByTransactionNumber?transactionNumber=1&prefix=3.2')).toEqual([]);
    // Anything but digits finds nothing; it is no error.
    expect(await list('GetByTransactionNumber?transactionNumber=NaN')).toEqual([]);
    // The second store asks with its own Alterations category for a sale of the first store. Only
    // the prefix links the two: it is read from the named category, then looked up among the
    // categories of the origin store.
    const { CategoryId } = await company.record('Categories', 'Alterations', company.storeIds[1]);
    const northside = clientOf(company.host, await company.token({ StoreId: company.storeIds[1] }));
    const elsewhere = `transactionNumber=1&categoryId=${String(CategoryId)}&originStoreId=${company.storeId}`;
    expect(await northside.get(`Transactions/GetByTransactionNumber?${elsewhere}`)).toMatchObject([{ Id: 3 }]);
    // With its prefix gone, the category looks like those of the shared sequence. A search without
    // a category now takes in its old numbers too, so both sales numbered 1 are found.
    await company.patch('Categories', 'Alterations', { Prefix: '', SeparateSequence: false });
    expect((await list('GetByTransactionNumber?transactionNumber=1')).sort()).toEqual([1, 3]);
  });
});

it('calls late what somebody still has to do, to come for or to pay', async () => {
  const { company, client } = await open();
  const { RETURNED, PAID } = TransactionStatusCode;
  const [coat, roller] = [{ item: 'Coat' }, { item: 'Lint roller' }];
  // After the name and the order come the status codes that replace the saved ones, and how many
  // of the first lines become returns. With 1, the roller and coat order turns into a roller given
  // back for a coat.
  const orders: [string, OrderRequest, codes?: number[], back?: number][] = [
    ['a coat', { lines: [coat], state: 'paid' }],
    ['what came back', { lines: [coat], state: 'paid' }, [PAID, RETURNED]],
    ['its refund', { lines: [coat], state: 'paid' }, [RETURNED, PAID], 1],
    ['a coat in exchange', { lines: [roller, coat], state: 'paid' }, [RETURNED, PAID], 1],
    ['a roller in exchange', { lines: [roller, roller], state: 'paid' }, [RETURNED, PAID], 1],
    ['goods that are paid', { lines: [roller], state: 'paid' }, [PAID]],
    ['goods on account', { lines: [roller] }],
    ['a booking that is paid', { lines: [roller], state: 'paid', type: TransactionType.Booking }, [PAID]],
  ];
  for (const [Notes, order, codes, back = 0] of orders) {
    const { TransactionId, ...saved } = await company.addOrder<Saved>({ ...order, at: '2024-03-05T01:00:00.000Z' });
    const lines = saved.TransactionDetails.map((line, index) => (index < back ? { ...line, Quantity: -1 } : line));
    // All of them fall due on the same long past day, so only their kind, their statuses and what
    // is owed decide who is late. Orders without codes keep the statuses they were saved with.
    await company.patch('Transactions', TransactionId, {
      Notes,
      DueDateTime: '2024-03-06T01:00:00.000Z',
      TransactionDetails: lines,
      ...(codes && { TransactionStatuses: codes.map((Status) => ({ Status })) }),
    });
  }
  const late = await client.get<Saved[]>('Transactions/GetOverdueTransactions');
  // Goods need no work, so on an invoice they are over once nothing is owed: the paid roller is
  // missing here and the one on account is not. A booking stays although it is paid, since that
  // rule holds for invoices only.
  expect(late.map((sale) => sale['Notes']).sort()).toEqual([
    'a booking that is paid',
    'a coat',
    'a coat in exchange',
    'goods on account',
  ]);
});

describe('a batch', () => {
  it('is applied once and whole, or not at all, and pays its invoice', async () => {
    const { company, client } = await open();
    const { TransactionId, CustomerId, Revision } = await company.addOrder<Saved>({
      lines: SHIRTS,
      customer: 'Ben Carter',
    });
    const invoice = await client.post('Invoices', {
      ContactId: CustomerId,
      TransactionIds: JSON.stringify([TransactionId]),
    });
    const { PaymentMethodId } = await company.record('PaymentMethods', 'Cash');
    const payment = { TransactionId, PaymentMethodId, Amount: 13 };
    const body = { Payments: [payment], LoyaltyPoints: [{ TransactionId, Points: 13 }] };
    const pay = (batch: Row) =>
      client.post<Saved[]>(`batch/MarkPaid?invoiceId=${invoice['InvoiceId'] as string}`, batch);

    // The first payment is good and the second names no sale. If the batch were applied in part,
    // the sale would show two payments of 13 further down instead of one.
    expect(await pay({ Payments: [payment, { ...payment, TransactionId: 'gone' }] })).toHaveProperty('Error');
    const [paid] = await pay(body);

    // Sending the same batch again has to give the same answer, with no second payment and no
    // further points.
    expect(await pay(body)).toEqual([paid]);
    // Of the 413 points, 13 come from this batch; the customer had the other 400 before.
    expect(paid).toMatchObject({ Calc_TotalDue: 0, Payments: [{ Amount: 13 }], Customer: { TotalPoints: 413 } });
    expect(paid.Revision).toBeGreaterThan(Revision);
    expect(await company.records('Invoices')).toMatchObject([{ IsPaid: true }]);
    expect(await client.get(`Transactions/GetByTransactionId?transactionId=${TransactionId}`)).toMatchObject({
      warning: '#InBulkInvoice:1#',
    });
  });
});

it('takes no unit of a batch past 100 percent', async () => {
  const { company, client } = await open();
  const order = await company.addOrder<{ TransactionDetails: { TransactionDetailId: string }[] }>({
    lines: [{ item: 'Shirt' }],
  });
  const [{ TransactionDetailId }] = order.TransactionDetails;
  // The first call takes 60 percent. Of the 70 in the second only 40 still fit, and the third
  // finds nothing left, so it adds no entry.
  for (const PercentageProcessed of [60, 70, 100]) {
    await client.post('batch/MarkDone', { Processes: [{ TransactionDetailId, Id: 1, PercentageProcessed }] });
  }
  const Processes = [{ PercentageProcessed: 60 }, { PercentageProcessed: 40 }];
  expect(await company.sales()).toMatchObject([{ TransactionDetails: [{ Processes }] }]);
});
