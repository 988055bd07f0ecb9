/*
 * Checks the mailed codes that guard resetting a store and deleting a company: who gets them, when
 * they stop working and what the actions remove. `ask` requests a code and reads it from the mail,
 * and the `use` it returns redeems it, so a test can vary one thing at a time. Whole sets of
 * records are compared before and after, to show what must survive.
 */
import { afterEach, expect, it, vi } from 'vitest';
import type { CompanyOptions } from '../testing/controls-types';
import { clientOf, useBackend } from '../testing/test-backend';

const backend = useBackend();
// One test sets the clock forward; restoring it here keeps that from reaching the next test even
// when an expectation fails.
afterEach(() => void vi.useRealTimers());

async function open(options?: CompanyOptions) {
  const { company, client } = await backend.open(options);
  const ask = async (action: 'ResetStore' | 'DeleteAccount') => {
    const reply = await client.get<{ urlId: string }>(`jwt/Send${action}Email?storeId=${company.storeId}`);
    // The last mail is the one just sent, as a test may ask for more than one code.
    const code = /\d{6}/.exec((await company.serviceMails(company.userName)).at(-1)?.Copy ?? '')?.[0];
    // By default the right code is used for its own action by the client that asked. Each test
    // overrides only what it wants to get wrong.
    const use = ({ typed = code, on = action, by = client } = {}) =>
      by.get(`jwt/${on}?urlId=${reply.urlId}&code=${typed}`);
    return { reply, use };
  };
  return { company, client, ask };
}

/**
 * The same answer covers a wrong purpose, a wrong store and used-up tries as well as a code that
 * is too old.
 */
const EXPIRED = { error: expect.stringContaining('expired') as unknown };

it('mails a code to the founder that serves its own purpose and store, five tries and half an hour', async () => {
  const { company, client, ask } = await open({ stores: 2 });
  // The owner's address is changed first, yet `ask` must still find the code in the mail to the
  // original user name.
  await client.put('Jwt/1', { UserId: company.users.owner.userId, Email: 'thief@example.com' });
  const otherStore = clientOf(company.host, await company.token({ StoreId: company.storeIds[1] }));

  const { reply, use } = await ask('ResetStore');
  expect(Object.keys(reply)).toEqual(['message', 'urlId']);
  expect(await use({ on: 'DeleteAccount' })).toEqual(EXPIRED);
  expect(await use({ by: otherStore })).toEqual(EXPIRED);
  // All five wrong tries get this answer, so the two calls above, for another purpose and another
  // store, did not count as tries. After the fifth even the right code is refused.
  for (let tries = 0; tries < 5; tries++) expect(await use({ typed: '' })).toEqual({ error: 'The code is not right.' });
  expect(await use()).toEqual(EXPIRED);

  const late = await ask('ResetStore');
  // Only `Date` is faked, so real timers go on running. 31 minutes is just past the half hour.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 31 * 60_000 });
  expect(await late.use()).toEqual(EXPIRED);
  expect(await company.records('Registers')).toHaveLength(2);
});

interface OtherStore {
  PaymentMethods: { StoreId: string }[];
}

it('resets one store once, and keeps customers, staff, order numbers and the other store', async () => {
  const { company, client, ask } = await open({ stores: 2, orders: 40 });
  const [storeId, otherId] = company.storeIds;
  // A sale paid by store credit leaves an entry in the customer's ledger, which the reset must not
  // remove with the sale.
  await company.addOrder({ customer: 'Ben Carter', lines: [{ item: 'Shirt' }], state: 'paid', paidBy: 'Store credit' });
  const other = clientOf(company.host, await company.token({ StoreId: otherId }));
  // The store also knows the company's other methods, to name money that came by them.
  const withOwnMethods = (store: OtherStore) => ({
    ...store,
    PaymentMethods: store.PaymentMethods.filter(({ StoreId }) => StoreId === otherId),
  });
  const kept = async () => ({
    otherStore: withOwnMethods((await other.get<{ Store: OtherStore }>('Stores')).Store),
    otherItems: await other.get('Items?loadImages=true'),
    otherSales: (await company.sales()).filter(({ StoreId }) => StoreId === otherId),
    contacts: await company.records('Contacts'),
    credits: (await company.ledgers('Ben Carter')).InStoreCredits.length,
    staff: [await company.records('StoreUsers'), await company.records('UserScheduleRanges')],
    numbers: await client.post('Transactions/GetMaxTransactionIds', []),
  });
  // The same reading is repeated after the reset, so anything listed in `kept` that changes will
  // fail the comparison.
  const before = await kept();

  const { use } = await ask('ResetStore');
  const done = await use();
  expect(done).toEqual({ message: 'The store has been reset.' });
  expect(await kept()).toEqual(before);
  for (const kind of ['Items', 'Registers', 'PaymentMethods', 'PrintTemplates', 'PageTemplates', 'Notes', 'Layouts'])
    expect(await company.records(kind), kind).toEqual([]);
  const { db } = await backend.context();
  // The tables are looked up in the database, so a new one with a `store_id` is checked without
  // changing this test. Those whose names begin with 'records' or 'contact' are left out, since
  // they hold things that are kept.
  for (const table of db.tablesWith('store_id').filter((name) => !/^(records|contact)/.test(name)))
    expect(db.number(`SELECT count(*) FROM ${table} WHERE store_id = ?`, storeId), table).toBe(0);

  // The note is written after the reset and must survive the second use of the code, which repeats
  // the answer but not the work.
  await client.post('Notes', { Copy: 'After the reset' });
  expect(await use()).toEqual(done);
  expect(await company.records('Notes')).toHaveLength(1);
});

it('deletes a marked company a day later, and no other', async () => {
  const [{ company, client, ask }, neighbour] = [await open({ orders: 10 }), await open({ orders: 10 })];
  const { db } = await backend.context();
  // Counts a company's rows in each table that has a `company_id`, so that leftovers show up
  // wherever they are.
  const rowsOf = (companyId: string) =>
    db
      .tablesWith('company_id')
      .map((table) => db.number(`SELECT count(*) FROM ${table} WHERE company_id = ?`, companyId));
  const neighbourRows = rowsOf(neighbour.company.companyId);
  const logIn = () => client.post('jwt/login', { UserName: company.userName, Password: company.password });

  expect(await (await ask('DeleteAccount')).use()).toHaveProperty('message');
  // On the day of the request the company is only marked, and logging in still works.
  await company.advance(0);
  expect(await logIn()).toHaveProperty('access_token');

  await company.advance(1);
  expect(await logIn()).toEqual({ error: 'InvalidUser' });
  // A session opened before the deletion is refused too, not just a new log-in.
  expect((await client.send('POST', 'Notes', {})).status).toBe(401);
  // Zero counts are filtered out, so an empty list means that no table has a row left.
  expect(rowsOf(company.companyId).filter(Boolean)).toEqual([]);
  expect(rowsOf(neighbour.company.companyId)).toEqual(neighbourRows);
  expect((await company.serviceMails(company.userName)).at(-1)?.Subject).toBe('Your account has been deleted');
});
