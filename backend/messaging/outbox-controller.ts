import { z } from 'zod';
import { route } from '../frame/route';
import { optionalDateTime, optionalText } from '../storage/fields';
import { isRepeat, rememberWrite } from '../storage/repeats';
import { companyOf } from '../stores/store-records';
import { creditsFor, queuedEmails, queueEmail, queueTextMessage, sendDueMessages } from './outbox';

const message = z.looseObject({ Recipient: optionalText, Copy: optionalText, DateToSend: optionalDateTime });

export const outboxRoutes = [
  route('POST QueuedEmails', { body: message }, (context, { body }) => {
    if (!body.Recipient) return null;
    if (isRepeat(context, body))
      return queuedEmails.list(context).findLast((mail) => mail.Recipient === body.Recipient);
    rememberWrite(context, body);
    const email = queueEmail(context, body);
    sendDueMessages(context);
    return email;
  }),

  // Without a message the call only asks for the balance.
  route('POST QueuedTextMessages', { body: z.union([message, z.literal('')]).nullish() }, (context, { body }) => {
    const balance = () => ({ prePaidMessageBalance: companyOf(context).PrePaidTextMessageBalance });
    if (!body || !body.Recipient) return balance();

    const Copy = body.Copy ?? '';
    if (!isRepeat(context, body) && !queueTextMessage(context, { ...body, Copy })) return { error: 'BalanceZero' };
    rememberWrite(context, body);
    return { ...balance(), messageLength: creditsFor(context, Copy) };
  }),
];
