/*
 * Serves customers' text replies: the store lists incoming texts and marks them as seen, while a
 * visitor with a link's token reads a thread and answers it. The token routes first call
 * `openLink`, for the customer's or the store's kind of link, and give null when it finds nothing.
 * Both answering routes pass through `answerOnce`, which looks at the link's message before its
 * callback does any work.
 */
import { getMessageLength } from '@core/utilities/message-length';
import { z } from 'zod';
import type { StoreContext } from '../frame/context';
import { publicRoute, route } from '../frame/route';
import { type Linked, openLink, publicThread, receiveReply, type TextMessage } from './conversations';
import { DIRECTION, queuedTextMessages } from './outbox';
import { answerAsStore, offeredTemplates, storeAnswer } from './store-answers';

const params = { token: z.string() };

function unseen(context: StoreContext): TextMessage[] {
  return queuedTextMessages.list(context).filter((text) => text['Direction'] === DIRECTION.INCOMING && !text['Seen']);
}

/**
 * An empty list is fine and still gives true, so marking an unknown or already seen id changes
 * nothing.
 */
function markSeen(context: StoreContext, replies: TextMessage[]): boolean {
  for (const reply of replies) queuedTextMessages.update(context, reply, { Seen: true });
  return true;
}

/** A link allows one answer. `answer` gives the code of a refusal, or nothing. */
function answerOnce(link: Linked | undefined, answer: (link: Linked) => string | undefined) {
  // No link gives null, not a refusal. `Answered` is tested before the callback, so a second
  // attempt gets AlreadyReplied whatever it says.
  if (!link) return null;
  const error = link.message['Answered'] ? 'AlreadyReplied' : answer(link);
  return { ok: !error, error };
}

export const replyRoutes = [
  route('GET TextReplies/unseen', {}, unseen),

  route('POST TextReplies/markseen', {}, (context) => markSeen(context, unseen(context))),

  route('POST TextReplies/markseen/:id', { params: { id: z.string() } }, (context, { id }) =>
    markSeen(
      context,
      unseen(context).filter((reply) => reply.QueuedTextMessageId === id),
    ),
  ),

  publicRoute('GET QueuedTextMessages/GetMessageCount', { params: { text: z.string().default('') } }, (_, { text }) =>
    getMessageLength(text),
  ),

  publicRoute('GET TextReplies/thread/:token', { params }, (context, { token }) => {
    const link = openLink(context, token, 'customer');
    return link && publicThread(link);
  }),

  publicRoute(
    'POST TextReplies/reply/:token',
    { params, body: z.object({ Message: z.string().trim() }) },
    (context, { token, body }) =>
      answerOnce(openLink(context, token, 'customer'), (link) => {
        if (!body.Message) return 'Empty';
        // A reply may take one message at most: 161 plain letters already need a second one and
        // are refused.
        if (getMessageLength(body.Message) > 1) return 'TooLong';
        receiveReply(link, body.Message);
        return undefined;
      }),
  ),

  publicRoute('GET TextReplies/sr/thread/:token', { params }, (context, { token }) => {
    const link = openLink(context, token, 'store');
    if (!link) return null;
    // The filled-in text is left out here; `answerAsStore` fills the template again from the id
    // that comes back.
    const templates = offeredTemplates(link).map(({ id, name }) => ({ id, name }));
    return { ...publicThread(link), customerName: link.message['Sender'], templates };
  }),

  publicRoute('POST TextReplies/sr/reply/:token', { params, body: storeAnswer }, (context, { token, body }) =>
    answerOnce(openLink(context, token, 'store'), (link) => answerAsStore(link, body)),
  ),
];
