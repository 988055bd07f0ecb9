import { randomUUID } from 'node:crypto';
import dayjs from 'dayjs';
import type { StoreContext } from '../frame/context';
import type { Fields } from '../storage/fields';
import { saveTransaction } from '../transactions/save-transaction';
import { transactionSchema } from '../transactions/transaction-schema';
import { STATUS } from '../transactions/transaction-state';
import { onePeriodAfter, subscribers } from './subscribers';

/** Raises a transaction on account for each period that has fallen due. No card is charged here. */
export function billDueSubscribers(context: StoreContext): void {
  for (const subscriber of subscribers.list(context).filter(({ IsActive }) => IsActive)) {
    const first = subscriber['NextDueDateTime'] as string | null | undefined;
    let due = dayjs(first ?? null);
    // A schedule without an interval would never move on.
    if (!onePeriodAfter(due, subscriber).isAfter(due) || due.isAfter(context.now)) continue;

    for (; !due.isAfter(context.now); due = onePeriodAfter(due, subscriber))
      raise(context, subscriber, due.toISOString());
    const next = due.toISOString();
    subscribers.update(context, subscriber, { LastProcessed: context.now, DueDateTime: next, NextDueDateTime: next });
  }
}

function raise(context: StoreContext, subscriber: Fields, at: string): void {
  const template = transactionSchema.parse(JSON.parse(String(subscriber['TransactionCopy'])));
  saveTransaction(context, {
    ...template,
    TransactionId: randomUUID(),
    SubscriberId: subscriber['SubscriberId'],
    Customer: null,
    CustomerId: String(subscriber['ContactId']),
    TransactionDateTime: at,
    DueDateTime: null,
    TransactionDetails: template.TransactionDetails.map((line) => ({ ...line, Id: null })),
    TransactionStatuses: [{ Status: STATUS.ONACCOUNT, StatusDateTime: at }],
    ...{ Payments: [], LoyaltyPoints: [], InStoreCredits: [] },
  });
}
