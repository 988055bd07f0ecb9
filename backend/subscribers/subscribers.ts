import { z } from 'zod';
import type { StoreContext } from '../frame/context';
import { Collection } from '../storage/records';

/** `TransactionCopy` is opaque text. Nothing here runs the schedule. */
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
  TransactionCopy: z.string(),
});

/** The first transaction of a subscription brings its subscriber along. */
export function introduceSubscriber(context: StoreContext, sent: unknown): void {
  const subscriber = subscriberBody.safeParse(sent).data;
  if (subscriber && !subscribers.find(context, subscriber.SubscriberId)) subscribers.create(context, subscriber);
}
