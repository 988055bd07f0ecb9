import type { CompanyContext } from '../frame/context';
import type { Fields } from '../storage/fields';
import { Collection } from '../storage/records';

// Nothing leaves this machine: mails and texts stay here, where the contact page and the tests read them.

const PENDING = 0;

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

function queued({ now }: CompanyContext, message: Fields): Fields {
  return { ...message, DateToSend: message['DateToSend'] ?? now, DateTimeAdded: now, DeliveryStatus: PENDING };
}
