import type { TestCompany } from '@backend/testing/controls-client';
import type { StaffRole } from '@backend/testing/controls-types';
import dayjs, { type Dayjs } from 'dayjs';

export const daysAgo = (days: number) => dayjs().subtract(days, 'days');

/** Clocks in and out in turn at these times of the day. */
export async function clock(backend: TestCompany, who: StaffRole, day: Dayjs, ...times: string[]): Promise<void> {
  for (const [index, time] of times.entries()) {
    const LogDateTime = dayjs(`${day.format('YYYY-MM-DD')}T${time}`).toISOString();
    await backend.call('POST', 'TimeLogs', {
      UserId: backend.users[who].userId,
      LogType: index % 2 === 0,
      LogDateTime,
    });
  }
}

/** Every cell ends with a comma. */
export function csvCells(file: Buffer): string[][] {
  const lines = String(file).trim().split(/\r?\n/);
  return lines.map((line) => line.split(',').slice(0, -1));
}
