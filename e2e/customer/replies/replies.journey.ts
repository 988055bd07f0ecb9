/*
 * Follows text messages between a store and its customers, from the link in a text to the answer
 * at the till. The helpers build on one another: `receiveReply` first has `textWithLink` text the
 * customer about a new order, then answers with the token from that link. The tests check what
 * each side sees, what the bell counts and which requests were made. Failures and waiting times
 * are brought about through the backend's controls and a fake clock.
 */
import type { TestCompany } from '@backend/testing/controls-client';
import { test as base, expect } from '../../fixtures';
import { CardEntry } from '../../pages/card-entry';
import { TextReplies } from '../../pages/text-replies';
import { expectAccessible } from '../../screen-checks';

const test = base.extend<{ replies: TextReplies }>({ replies: ({ page }, use) => use(new TextReplies(page)) });

/**
 * Gives an empty object when nothing was sent, so a missing field turns up as the text "undefined"
 * in the callers and not as an exception.
 */
const lastText = async (backend: TestCompany) => (await backend.outbox()).texts.at(-1) ?? {};

/** Texts the customer about a new order, and gives the message's reply link. */
async function textWithLink(backend: TestCompany, customer = 'Alice Morgan'): Promise<string> {
  const { TransactionId } = await backend.addOrder({ customer, lines: [{ item: 'Shirt' }] });
  await backend.call('POST', 'queuedtextmessages', {
    TransactionId,
    Recipient: '+61-491570006',
    Copy: 'Ready. {ReplyLink}',
  });
  // The backend has put the address in place of `{ReplyLink}`, so cutting off the fixed words
  // leaves the bare link.
  return String((await lastText(backend))['Copy']).replace('Ready. ', '');
}

async function receiveReply(backend: TestCompany, Message: string, customer?: string): Promise<void> {
  // The token is the last part of the link's path. Each reply therefore also adds an order and an
  // outgoing text to the customer's thread.
  const token = (await textWithLink(backend, customer)).split('/').pop();
  await backend.call('POST', `TextReplies/reply/${token}`, { Message });
}

test('a customer answers from the link, and the store answers back @main', async ({
  page,
  browser,
  backend,
  signIn,
  shell,
  pinPad,
  replies,
}) => {
  const link = await textWithLink(backend);
  await signIn({ at: 'tools' });
  const phone = await browser.newPage();
  await phone.goto(link);
  // One character more than the 160 a single text message holds.
  await phone.getByLabel('Your reply').fill('x'.repeat(161));
  await expect(phone.getByRole('alert')).toHaveText('Please keep your reply short enough to fit in one text message.');
  await phone.getByLabel('Your reply').fill('<b>On my way</b>');
  await phone.getByRole('button', { name: 'Send reply' }).click();
  await expect(phone.getByRole('listitem').last()).toContainText('<b>On my way</b>');
  await phone.reload();
  await expect(phone.getByRole('alert')).toContainText('Thanks — your reply has been sent to');
  // The customer's token is tried on the store's path, where it must not open the thread.
  await phone.goto(link.replace('/r/', '/sr/'));
  await expect(phone.getByRole('heading', { name: 'This link is not valid anymore.' })).toBeVisible();
  await phone.close();

  await expect(replies.bell).toBeVisible();
  // The reply came in while the till was open. The reload shows that it is still waiting after a
  // fresh start and a PIN.
  await page.reload();
  await pinPad.enter(backend.users.owner.pin);
  await replies.open();
  await expect(replies.messages).toContainText(['Ready.', '<b>On my way</b>']);
  await expectAccessible(page, 'text-replies');

  // The refusal arrives with status 200 and an error in its body, so the till has to read the body
  // to notice it. It happens once, so the second press goes through.
  await backend.fail({ path: 'queuedtextmessages', status: 200, body: { error: 'Sender is blocked' }, times: 1 });
  await replies.send('See you');
  await expect(shell.toast('Sender is blocked')).toBeVisible();
  await expect(replies.field).toHaveValue('See you');
  // A message that was not sent must not mark the customer's reply as seen, and its text stays in
  // the field for another try.
  expect(await backend.calls('TextReplies/markseen')).toEqual([]);

  // Sends the text that was kept, without typing it again. This time the thread counts as answered
  // and the bell goes away.
  await replies.button('Send').click();
  await expect(replies.messages.last()).toContainText(/See you\sReply: http.*\/r\/[\w-]{22}/);
  await expect(replies.bell).toBeHidden();
  expect(await backend.call('GET', 'TextReplies/unseen')).toEqual([]);
});

test('several replies are listed, and dismissed without one that comes later; older messages can be loaded', async ({
  page,
  backend,
  signIn,
  replies,
}) => {
  const { ContactId } = await backend.record('Contacts', 'Alice Morgan');
  // Thirty messages from January 2020, enough that the thread does not show them all before older
  // ones are loaded.
  for (let day = 1; day <= 30; day++) {
    await backend.add('QueuedTextMessages', {
      ContactId,
      Copy: 'Old',
      DateToSend: new Date(2020, 0, day).toISOString(),
    });
  }
  await receiveReply(backend, 'Tomorrow?');
  await receiveReply(backend, 'Thanks', 'Ben Carter');
  await signIn({ at: 'tools' });
  await replies.open();

  await replies.button('View / reply').first().click();
  await replies.button('Load older messages').click();
  // The 30 old messages, the text about the order and the customer's reply.
  await expect(replies.messages).toHaveCount(32);
  await replies.button('Use template').click();
  await page.getByRole('menuitem', { name: 'Collection reminder' }).click();
  await expect(replies.messages.last()).toContainText('is still waiting for you');

  await replies.button('Back to replies').click();
  // The first customer has been answered with the template, so the other one's reply is the one
  // left in the list.
  await replies.button('Customer details').click();
  await expect(page.getByRole('dialog', { name: 'Ben Carter' })).toBeVisible();
  await page.getByRole('button', { name: 'Back', exact: true }).click();
  await receiveReply(backend, 'Please wait!');
  // Waits until the till knows of the new reply. Only then does "Dismiss all" show that it spares
  // a message which came after the list was opened.
  await expect(replies.bell).toHaveAttribute('aria-label', 'Notifications: 2');
  await replies.button('Dismiss all').click();
  await expect(replies.bell).toHaveAccessibleName('Notifications: 1');
  await expect.poll(() => backend.call('GET', 'TextReplies/unseen')).toMatchObject([{ Copy: 'Please wait!' }]);
});

test('the bell stops counting what another till has answered, at the next PIN', async ({
  backend,
  signIn,
  shell,
  pinPad,
  replies,
}) => {
  await receiveReply(backend, 'Tomorrow?');
  await receiveReply(backend, 'Thanks', 'Ben Carter');
  await signIn({ at: 'tools' });
  await expect(replies.bell).toHaveAccessibleName('Notifications: 2');
  const [{ QueuedTextMessageId }] = await backend.call<{ QueuedTextMessageId: string }[]>('GET', 'TextReplies/unseen');
  // Marks one reply as seen directly in the backend, as another till would, so this till is not
  // told by its own actions.
  await backend.call('POST', `TextReplies/markseen/${QueuedTextMessageId}`);
  await shell.switchUser();
  await pinPad.enter(backend.users.owner.pin);
  await expect(replies.bell).toHaveAccessibleName('Notifications: 1');
});

test('the store answers once from its own link, with a template', async ({ page, backend }) => {
  await receiveReply(backend, 'Is it ready?');
  // The customer's reply makes the backend text the store, and that text carries the store's own
  // link. Only its path is used, so the page opens on the server under test.
  await page.goto(new URL(String((await lastText(backend))['StoreReplyLink'])).pathname);
  // 150 characters would fit into one text by themselves, yet two credits are announced. The
  // request checked below also asks for a reply link.
  await page.getByLabel('Your reply').fill('x'.repeat(150));
  await expect(page.getByText('This message will use 2 text message credits.')).toBeVisible();
  await expectAccessible(page, 'store-reply');
  await page.getByRole('combobox').click();
  await page.getByRole('option', { name: 'Use template: Ready to collect' }).click();
  await page.getByRole('button', { name: 'Send text message' }).click();

  await expect(page.getByRole('listitem').last()).toContainText(/Hi Alice, order \w+ is ready.*To pay: \$6\.50/);
  // Choosing a template replaces what was typed: the request names the template and carries no
  // message.
  expect(await backend.calls('TextReplies/sr/reply')).toMatchObject([
    { body: { Message: null, TemplateId: expect.any(String), AddReplyLink: true } },
  ]);
  // After a reload the link shows the notice that the reply is queued, as it can be answered only
  // once.
  await page.reload();
  await expect(page.getByRole('alert')).toContainText('Your reply has been queued and will be texted to Alice Morgan');
});

test('the public page polls for new messages, and outlives a failed poll', async ({ page, backend }) => {
  await page.clock.install();
  await page.goto(new URL(await textWithLink(backend)).pathname);
  await expect(page.getByRole('listitem')).toHaveCount(1);
  // A second order's text joins the same customer's thread, and the open page can learn of it only
  // by polling.
  await textWithLink(backend);

  await backend.fail({ path: 'TextReplies/thread', status: 200, body: null, times: 1 });
  await page.clock.fastForward(30_000);
  // The first load and the failed poll. Waiting for the second call makes sure the failure has
  // happened before the list is checked.
  await expect.poll(() => backend.calls('TextReplies/thread')).toHaveLength(2);
  await expect(page.getByRole('listitem')).toHaveCount(1);
  // The next poll succeeds and the count goes from 1 to 2, so one failure does not stop the
  // polling.
  await page.clock.fastForward(30_000);
  await expect(page.getByRole('listitem')).toHaveCount(2);
});

test('credit is bought when it has run out, and the next message waits for it', async ({
  page,
  backend,
  signIn,
  shell,
  replies,
}) => {
  await receiveReply(backend, 'Is it ready?');
  await backend.patch('Companies', backend.companyId, { PrePaidTextMessageBalance: 0 });
  // Installed before signing in, so that the delay before a message is sent can be run through
  // below.
  await page.clock.install();
  await signIn({ at: 'tools' });
  await replies.open();
  await replies.send('Yes');
  await expect(page.getByRole('dialog', { name: 'Text message balance zero' })).toBeVisible();
  await shell.answer('Buy');

  const offers = page.locator('buy-text-message');
  await expect(offers.getByRole('heading', { level: 2 })).toHaveText([
    '500 text messages',
    '2,000 text messages',
    '10,000 text messages',
  ]);
  await offers.getByRole('button', { name: '$40.00 - Buy now' }).click();
  await new CardEntry(page).payWith();
  await expect(shell.toast('SMS purchase successful. You have now 500 text message credits')).toBeVisible();
  await replies.button('Send').click();
  // The message is on its way but not yet sent: the field is locked, and the one request so far
  // has no body.
  await expect(replies.field).toBeDisabled();
  expect(await backend.calls('queuedtextmessages')).toMatchObject([{ body: null }]);

  // Moves the clock on 7 seconds and fires the timers due, which lets the waiting message go. 500
  // credits less this one leaves 499.
  await page.clock.runFor(7000);
  await expect(shell.toast('Remaining balance: 499')).toBeVisible();
  // The purchase of credit is booked as a single sale.
  expect(await backend.sales()).toHaveLength(1);
});
