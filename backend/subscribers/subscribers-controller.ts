/*
 * Serves subscriptions through the common record routes, lists them by contact, and takes reports
 * of counter payments. Each payment is stored under its transaction's id, which is what lets a
 * report be repeated without touching the subscription twice.
 */
import { z } from 'zod';
import type { StoreContext } from '../frame/context';
import { route } from '../frame/route';
import { recordRoutes } from '../settings/record-routes';
import { Collection } from '../storage/records';
import { subscriberBody, subscribers } from './subscribers';

/** A subscription's transaction that was paid in full at the counter. It is reported before the sale is saved. */
const counterPayments = new Collection({
  controller: 'SubscriptionPayments',
  key: 'TransactionId',
  owner: 'store',
  parent: 'SubscriberId',
});

const EVERY_CONTACT = 'empty';

const paidTransaction = z.object({ TransactionId: z.guid(), SubscriberId: z.guid() });

export const subscriberRoutes = [
  ...recordRoutes(subscribers, { body: subscriberBody, isInUse: hasTransactions }),

  route(
    'GET Subscribers/ContactSubscriptions/:contactId',
    { params: { contactId: z.string(), recurring: z.stringbool().default(false) } },
    (context, { contactId, recurring }) => {
      const rows = contactId === EVERY_CONTACT ? subscribers.list(context) : subscribers.childrenOf(context, contactId);
      // A row without the flag counts as not recurring, which is also what is listed when the
      // query leaves `recurring` out.
      return rows.filter((row) => !!row['IsRecurringTransaction'] === recurring);
    },
  ),

  route(
    'POST Subscribers/ProcessSubscription',
    { params: { amountPaid: z.coerce.number() }, body: paidTransaction },
    (context, { amountPaid, body }) => {
      if (counterPayments.find(context, body.TransactionId)) return true;
      counterPayments.create(context, { ...body, AmountPaid: amountPaid });
      // The payment is kept and the answer is true even when no such subscriber is found.
      const subscriber = subscribers.find(context, body.SubscriberId);
      if (subscriber) subscribers.update(context, subscriber, { LastProcessed: context.now, FailedAttempts: 0 });
      return true;
    },
  ),
];

function hasTransactions({ db, companyId }: StoreContext, subscriberId: string): boolean {
  // Looks through all stores of the company, since only `company_id` narrows it.
  const sql = `SELECT 1 FROM transactions WHERE company_id = ? AND body ->> 'SubscriberId' = ?`;
  return !!db.first(sql, companyId, subscriberId);
}
