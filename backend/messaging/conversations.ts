/*
 * Lets a customer and a store converse through links in texts, without a login. `openLink` turns a
 * token into a message with its store, and the other two functions work on that result: one shows
 * the thread, the other stores a reply and tells the staff.
 */
import { expandShortGuid } from '@core/utilities/guid';
import { findContact } from '../contacts/contacts';
import type { CompanyContext, Context } from '../frame/context';
import { publish } from '../realtime/publish';
import { stores } from '../stores/store-records';
import { DELIVERY, DIRECTION, queuedTextMessages, replyLink } from './outbox';
import { tellStaff } from './reply-notices';

export type TextMessage = NonNullable<ReturnType<typeof queuedTextMessages.find>>;

/** A message that was opened from its link, and the store that it belongs to. */
export interface Linked {
  /**
   * Company and store are taken from the message that was opened, not from the request.
   */
  context: CompanyContext & { storeId: string };
  message: TextMessage;
  storeName: string;
}

/** A customer's link names a message of the store, and the store's link a customer's reply; neither opens the other. */
export function openLink(context: Context, token: string, reader: 'customer' | 'store'): Linked | undefined {
  const message = queuedTextMessages.findPublic(context, expandShortGuid(token) ?? '');
  // Which field is checked depends on the reader, so an id alone does not open a message that was
  // sent without a link.
  const hasLink = message?.[reader === 'customer' ? 'HasReplyLink' : 'StoreReplyLink'];
  const store = message && hasLink ? stores.findPublic(context, String(message['StoreId'])) : undefined;
  if (!message || !store) return undefined;
  return {
    context: { ...context, companyId: store.CompanyId, storeId: store.StoreId },
    message,
    storeName: store.Name,
  };
}

/** Only what went to and from the same phone: a text about a customer may have been sent to somebody else. */
export function publicThread({ context, message, storeName }: Linked) {
  const isOfThread = (other: TextMessage) =>
    other.Recipient === message.Recipient && other['ContactId'] === message['ContactId'];
  // A pending text stays hidden until it is sent, except the one whose link was opened.
  const messages = queuedTextMessages
    .list(context)
    .filter((other) => isOfThread(other) && (other['DeliveryStatus'] !== DELIVERY.PENDING || other.Id === message.Id))
    .map((other) => ({ direction: other['Direction'], copy: other.Copy, dateSent: other['DateToSend'] }));
  // A message takes one reply: `receiveReply` marks it as answered, and from then on this is
  // false.
  return { storeName, logoUrl: '', canReply: !message['Answered'], messages };
}

export function receiveReply({ context, message }: Linked, Copy: string): void {
  const contact = findContact(context, message['ContactId']);
  // The id is made before the record because the store's link, which is saved in the same record,
  // contains it.
  const QueuedTextMessageId = crypto.randomUUID();
  const StoreReplyLink = replyLink(context, 'sr', QueuedTextMessageId);
  // Without a contact the staff read `A customer`, while the stored Sender stays empty.
  const customer = contact?.DisplayName ?? 'A customer';
  queuedTextMessages.create(context, {
    QueuedTextMessageId,
    Direction: DIRECTION.INCOMING,
    DeliveryStatus: DELIVERY.DELIVERED,
    DateToSend: context.now,
    LastModified: context.now,
    Copy,
    InReplyToCopy: message.Copy,
    Recipient: message.Recipient,
    Phone: message.Recipient,
    Sender: contact?.DisplayName ?? '',
    ContactId: message['ContactId'],
    ContactType: contact?.ContactType,
    TransactionId: message['TransactionId'],
    StoreReplyLink,
  });
  // The mark goes on the message that was answered, not on the reply.
  queuedTextMessages.update(context, message, { Answered: true });
  tellStaff(context, customer, Copy, StoreReplyLink);
  publish(context, 'textReply', {
    storeId: context.storeId,
    contactName: customer,
    message: Copy,
    queuedTextMessageId: QueuedTextMessageId,
  });
}
