/*
 * Checks the employee reports through the HTTP client against a test backend. The tests cover
 * which sales and steps are credited, to which store and day, and whether the different routes
 * agree with each other. Each test opens its own company, adds orders and compares totals worked
 * out from a shirt at 6.5. The first three use small hand-made cases, and the last a larger
 * generated set in which only agreement is checked.
 */
import { sumOf } from '@model/transaction/line-amounts';
import { expect, it } from 'vitest';
import type { Figures } from '../staff/employee-figures';
import { clientOf, useBackend } from '../testing/test-backend';
import type { StoredTransaction } from '../transactions/transaction-schema';
import type { productivityIn } from './employees-report-controller';

const { open } = useBackend();

type Productivity = ReturnType<typeof productivityIn>;

/**
 * The day comes first in these strings, so this is the whole of March 2025.
 */
const MARCH = 'fromDateString=01/03/2025&toDateString=31/03/2025';
const at = '2025-03-10T12:00:00Z';

it('credits sales and shares of work once for each user, and only those that count', async () => {
  const { company, client } = await open({ stores: 2 });
  const stranger = (await open()).company;
  const shirts = { lines: [{ item: 'Shirt', quantity: 2 }], at };
  // Two shirts less 10% make 11.7, and half of the work on them is worth 5.85.
  const halfDone = await company.addOrder<StoredTransaction>({
    ...shirts,
    state: 'inProgress',
    discount: 'Seniors 10%',
  });
  // The second store adds 13 in sales and, being finished, 13 in work.
  await company.addOrder({ ...shirts, state: 'ready', storeId: company.storeIds[1] });
  await stranger.addOrder({ ...shirts, state: 'ready' });
  // None of these three states may add to the figures. Each would bring another 13 and show up at
  // once in the totals.
  for (const state of ['parked', 'quote', 'voided'] as const) await company.addOrder({ ...shirts, state });
  // The other company's store is asked for as well, and its order must not appear in the answer.
  const productivity = () =>
    client.post<Productivity>(`EmployeesReport/EmployeesProductivity?${MARCH}`, [
      ...company.storeIds,
      stranger.storeId,
    ]);

  const UserId = company.users.owner.userId;
  // Sales are 11.7 + 13 = 24.7, and 13 + 13 = 26 before the discount. Work is 5.85 + 13 = 18.85,
  // and 6.5 + 13 = 19.5 before it. The owner has one row although both stores contribute.
  expect(await productivity()).toMatchObject({
    Transactions: [{ UserId, Total: 24.7, TotalBeforeSurchargeDiscount: 26 }],
    Processes: [{ UserId, Total: 18.85, TotalBeforeSurchargeDiscount: 19.5 }],
  });
  // One shirt of the discounted order: 6.5 less 10% is 5.85. The price stays whole here, and the
  // 50% stands beside it.
  const half = {
    ItemText: 'Shirt',
    ItemPrice: expect.closeTo(5.85) as number,
    OriginalPrice: 6.5,
    PercentageProcessed: 50,
  };
  // Two shirts in each order make four steps, so the list has a row for each piece and not for
  // each order.
  expect(await client.get(`EmployeesReport/GetEmployeeProcesses?${MARCH}&employeeId=${UserId}`)).toMatchObject([
    { ...half, TransactionId: String(halfDone.TransactionDetails[0].Id) },
    half,
    ...[1, 2].map(() => ({ StoreId: company.storeIds[1], PercentageProcessed: 100 })),
  ]);

  // With the discounted order gone, only the 13 of the second store remain in both figures.
  await client.post('Transactions/DeleteTransaction', halfDone);
  expect(await productivity()).toMatchObject({ Transactions: [{ Total: 13 }], Processes: [{ Total: 13 }] });
});

it('credits outsourced work where it was done, and a booking once, though its conversion dates it anew', async () => {
  const { company, client } = await open({ stores: 2 });
  const [shop, plant] = company.storeIds;
  const atThePlant = clientOf(company.host, await company.token({ storeId: plant }));
  const { userId } = company.users.owner;
  // Gives sales and work of the first user as a pair, with 0 where there is no row, so that a
  // missing row and a zero can be compared alike.
  const totals = async (storeId: string, days: string) => {
    const found = await client.post<Productivity>(`EmployeesReport/EmployeesProductivity?${days}`, [storeId]);
    return [found.Transactions, found.Processes].map(([row]) => row?.Total ?? 0);
  };
  const save = (sale: StoredTransaction, till = client) => till.put<StoredTransaction>('Transactions/1', sale);
  // Both dates are left blank. The checks below expect such a range to take in the sale of March
  // and the conversion of April together.
  const ever = 'fromDateString=&toDateString=';

  const order = await company.addOrder<StoredTransaction>({ lines: [{ item: 'Shirt' }], at });
  const [line] = order.TransactionDetails;
  // The step names no store and no time. The store credited must come from the till that saves it.
  const done = { Id: 1, PercentageProcessed: 100, ProcessedByUserId: userId };
  const pressed = await save({ ...order, TransactionDetails: [{ ...line, Processes: [done] }] }, atThePlant);
  // The shop saves the same order again after the plant. The step must stay credited to the plant,
  // which the next check shows: the shop has the sale and the plant the work.
  await save(pressed);
  expect([await totals(shop, ever), await totals(plant, ever)]).toEqual([
    [6.5, 0],
    [0, 6.5],
  ]);

  const booked = await company.addOrder<StoredTransaction>({ lines: [{ item: 'Shirt' }], at, type: 2 });
  const onAccount = { Status: 50, StatusDateTime: at };
  const booking = await save({ ...booked, TransactionStatuses: [...booked.TransactionStatuses, onAccount] });
  // The 6.5 is the first order alone. The booking has been put on account but is not counted yet.
  expect(await totals(shop, MARCH)).toEqual([6.5, 0]);
  const inApril = '2025-04-02T12:00:00.000Z';
  const converted = { Status: 37, StatusDateTime: inApril };
  // The conversion changes the type and moves the date to April, while the earlier statuses are
  // kept and one is added.
  await save({
    ...booking,
    TransactionType: 0,
    TransactionDateTime: inApril,
    TransactionStatuses: [...booking.TransactionStatuses, converted],
  });
  // March still has only the first order. Over all time the sum is 13, so the booking has been
  // counted exactly once, outside March.
  expect([await totals(shop, MARCH), await totals(shop, ever)]).toEqual([
    [6.5, 0],
    [13, 0],
  ]);
});

it('counts the work in another time zone on that store’s own day, in the comparison and in the list too', async () => {
  const { company, client } = await open({ stores: 2 });
  const [east, west] = company.storeIds;
  await company.patch('Stores', east, { TimeZoneId: 'Tokyo Standard Time' });
  await company.patch('Stores', west, { TimeZoneId: 'W. Australia Standard Time' });
  const inPerth = clientOf(company.host, await company.token({ storeId: west }));
  const { userId } = company.users.owner;
  // Sells in the western store, then saves the sale with one finished step at the same time, so
  // that sale and work fall on the same day.
  const sellAt = async (time: string, quantity: number) => {
    const order = { lines: [{ item: 'Shirt', quantity }], at: time, storeId: west };
    const sale = await company.addOrder<StoredTransaction>(order);
    const [line] = sale.TransactionDetails;
    const done = { Id: 1, PercentageProcessed: 100, ProcessedByUserId: userId, DateTimeProcessed: time };
    await inPerth.put('Transactions/1', { ...sale, TransactionDetails: [{ ...line, Processes: [done] }] });
  };
  // Half past eleven at night in Perth is half past midnight in Tokyo.
  await sellAt('2025-03-09T23:30:00+08:00', 1);
  // This sale is on 10 March in Perth but already on 11 March in Tokyo, while the one before is on
  // the 9th in Perth and the 10th in Tokyo. A range cut by the wrong clock would pick the wrong
  // sale.
  await sellAt('2025-03-10T23:30:00+08:00', 3);

  const day = 'fromDateString=10/03/2025&toDateString=10/03/2025';
  const figures = await client.post<Productivity>(`EmployeesReport/EmployeesProductivity?${day}`, company.storeIds);
  // Three shirts make 19.5 in sales. Only one line was sent back with a step, so the work is 6.5.
  expect(figures).toMatchObject({ Transactions: [{ Total: 19.5 }], Processes: [{ Total: 6.5 }] });
  // The same day as instants of the Tokyo clock. The comparison has to shift them to Perth to
  // reach the same figures.
  const [FromDate, ToDate] = ['2025-03-10T00:00:00+09:00', '2025-03-10T23:59:59.999+09:00'];
  const query = { FromDate, ToDate, UserId: null, StoreIds: company.storeIds };
  expect(await client.post('EmployeesReport/QueryEmployeeTransactionsByStoreIds', query)).toEqual(figures.Transactions);
  expect(await client.post('EmployeesReport/QueryGetAllEmployeesProcessesByStoreIds', query)).toEqual(
    figures.Processes,
  );
  // Half past eleven at night in Perth, eight hours ahead of UTC, is 15:30 UTC.
  expect(await client.get(`EmployeesReport/GetEmployeeProcesses?${day}&employeeId=${userId}`)).toMatchObject([
    { DateTimeProcessed: '2025-03-10T15:30:00.000Z' },
  ]);
});

it('gives the same totals in every query', async () => {
  const { company, client } = await open({ orders: 200, workedDays: 14 });
  const { userId } = company.users.manager;
  const ever = `fromDateString=&toDateString=&employeeId=${userId}&firstDayOfWeek=1`;
  const query = { FromDate: '2000-01-01', ToDate: '2999-01-01', UserId: null, StoreIds: company.storeIds };
  const all = await client.post<Productivity>(`EmployeesReport/EmployeesProductivity?${ever}`, company.storeIds);

  expect(await client.post('EmployeesReport/QueryEmployeeTransactionsByStoreIds', query)).toEqual(all.Transactions);
  expect(await client.post('EmployeesReport/QueryGetAllEmployeesProcessesByStoreIds', query)).toEqual(all.Processes);
  // That is 144 logs in all, of which the one user asked for next has 48, a third.
  expect(all.TimeLogs).toHaveLength(12 * 3 * 4);
  expect(await client.post('EmployeesReport/QueryTimeLogsByStoreIds', { ...query, UserId: userId })).toHaveLength(48);

  // NaN is close to no number, so a user missing from the rows fails the check instead of passing
  // as zero.
  const totalOf = (rows: Productivity['Processes']) => rows.find(({ UserId }) => UserId === userId)?.Total ?? NaN;
  for (const output of ['Transactions', 'Processes'] as const) {
    for (const interval of ['Daily', 'Weekly', 'Monthly']) {
      const rows = await client.get<Figures[]>(`EmployeesReport/Get${interval}Employee${output}?${ever}`);
      expect(sumOf(rows, ({ Total }) => Total)).toBeCloseTo(totalOf(all[output]));
    }
  }
  // Each step is worth its price times its percentage. Added up, the steps must give the total
  // that the productivity report has for the same person.
  const steps = await client.get<{ ItemPrice: number; PercentageProcessed: number }[]>(
    `EmployeesReport/GetEmployeeProcesses?${ever}`,
  );
  expect(sumOf(steps, (step) => (step.ItemPrice * step.PercentageProcessed) / 100)).toBeCloseTo(totalOf(all.Processes));
});
