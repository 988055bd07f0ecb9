import { randomUUID } from 'node:crypto';
import { shortenGuid } from '@core/utilities/guid';
import { mailAddresses } from '@core/utilities/mail-addresses';
import { getMessageLength } from '@core/utilities/message-length';
import type { CompanyContext } from '../frame/context';
import { type Fields, keyOrNull } from '../storage/fields';
import { Collection, type StoredRecord } from '../storage/records';
import { companies, companyOf, stores } from '../stores/store-records';
import { findTransaction } from '../transactions/transactions';
import { messageSent } from './shown-messages';

// Nothing leaves this machine: mails and texts stay here, where the contact page and the tests read them.

export const DELIVERY = { PENDING: 0, SENT: 10, BOUNCED: 20, DROPPED: 40, DELIVERED: 100 };
export const DIRECTION = { OUTGOING: 0, INCOMING: 1 };
export const REPLY_LINK_TAG = '{ReplyLink}';

export const queuedEmails = new Collection<{ Recipient: string; Subject: string; Copy: string }>({
  controller: 'QueuedEmails',
  key: 'QueuedEmailId',
  owner: 'store',
  parent: 'ContactId',
});

export const queuedTextMessages = new Collection<{ QueuedTextMessageId: string; Recipient: string; Copy: string }>({
  controller: 'QueuedTextMessages',
  key: 'QueuedTextMessageId',
  owner: 'store',
  parent: 'ContactId',
});

/** The addresses that the mail provider no longer delivers to, with the `Status` and `Detail` that put them there. */
export const suppressedEmails = new Collection<{ SuppressedEmailId: string; Email: string }>({
  controller: 'SuppressedEmails',
  key: 'SuppressedEmailId',
  owner: 'company',
});

export function findSuppression(context: CompanyContext, address: string) {
  return suppressedEmails.list(context).find(({ Email }) => Email.toLowerCase() === address.toLowerCase());
}

/** A number as the store's users type it, in the form in which texts are addressed. */
export function phoneOf(context: CompanyContext & { storeId: string }, number: string): string {
  if (number.startsWith('+')) return number;
  return `+${String(stores.find(context, context.storeId)?.['CountryCode'])}-${number.replace(/^0/, '')}`;
}

export function queueEmail(context: CompanyContext, email: Fields) {
  return queuedEmails.create(context, { ...queued(context, email), QueuedEmailId: null });
}

/** The address at which a message can be answered: "r" by the customer, "sr" by the store. */
export function replyLink({ publicUrl }: CompanyContext, page: 'r' | 'sr', messageId: string): string {
  return `${publicUrl()}/${page}/${shortenGuid(messageId)}`;
}

/** The credits that a text takes once its reply link is filled in. */
export function creditsFor(context: CompanyContext, copy: string): number {
  return getMessageLength(withReplyLink(context, copy, randomUUID()));
}

/** Queues the text and charges it. False, and nothing done, when the company's balance does not cover it. */
export function queueTextMessage(context: CompanyContext, text: Fields & { Copy: string }): boolean {
  const company = companyOf(context);
  const balance = company.PrePaidTextMessageBalance - creditsFor(context, text.Copy);
  if (balance < 0) return false;

  const QueuedTextMessageId = randomUUID();
  queuedTextMessages.create(context, {
    ...queued(context, text),
    QueuedTextMessageId,
    Direction: DIRECTION.OUTGOING,
    Copy: withReplyLink(context, text.Copy, QueuedTextMessageId),
    HasReplyLink: text.Copy.includes(REPLY_LINK_TAG),
  });
  companies.update(context, company, { PrePaidTextMessageBalance: balance });
  sendDueMessages(context);
  return true;
}

/** The messages whose time has come. All those that were ever sent are never read for it. */
function dueIn<Message>({ db, companyId, now }: CompanyContext, { controller }: Collection<Message>) {
  const sql = `SELECT body FROM records WHERE company_id = ? AND kind = ? AND body ->> 'DeliveryStatus' = 0 ORDER BY id`;
  return db
    .bodies<StoredRecord & Message>(sql, companyId, controller)
    .filter(({ DateToSend }) => Date.parse(String(DateToSend)) <= Date.parse(now));
}

export function sendDueMessages(context: CompanyContext): void {
  for (const text of dueIn(context, queuedTextMessages)) {
    queuedTextMessages.update(context, text, { DeliveryStatus: DELIVERY.SENT });
    messageSent(context, { Recipient: text.Recipient, Copy: text.Copy });
  }
  for (const email of dueIn(context, queuedEmails)) {
    const isDropped = mailAddresses(email.Recipient).every((address) => findSuppression(context, address));
    const DeliveryStatus = isDropped ? DELIVERY.DROPPED : DELIVERY.SENT;
    queuedEmails.update(context, email, { DeliveryStatus });
    if (DeliveryStatus === DELIVERY.SENT) messageSent(context, email);
  }
}

function withReplyLink(context: CompanyContext, copy: string, messageId: string): string {
  return copy.replaceAll(REPLY_LINK_TAG, () => replyLink(context, 'r', messageId));
}

function queued(context: CompanyContext, message: Fields): Fields {
  const transactionId = keyOrNull(message['TransactionId']);
  return {
    ...message,
    ContactId:
      keyOrNull(message['ContactId']) ?? (transactionId && findTransaction(context, transactionId)?.CustomerId),
    DateToSend: message['DateToSend'] ?? context.now,
    DateTimeAdded: context.now,
    LastModified: context.now,
    DeliveryStatus: DELIVERY.PENDING,
  };
}
