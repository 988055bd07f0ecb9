/*
 * Checks through client requests that a register's payments are counted once across closures, also
 * when payments are deleted later or closures are undone. openTill gives a test its own company,
 * with helpers that sell, delete and close as a till would. One pair of trousers sells at 12, so a
 * sale of 3 shows up as 36.
 */
import dayjs from 'dayjs';
import { expect, it } from 'vitest';
import type { Row } from '../testing/controls-client';
import { useBackend } from '../testing/test-backend';

const { open } = useBackend();

interface Closure {
  RegisterClosureId: string;
  PaymentGroups: string;
  Payments: string;
}

interface Sale {
  TransactionId: string;
  Payments: Row[];
}

interface Period {
  registerClosure: Closure | null;
  payments: { Payment: { Amount: number; PaymentDateTime: string } }[];
}

async function openTill(options = {}) {
  const { company, client } = await open(options);
  const { RegisterId } = await company.record<{ RegisterId: string }>('Registers', 'Front counter');
  const period = () => client.get<Period>(`RegisterClosures/${RegisterId}`);
  return {
    client,
    period,
    amounts: async () => (await period()).payments.map(({ Payment }) => Payment.Amount),
    sell: (quantity: number, at?: string) =>
      company.addOrder<Sale>({ lines: [{ item: 'Trousers', quantity }], state: 'paid', at }),
    /** Also books it anew, as the till does, unless it went with its whole sale. */
    deletePayment: async ({ TransactionId }: Sale, { withSale = false } = {}) => {
      // The sale is fetched afresh because rebooking replaces its payments. Once the whole sale is
      // gone nothing is found, and just its id is sent.
      const sale = (await company.sales<Sale>()).find((row) => row.TransactionId === TransactionId);
      if (withSale) return client.post('Transactions/DeleteTransaction', sale ?? { TransactionId });
      // An Id of 0 matches no stored payment, so the old row counts as deleted and the copy is
      // booked as a new one.
      const anew = (sale?.Payments ?? []).map((payment) => ({ ...payment, Id: 0, PaymentDateTime: undefined }));
      return client.put('Transactions/1', { ...sale, Payments: anew });
    },
    // The period is passed in rather than fetched, so that a test can sell or delete between
    // counting and closing.
    close: ({ payments }: Period, ClosureDate: string, PaymentGroups: object[] = []) =>
      client.post<Closure>('RegisterClosures', {
        RegisterId,
        OpeningDate: ClosureDate,
        ClosureDate,
        PaymentGroups: JSON.stringify(PaymentGroups),
        Payments: JSON.stringify(payments.map(({ Payment }) => Payment)),
      }),
  };
}

/**
 * Closures of one register need distinct dates: an equal date is taken for a repeat, and the
 * latest date decides which closure is the last.
 */
const inMinutes = (minutes: number) => dayjs().add(minutes, 'minutes').toISOString();

it('counts every payment in exactly one period, and reopens only that of the last closure', async () => {
  const { client, period, amounts, sell, close } = await openTill();
  await sell(1);
  const counted = await period();
  await sell(2);
  const closedAt = inMinutes(1);
  const first = await close(counted, closedAt);
  expect(await close(counted, closedAt)).toEqual(first);
  await sell(3, inMinutes(-600));
  // The sale of 3 is dated ten hours back, so its 36 comes before the 24 although it was booked
  // later.
  expect(await amounts(), 'one synced late, one taken while counting').toEqual([36, 24]);

  const second = await close(await period(), inMinutes(2));
  await sell(4);
  const third = await close(await period(), inMinutes(3));
  // Undoing the middle closure hands its 36 and 24 to the third, so they open again only when the
  // third is undone too.
  await client.delete(`RegisterClosures/${second.RegisterClosureId}`);
  expect(await period()).toEqual({ registerClosure: third, payments: [] });
  await client.delete(`RegisterClosures/${third.RegisterClosureId}`);
  expect((await period()).registerClosure).toEqual(first);
  expect(await amounts()).toEqual([36, 24, 48]);
});

it('takes off the next closure, once, what was deleted after it had been counted', async () => {
  const { client, period, amounts, sell, close, deletePayment } = await openTill();
  const [anew, whole, counted] = [await sell(1), await sell(2), await sell(3)];
  // No closure has this payment yet, so nothing has to come off; its rebooked 36 goes into the
  // first closure.
  await deletePayment(counted);
  await close(await period(), inMinutes(1));
  expect(await amounts()).toEqual([]);

  await deletePayment(whole, { withSale: true });
  await deletePayment(whole, { withSale: true });
  await deletePayment(anew);
  // The 12 is the new booking, and -12 and -24 take off the closed ones. Deleting the same sale
  // twice adds nothing.
  expect(await amounts()).toEqual([12, -12, -24]);

  const open = await period();
  await deletePayment(anew);
  expect(await amounts(), 'the second booking was still open').toEqual([12, -12, -24]);
  // The counted list still holds the 12 that has since been replaced. It is stored under its
  // negative id, so it comes off the next closure, beside the newest 12.
  const second = await close(open, inMinutes(2));
  expect(await amounts(), 'what was deleted while the till was counted').toEqual([12, -12]);

  const third = await close(await period(), inMinutes(3));
  expect(await amounts()).toEqual([]);
  await client.delete(`RegisterClosures/${third.RegisterClosureId}`);
  expect(await amounts()).toEqual([12, -12]);
  await client.delete(`RegisterClosures/${second.RegisterClosureId}`);
  expect(await amounts()).toEqual([12, -12, -24]);
});

// The closed sale is worth 24 and the float is 100 unless a row overrides it. A deleted sale is
// ignored when the count equals a float other than zero, as 100 does and 124 does not. The last
// row's order still exists, so its payment is taken off all the same.
it.each([
  ['nothing of a trial, when only the float was counted', { actual: '100' }, { withSale: true }, []],
  ['what was in the till', { actual: 124 }, { withSale: true }, [-24]],
  ['what nobody has counted', { actual: '0' }, { withSale: true }, [-24]],
  ['what a method without a float has taken', { actual: '0', cashFloat: 0 }, { withSale: true }, [-24]],
  ['what was deleted from an order, which is mostly paid anew', { actual: '100' }, {}, [24, -24]],
])('takes off the next closure %s', async (_, count, options, expected) => {
  const { period, amounts, sell, close, deletePayment } = await openTill();
  const sale = await sell(2);
  const [{ PaymentMethodId: paymentMethodId }] = sale.Payments;
  await close(await period(), inMinutes(1), [{ paymentMethodId, recorded: 24, cashFloat: 100, ...count }]);
  await deletePayment(sale, options);
  expect(await amounts()).toEqual(expected);
});

it('refuses a closure without dates, and keeps companies apart', async () => {
  const [till, other] = [await openTill(), await openTill()];
  expect(await till.close(await till.period(), null as never)).toHaveProperty('Error');
  const closure = await till.close(await till.period(), inMinutes(0));
  await other.client.delete(`RegisterClosures/${closure.RegisterClosureId}`);
  expect(await other.client.get('RegisterClosures/GetReport')).toEqual([]);
  expect(await till.client.get('RegisterClosures/GetReport')).toEqual([closure]);
});

it('closes the demo’s past days with counts that add up', async () => {
  const { client, period } = await openTill({ orders: 60 });
  const closures = await client.get<Closure[]>('RegisterClosures/GetReport');
  expect(closures.length).toBeGreaterThan(8);
  for (const { PaymentGroups } of closures) {
    const [cash] = JSON.parse(PaymentGroups) as { actual: string; breakups: string }[];
    const groups = JSON.parse(cash.breakups) as { Values: { NumberValue: number; NumberValue2: number }[] }[];
    // The products of each value's two numbers add up to the cash counted; two decimals hide
    // floating-point drift in the sum.
    const counted = groups
      .flatMap(({ Values }) => Values)
      .reduce((sum, value) => sum + value.NumberValue * value.NumberValue2, 0);
    expect(counted.toFixed(2)).toBe(cash.actual);
  }
  const leftOpen = (await period()).payments.map(({ Payment }) => Payment.PaymentDateTime);
  expect(leftOpen.filter((time) => dayjs(time).isBefore(dayjs(), 'day'))).toEqual([]);
});
