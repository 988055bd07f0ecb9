/*
 * Tests the kiosk's queue through its HTTP calls: numbering and announcements, the border between
 * stores, the check of the customer, and what a pay link shows. Most of it rests on the id that
 * the caller picks, since sending the same check-in again must count as a repeat.
 */
import { expect, it, vi } from 'vitest';
import type { Row } from '../testing/controls-client';
import { clientOf, useBackend } from '../testing/test-backend';

const backend = useBackend();
const QUEUE = 'QueuedServiceRequests';

/**
 * Makes a new id at each call, so posting the same object twice is a repeat, while two calls are
 * two check-ins.
 */
const checkIn = (DisplayName: string) => ({
  QueuedServiceRequestId: crypto.randomUUID(),
  ContactJson: JSON.stringify({ DisplayName }),
});

it('numbers each check-in once, never gives a number again, and announces every count', async () => {
  const { company, client } = await backend.open();
  // Watches the hub that the running server itself uses, so it must be in place before the first
  // post.
  const announced = vi.spyOn((await backend.context()).realtime, 'write');
  const [ann, bob, cy] = ['Ann', 'Bob', 'Cy'].map(checkIn);
  const numbers = [];
  // Posted one at a time, so that the numbers follow the order of the list.
  for (const request of [ann, bob, bob]) numbers.push((await client.post(QUEUE, request))['Id']);
  expect(await client.delete(`${QUEUE}/${bob.QueuedServiceRequestId}`)).toBe(true);
  numbers.push((await client.post(QUEUE, cy))['Id']);

  // Bob's repeat gets 2 again. Cy gets 3, although Bob's deletion left one check-in in the queue.
  expect(numbers).toEqual([1, 2, 2, 3]);
  expect(await client.get(`${QUEUE}/GetRequests`)).toMatchObject([ann, cy]);
  expect(announced.mock.calls.map(([, message]) => message)).toEqual(
    [1, 2, 2, 1, 2].map((count) => ({
      functionId: 'updateQueue',
      payload: JSON.stringify({ storeId: company.storeId, count }),
    })),
  );
});

it('keeps each store to its own queue', async () => {
  const { company, client } = await backend.open({ stores: 2 });
  const other = clientOf(company.host, await company.token({ StoreId: company.storeIds[1] }));
  const ann = checkIn('Ann');
  await client.post(QUEUE, ann);

  expect(await other.get(`${QUEUE}/GetRequests`)).toEqual([]);
  expect(await other.get(`${QUEUE}/GetTotalRequests`)).toBe(0);
  // The id is already taken in the first store, so the other store gets a refusal and no second
  // record.
  expect(await other.post(QUEUE, ann)).toEqual({ Error: 'The check-in belongs to another store.' });
  expect(await other.delete(`${QUEUE}/${ann.QueuedServiceRequestId}`)).toBe(false);
  expect(await client.get(`${QUEUE}/GetTotalRequests`)).toBe(1);
});

it('refuses a customer that is no JSON object', async () => {
  const { client } = await backend.open();
  // Covers missing text, text that doesn't parse, and valid JSON of the wrong kind.
  for (const ContactJson of [undefined, '', '{', '[]', 'null', '"Ann"'])
    expect(await client.post(QUEUE, { ContactJson })).toHaveProperty('Error');
  expect(await client.get(`${QUEUE}/GetTotalRequests`)).toBe(0);
});

it('keeps the kiosk’s settings from a customer who opens a pay link', async () => {
  const { company } = await backend.open({ kiosk: true });
  const { TransactionId } = await company.addOrder<{ TransactionId: string }>({ lines: [{ item: 'Shirt' }] });
  const reply = await clientOf(company.host).get<Row>(`ext/transaction/${TransactionId}`);
  expect(reply).toHaveProperty('Store');
  expect(JSON.stringify(reply)).not.toMatch(/kiosk|pbkdf2/i);
});
