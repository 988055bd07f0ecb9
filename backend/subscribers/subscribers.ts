import dayjs, { type Dayjs } from 'dayjs';
import { z } from 'zod';
import type { StoreContext } from '../frame/context';
import type { Fields } from '../storage/fields';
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
  if (!subscriber || subscribers.find(context, subscriber.SubscriberId)) return;
  const next = onePeriodAfter(dayjs(context.now), subscriber).toISOString();
  const schedule = { StartDate: context.now, LastProcessed: context.now, DueDateTime: next, NextDueDateTime: next };
  subscribers.create(context, { ...subscriber, ...schedule });
}

export function onePeriodAfter(date: Dayjs, { Days, Months, Years }: Fields): Dayjs {
  return date
    .add(Number(Days ?? 0), 'days')
    .add(Number(Months ?? 0), 'months')
    .add(Number(Years ?? 0), 'years');
}
