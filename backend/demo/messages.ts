/*
 * Writes past messages straight into the outbox tables, with their final delivery status already
 * set. The first regular gets a text conversation, and both regulars get a welcome mail, of which
 * the second one's bounced.
 */
import dayjs from 'dayjs';
import { findContact } from '../contacts/contacts';
import type { StoreContext } from '../frame/context';
import { DELIVERY, DIRECTION, queuedEmails, queuedTextMessages, suppressedEmails } from '../messaging/outbox';
import type { Fields } from '../storage/fields';

const BOUNCE = '550 5.1.1 The mailbox does not exist';

/** A short conversation with the first regular, and a mail to the second that bounced. */
export function addMessages(context: StoreContext, [talker, bouncer]: string[]): void {
  // Minutes are added after the days are taken off, so a larger number means a later moment on
  // that day.
  const daysAgo = (days: number, minutes = 0) =>
    dayjs(context.now).subtract(days, 'days').add(minutes, 'minutes').toISOString();
  const conversation: [number, string][] = [
    [DIRECTION.OUTGOING, 'Hi Alice, your order is ready to collect at Harbour Cleaners.'],
    [DIRECTION.INCOMING, 'Thanks! Are you open on Saturday?'],
    [DIRECTION.OUTGOING, 'Yes, from 8 until 2. See you then.'],
  ];
  conversation.forEach(([Direction, Copy], index) => {
    // The texts are 7 minutes apart, at 0, 7 and 14, which keeps the conversation in order.
    const sent = { DeliveryStatus: DELIVERY.SENT, DateToSend: daysAgo(6, index * 7), Seen: true };
    queuedTextMessages.create(context, { ...sent, ContactId: talker, Recipient: '+61-491570006', Direction, Copy });
  });

  for (const ContactId of [talker, bouncer]) {
    const { Email, FirstName }: Fields = findContact(context, ContactId) ?? {};
    const hasBounced = ContactId === bouncer;
    queuedEmails.create(context, {
      ContactId,
      Recipient: Email,
      Subject: `Welcome, ${String(FirstName)}`,
      Copy: 'Thank you for choosing us.\nWe look forward to caring for your clothes.',
      DateToSend: daysAgo(120),
      DeliveryStatus: hasBounced ? DELIVERY.BOUNCED : DELIVERY.DELIVERED,
      DeliveryStatusDetail: hasBounced ? BOUNCE : null,
    });
    // A bounced address also goes on the suppression list, with the same status and detail as the
    // mail itself.
    if (hasBounced) suppressedEmails.create(context, { Email, Status: DELIVERY.BOUNCED, Detail: BOUNCE });
  }
}
