/*
 * Gives the contact page its view of the queued mails and texts. Both queues get the same routes
 * to list and delete, while resending, attachments and blocked addresses concern mail alone.
 */
import { z } from 'zod';
import { contactPageParams, newestPage } from '../contacts/newest-page';
import { type Route, route } from '../frame/route';
import type { Collection } from '../storage/records';
import { DELIVERY, findSuppression, queuedEmails, queuedTextMessages, queueEmail, suppressedEmails } from './outbox';
import { pdfOfPage } from './pdf';

const id = z.string();

function queueRoutes(queue: Collection, listName: 'Emails' | 'TextMessages'): Route[] {
  return [
    route(`GET Contacts/Get${listName}`, { params: contactPageParams }, (context, params) => {
      // The total counts all messages of the contact, not just those on the page.
      const messages = queue.childrenOf(context, params.contactId);
      return { [listName]: newestPage(messages, params), TotalCount: messages.length };
    }),

    // A message that is gone already counts as deleted, so that a repeat succeeds.
    route(`DELETE ${queue.controller}/:id`, { params: { id } }, (context, params) => {
      const message = queue.find(context, params.id);
      // Only a message that is still pending can be taken back. Any other stays, and the answer is
      // null.
      if (message && message['DeliveryStatus'] !== DELIVERY.PENDING) return null;
      queue.remove(context, params.id);
      return true;
    }),
  ];
}

/** What the contact page reads of the outbox, and does to it. */
export const contactMessageRoutes = [
  ...queueRoutes(queuedEmails, 'Emails'),
  ...queueRoutes(queuedTextMessages, 'TextMessages'),

  route('POST QueuedEmails/Resend', { body: id }, (context, { body }) => {
    const email = queuedEmails.find(context, body);
    // The copy keeps the content of the mail, but drops its planned time and the detail of the
    // earlier delivery.
    return email && queueEmail(context, { ...email, DateToSend: null, DeliveryStatusDetail: null });
  }),

  route('GET QueuedEmails/Attachment/:id', { params: { id } }, (context, params) => {
    const email = queuedEmails.find(context, params.id);
    if (!email?.['AttachmentCopy']) return null;
    // The attachment is stored as text in three parts, and the PDF is made anew at each request.
    const page = [email['AttachmentHeader'], email['AttachmentCopy'], email['AttachmentFooter']].join('\n');
    // Both `receipt` and `receipt.PDF` become `receipt.pdf`.
    const FileName = String(email['AttachmentFileName']).replace(/(\.pdf)?$/i, '.pdf');
    return { FileName, Base64: pdfOfPage(page).toString('base64') };
  }),

  route('GET QueuedEmails/EmailHealth', { params: { email: z.string() } }, (context, { email }) => {
    const found = findSuppression(context, email);
    return found ? { Suppressed: true, Status: found['Status'], Detail: found['Detail'] } : { Suppressed: false };
  }),

  route('POST QueuedEmails/Unblock', { body: z.string() }, (context, { body }) => {
    const found = findSuppression(context, body);
    if (found) suppressedEmails.remove(context, found.SuppressedEmailId);
    // An address that was not blocked gets true as well, so a repeat does no harm.
    return true;
  }),
];
