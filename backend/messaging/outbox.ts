import type { CompanyContext } from '../frame/context';
import type { Fields } from '../storage/fields';
import { Collection } from '../storage/records';

// Nothing leaves this machine: mails and texts stay here, where the contact page and the tests read them.

const PENDING = 0;
const SENT = 10;

export const queuedEmails = new Collection<{ Recipient: string }>({
  controller: 'QueuedEmails',
  key: 'QueuedEmailId',
  owner: 'store',
  parent: 'ContactId',
});

export const queuedTextMessages = new Collection<{ Recipient: string; Copy: string }>({
  controller: 'QueuedTextMessages',
  key: 'QueuedTextMessageId',
  owner: 'store',
  parent: 'ContactId',
});

export function queueEmail(context: CompanyContext, email: Fields) {
  return queuedEmails.create(context, { ...queued(context, email), QueuedEmailId: null });
}

export function queueTextMessage(context: CompanyContext, text: Fields) {
  return queuedTextMessages.create(context, { ...queued(context, text), QueuedTextMessageId: null, Direction: 0 });
}

/** Marks the messages whose time has come as sent. There is no clock here, so the calls that touch the outbox run it. */
export function sendDueMessages(context: CompanyContext): void {
  for (const outbox of [queuedEmails, queuedTextMessages] as Collection[]) {
    const isDue = (message: Fields) =>
      message['DeliveryStatus'] === PENDING && Date.parse(String(message['DateToSend'])) <= Date.parse(context.now);
    for (const message of outbox.list(context).filter(isDue)) outbox.update(context, message, { DeliveryStatus: SENT });
  }
}

function queued({ now }: CompanyContext, message: Fields): Fields {
  return { ...message, DateToSend: message['DateToSend'] ?? now, DateTimeAdded: now, DeliveryStatus: PENDING };
}
