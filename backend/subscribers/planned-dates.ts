import { getDelay } from '@core/utilities/times';
import { daysToOrder } from '@model/subscriber/planned-days';
import { z } from 'zod';
import type { StoreContext } from '../frame/context';
import { moveByStoreClock, storeClock } from '../lists/day-range';
import { registers } from '../settings/settings-records';
import { dateTime, type Fields, jsonText } from '../storage/fields';
import type { SentTransaction } from '../transactions/transaction-schema';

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
 * same hour, on a day that the register offers.
 */
export function repeatPlanner(
  context: StoreContext,
  { template, interval, at }: { template: SentTransaction; interval: Fields; at: string },
): (planned: Fields) => PlannedDates {
  const clock = storeClock(context);
  const days = daysToOrder({
    order: clock(at),
    firstOrder: clock(template.TransactionDateTime ?? at),
    planned: [template, ...template.TransactionDetails]
      .flatMap(datesIn)
      .map(([field, date]) => ({ field, date: clock(date) })),
    days: Number(interval['Days'] ?? 0),
  });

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
