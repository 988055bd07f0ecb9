import { getDelay } from '@core/utilities/times';
import { z } from 'zod';
import type { StoreContext } from '../frame/context';
import { moveByStoreClock, storeClock } from '../lists/day-range';
import { registers } from '../settings/settings-records';
import { dateTime, type Fields, jsonText } from '../storage/fields';
import type { SentTransaction } from '../transactions/transaction-schema';

const DAY_MS = 86_400_000;

/** What an order plans, and the register's offset whose skipped days it keeps to. */
const PLANNED: [field: string, offset?: string][] = [
  ['DueDateTime', 'DueDateTimeDelay'],
  ['PickupDateTime', 'PickupDateTimeDelay'],
  ['DeliveryDateTime', 'DeliveryDateTimeDelay'],
  ['BookingDateTime'],
  ['BookingEndDateTime'],
];

const offsetText = jsonText(z.looseObject({ SkipDays: z.array(z.coerce.number()).optional() }));

type PlannedDates = Partial<Record<string, string>>;

/**
 * Plans what an order of the schedule takes over from its template. The first comes as planned there, and the others at the
 * same hour of the same weekday, where the register offers that. Only a schedule that counts other days than whole weeks
 * plans each order as long after it as the first. None is planned for a time before it.
 */
export function repeatPlanner(
  context: StoreContext,
  { template, interval, at }: { template: SentTransaction; interval: Fields; at: string },
): (planned: Fields) => PlannedDates {
  const clock = storeClock(context);
  /** In days, as the store's clock shows it: some of them have 23 hours, or 25. */
  const reading = (moment: string) => Date.parse(`${clock(moment).format('YYYY-MM-DDTHH:mm:ss')}Z`) / DAY_MS;
  const [order, firstOrder] = [at, template.TransactionDateTime ?? at].map(reading);
  const earliest = Math.min(
    ...[template, ...template.TransactionDetails].flatMap(datesIn).map(([, date]) => reading(date)),
  );
  // What is planned for the day of the order itself may have been chosen a moment before it.
  const isSameDay = Math.floor(earliest) === Math.floor(firstOrder);
  const step = Number(interval['Days'] ?? 0) % 7 ? 1 : 7;
  const steps = Math.max(
    Math.round((order - firstOrder) / step),
    Math.ceil(((isSameDay ? Math.floor(order) : order) - earliest) / step),
  );
  const days = steps * step;

  return (planned) =>
    Object.fromEntries(
      datesIn(planned).map(([field, date, offset]) => {
        const SkipDays = days && offset ? offsetOf(context, offset).SkipDays : [];
        return [field, moveByStoreClock(context, date, (time) => getDelay({ SkipDays }, time.add(days, 'day')))];
      }),
    );
}

/** The register's offset from an order to what it offers for it. */
export function offsetOf(context: StoreContext, field: string) {
  return offsetText.safeParse(registers.list(context).at(0)?.[field]).data ?? {};
}

function datesIn(planned: Fields): [field: string, date: string, offset?: string][] {
  return PLANNED.flatMap(([field, offset]) => {
    const date = planned[field] ? dateTime.safeParse(planned[field]).data : undefined;
    return date ? [[field, date, offset]] : [];
  });
}
