/*
 * Tests that a message posted twice is queued once, and that one which was taken back can be
 * queued again.
 */
import { expect, it } from 'vitest';
import { useBackend } from '../testing/test-backend';

const { open } = useBackend();

it('queues and charges a resent message once, and sends none before its time', async () => {
  const { company, client } = await open();
  // The text's time has passed, so it leaves the queue at once, while the mail waits for the year
  // 2999.
  const text = { Recipient: '+61-491570006', Copy: 'Ready', DateToSend: '2020-01-01T00:00:00.000Z' };
  const email = { Recipient: 'alice@example.com', Copy: 'Later', DateToSend: '2999-01-01T00:00:00.000Z' };

  expect(await client.post('queuedemails', email)).toEqual(await client.post('queuedemails', email));
  expect(await client.post('queuedtextmessages', text)).toEqual(await client.post('queuedtextmessages', text));

  expect(await company.outbox()).toMatchObject({ emails: [{ DeliveryStatus: 0 }], texts: [{ DeliveryStatus: 10 }] });
});

it('queues the messages for one hour again once they were taken back, each once', async () => {
  const { company, client } = await open();
  // The two differ only in their copy, and the stored copy of the second has a link in place of
  // its tag.
  const texts = ['We come at ten', 'Bring your ticket: {ReplyLink}'].map((Copy) => ({
    TransactionId: 'a',
    Recipient: '+61-491570006',
    DateToSend: '2999-01-01T00:00:00.000Z',
    Copy,
  }));
  const send = async () => {
    // Each round sends both texts twice, yet two must remain, also after the first pair was
    // deleted.
    for (const text of [...texts, ...texts]) await client.post('queuedtextmessages', text);
    return (await company.outbox()).texts;
  };
  for (const { QueuedTextMessageId } of await send())
    await client.delete(`QueuedTextMessages/${String(QueuedTextMessageId)}`);
  expect(await send()).toHaveLength(2);
});
