/*
 * Keeps the subscriptions, reads the sale that each repeats, and works out when the next is due.
 * The check on incoming bodies and the billing run read the sale through the same function, so a
 * copy that is accepted can also be read when it falls due.
 */
import { z } from 'zod';
import { onePeriodAfter } from '@model/subscriber/one-period-after';
import type { StoreContext } from '../frame/context';
import { moveByStoreClock, storeClock } from '../lists/day-range';
import { type Fields, textOf } from '../storage/fields';
import { Collection } from '../storage/records';
import { type SentTransaction, transactionSchema } from '../transactions/transaction-schema';

/** `TransactionCopy` is the JSON text of the sale that each period repeats. */
export const subscribers = new Collection({
  controller: 'Subscribers',
  key: 'SubscriberId',
  owner: 'store',
  parent: 'ContactId',
  twins: ['Transaction', 'Customer', 'ExtraDataArray'],
});

export const subscriberBody = z.looseObject({
  SubscriberId: z.guid(),
  ContactId: z.guid(),
  Name: z.string().min(1),
  TransactionCopy: z.string().refine(repeatedSale, 'The transaction to repeat cannot be read.'),
});

/**
 * Bad JSON and a sale that fails the schema both give undefined, so a caller can skip the record
 * instead of failing.
 */
export function repeatedSale(copy: unknown): SentTransaction | undefined {
  try {
    return transactionSchema.parse(JSON.parse(String(copy)));
  } catch {
    return undefined;
  }
}

/** The first transaction of a subscription brings its subscriber along. */
export function introduceSubscriber(context: StoreContext, sent: unknown): void {
  const subscriber = subscriberBody.safeParse(sent).data;
  // Sent again, a known subscriber keeps the schedule it has.
  if (!subscriber || subscribers.find(context, subscriber.SubscriberId)) return;
  const next = nextDue(context, context.now, subscriber);
  const schedule = { StartDate: context.now, LastProcessed: context.now, DueDateTime: next, NextDueDateTime: next };
  subscribers.create(context, { ...subscriber, ...schedule });
}

/** At the same time of the store's day. */
export function nextDue(context: StoreContext, at: string, { StartDate, Days, Months, Years }: Fields): string {
  const interval = { Days: Number(Days ?? 0), Months: Number(Months ?? 0), Years: Number(Years ?? 0) };
  // The day of the month comes from the start, not from `at`: begun on the 31st, a schedule goes
  // to 28 February and back to 31 March.
  const firstDay = storeClock(context)(textOf(StartDate) || at).date();
  return moveByStoreClock(context, at, (reading) => onePeriodAfter(reading, interval, firstDay));
}
