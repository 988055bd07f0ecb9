/*
 * Plays the whole exchange against a test backend: a text with a link, the customer's reply, the
 * notice to staff and the store's answer. Each test starts from `textAlice` and takes its token
 * from the newest text in the outbox, so the order in which messages are sent matters.
 */
import { expect, it } from 'vitest';
import { clientOf, useBackend } from '../testing/test-backend';

const { open } = useBackend();

async function textAlice() {
  const { company, client } = await open();
  const { ContactId } = await company.record('Contacts', 'Alice Morgan');
  // This text goes to another phone, so the thread opened from the second text must leave it out,
  // although both belong to the same contact.
  await client.post('queuedtextmessages', { ContactId, Recipient: '+61-400000000', Copy: 'For the courier' });
  await client.post('queuedtextmessages', { ContactId, Recipient: '+61-491570006', Copy: '{ReplyLink}' });
  // The token is the last 22 characters of a link, so the field has to end with that link for the
  // slice to work.
  const lastToken = async (field: string) => String((await company.outbox()).texts.at(-1)?.[field]).slice(-22);
  return { company, visitor: clientOf(company.host, 'null'), lastToken };
}

it('takes one short reply for a link, and shows only the texts of that phone', async () => {
  const { visitor, lastToken } = await textAlice();
  const token = await lastToken('Copy');
  const reply = (Message: string) => visitor.post(`TextReplies/reply/${token}`, { Message });

  expect(await visitor.get('TextReplies/thread/unknown')).toBeNull();
  // A refusal does not use up the link: the short reply after it is still accepted.
  expect(await reply('x'.repeat(161))).toEqual({ ok: false, error: 'TooLong' });
  expect(await reply('Coming')).toEqual({ ok: true });
  expect(await reply('Again')).toEqual({ ok: false, error: 'AlreadyReplied' });
  expect(await visitor.get(`TextReplies/thread/${token}`)).toMatchObject({
    canReply: false,
    messages: [{ direction: 0 }, { direction: 1, copy: 'Coming' }],
  });
});

it('tells the staff whose role asks for it, with the link for the answer', async () => {
  const { company, visitor, lastToken } = await textAlice();
  // These are the numbers that `tellStaff` asks a role for: 420 brings the manager a mail, 430
  // brings the cashier a text.
  await company.setPermissions('Manager', { 420: true });
  await company.setPermissions('Cashier', { 430: true });
  await company.patch('Users', company.users.cashier.userId, { Phone: '0491570110' });
  const Message = 'Coming <b>at 5</b>';
  await visitor.post(`TextReplies/reply/${await lastToken('Copy')}`, { Message });

  const { emails, texts } = await company.outbox();
  const link = String(texts.find(({ Copy }) => Copy === Message)?.['StoreReplyLink']);
  // The mail carries the customer's words escaped, while the text to the cashier repeats them as
  // typed.
  const mail = `<p>Alice Morgan replied: Coming &lt;b&gt;at 5&lt;/b&gt;</p><p><a href="${link}">${link}</a></p>`;
  expect(emails).toMatchObject([{ Recipient: company.users.manager.userName, Copy: mail }]);
  // `phoneOf` turned the saved 0491570110 into this form: the leading zero goes and the store's
  // country code comes first.
  expect(texts.at(-1)).toMatchObject({ Recipient: '+61-491570110', Copy: `Alice Morgan replied: ${Message}\n${link}` });
});

it('says why the store’s answer cannot be sent', async () => {
  const { company, visitor, lastToken } = await textAlice();
  await visitor.post(`TextReplies/reply/${await lastToken('Copy')}`, { Message: 'Coming' });
  const token = await lastToken('StoreReplyLink');
  const refusalOf = async (Message: string) =>
    (await visitor.post(`TextReplies/sr/reply/${token}`, { Message }))['error'];

  expect(await refusalOf(' ')).toBe('Empty');
  // The order of checks shows here: words first, then a phone, then the balance. With a zero
  // balance a good message is Blocked, but once the contact has no phone the same message gives
  // NoRecipient, because the balance is no longer reached.
  await company.patch('Companies', company.companyId, { PrePaidTextMessageBalance: 0 });
  expect(await refusalOf('Good')).toBe('Blocked');
  await company.patch('Contacts', 'Alice Morgan', { Phones: '[]' });
  expect(await refusalOf('Good')).toBe('NoRecipient');
});
