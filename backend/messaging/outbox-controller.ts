import { z } from 'zod';
import { customersMessage, withinAllowance } from '../customer-app/customer-messages';
import { publicTextBalance } from '../customer-app/customer-records';
import { GUEST_BODY_LIMIT } from '../frame/guests';
import type { CallerKind } from '../frame/callers';
import type { CompanyContext } from '../frame/context';
import { routeFor } from '../frame/route';
import { type Fields, optionalDateTime, optionalText } from '../storage/fields';
import { isRepeat, rememberWrite } from '../storage/repeats';
import type { Collection } from '../storage/records';
import { companyOf } from '../stores/store-records';
import {
  creditsFor,
  queuedEmails,
  queueEmail,
  queuedTextMessages,
  queueTextMessage,
  REPLY_LINK_TAG,
  sendDueMessages,
} from './outbox';

const message = z.looseObject({ Recipient: optionalText, Copy: optionalText, DateToSend: optionalDateTime });

const tillOrCustomerRoute = routeFor('staff', 'customer');

/**
 * Whether this very message was accepted before. A reminder that has left the queue is new, though: its appointment has come
 * back, and the till sends it word for word.
 */
function isQueuedAlready(
  context: CompanyContext & { caller: CallerKind },
  queue: Collection,
  body: z.infer<typeof message>,
): boolean {
  if (!isRepeat(context, body)) return false;
  // The stored copy has a link where the sent one has its tag.
  const [beginning] = (body.Copy ?? '').split(REPLY_LINK_TAG, 1);
  const isSame = (other: Fields) =>
    ['TransactionId', 'Recipient', 'DateToSend'].every((field) => other[field] === body[field]) &&
    String(other['Copy']).startsWith(beginning);
  return context.caller !== 'staff' || !body.DateToSend || queue.list(context).some(isSame);
}

export const outboxRoutes = [
  tillOrCustomerRoute('POST QueuedEmails', { body: message, longestText: GUEST_BODY_LIMIT }, (context, { body }) => {
    if (!body.Recipient) return null;
    const mail = context.caller === 'staff' ? body : customersMessage(context, 'emails', body);
    const queuedNow = isQueuedAlready(context, queuedEmails, body) ? undefined : queueEmail(context, mail);
    rememberWrite(context, body);
    sendDueMessages(context);
    // The last mail to a template's fixed recipient may be about somebody else.
    if (context.caller !== 'staff') return mail;
    return queuedNow ?? queuedEmails.list(context).findLast(({ Recipient }) => Recipient === body.Recipient);
  }),

  // Without a message the call only asks for the balance.
  tillOrCustomerRoute(
    'POST QueuedTextMessages',
    { body: z.union([message, z.literal('')]).nullish() },
    (context, { body }) => {
      const isStaff = context.caller === 'staff';
      const balance = () => ({
        prePaidMessageBalance: isStaff ? companyOf(context).PrePaidTextMessageBalance : publicTextBalance(context),
      });
      if (!body || !body.Recipient) return balance();

      const Copy = body.Copy ?? '';
      if (!isQueuedAlready(context, queuedTextMessages, body)) {
        const text = isStaff
          ? { ...body, Copy }
          : withinAllowance(context, { ...customersMessage(context, 'texts', body), Copy });
        if (!queueTextMessage(context, text)) return { error: 'BalanceZero' };
      }
      rememberWrite(context, body);
      return { ...balance(), messageLength: creditsFor(context, Copy) };
    },
  ),
];
