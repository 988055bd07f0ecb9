/*
 * Lets the store answer a customer's reply from a link, in its own words or with a template.
 * `tagsOf` gathers values from the contact and the transaction, `offeredTemplates` fills the
 * templates that need no others, and `answerAsStore` chooses from that same list. The answer then
 * goes to `queueTextMessage`, and the customer's message is marked as answered only if the text
 * was queued.
 */
import { shortenGuid } from '@core/utilities/guid';
import { formatMoney } from '@core/utilities/money';
import { fillTags, type Tags } from '@model/tags/fill-tags';
import { TransactionStatusCode } from '@model/transaction/status-code';
import { z } from 'zod';
import { findContact } from '../contacts/contacts';
import { textMessageTemplates } from '../settings/settings-records';
import { optionalText, parseList } from '../storage/fields';
import { stores } from '../stores/store-records';
import { transactionNumber } from '../transactions/transaction-number';
import { hasStatus } from '../transactions/transaction-state';
import { findTransaction } from '../transactions/transactions';
import type { Linked } from './conversations';
import { phoneOf, queuedTextMessages, queueTextMessage, REPLY_LINK_TAG } from './outbox';

export const storeAnswer = z.object({
  Message: optionalText,
  TemplateId: optionalText,
  AddReplyLink: z.boolean().default(false),
});

const phone = z.looseObject({ Number: optionalText, EnableTextMessage: z.boolean().nullish() });

/** The store's templates, filled in. Only a few tags are known here, and a template that needs another is not offered. */
export function offeredTemplates(link: Linked) {
  const tags = tagsOf(link);
  // {TotalDue} is known when `tags` has the key TotalDue, even if its value is undefined. The
  // reply link is let through because `queueTextMessage` fills it in, once the new message has an
  // id.
  const isKnown = (tag: string) => tag === REPLY_LINK_TAG || tag.slice(1, -1) in tags;
  return textMessageTemplates
    .list(link.context)
    .map((row) => ({ id: row.TextMessageTemplateId, name: row['Name'], text: String(row['Template']) }))
    .filter(({ text }) => (text.match(/\{[^{}]+\}/g) ?? []).every(isKnown))
    .map((template) => ({ ...template, text: fillTags(template.text, tags) }));
}

/** Queues the store's answer to a customer's reply, or gives the code of the refusal. */
export function answerAsStore(
  link: Linked,
  { Message, TemplateId, AddReplyLink }: z.output<typeof storeAnswer>,
): string | undefined {
  const { context, message } = link;
  // A template id wins over a typed message. An id that is not on offer ends as Empty and does not
  // fall back to the typed words.
  const text = (TemplateId ? offeredTemplates(link).find(({ id }) => id === TemplateId)?.text : Message)?.trim();
  if (!text) return 'Empty';
  const phones = parseList(findContact(context, message['ContactId'])?.['Phones'], phone);
  // The first phone marked for texts decides, in the order in which the contact lists them.
  const number = phones.find((row) => row.EnableTextMessage)?.Number;
  if (!number) return 'NoRecipient';

  // False means that the balance was too low and nothing was queued. The reply link is added on a
  // line of its own only when the text does not already hold one.
  const isQueued = queueTextMessage(context, {
    Copy: AddReplyLink && !text.includes(REPLY_LINK_TAG) ? `${text}\nReply: ${REPLY_LINK_TAG}` : text,
    Recipient: phoneOf(context, number),
    ContactId: message['ContactId'],
    TransactionId: message['TransactionId'],
  });
  if (!isQueued) return 'Blocked';
  // This comes after the queueing, so a Blocked answer leaves the link open for another try.
  queuedTextMessages.update(context, message, { Answered: true, Seen: true });
  return undefined;
}

/**
 * A contact or transaction that is not found adds no keys at all, which removes the templates that
 * need them from the offer. A voided sale shows nothing due, whatever total is stored on it.
 */
function tagsOf({ context, message }: Linked): Tags {
  const contact = findContact(context, message['ContactId']);
  const transaction = findTransaction(context, String(message['TransactionId']));
  const currency = stores.find(context, context.storeId) ?? {};
  const names = ['FirstName', 'LastName', 'DisplayName', 'TotalPoints'];
  return {
    ...(contact && Object.fromEntries(names.map((name) => [name, contact[name] as string | number | undefined]))),
    ...(transaction && {
      TransactionId: transactionNumber(context, transaction),
      TotalIncTax: formatMoney(transaction.Calc_TotalCalculatedIncludingTax, currency),
      TotalDue: formatMoney(
        hasStatus(transaction, TransactionStatusCode.VOIDED) ? 0 : transaction.Calc_TotalDue,
        currency,
      ),
      PaymentPageUrl: `${context.publicUrl()}/transaction/pay/${shortenGuid(transaction.TransactionId)}`,
    }),
  };
}
