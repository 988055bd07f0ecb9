import { randomUUID } from 'node:crypto';
import { getNextDelay } from '@core/utilities/times';
import { customerGroupOf } from '@model/transaction/linked-group';
import { TransactionStatusCode } from '@model/transaction/status-code';
import { z } from 'zod';
import { worksInStore } from '../accounts/accounts';
import { findContact } from '../contacts/contacts';
import type { StoreContext } from '../frame/context';
import { moveByStoreClock, storeClock } from '../lists/day-range';
import { registers } from '../settings/settings-records';
import { type Fields, jsonText, keyOrNull, optionalText, textOf } from '../storage/fields';
import { saveTransaction } from '../transactions/save-transaction';
import type { SentTransaction } from '../transactions/transaction-schema';
import { offsetOf, repeatPlanner } from './planned-dates';
import { nextDue, repeatedSale, subscribers } from './subscribers';

const outsourcing = jsonText(z.looseObject({ DefaultStoreId: optionalText }));

/** The server answers nobody while it bills, so a long backlog is spread over several ticks. */
const MOST_BILLS_PER_TICK = 100;

/** Raises a transaction on account for each period that has fallen due. No card is charged here. */
export function billDueSubscribers(context: StoreContext): void {
  const isDue = (at: string) => Date.parse(at) <= Date.parse(context.now);
  let billsLeft = MOST_BILLS_PER_TICK;
  for (const subscriber of subscribers.list(context).filter(({ IsActive }) => IsActive)) {
    const first = subscriber['NextDueDateTime'] as string | null | undefined;
    if (!first || !isDue(first)) continue;
    // A schedule without an interval would never move on.
    if (Date.parse(nextDue(context, first, subscriber)) <= Date.parse(first)) continue;
    // Deleted where the line was down, so that nobody has paused it.
    if (findContact(context, subscriber['ContactId'])?.IsDeleted) {
      subscribers.update(context, subscriber, { IsActive: false });
      continue;
    }
    const repeated = repeatedSale(subscriber['TransactionCopy']);
    if (!repeated) continue;
    const template = withoutPastDueDate(context, repeated);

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
  const datesFor = repeatPlanner(context, { template, interval: subscriber, at });
  const planned = datesFor(template);
  const customer = findContact(context, subscriber['ContactId']);
  saveTransaction(context, {
    ...template,
    ...planned,
    ...withoutFormerStaff(context, template),
    TransactionId: randomUUID(),
    SubscriberId: subscriber['SubscriberId'],
    OutsourcedStoreId: workroomFor(context, template),
    Customer: null,
    CustomerId: String(subscriber['ContactId']),
    CustomerGroupContactId: customerGroupOf({ Customer: customer, CustomerGroupContactId: template.linkedGroupId }),
    TransactionDateTime: at,
    DueDateTime: needsDueDate(template) ? (planned['DueDateTime'] ?? offeredDueDate(context, at)) : null,
    TransactionDetails: template.TransactionDetails.map((line) => ({
      ...line,
      ...datesFor(line),
      ...withoutFormerStaff(context, line),
      Id: null,
    })),
    TransactionStatuses: [{ Status: TransactionStatusCode.ONACCOUNT, StatusDateTime: at }],
    Payments: [],
    LoyaltyPoints: [],
    InStoreCredits: [],
  });
}

/**
 * Where all registers send their new work to one store, or keep it, schedules go with them, whenever they were made. Else one
 * goes with the register that it was made at, for as long as work is sent there.
 */
function workroomFor(context: StoreContext, { OutsourcedStoreId: original }: SentTransaction): string | null {
  const usual = registers
    .list(context)
    .map((register) => keyOrNull(outsourcing.safeParse(register['OutsourcingSettingsJson']).data?.DefaultStoreId));
  const isAgreed = new Set(usual).size === 1;
  return usual.find((id) => isAgreed || id === original) ?? null;
}

/** Nobody comes for a shop that they have left. */
function withoutFormerStaff(context: StoreContext, planned: Fields): Fields {
  const left = ['PickupBy', 'DeliveryBy', 'BookingWith'].filter(
    (field) => planned[field] && !worksInStore(context, textOf(planned[field]), context.storeId),
  );
  return Object.fromEntries(left.map((field) => [field, null]));
}

/** Older templates can have that of an earlier order. */
function withoutPastDueDate(context: StoreContext, template: SentTransaction): SentTransaction {
  const { DueDateTime, TransactionDateTime } = template;
  const clock = storeClock(context);
  const isPast = DueDateTime && TransactionDateTime && clock(DueDateTime).isBefore(clock(TransactionDateTime), 'day');
  return isPast ? { ...template, DueDateTime: null } : template;
}

/** Work without a due date is never seen. */
function needsDueDate({ TransactionDetails: lines }: SentTransaction): boolean {
  return lines.some(({ Item }) => Item?.['DueDateTimeTracking']);
}

function offeredDueDate(context: StoreContext, at: string): string {
  return moveByStoreClock(context, at, (reading) => getNextDelay(offsetOf(context, 'DueDateTimeDelay'), reading));
}
