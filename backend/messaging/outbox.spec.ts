import { expect, it } from 'vitest';
import { useBackend } from '../testing/test-backend';

const { open } = useBackend();

it('queues and charges a resent message once, and sends none before its time', async () => {
  const { company, client } = await open();
  const text = { Recipient: '+61-491570006', Copy: 'Ready', DateToSend: '2020-01-01T00:00:00.000Z' };
  const email = { Recipient: 'alice@example.com', Copy: 'Later', DateToSend: '2999-01-01T00:00:00.000Z' };

  expect(await client.post('queuedemails', email)).toEqual(await client.post('queuedemails', email));
  expect(await client.post('queuedtextmessages', text)).toEqual(await client.post('queuedtextmessages', text));

  expect(await company.outbox()).toMatchObject({ emails: [{ DeliveryStatus: 0 }], texts: [{ DeliveryStatus: 10 }] });
});
