import { z } from 'zod';
import { publicRoute } from '../frame/route';
import { Collection } from '../storage/records';
import { isRepeat, rememberWrite } from '../storage/repeats';
import { ofService } from './service';

const LONGEST_DESCRIPTION = 20_000;
const line = z.string().max(200);

/** The three ids are the sender's word. They are kept for support to read, and open nothing. */
const message = z.object({
  Company: line.min(1),
  Contact: line.min(1),
  ReplyEmail: line.min(1),
  Phone: line.optional(),
  Description: z.string().min(1).max(LONGEST_DESCRIPTION),
  StoreId: line,
  CompanyId: line,
  UserId: line.optional(),
});

/** Keeps each message whole under `Message`, apart from the owner that a record is given. */
function inbox(controller: string, key: string, body: z.ZodType<object>) {
  const messages = new Collection({ controller, key, owner: 'company' });
  return publicRoute(`POST ${controller}`, { body, longestText: LONGEST_DESCRIPTION }, (context, { body: Message }) => {
    const service = ofService(context);
    if (!isRepeat(service, Message)) messages.create(service, { Message, ReceivedAt: context.now });
    rememberWrite(service, Message);
    return true;
  });
}

export const supportMessageRoutes = [
  inbox('SupportTickets', 'SupportTicketId', message.extend({ Subject: line.min(1) })),
  inbox(
    'Feedbacks',
    'FeedbackId',
    message.extend({
      FeedbackType: line.optional(),
      Rating: z.int().min(1).max(5),
      Platform: line.optional(),
      Browser: line.optional(),
    }),
  ),
];
