/*
 * Checks the payment reports through the client for a store in Sydney, over a range that crosses
 * New Year. Orders placed a minute apart around midnight show which day each falls on, and the
 * weekly numbers are turned back into dates to prove that they can be read.
 */
import { getLastDayOfWeek } from '@core/utilities/times';
import { expect, it } from 'vitest';
import { useBackend } from '../testing/test-backend';

const { open } = useBackend();
const RANGE = 'fromDateString=31/12/2024&toDateString=06/01/2025';
const MONDAY = 1;

it('sums by the store’s own days, and numbers weeks as the client reads them', async () => {
  const { company, client } = await open();
  await company.patch('Stores', company.storeId, { TimeZoneId: 'Australia/Sydney' });
  // In Sydney: 30 and 31 December, 1, 6 and 7 January.
  for (const at of [
    '2024-12-30T12:59Z',
    '2024-12-31T12:59Z',
    '2024-12-31T13:00Z',
    '2025-01-06T12:59Z',
    '2025-01-06T13:00Z',
  ])
    await company.addOrder({ lines: [{ item: 'Trousers' }], state: 'paid', at });

  // Sydney is eleven hours ahead in these weeks, so 13:00Z starts a new day: the orders of 30
  // December and 7 January fall outside the range.
  expect(await client.get(`PaymentsReport/GetPaymentsList?${RANGE}`)).toHaveLength(3);
  expect(await client.get(`PaymentsReport/GetDailyPayments?${RANGE}`)).toMatchObject(
    ['2024-12-31', '2025-01-01', '2025-01-06'].map((day) => ({ Date: `${day}T00:00:00`, Total: 12 })),
  );
  expect(await client.get(`PaymentsReport/GetMonthlyPayments?${RANGE}`)).toMatchObject([
    { Year: 2024, Month: 12, Total: 12, TotalTax: expect.closeTo(1.09) as number },
    { Year: 2025, Month: 1, Total: 24, TotalTax: expect.closeTo(2.18) as number },
  ]);

  const weeksFrom = async (firstDay: number) => {
    const path = `PaymentsReport/GetWeeklyPayments?${RANGE}&firstDayOfWeek=${firstDay}`;
    const rows = await client.get<{ Year: number; Week: number; Total: number }[]>(path);
    return rows.map(
      ({ Year, Week, Total }) => `${getLastDayOfWeek(Year, Week, firstDay, MONDAY).format('D MMM')}: ${Total}`,
    );
  };
  expect(await weeksFrom(0)).toEqual(['4 Jan: 24', '11 Jan: 12']);
  expect(await weeksFrom(1)).toEqual(['5 Jan: 24', '12 Jan: 12']);
  // With weeks from Wednesday, 31 December closes one and 1 to 7 January is the next, so only 1
  // and 6 January add up to 24.
  expect(await weeksFrom(3)).toEqual(['31 Dec: 12', '7 Jan: 24']);
});
