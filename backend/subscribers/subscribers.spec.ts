import dayjs from 'dayjs';
import { expect, it } from 'vitest';
import { useBackend } from '../testing/test-backend';

const { open } = useBackend();

const TransactionCopy = JSON.stringify({ TransactionId: 'template', Calc_TotalCalculatedIncludingTax: 5 });

it('notes a payment at the counter on its subscription, once', async () => {
  const { client } = await open();
  const [SubscriberId, ContactId, TransactionId] = Array.from({ length: 3 }, () => crypto.randomUUID());
  const subscriber = { SubscriberId, ContactId, Name: 'Weekly shirts', TransactionCopy, FailedAttempts: 2 };
  await client.post('Subscribers', subscriber);

  const report = () => client.post('Subscribers/ProcessSubscription?amountPaid=26.5', { TransactionId, SubscriberId });
  expect([await report(), await report()]).toEqual([true, true]);
  // Posting it again answers the stored record.
  expect(await client.post('Subscribers', subscriber)).toMatchObject({ FailedAttempts: 0, Revision: 2 });
});

it('refuses an unreadable sale, bills past one that is stored, and spreads a backlog over ticks', async () => {
  const { company, client } = await open();
  const daily = (copy: string) => ({
    ...{ SubscriberId: crypto.randomUUID(), ContactId: crypto.randomUUID(), Name: 'Daily', IsActive: true, Days: 1 },
    NextDueDateTime: dayjs()
      .subtract(119.5 * 24, 'hours')
      .toISOString(),
    TransactionCopy: copy,
  });
  expect(await client.post('Subscribers', daily('{"cut'))).toHaveProperty('Error');
  await company.add('Subscribers', daily('{"cut'));
  await client.post('Subscribers', daily(TransactionCopy));

  for (const billed of [100, 120, 120]) {
    await company.advance(0);
    expect(await company.sales()).toHaveLength(billed);
  }
});

it("bills at the same time of the store's day, on the same day of each month that has it", async () => {
  const { company, client } = await open();
  await company.patch('Stores', company.storeId, { TimeZoneId: 'AUS Eastern Standard Time' });
  await client.post('Subscribers', {
    ...{
      SubscriberId: crypto.randomUUID(),
      ContactId: crypto.randomUUID(),
      Name: 'Monthly',
      IsActive: true,
      Months: 1,
    },
    ...{ StartDate: '2026-01-30T22:00:00.000Z', NextDueDateTime: '2026-01-30T22:00:00.000Z', TransactionCopy },
  });
  await company.advance(0);
  const bills = await company.sales<{ TransactionDateTime: string }>();
  expect(
    bills
      .map(({ TransactionDateTime }) => TransactionDateTime)
      .sort()
      .slice(0, 4),
  ).toEqual([
    '2026-01-30T22:00:00.000Z',
    '2026-02-27T22:00:00.000Z',
    '2026-03-30T22:00:00.000Z',
    '2026-04-29T23:00:00.000Z',
  ]);
});

it('gives a recurring order for the workroom the due date of its template, or else one that a register offers', async () => {
  const { company, client } = await open();
  const at = dayjs().subtract(1, 'hour');
  const details = { TransactionDetails: [{ Item: { DueDateTimeTracking: true } }] };
  const own = { ...details, TransactionDateTime: '2026-01-05T09:00:00Z', DueDateTime: '2026-01-07T10:00:00Z' };
  for (const template of [{ TransactionDetails: [{ Item: {} }] }, own, details]) {
    await client.post('Subscribers', {
      ...{ SubscriberId: crypto.randomUUID(), ContactId: crypto.randomUUID(), Name: 'Weekly', IsActive: true, Days: 7 },
      NextDueDateTime: at.toISOString(),
      TransactionCopy: JSON.stringify({ TransactionId: 'template', ...template }),
    });
  }
  await company.patch('Registers', 'Front counter', {
    DueDateTimeDelay: JSON.stringify({ Days: 3, IncludeSkipDays: true }),
  });
  await company.advance(0);
  const due = (await company.sales<{ DueDateTime: string | null }>()).map(({ DueDateTime }) => DueDateTime);
  expect(due.sort()).toEqual([at.add(49, 'hours').toISOString(), at.add(3, 'days').toISOString(), null]);
});

it('plans the pickup and the bookings of a recurring order for its own week', async () => {
  const { company, client } = await open();
  const at = dayjs().subtract(1, 'hour');
  const template = {
    ...{ TransactionDateTime: '2026-01-05T09:00:00Z', PickupDateTime: '2026-01-06T09:00:00Z', DeliveryDateTime: null },
    TransactionDetails: [{ BookingDateTime: '2026-01-07T09:00:00Z' }],
  };
  await client.post('Subscribers', {
    ...{ SubscriberId: crypto.randomUUID(), ContactId: crypto.randomUUID(), Name: 'Weekly', IsActive: true, Days: 7 },
    NextDueDateTime: at.toISOString(),
    TransactionCopy: JSON.stringify({ TransactionId: 'template', ...template }),
  });
  await company.advance(0);
  expect(await company.sales()).toMatchObject([
    {
      PickupDateTime: at.add(1, 'day').toISOString(),
      DeliveryDateTime: null,
      TransactionDetails: [{ BookingDateTime: at.add(2, 'days').toISOString() }],
    },
  ]);
});
