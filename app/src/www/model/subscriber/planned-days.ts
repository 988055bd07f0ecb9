import { type Dayjs, dayjs } from '@core/utilities/dates';
import type { Transaction } from '../transaction/transaction';
import type { Subscriber } from './subscriber';

const DAY_MS = 86_400_000;

interface Plan {
  order: Dayjs;
  firstOrder: Dayjs;
  /** What is planned for the first order. */
  planned: Dayjs[];
  /** Of the schedule's interval. */
  days: number;
}

/**
 * How many days after the first order's dates those of another order are: whole weeks, so that it comes on the same weekday.
 * Only a schedule that counts other days plans each order as long after it as the first. None is planned for a time before it.
 */
export function daysToOrder({ order, firstOrder, planned, days }: Plan): number {
  const [at, first] = [order, firstOrder].map(clockReading);
  const earliest = Math.min(...planned.map(clockReading));
  // What is planned for the day of the order itself may have been chosen a moment before it.
  const isSameDay = Math.floor(earliest) === Math.floor(first);
  const step = days % 7 ? 1 : 7;
  return (
    step * Math.max(Math.round((at - first) / step), Math.ceil(((isSameDay ? Math.floor(at) : at) - earliest) / step))
  );
}

/** In days, as the store's clock shows it: some of them have 23 hours, or 25. */
function clockReading(moment: Dayjs): number {
  return dayjs.utc(moment.format('YYYY-MM-DDTHH:mm:ss')).valueOf() / DAY_MS;
}

const PLANNED = ['DueDateTime', 'PickupDateTime', 'DeliveryDateTime', 'BookingDateTime', 'BookingEndDateTime'] as const;

/** Makes a template's dates those of the next order. A date that is then changed counts from that order, not from the first. */
export function planNextOrder(template: Transaction, { NextDueDateTime: order, Days }: Subscriber): void {
  if (!order) return;
  const records: Partial<Record<(typeof PLANNED)[number], Dayjs | null>>[] = [template, ...template.TransactionDetails];
  const planned = records.flatMap((record) => PLANNED.flatMap((field) => record[field] ?? []));
  const days = daysToOrder({ order, firstOrder: dayjs(template.TransactionDateTime), planned, days: Days });
  template.TransactionDateTime = order;
  for (const record of records) {
    for (const field of PLANNED) record[field] &&= record[field].add(days, 'day');
  }
}
