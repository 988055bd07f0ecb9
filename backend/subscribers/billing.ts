import { randomUUID } from 'node:crypto';
import dayjs from 'dayjs';
import type { StoreContext } from '../frame/context';
import type { Fields } from '../storage/fields';
import { saveTransaction } from '../transactions/save-transaction';
import type { SentTransaction } from '../transactions/transaction-schema';
import { STATUS } from '../transactions/transaction-state';
import { onePeriodAfter, repeatedSale, subscribers } from './subscribers';

/** The server answers nobody while it bills, so a long backlog is spread over several ticks. */
const MOST_BILLS_PER_TICK = 100;

/** Raises a transaction on account for each period that has fallen due. No card is charged here. */
export function billDueSubscribers(context: StoreContext): void {
  let billsLeft = MOST_BILLS_PER_TICK;
  for (const subscriber of subscribers.list(context).filter(({ IsActive }) => IsActive)) {
    const first = subscriber['NextDueDateTime'] as string | null | undefined;
    let due = dayjs(first ?? null);
    // A schedule without an interval would never move on.
    if (!onePeriodAfter(due, subscriber).isAfter(due) || due.isAfter(context.now)) continue;
    const template = repeatedSale(subscriber['TransactionCopy']);
    if (!template) continue;

    for (; billsLeft > 0 && !due.isAfter(context.now); billsLeft--) {
      raise(context, subscriber, template, due.toISOString());
      due = onePeriodAfter(due, subscriber);
    }
    const next = due.toISOString();
    subscribers.update(context, subscriber, { LastProcessed: context.now, DueDateTime: next, NextDueDateTime: next });
    if (billsLeft === 0) return;
  }
}

function raise(context: StoreContext, subscriber: Fields, template: SentTransaction, at: string): void {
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
