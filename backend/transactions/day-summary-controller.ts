/*
 * Reports one day of the caller's store: its schedules and the total turnaround minutes of the
 * sales due. The date serves twice, as an instant from which salesDue reads 24 hours, and as a
 * calendar day for the schedules.
 */
import { sumOf } from '@model/transaction/line-amounts';
import { turnaroundMinutes } from '@model/transaction/progress';
import { z } from 'zod';
import type { StoreContext } from '../frame/context';
import { route } from '../frame/route';
import { schedulesBetween } from '../staff/schedules';

const DAY_MS = 86_400_000;

interface DueSale {
  TransactionDetails: Parameters<typeof turnaroundMinutes>[0][];
}

export const daySummaryRoutes = [
  // `date` is the start of the day, with the till's offset.
  route(
    'GET TransactionsReport/DaySummary',
    { params: { date: z.iso.datetime({ offset: true }) } },
    (context, { date }) => {
      const lines = salesDue(context, Date.parse(date)).flatMap((sale) => sale.TransactionDetails);
      // Cut from the text to keep the till's own day: midnight at +02:00 is 22:00 on the day
      // before in UTC.
      const day = date.slice(0, 10);
      return {
        Schedules: schedulesBetween(context, day, day),
        Transactions: { TotalTurnAroundTimeMins: sumOf(lines, turnaroundMinutes) },
      };
    },
  ),
];

function salesDue({ db, companyId, storeId }: StoreContext, dayStart: number): DueSale[] {
  const sql = `SELECT body FROM transactions
    WHERE company_id = ? AND store_id = ? AND state = 'sale' AND due_at >= ? AND due_at < ?`;
  // The end is exclusive, so a sale due exactly 24 hours after the start falls in the next day.
  const [from, to] = [new Date(dayStart), new Date(dayStart + DAY_MS)];
  return db.bodies<DueSale>(sql, companyId, storeId, from.toISOString(), to.toISOString());
}
