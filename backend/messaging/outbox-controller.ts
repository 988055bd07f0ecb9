import { z } from 'zod';
import { customersMessage, withinAllowance } from '../customer-app/customer-messages';
import { publicTextBalance } from '../customer-app/customer-records';
import { GUEST_BODY_LIMIT } from '../frame/guests';
import { routeFor } from '../frame/route';
import { type Fields, optionalDateTime, optionalText } from '../storage/fields';
import { isRepeat, rememberWrite } from '../storage/repeats';
import { companyOf } from '../stores/store-records';
import { creditsFor, queuedEmails, queueEmail, queuedTextMessages, queueTextMessage, sendDueMessages } from './outbox';

const message = z.looseObject({ Recipient: optionalText, Copy: optionalText, DateToSend: optionalDateTime });

const tillOrCustomerRoute = routeFor('staff', 'customer');

/** Whether a till sends a message again that has left the queue since, as a reminder does when its appointment comes back. */
function wasTakenBack(queued: readonly Fields[], body: z.infer<typeof message>): boolean {
  const isSame = (other: Fields) =>
    ['TransactionId', 'Recipient', 'DateToSend'].every((field) => other[field] === body[field]);
  return !!body.DateToSend && !queued.some(isSame);
}

export const outboxRoutes = [
  tillOrCustomerRoute('POST QueuedEmails', { body: message, longestText: GUEST_BODY_LIMIT }, (context, { body }) => {
    if (!body.Recipient) return null;
    const mail = context.caller === 'staff' ? body : customersMessage(context, 'emails', body);
    const isNew =
      !isRepeat(context, body) || (context.caller === 'staff' && wasTakenBack(queuedEmails.list(context), body));
    const queuedNow = isNew ? queueEmail(context, mail) : undefined;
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
      if (!isRepeat(context, body) || (isStaff && wasTakenBack(queuedTextMessages.list(context), body))) {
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
