/*
 * Runs the local contact and order tables against real Dexie databases and a test back-end, so
 * what is checked is the rows that end up stored or found. The first tests build a database of an
 * earlier version by hand, close it and let loadGlobalDataBase upgrade it. The next ones write
 * through the provider and read the raw tables, or the other way round, to show what it derives,
 * keeps and replaces. The finder tests run twice, with and without a local copy of the contacts,
 * and expect the same answers from both routes.
 */
import { TestBed } from '@angular/core/testing';
import { setUpDevice, signInTestSession } from '@www/testing/test-session';
import Dexie from 'dexie';
import { firstValueFrom, type Observable, of, toArray } from 'rxjs';
import { describe, expect, it, vi } from 'vitest';
import { HttpServiceProvider } from '../http/http-service-provider';
import { StorageProvider } from '../storage/storage-provider';
import { newGuid } from '../utilities/guid';
import { IndexedDbProvider } from './indexed-db-provider';

/**
 * Looked up on each call, so a test gets the provider of its own TestBed, after the session
 * helpers have set it up.
 */
const db = () => TestBed.inject(IndexedDbProvider);

it('upgrades a company database from version 5 to 12 with its rows', async () => {
  const { backend } = await setUpDevice();
  // The company's id is the database name, so loadGlobalDataBase below opens these same rows and
  // has to upgrade them.
  const old = new Dexie(backend.companyId);
  old.version(5).stores({
    Contacts:
      'ContactId, Id, CompanyId, FirstName, MiddleName, LastName, DisplayName, *PhoneNums, Email, SyncStatus, Revision, ContactType, ContactGroupId',
    Local: 'Key, Value',
    Companies: 'CompanyId, Name, MinBreakPerDay, PrePaidTextMessageBalance',
    Stores: 'StoreId, CompanyId, Name',
  });
  await old
    .table('Contacts')
    .put({ ContactId: 'a', SearchableId: 'S1', ExtraDataValues: ['x', 'y'], SyncStatus: 'Sync' });
  await old.table('Stores').put({ StoreId: 's' });
  await old.table('Local').put({ Key: 20, Value: 9 });
  old.close();

  await db().loadGlobalDataBase(backend.companyId);

  // The name is in capitals while the rows were put under Contacts; the lookup has to lead to the
  // same table.
  const contacts = db().table('CONTACTS');
  expect(db().companyDB.verno).toBe(12);
  // Version 5 had no index on SearchableId, and Dexie refuses a where on a field without one, so
  // this passes only once the upgrade has added it. The next line finds 'y', the second of two
  // values, which takes an index entry for each value of the array.
  expect(await contacts.where('SearchableId').equals('S1').primaryKeys()).toEqual(['a']);
  expect(await contacts.where('ExtraDataValues').equals('y').primaryKeys()).toEqual(['a']);
  expect(contacts.schema.indexes.map((index) => index.name)).not.toContain('CompanyId');
  expect(await db().getObjectsToSync('Contacts')).toHaveLength(1);
  expect(await db().companyDB.Stores.count()).toBe(1);
  expect(await db().companyDB.table('Local').count()).toBe(1);
  // Key 20 is the contacts' revision only in the table Locals. Here it sits in the older table
  // Local, whose row is kept but not taken for a revision.
  expect(await db().getRevision('Contacts')).toBeUndefined();
});

it('finds the contacts of an earlier version by their digits without loading them anew, and leaves queued ones alone', async () => {
  const { backend } = await signInTestSession({ cacheContacts: true });
  // Signing in has already opened the company's database at the current version, so it is closed
  // and deleted before one of version 11 can be built under the same name.
  db().companyDB.close();
  await Dexie.delete(backend.companyId);
  const old = new Dexie(backend.companyId);
  old.version(11).stores({ Contacts: 'ContactId, SyncStatus, *PhoneNums', Locals: 'Key, Value' });
  // PhoneNums holds the number with its blanks, as in '0491 570 1007' for id 7, so a search for
  // 04915701007 cannot match until the digits are added.
  const row = (id: number, more = {}) => {
    const Number = `0491 570 ${1000 + id}`;
    return { ContactId: `${id}`, Phones: JSON.stringify([{ Number }]), PhoneNums: [Number], ...more };
  };
  await old.table('Contacts').bulkPut(Array.from({ length: 501 }, (_, id) => row(id)));
  // This replaces row 7 under the same key, so there are still 501 rows, one of them queued. The
  // capitals check that the older spelling of the status also counts as queued.
  await old.table('Contacts').put(row(7, { SyncStatus: 'SYNC' }));
  await old.table('Locals').put({ Key: 20, Value: 9 });
  old.close();

  await db().loadGlobalDataBase(backend.companyId);
  await db().addMissingDigits();
  const found = async (id: number) =>
    (await firstValueFrom(db().findContactsByPhone(`0491570${1000 + id}`))).map(({ ContactId }) => ContactId);
  // Ids 0 and 500 are the first and the last row written, so the work has to reach both ends. Row
  // 7 is not found, because a queued row keeps its PhoneNums as they were.
  expect([await found(0), await found(500), await found(7)]).toEqual([['0'], ['500'], []]);
  // Revision 9 is still there, so the contacts are not marked as needing to be loaded again from
  // the start.
  expect(await db().getRevision('Contacts')).toMatchObject({ Revision: 9 });
});

it('derives the indexed fields of a contact, and stores one whose texts do not parse', async () => {
  await signInTestSession();
  // Only the second number takes text messages, so it is expected to move to the front: Phone1 is
  // 222 and Phone2 is 111.
  const Phones = JSON.stringify([{ Number: '111' }, { Number: '222', EnableTextMessage: true }]);
  await db().bulkPut('Contacts', [
    { ContactId: 'a', Phones },
    { ContactId: 'b', Phones: '[{' },
  ]);
  await db().insertIntoOrUpdateDB('Contacts', { ContactId: 'c', ExtraData: '[{"Key":"Size","Value":"L"}]' });

  // Rows come back in the order of their key: a, b, c. Row b shows that a broken Phones text does
  // not stop the batch, and row a that a missing SyncStatus is filled in as Synchronized.
  expect(await db().table('Contacts').toArray()).toMatchObject([
    { Phone1: '222', Phone2: '111', PhoneNums: ['222', '111'], SyncStatus: 'Synchronized' },
    { ContactId: 'b' },
    { ExtraDataValues: ['L'] },
  ]);
});

it('writes many rows in pages of 500 and reports the progress', async () => {
  await signInTestSession();
  const rows = Array.from({ length: 1201 }, (_, index) => ({ ContactId: `c${index}` }));
  const progress: string[] = [];

  const written = db().bulkPutRecursive('Contacts', rows, {
    next: (percentage) => progress.push(percentage.toFixed(2)),
  });

  expect(await firstValueFrom(written.pipe(toArray()))).toEqual([true]);
  // After each page the share written is reported: 500 of 1201 is 41.63 percent, 1000 is 83.26,
  // and the last page of 201 rows completes it.
  expect(progress).toEqual(['41.63', '83.26', '100.00']);
  expect(await db().table('Contacts').count()).toBe(1201);
  // An empty list must still deliver true, as firstValueFrom rejects when a stream completes
  // without a value.
  expect(await firstValueFrom(db().bulkPutRecursive('Contacts', []))).toBe(true);
});

it('replaces what differs from the back-end, whatever its revision, and never what is unsent', async () => {
  await signInTestSession();
  const row = (ContactId: string, more = {}) => ({ ContactId, Notes: 'sent', Revision: 5, Phones: '[]', ...more });
  const queued = [row('b', { SyncStatus: 'Sync' }), row('new', { SyncStatus: 'Sync' })];
  await db().bulkPut(
    'Contacts',
    ['a', 'b', 'c', 'gone'].map((id) => row(id)),
  );
  // Written straight to the table, to set up what a sync may meet: b and new wait to be sent, and
  // c has wrong notes under a revision higher than the back-end's 5.
  await db()
    .table<object>('Contacts')
    .bulkPut([...queued, row('c', { Notes: 'wrong', Revision: 99 })]);

  const loaded = ['a', 'b', 'c', 'd'].map((id) => row(id, { Notes: id === 'a' ? 'sent' : 'newer' }));
  await db().removeOutdated('Contacts', loaded);
  // Row c goes although its revision is 99, since its contents differ, and gone goes because the
  // back-end no longer lists it. Row a is equal, and b and new are unsent, so these three stay.
  expect(await db().table('Contacts').toCollection().primaryKeys()).toEqual(['a', 'b', 'new']);
  await db().bulkPut('Contacts', loaded);

  const notes = (await db().table<{ Notes: string }>('Contacts').toArray()).map(({ Notes }) => Notes);
  // In key order a, b, c, d, new: c and d arrive as newer, while b keeps its unsent 'sent'
  // although the loaded list has a newer b.
  expect(notes).toEqual(['sent', 'sent', 'newer', 'newer', 'sent']);
});

it.each(['Contacts', 'Transactions'])('never lowers the revision of %s', async (table) => {
  await signInTestSession();
  // The three updates start together, so the comparison with the stored revision has to hold when
  // they overlap. Only the one that raises it delivers a record; 5 and undefined deliver
  // undefined.
  expect(
    await Promise.all([
      db().updateRevision(table, 7),
      db().updateRevision(table, 5),
      db().updateRevision(table, undefined),
    ]),
  ).toEqual([{ Controller: table, Revision: 7 }, undefined, undefined]);
  expect(await db().getRevision(table)).toEqual({ Controller: table, Revision: 7 });
});

it('finds edit copies in both spellings, also of an order that another store has handed over', async () => {
  const { backend } = await signInTestSession();
  const statuses = ['MODIFIED', 'Modified', 'SYNCHRONIZED', 'Sync'];
  await db()
    .table<object>('Transactions')
    .bulkPut(statuses.map((SyncStatus, index) => ({ TransactionId: `${index}`, StoreId: 'other', SyncStatus })));

  // All four rows carry the StoreId 'other', yet the two edit copies are found for the store that
  // is signed in and not for 'other': the row's own StoreId does not decide. Both spellings are
  // read back as Modified.
  expect(await db().getModified('Transactions', backend.storeId)).toMatchObject([
    { SyncStatus: 'Modified' },
    { SyncStatus: 'Modified' },
  ]);
  expect(await db().getModified('Transactions', 'other')).toEqual([]);
  await db().removeModified('Transactions');
  expect(await db().table('Transactions').toArray()).toMatchObject([
    { SyncStatus: 'Synchronized' },
    { SyncStatus: 'Sync' },
  ]);
});

it('asks a back-end that compares texts as they stand for the digits and the plain apostrophe', async () => {
  await signInTestSession({ cacheContacts: false });
  const stored = ['0491570006', "o'brien"];
  const http = TestBed.inject(HttpServiceProvider);
  // Stands in for a back-end with exact comparison: it answers with the stored texts equal to the
  // first query parameter, so a term finds something only if it was normalised before sending.
  vi.spyOn(http, 'send').mockImplementation(({ path }) => {
    const term = new URLSearchParams(path.split('?')[1]).values().next().value;
    return of({ kind: 'answered', reply: stored.filter((text) => text === term) as never });
  });
  expect(await firstValueFrom(db().findContactsByPhone('0491 570-006'))).toEqual([stored[0]]);
  expect(await firstValueFrom(db().findContacts('o’brien'))).toEqual([stored[1]]);
  // A blank is not taken for an apostrophe, so this finds nothing.
  expect(await firstValueFrom(db().findContacts('o brien'))).toEqual([]);
});

describe.each([true, false])('the contact finders, with CacheContacts %s', (cacheContacts) => {
  // Takes the promises of some finders and the streams of others, and sorts the names because the
  // two routes need not agree on order.
  const names = async (found: Observable<{ DisplayName?: string }[]> | Promise<{ DisplayName?: string }[]>) =>
    (await ('then' in found ? found : firstValueFrom(found))).map((row) => row.DisplayName).sort();

  it('give the same answers', async () => {
    const { backend } = await signInTestSession({ cacheContacts });
    const [group, zoe] = [newGuid(), newGuid()];
    const Phones = '[{"Number":"+99 1"},{"Number":"+99 2"},{"Number":"400777888"}]';
    await backend.call('POST', 'Contacts/UpdateMulti', [
      { ContactId: group, DisplayName: 'Zq Hotel', ContactType: 10 },
      {
        ContactId: zoe,
        DisplayName: 'Zqoe',
        FirstName: 'Zqoe',
        ContactGroupId: group,
        Phones,
        Email: 'home@example.com, z+q@example.com',
        SearchableId: 'Z&1',
      },
      { ContactId: newGuid(), DisplayName: 'By extra data', ExtraData: '[{"Key":"Car","Value":"ZQ-123"}]' },
      { ContactId: newGuid(), DisplayName: 'In the mizqdle' },
      { ContactId: newGuid(), DisplayName: 'Zq deleted', IsDeleted: true },
    ]);
    // The rows were posted to the back-end, so the cached run has to fetch them before it can find
    // any.
    if (cacheContacts) await firstValueFrom(TestBed.inject(StorageProvider).syncFromServer('Contacts'));

    // A match is at the start of a name or an extra data value, in either case. This leaves out
    // 'In the mizqdle' as well as the deleted contact, and lists Zqoe once though two of its names
    // match.
    expect(await names(db().findContacts('zQ'))).toEqual(['By extra data', 'Zq Hotel', 'Zqoe']);
    expect(await names(db().findContacts('zQ', 2))).toHaveLength(2);
    expect(await names(db().findContacts('zQ', 5, newGuid()))).toEqual([]);
    expect(await names(db().findContacts('+99'))).toEqual(['Zqoe']);
    for (const typed of [' +99 2 ', '+۹۹ ۲']) expect(await names(db().findContactsByPhone(typed))).toEqual(['Zqoe']);
    // Each of these comes down to the digits 992, those of the stored '+99 2'. The typed text is
    // part of the comparison, so a failure tells which one it was.
    for (const typed of ['+992', '(99) 2', '99-2', '992']) {
      expect([typed, await names(db().findContactsByPhone(typed))]).toEqual([typed, ['Zqoe']]);
      expect([typed, await names(db().findContacts(typed))]).toEqual([typed, ['Zqoe']]);
    }
    // The stored number is 400777888, without a leading zero or country code; the national and
    // both international spellings must lead to it.
    for (const typed of ['0400777888', '+61 400 777 888', '0061 (0)400 777 888']) {
      expect([typed, await names(db().findContactsByPhone(typed))]).toEqual([typed, ['Zqoe']]);
      expect([typed, await names(db().findContacts(typed))]).toEqual([typed, ['Zqoe']]);
    }
    // Email holds two addresses in one text, and the second is found by its beginning too. Its
    // plus sign has to survive the query string when the back-end is asked.
    for (const typed of ['home@example.com', 'Z+q@ex']) {
      expect([typed, await names(db().findContacts(typed))]).toEqual([typed, ['Zqoe']]);
    }
    for (const typed of ['Z+Q@example.com', ' home@example.com']) {
      expect([typed, await names(db().findContactsByEmail(typed))]).toEqual([typed, ['Zqoe']]);
    }
    expect(await names(db().findContactsByEmail('q@example.com'))).toEqual([]);
    expect(await names(db().findContactByIdArray([zoe, group]))).toEqual(['Zq Hotel', 'Zqoe']);
    expect((await db().getAllContactGroups())?.map(({ DisplayName }) => DisplayName)).toContain('Zq Hotel');
    expect(await names(db().getContactGroupContacts(group))).toEqual(['Zq Hotel', 'Zqoe']);
    // Two searches overlap and the first is given up. The state must stay true until the second
    // ends, which a plain flag cleared by the first would not do.
    const another = db().findContacts('zQ').subscribe();
    const search = firstValueFrom(db().findContactsBySearchableId('Z&1'));
    another.unsubscribe();
    expect(db().isSearchingForCustomer).toBe(true);
    expect(await search).toMatchObject({ ContactId: zoe });
    expect(db().isSearchingForCustomer).toBe(false);
    expect(await db().findContactById(zoe)).toMatchObject({ DisplayName: 'Zqoe' });
    expect(await firstValueFrom(db().findContacts('').pipe(toArray()))).toEqual([]);
    // Proves which route was taken: the back-end's search is called only when contacts are not
    // cached.
    expect((await backend.calls('Contacts/Find')).length > 0).toBe(!cacheContacts);
  });

  it('know a name however its letters are written', async () => {
    const { backend } = await signInTestSession({ cacheContacts });
    // Covers four kinds of apostrophe, Georgian small and capital letters, Turkish dotted and
    // dotless i, and the German sharp s.
    const stored = ["O'Brien", 'O’Hara', 'D´Arcy', 'Kaʻiulani', 'ნინო', 'Ანა', 'İbrahim', 'İPEK', 'Işık', 'Großmann'];
    const rows = stored.map((DisplayName) => ({ ContactId: newGuid(), DisplayName }));
    await backend.call('POST', 'Contacts/UpdateMulti', rows);
    if (cacheContacts) await firstValueFrom(TestBed.inject(StorageProvider).syncFromServer('Contacts'));

    const typed = [
      'o’brien',
      "O'B",
      "o'hara",
      "d'arcy",
      'KA`I',
      'ნინ',
      'ან',
      'ibrahim',
      'İbr',
      'IBRAHIM',
      'ipek',
      'ışı',
      'Işık',
      'GROß',
      'groß',
    ];
    // Each result joins the term with all the names found, so a miss and a surplus match both show
    // up beside the term that caused them.
    const found = await Promise.all(
      typed.map(async (term) => `${term}: ${(await names(db().findContacts(term))).join()}`),
    );
    expect(found).toEqual([
      "o’brien: O'Brien",
      "O'B: O'Brien",
      "o'hara: O’Hara",
      "d'arcy: D´Arcy",
      'KA`I: Kaʻiulani',
      'ნინ: ნინო',
      'ან: Ანა',
      'ibrahim: İbrahim',
      'İbr: İbrahim',
      'IBRAHIM: İbrahim',
      'ipek: İPEK',
      'ışı: Işık',
      'Işık: Işık',
      'GROß: Großmann',
      'groß: Großmann',
    ]);
  });
});
