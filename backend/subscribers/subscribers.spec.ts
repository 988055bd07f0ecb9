import { expect, it } from 'vitest';
import { useBackend } from '../testing/test-backend';

const { open } = useBackend();

it('notes a payment at the counter on its subscription, once', async () => {
  const { client } = await open();
  const [SubscriberId, ContactId, TransactionId] = Array.from({ length: 3 }, () => crypto.randomUUID());
  const subscriber = { SubscriberId, ContactId, Name: 'Weekly shirts', TransactionCopy: '{}', FailedAttempts: 2 };
  await client.post('Subscribers', subscriber);

  const report = () => client.post('Subscribers/ProcessSubscription?amountPaid=26.5', { TransactionId, SubscriberId });
  expect([await report(), await report()]).toEqual([true, true]);
  // Posting it again answers the stored record.
  expect(await client.post('Subscribers', subscriber)).toMatchObject({ FailedAttempts: 0, Revision: 2 });
});
