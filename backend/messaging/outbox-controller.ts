import { z } from 'zod';
import { getMessageLength } from '@core/utilities/message-length';
import { route } from '../frame/route';
import { optionalDateTime, optionalText } from '../storage/fields';
import { companies, companyOf } from '../stores/store-records';
import { queuedTextMessages, queueEmail, queueTextMessage } from './outbox';

const INCOMING = 1;

const message = z.looseObject({ Recipient: optionalText, Copy: optionalText, DateToSend: optionalDateTime });

export const outboxRoutes = [
  route('POST QueuedEmails', { body: message }, (context, { body }) =>
    body.Recipient ? queueEmail(context, body) : null,
  ),

  // Without a message the call only asks for the balance.
  route('POST QueuedTextMessages', { body: z.union([message, z.literal('')]).nullish() }, (context, { body }) => {
    const company = companyOf(context);
    const balance = company.PrePaidTextMessageBalance;
    if (!body || !body.Recipient) return { prePaidMessageBalance: balance };

    const messageLength = getMessageLength(body.Copy ?? '');
    if (messageLength > balance) return { error: 'BalanceZero' };
    queueTextMessage(context, body);
    companies.update(context, company, { PrePaidTextMessageBalance: balance - messageLength });
    return { prePaidMessageBalance: balance - messageLength, messageLength };
  }),

  route('GET TextReplies/unseen', {}, (context) =>
    queuedTextMessages.list(context).filter((text) => text['Direction'] === INCOMING && !text['Seen']),
  ),
];
