import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { getDelay } from '@core/utilities/times';
import type { StoreContext } from '../frame/context';
import { moveByStoreClock } from '../lists/day-range';
import { registers } from '../settings/settings-records';
import { dateTime, type Fields, jsonText } from '../storage/fields';
import { saveTransaction } from '../transactions/save-transaction';
import type { SentTransaction } from '../transactions/transaction-schema';
import { STATUS } from '../transactions/transaction-state';
import { nextDue, repeatedSale, subscribers } from './subscribers';

const delayText = jsonText(z.looseObject({}));

/** The server answers nobody while it bills, so a long backlog is spread over several ticks. */
const MOST_BILLS_PER_TICK = 100;

const PLANNED = ['DueDateTime', 'PickupDateTime', 'DeliveryDateTime', 'BookingDateTime', 'BookingEndDateTime'];

/** Raises a transaction on account for each period that has fallen due. No card is charged here. */
export function billDueSubscribers(context: StoreContext): void {
  const isDue = (at: string) => Date.parse(at) <= Date.parse(context.now);
  let billsLeft = MOST_BILLS_PER_TICK;
  for (const subscriber of subscribers.list(context).filter(({ IsActive }) => IsActive)) {
    const first = subscriber['NextDueDateTime'] as string | null | undefined;
    if (!first || !isDue(first)) continue;
    // A schedule without an interval would never move on.
    if (Date.parse(nextDue(context, first, subscriber)) <= Date.parse(first)) continue;
    const template = repeatedSale(subscriber['TransactionCopy']);
    if (!template) continue;

    let next = first;
    for (; billsLeft > 0 && isDue(next); billsLeft--) {
      raise(context, subscriber, template, new Date(next).toISOString());
      next = nextDue(context, next, subscriber);
    }
    subscribers.update(context, subscriber, { LastProcessed: context.now, DueDateTime: next, NextDueDateTime: next });
    if (billsLeft === 0) return;
  }
}

function raise(context: StoreContext, subscriber: Fields, template: SentTransaction, at: string): void {
  const later = Date.parse(at) - Date.parse(template.TransactionDateTime ?? at);
  const planned = plannedLater(template, later);
  saveTransaction(context, {
    ...template,
    ...planned,
    TransactionId: randomUUID(),
    SubscriberId: subscriber['SubscriberId'],
    Customer: null,
    CustomerId: String(subscriber['ContactId']),
    TransactionDateTime: at,
    DueDateTime: needsDueDate(template) ? (planned['DueDateTime'] ?? offeredDueDate(context, at)) : null,
    TransactionDetails: template.TransactionDetails.map((line) => ({
      ...line,
      ...plannedLater(line, later),
      Id: null,
    })),
    TransactionStatuses: [{ Status: STATUS.ONACCOUNT, StatusDateTime: at }],
    ...{ Payments: [], LoyaltyPoints: [], InStoreCredits: [] },
  });
}

/** As long after the order as in the template: nobody comes again for a pickup of the first week. */
function plannedLater(template: Fields, later: number): Partial<Record<string, string>> {
  const dates = PLANNED.flatMap((field) => {
    const date = template[field] ? dateTime.safeParse(template[field]).data : undefined;
    return date ? [[field, new Date(Date.parse(date) + later).toISOString()]] : [];
  });
  return Object.fromEntries(dates) as Partial<Record<string, string>>;
}

/** Work without a due date is never seen. */
function needsDueDate({ TransactionDetails: lines }: SentTransaction): boolean {
  return lines.some(({ Item }) => Item?.['DueDateTimeTracking']);
}

function offeredDueDate(context: StoreContext, at: string): string {
  const delay = registers.list(context).at(0)?.['DueDateTimeDelay'];
  return moveByStoreClock(context, at, (reading) => getDelay(delayText.safeParse(delay).data, reading));
}
