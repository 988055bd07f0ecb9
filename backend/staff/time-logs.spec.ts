/*
 * Tests time logs through their routes: the split of an overnight shift, default values, moves
 * between stores and deletion.
 */
import { expect, it } from 'vitest';
import { useBackend } from '../testing/test-backend';
import type { TimeLog } from './time-logs';

const { open } = useBackend();

it('splits an overnight shift at the store’s midnight, once', async () => {
  const { company, client } = await open();
  await company.patch('Stores', company.storeId, { TimeZoneId: 'America/New_York' });
  // In New York the clock-in is at 21:00 on 7 January and the clock-out at 03:00 on the 8th. The
  // key is fixed here, so that the second post repeats the same log.
  const clockOut = {
    TimeLogId: crypto.randomUUID(),
    UserId: company.users.cashier.userId,
    LogType: false,
    LogDateTime: '2025-01-08T08:00:00.000Z',
    AnotherDayLoggedInDateTime: '2025-01-08T02:00:00.000Z',
  };
  await client.post('TimeLogs', clockOut);
  await client.post('TimeLogs', clockOut);

  const logs = await company.records<TimeLog>('TimeLogs');
  expect(logs.map((log) => `${log.LogDateTime} ${log.LogType ? 'in' : 'out'}`).sort()).toEqual([
    '2025-01-08T04:59:59.999Z out',
    '2025-01-08T05:01:00.000Z in',
    '2025-01-08T08:00:00.000Z out',
  ]);
});

it('stamps what is missing, and moves a log only between the company’s stores', async () => {
  const { company, client } = await open({ stores: 2 });
  const [first, second] = company.storeIds;
  const UserId = company.users.cashier.userId;
  // Neither a time nor a store is sent, so the log takes both from the request's context.
  const log = await client.post<TimeLog>('TimeLogs', { UserId, LogType: true });
  expect(log).toMatchObject({ UserId, StoreId: first, LogDateTime: expect.stringMatching(/Z$/) as string });

  // The `1` in the path is not read; the route finds the log by the `TimeLogId` in the body.
  expect(await client.put('TimeLogs/1', { ...log, StoreId: second })).toMatchObject({ StoreId: second });
  expect(await company.records('TimeLogs', second)).toHaveLength(1);
  expect(await client.put('TimeLogs/1', { ...log, StoreId: (await open()).company.storeId })).toHaveProperty('Error');

  await client.delete(`TimeLogs/${String(log['TimeLogId'])}`);
  expect(await client.get(`TimeLogs/GetLastTimeLog?userId=${UserId}`)).toBeNull();
});
