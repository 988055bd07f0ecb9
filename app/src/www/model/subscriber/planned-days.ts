import { type Dayjs, dayjs } from '@core/utilities/dates';
import { getDelay } from '@core/utilities/times';
import type { Register } from '../register/register';
import type { Transaction } from '../transaction/transaction';
import type { Subscriber } from './subscriber';

const DAY_MS = 86_400_000;

export interface PlannedDate {
  field: string;
  date: Dayjs;
}

interface Plan {
  order: Dayjs;
  firstOrder: Dayjs;
  /** What is planned for the first order. */
  planned: PlannedDate[];
  /** Of the schedule's interval. */
  days: number;
}

/**
 * How many days after the first order's dates those of another order are. Where somebody comes or goes, whole weeks, so that
 * it is on the same weekday, unless the schedule counts other days. None is planned for a time before the order, and work that
 * begins with it has no less time than the first had.
 */
export function daysToOrder({ order, firstOrder, planned, days }: Plan): number {
  const [at, first] = [order, firstOrder].map(clockReading);
  const earliest = Math.min(...planned.map(({ date }) => clockReading(date)));
  // What is planned for the day of the order itself may have been chosen a moment before it.
  const isSameDay = Math.floor(earliest) === Math.floor(first);
  const has = (...fields: string[]) => planned.some(({ field }) => fields.includes(field));
  const beginsLater = has('PickupDateTime', 'BookingDateTime');
  const step = days % 7 || !(beginsLater || has('DeliveryDateTime')) ? 1 : 7;
  const steps = Math.round(at - first) / step;
  const notBefore = Math.ceil(((isSameDay ? Math.floor(at) : at) - earliest) / step);
  return step * Math.max(beginsLater ? Math.round(steps) : Math.ceil(steps), notBefore);
}

/** In days, as the store's clock shows it: some of them have 23 hours, or 25. */
function clockReading(moment: Dayjs): number {
  return dayjs.utc(moment.format('YYYY-MM-DDTHH:mm:ss')).valueOf() / DAY_MS;
}

const PLANNED = ['DueDateTime', 'PickupDateTime', 'DeliveryDateTime', 'BookingDateTime', 'BookingEndDateTime'] as const;

/** Which days the shop is closed on, for each thing that is planned. */
type OpenDays = Partial<Register> | undefined;

interface Order extends Pick<Subscriber, 'Days'> {
  NextDueDateTime: Dayjs;
}

/** Puts a template on the day that was chosen for its first order. What is over by then moves along. */
export function planFirstOrder(template: Transaction, order: Order, register: OpenDays): void {
  const { NextDueDateTime: at } = order;
  const planned = plannedOn(template);
  const isOnlyDue = planned.every(({ field }) => field === 'DueDateTime');
  const isDoneInADay = template.DueDateTime?.isSame(template.TransactionDateTime, 'day');
  // Work that takes days cannot be due on the day on which it comes.
  const earliest = isOnlyDue && !isDoneInADay ? at.endOf('day') : at;
  if (planned.some(({ date }) => date.isBefore(earliest))) planNextOrder(template, order, register);
  template.TransactionDateTime = at;
}

/** Makes a template's dates those of the next order. A date that is then changed counts from that order, not from the first. */
export function planNextOrder(
  template: Transaction,
  { NextDueDateTime: order, Days }: Pick<Subscriber, 'NextDueDateTime' | 'Days'>,
  register: OpenDays,
): void {
  if (!order) return;
  const firstOrder = dayjs(template.TransactionDateTime);
  // Older templates can have that of an earlier order. Each new one is then offered a date of its own.
  if (template.DueDateTime?.isBefore(firstOrder, 'day')) template.DueDateTime = null;
  const days = daysToOrder({ order, firstOrder, planned: plannedOn(template), days: Days });
  template.TransactionDateTime = order;
  for (const record of recordsOf(template)) {
    for (const field of days ? PLANNED : []) {
      record[field] &&= getDelay({ SkipDays: skippedDays(register, field) }, record[field].add(days, 'day'));
    }
  }
}

function skippedDays(register: OpenDays, field: (typeof PLANNED)[number]): number[] | undefined {
  const isBooking = field === 'BookingDateTime' || field === 'BookingEndDateTime';
  return isBooking ? undefined : register?.[`Register${field}Delay`]?.SkipDays;
}

function recordsOf(template: Transaction): Partial<Record<(typeof PLANNED)[number], Dayjs | null>>[] {
  return [template, ...template.TransactionDetails];
}

function plannedOn(template: Transaction): PlannedDate[] {
  return recordsOf(template).flatMap((record) =>
    PLANNED.flatMap((field) => (record[field] ? { field, date: record[field] } : [])),
  );
}
