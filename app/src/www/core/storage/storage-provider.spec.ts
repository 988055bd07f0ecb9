/*
 * Runs StorageProvider against a test back-end, in a signed-in session that setUp opens for each
 * test. Tests switch IsOnline by hand: while it is on, a save goes to the back-end and its reply
 * is copied to the device; while it is off, a row waits in the local table until a push sends it.
 * The back-end can be told to fail, hold or drop replies, which puts overlapping calls in a fixed
 * order. Results are read from three sides: what the caller gets, what the local table holds and
 * what the back-end received.
 */
import { TestBed } from '@angular/core/testing';
import { createTestCompany, type TestCompany } from '@backend/testing/controls-client';
import { signInTestSession, skipResendPauses } from '@www/testing/test-session';
import { firstValueFrom } from 'rxjs';
import { describe, expect, inject, it, vi } from 'vitest';
import { IndexedDbProvider } from '../databases/indexed-db-provider';
import { LocalKey } from '../databases/local-key';
import { LocalStorageProvider } from '../databases/local-storage-provider';
import { Overtaken } from '../http/call-outcome';
import { ConnectionStatusProvider } from '../http/connection-status-provider';
import { StateProvider } from '../state/state-provider';
import { newGuid } from '../utilities/guid';
import { LocalCopies } from './local-copies';
import { withPushLock } from './push-lock';
import { Revision } from './revision';
import type { StoredRow } from './row';
import { StorageProvider } from './storage-provider';
import { SyncStatus } from './sync-status';

/**
 * The index signature lets tests read fields that StoredRow does not declare, as in
 * `contact['ContactId']`.
 */
type TestRow = StoredRow & Record<string, unknown>;

async function setUp() {
  const session = await signInTestSession();
  const storage = TestBed.inject(StorageProvider);
  const db = TestBed.inject(IndexedDbProvider);
  skipResendPauses();
  return {
    ...session,
    storage,
    db,
    connection: TestBed.inject(ConnectionStatusProvider),
    // Spreading turns a null reply into an empty object, so tests can read fields without a null
    // check. A test about null itself has to call the storage directly.
    save: async (controller: string, row: object) => ({
      ...(await firstValueFrom(storage.save<TestRow>(controller, row))),
    }),
    rows: (controller: string) => db.table<TestRow>(controller).toArray(),
    // Resolves to the pushed rows, to true when nothing was waiting, or to false when the queue
    // could not be sent.
    push: (controller = 'Transactions') => firstValueFrom(storage.syncTableFromClient(controller)),
    // Dexie runs this hook only when a row is added under a new key, so the table can still be
    // read, and every insert fails with 'Disk full'.
    breakWrites: (controller: string) =>
      db.table(controller).hook('creating', () => {
        throw new Error('Disk full');
      }),
  };
}

/**
 * The guid identifies the sale on the device from the start; an Id of 0 means the back-end has not
 * numbered it, so saving it posts.
 */
const newSale = () => ({ TransactionId: newGuid(), Id: 0 });
const newContact = () => ({ ContactId: newGuid(), DisplayName: 'Ada' });

describe('saving online', () => {
  it("posts a new row and puts a stored one, keeping the reply in place of that sale's edit copy only", async () => {
    const { backend, storage, db, save, rows } = await setUp();
    // `Modified` marks the edit copy of an open cart, as opposed to `Sync`, which marks a row
    // waiting to be pushed.
    const cart = { ...newSale(), SyncStatus: SyncStatus.Modified };
    const otherCart = { ...newSale(), SyncStatus: SyncStatus.Modified };
    for (const sale of [cart, otherCart]) await firstValueFrom(storage.saveOfflineToSync('Transactions', sale));

    const posted = await save('Transactions', cart);
    const put = await save('Transactions', { ...posted, Notes: 'Starch' });

    expect(await backend.calls('Transactions')).toMatchObject([
      { method: 'POST' },
      { method: 'PUT', path: `Transactions/${posted.Id}` },
    ]);
    // Compared as sets because the keys are random guids, so the order in which the table returns
    // the two rows differs from run to run.
    expect(new Set(await rows('Transactions'))).toEqual(new Set([put, otherCart]));
    expect(await db.getRevision('Transactions')).toMatchObject({ Revision: put.Revision });
  });

  it('fails with the refusal, and keeps the cart', async () => {
    const { backend, storage, save, rows } = await setUp();
    const cart = { ...newSale(), SyncStatus: SyncStatus.Modified };
    await firstValueFrom(storage.saveOfflineToSync('Transactions', cart));
    // A refusal arrives with status 200 and an `Error` in its body. The bare text is what `save`
    // throws, hence `toBe('outdated')` rather than a match on an Error object.
    await backend.fail({ path: 'Transactions', status: 200, body: { Error: 'outdated' } });

    await expect(save('Transactions', cart)).rejects.toBe('outdated');
    expect(await rows('Transactions')).toEqual([cart]);
  });

  it('leaves it to whoever saves only to the back-end to tell of a failure', async () => {
    const { backend, alert, storage } = await setUp();
    const { Id, TaxId } = await backend.record('Taxes', 'GST');
    await backend.fail({ path: 'Taxes' });
    // One row without an Id and one with, so that both a new and a stored row are tried.
    for (const row of [{ Name: 'VAT' }, { Id, TaxId }])
      expect(await storage.saveWithOutcome('Taxes', row, { cloudOnly: true })).toMatchObject({ kind: 'notReached' });
    expect(alert).not.toHaveBeenCalled();
  });

  it('takes the newer contact from the back-end, but never overwrites a sale', async () => {
    const { backend, alert, storage, save, rows } = await setUp();
    const [contact, sale] = [await save('Contacts', newContact()), await save('Transactions', newSale())];
    // Calling the back-end directly stands for another till: the copies held here keep their older
    // revision, so the next save of either is outdated.
    await backend.call('PUT', 'Contacts/1', { ...contact, Notes: 'Theirs' });
    await backend.call('PUT', 'Transactions/1', { ...sale, Notes: 'Theirs' });

    expect(await save('Contacts', { ...contact, Notes: 'Ours' })).toMatchObject({ Notes: 'Theirs' });
    expect(await rows('Contacts')).toMatchObject([{ Notes: 'Theirs' }]);
    // A conflict without a reply is what `save` turns into `Overtaken`. The contact above had the
    // newer row as its reply, so nothing was thrown.
    expect(await storage.saveWithOutcome('Transactions', { ...sale, Notes: 'Ours' })).toMatchObject({
      kind: 'conflict',
      reply: null,
    });
    // Only a rejected save adds an entry. The same outdated sale is thus refused five times here,
    // after the one conflict above: four times with `Overtaken`, then with another error, at which
    // a caller that retries on `Overtaken` stops.
    const errors: unknown[] = [];
    while (errors.length < 5)
      await save('Transactions', { ...sale, Notes: 'Ours' }).catch((error: unknown) => errors.push(error));
    // Whoever catches up must come to an end.
    expect(errors.map((error) => error instanceof Overtaken)).toEqual([true, true, true, true, false]);
    // Comparing the whole list of calls proves that the six conflicts raised a single alert
    // between them.
    expect(alert.mock.calls).toEqual([[expect.stringMatching(/^Out of sync/)]]);
  });

  it('keeps the newest version on the device, also when an older one comes late or is written from a screen', async () => {
    const { backend, storage, save, rows } = await setUp();
    const contact = await save('Contacts', newContact());
    // Only the first PUT is held, so the second save can overtake it.
    await backend.hold({ path: 'Contacts', method: 'PUT', times: 1 });
    const late = save('Contacts', { ...contact, Notes: 'First' });
    // Without this wait the second save might reach the back-end first and be the one that is
    // held.
    await expect.poll(() => backend.calls('Contacts')).toMatchObject([{}, { outcome: 'held' }]);
    // Builds on the back-end's current record, because a save based on the older `contact` would
    // itself be outdated.
    await save('Contacts', { ...(await backend.record('Contacts', 'Ada')), Notes: 'Second' });
    await backend.release();
    // The late caller still gets the reply to its own save; only the device's copy ignores it.
    expect(await late).toMatchObject({ Notes: 'First' });
    expect(await rows('Contacts')).toMatchObject([{ Notes: 'Second' }]);

    // The row written here is older than the stored one, so its missing Notes must not win, yet
    // the new TotalPoints must be taken over.
    await firstValueFrom(storage.updateLocalDb('Contacts', { ...contact, TotalPoints: 9 }));
    expect(await rows('Contacts')).toMatchObject([{ Notes: 'Second', TotalPoints: 9 }]);
  });

  it("leaves a category's order-number counter alone when the category is saved", async () => {
    const { db, save, rows } = await setUp();
    // The counter shares its key with the category but has neither Id nor Name, so writing the
    // save's reply over it would lose MaxId.
    const counter = { CategoryId: newGuid(), MaxId: 41 };
    await db.insertIntoOrUpdateDB('Categories', counter);

    expect((await save('Categories', { CategoryId: counter.CategoryId, Name: 'Hats' })).Id).toBeGreaterThan(0);
    expect(await rows('Categories')).toEqual([counter]);
  });

  it('delivers what the back-end accepted when there is no local table, or it cannot be written', async () => {
    const { backend, save, rows, breakWrites } = await setUp();
    // With status 200 and a body, `fail` serves as a canned reply: the back-end accepts the layout
    // as number 3.
    await backend.fail({ path: 'Layouts', status: 200, body: { Id: 3 } });
    breakWrites('Transactions');

    expect(await save('Layouts', {})).toMatchObject({ Id: 3 });
    expect((await save('Transactions', newSale())).Id).toBeGreaterThan(0);
    expect(await rows('Transactions')).toEqual([]);
  });
});

describe('the offline queue', () => {
  // Pairs of the revision a sale comes with and the one it is queued under. A positive one is
  // negated, a negative one or zero stays. Without one, the table's stored revision counts: 57
  // gives -(57 + 1) = -58.
  it.each([
    [40, -40],
    [-40, -40],
    [0, 0],
    [undefined, -58],
  ])('queues a kept row of revision %s under %d', async (Revision, queuedAs) => {
    const { db, connection, save } = await setUp();
    await db.updateRevision('Transactions', 57);
    connection.IsOnline = false;
    const sale = { ...newSale(), Revision };

    // The first save finds no copy on the device and leaves the revision as it came. Only the
    // second, which replaces a kept row, gets the negative one, so both calls are needed.
    expect((await save('Transactions', sale)).Revision).toBe(Revision);
    expect(await save('Transactions', sale)).toMatchObject({ Revision: queuedAs, SyncStatus: 'Sync' });
  });

  it('fails a sale that cannot be written, and deletes nothing', async () => {
    const { backend, storage, connection, save, breakWrites } = await setUp();
    connection.IsOnline = false;
    breakWrites('Transactions');

    // `saveWithOutcome` turns only `Overtaken` into an outcome; any other error of the queue
    // reaches the caller, who would otherwise take the sale for kept.
    await expect(save('Transactions', newSale())).rejects.toThrow('Disk full');
    expect(await firstValueFrom(storage.delete('Contacts', 1))).toBeNull();
    expect(await backend.calls('Contacts')).toEqual([]);
  });

  it.each(['Stores', 'Categories', 'Layouts'])('does not take a row of %s, which no push sends', async (controller) => {
    const { storage, connection } = await setUp();
    connection.IsOnline = false;
    const row = { Id: 1, StoreId: newGuid(), CategoryId: newGuid() };

    expect(await firstValueFrom(storage.save(controller, row))).toBeNull();
    // The caller's own object must stay unmarked too, or it would look queued although nothing
    // will send it.
    expect(row).not.toHaveProperty('SyncStatus');
  });

  it('keeps a queued sale when the cart writes its edit copy at the same moment', async () => {
    const { storage, connection, save } = await setUp();
    connection.IsOnline = false;
    const sale = newSale();

    // Deliberately not awaited: the queueing has begun but not finished when the lines below
    // change the same object.
    const saving = save('Transactions', sale);
    // `Object.assign` marks the very object that is being queued as `Modified`. If the queue took
    // its status from there, `removeModified` would delete the sale.
    await firstValueFrom(
      storage.saveOfflineToSync('Transactions', Object.assign(sale, { SyncStatus: SyncStatus.Modified })),
    );
    await Promise.all([saving, storage.removeModified('Transactions')]);

    expect(await storage.getUnsynced('Transactions')).toMatchObject([{ TransactionId: sale.TransactionId }]);
  });

  it('keeps a queued contact edit through every refresh, and does not queue it again once it is pushed', async () => {
    const { storage, connection, save, push } = await setUp();
    const contact = await save('Contacts', newContact());
    // Moves the back-end's row on, so the offline edit below starts from an older version than the
    // one the refreshes bring.
    await save('Contacts', { ...contact, Email: 'ada@example.com' });
    connection.IsOnline = false;
    const edited = await save('Contacts', { ...contact, Notes: 'Edited' });
    connection.IsOnline = true;

    // Three ways in which a fresh row reaches the table follow: a direct local write, the
    // write-through of `getById`, and the bulk write after a full load.
    await firstValueFrom(storage.updateLocalDb('Contacts', { ...contact, TotalPoints: 9 }));
    await firstValueFrom(storage.getById('Contacts', String(contact['ContactId'])));
    await TestBed.inject(IndexedDbProvider).bulkPut(
      'Contacts',
      (await firstValueFrom(storage.loadAllDB('Contacts'))).Collection,
    );
    expect(await storage.getUnsynced('Contacts')).toMatchObject([{ Notes: 'Edited', TotalPoints: 9 }]);

    await push('Contacts');
    // `edited` came from the queue and still says `Sync`. Writing it back after the push must not
    // make it wait again.
    await firstValueFrom(storage.updateLocalDb('Contacts', edited));
    expect(await storage.getUnsynced('Contacts')).toEqual([]);
  });

  it('leaves queued what was added or changed during a push, and lets a second push wait for the first', async () => {
    const { backend, connection, save, push, rows } = await setUp();
    connection.IsOnline = false;
    const [untouched, changed] = [await save('Transactions', newSale()), await save('Transactions', newSale())];
    connection.IsOnline = true;
    await backend.hold({ path: 'Transactions/UpdateMulti' });
    // The first push sends the two sales it found, the second waits and sends the changed and the
    // added one, and the third finds nothing left and gives true.
    const pushes = Promise.all([push(), push(), push()]);
    // The changes below must come after the first push has read its rows, otherwise they would
    // simply go along with it.
    await expect.poll(() => backend.calls('Transactions')).toMatchObject([{ outcome: 'held' }]);

    // Goes to the queue directly, since `save` would post these sales while the till is online.
    for (const sale of [{ ...changed, Notes: 'Changed' }, newSale()])
      await TestBed.inject(LocalCopies).queueNext('Transactions', sale);
    await backend.release();

    expect(await pushes).toMatchObject([{ length: 2 }, { length: 2 }, true]);
    expect(JSON.stringify((await backend.calls('Transactions'))[1].body)).not.toContain(untouched['TransactionId']);
    expect(await backend.record('Transactions', String(changed['TransactionId']))).toMatchObject({ Notes: 'Changed' });
    expect(await rows('Transactions')).toMatchObject(Array(3).fill({ SyncStatus: 'Synchronized' }));
  });

  it('sends a new sale that another window has queued before it saves an older copy of it', async () => {
    const { backend, connection, save } = await setUp();
    connection.IsOnline = false;
    const opened = await save('Transactions', newSale());
    await save('Transactions', { ...opened, Notes: 'Theirs' });
    connection.IsOnline = true;

    const ours = { ...opened, LastModified: '2026-01-01T00:00:00.000Z', Notes: 'Ours' };
    // The queued sale is sent first and takes number 1, which makes our copy outdated. The caller
    // gets the stored sale, and no second one is created.
    expect(await save('Transactions', ours)).toMatchObject({ Id: 1, Notes: 'Theirs' });
    expect(await backend.sales()).toMatchObject([{ Notes: 'Theirs' }]);
  });

  it('does not let a queued contact edit undo a later one that was made without it', async () => {
    const { backend, connection, db, save, push } = await setUp();
    Object.assign(TestBed.inject(StateProvider).Company ?? {}, { CacheContacts: false });
    const stored = await backend.record<TestRow>('Contacts', 'Alice Morgan');
    connection.IsOnline = false;
    await save('Contacts', { ...stored, Notes: 'offline' });
    connection.IsOnline = true;
    expect(await db.findContactById(String(stored['ContactId']))).toMatchObject({ Notes: 'offline' });

    // Starts from `stored`, which knows nothing of the offline Notes still waiting in the queue.
    const shown = await save('Contacts', { ...stored, Notes: 'online' });
    await push('Contacts');
    // Compared with what the save delivered, not with a fixed text: whichever Notes the user was
    // last shown must survive the push.
    expect(await backend.record('Contacts', 'Alice Morgan')).toMatchObject({ Notes: shown['Notes'] });
  });

  it('sends only what was edited of a contact that another device has changed meanwhile', async () => {
    const { backend, connection, save, push } = await setUp();
    const contact = await save('Contacts', { ...newContact(), Notes: 'No starch', Phones: '[{"Number":"1"}]' });
    connection.IsOnline = false;
    const edited = await save('Contacts', { ...contact, Email: 'ada@example.com' });
    // An emptied field is an edit like any other, so the empty Notes have to replace 'No starch'.
    await save('Contacts', { ...edited, Notes: '' });
    const theirs = { LastName: 'King', Phones: '[{"Number":"2"}]' };
    await backend.patch('Contacts', 'Ada', theirs);
    connection.IsOnline = true;

    await push('Contacts');
    const stored = await backend.record('Contacts', 'Ada');
    // LastName and Phones were not touched here, so the other device's values stay, although the
    // queued row holds the old Phones.
    expect(stored).toMatchObject({ ...theirs, Email: 'ada@example.com', Notes: '' });
    expect(stored).not.toHaveProperty('unedited');
  });

  it('finds a customer who was edited offline, but not one who is only queued', async () => {
    const { backend, connection, db, save } = await setUp();
    connection.IsOnline = false;
    await save('Contacts', await backend.record('Contacts', 'Alice Morgan'));
    await save('Contacts', newContact());
    // Both names begin with A, so it is not the search text that leaves Ada out.
    expect(await firstValueFrom(db.findContacts('A'))).toMatchObject([{ DisplayName: 'Alice Morgan' }]);
  });

  it('leaves a queue where it is once another store has been opened', async () => {
    const { backend, connection, db, save, push } = await setUp();
    connection.IsOnline = false;
    await save('Transactions', newSale());
    connection.IsOnline = true;

    const turn = Promise.withResolvers<void>();
    // The test takes the table's lock first, so the push has started but cannot proceed while
    // another store's database is opened.
    void withPushLock(db.table('Transactions'), () => turn.promise);
    const pushing = push();
    await db.loadStoreDataBase(newGuid());
    await TestBed.inject(Revision).init();
    turn.resolve();
    expect([await pushing, await backend.sales()]).toEqual([false, []]);
  });

  it('is not sent to another company, to which another window has logged in', async () => {
    const { backend, connection, save, push } = await setUp();
    const other = await createTestCompany(inject('backendUrl'));
    // Changes only the stored token, as a login in another window would; this session is not told.
    const logInElsewhere = async (company: TestCompany) =>
      firstValueFrom(TestBed.inject(LocalStorageProvider).setItem(LocalKey.Jwt, await company.token()));
    connection.IsOnline = false;
    await save('Transactions', newSale());
    connection.IsOnline = true;
    await logInElsewhere(other);
    expect([await push(), await other.sales()]).toEqual([false, []]);
    await logInElsewhere(backend);
    expect(await push()).toHaveLength(1);
  });

  it('pushes the sales even when the contacts are refused', async () => {
    const { backend, storage, connection, save } = await setUp();
    connection.IsOnline = false;
    await save('Contacts', newContact());
    await save('Transactions', newSale());
    connection.IsOnline = true;
    await backend.fail({ path: 'Contacts', status: 200, body: { Error: 'No' } });

    // The contacts are pushed first, and their refusal is only logged, so the one sale still goes
    // out.
    expect(await firstValueFrom(storage.syncAllFromClient())).toMatchObject({ collection: { length: 1 } });
    expect(await storage.getUnsynced('Contacts')).toHaveLength(1);
  });

  it('keeps a credit on the device until it is answered, and sends it once', async () => {
    const { backend, storage, save } = await setUp();
    const ContactId = String((await save('Contacts', newContact()))['ContactId']);
    await backend.hold({ path: 'InStoreCredits' });
    const saving = firstValueFrom(storage.saveInStoreCredit({ ContactId, Amount: 5 }));
    await expect.poll(() => storage.getUnsynced('InStoreCredits')).toMatchObject([{ Amount: 5 }]);
    // Started while the save is unanswered, this must wait for it or leave its credit alone, since
    // a second call would send the credit twice.
    const draining = firstValueFrom(storage.syncInStoreCreditsFromClient());
    await backend.release();

    expect([await saving, await draining]).toMatchObject([{ Amount: 5 }, []]);
    expect(await storage.getUnsynced('InStoreCredits')).toEqual([]);
    expect(await backend.calls('InStoreCredits')).toHaveLength(1);
  });

  it('posts queued credits oldest first, and reports a refused one once', async () => {
    const { backend, storage, save } = await setUp();
    const ContactId = String((await save('Contacts', newContact()))['ContactId']);
    // The two saves and their resends use up all 22 lost replies, which is why the drains' own
    // calls are counted from 22 on.
    await backend.dropReply({ path: 'InStoreCredits', times: 22 });
    await firstValueFrom(storage.saveInStoreCredit({ ContactId, Amount: 5, DateTimeAdded: '2025-06-02' }));
    // Saved second but dated a day earlier, so it has to go first. Its contact does not exist,
    // hence the refusal.
    await firstValueFrom(storage.saveInStoreCredit({ ContactId: newGuid(), Amount: 7, DateTimeAdded: '2025-06-01' }));
    const drain = () => firstValueFrom(storage.syncInStoreCreditsFromClient());

    // The first drain posts 7, refused and reported, then 5, accepted. The second posts 7 again
    // but reports nothing, because the row is marked `RejectionReported`.
    expect(await Promise.all([drain(), drain()])).toMatchObject([[{ Amount: 7 }], []]);
    expect((await backend.calls('InStoreCredits')).slice(22)).toMatchObject(
      [7, 5, 7].map((Amount) => ({ body: { Amount } })),
    );
    expect(await storage.getUnsynced('InStoreCredits')).toMatchObject([{ Amount: 7, RejectionReported: true }]);
    expect(await backend.record('Contacts', ContactId)).toMatchObject({ InStoreCredits: 5 });
  });
});

describe('loading', () => {
  it('raises the contacts revision only once the rows are written', async () => {
    const { storage, db } = await setUp();
    const refresh = () => firstValueFrom(storage.syncFromServer('Contacts'));
    // Fails one write only. The refresh resolves all the same, and the revision stays at -1, so
    // the next refresh asks for everything again.
    vi.spyOn(db, 'bulkPut').mockRejectedValueOnce(new Error('Disk full'));

    await refresh();
    expect(await db.getRevision('Contacts')).toMatchObject({ Revision: -1 });
    await refresh();
    expect((await db.getRevision('Contacts'))?.Revision).toBeGreaterThan(0);
  });

  it.each([true, false])('misses no contact from another till after saving one here; online: %s', async (isOnline) => {
    const { backend, storage, db, connection, save, push } = await setUp();
    const refresh = () => firstValueFrom(storage.syncFromServer('Contacts'));
    const saveHere = async () => {
      connection.IsOnline = isOnline;
      await save('Contacts', newContact());
      connection.IsOnline = true;
      await push('Contacts');
      return (await db.getRevision('Contacts'))?.Revision ?? 0;
    };
    await refresh();
    const revision = await saveHere();
    expect(await saveHere()).toBe(revision + 1);

    const elsewhere = newContact();
    await backend.call('POST', 'Contacts', elsewhere);
    // If the second save here left the revision at 8, the other till's contact takes 9 and this
    // one 10. Storing 10 now would make the refresh skip 9.
    await saveHere();
    await refresh();
    expect(await db.table('Contacts').get(elsewhere.ContactId)).toBeDefined();
  });

  it('asks for another page after a full one, and fails when a page does', async () => {
    const { backend, storage } = await setUp();
    // A page of 20,000 rows may have more behind it, so the load must ask again with `skip` moved
    // on by that number.
    const fullPage = { path: 'Contacts/GetAll', status: 200, body: { Collection: Array(20_000).fill({}) }, times: 1 };
    await backend.fail(fullPage);

    expect((await firstValueFrom(storage.loadAllDB('Contacts'))).Collection).toHaveLength(20_000);
    expect(storage.loadedInMemory()).toBe(20_000);
    expect((await backend.calls('Contacts')).map((call) => call.query)).toEqual([
      'revision=-1&pageSize=20000&skip=0',
      'revision=-1&pageSize=20000&skip=20000',
    ]);

    await backend.fail(fullPage);
    await backend.fail({ path: 'Contacts/GetAll' });
    // A partial list must not be delivered: the caller would store its revision and never fetch
    // the rest.
    await expect(firstValueFrom(storage.loadAllDB('Contacts'))).rejects.toThrow();
  });

  it("starts from the copy of the session's store when the back-end is not reached, never when it refuses", async () => {
    const { backend, alert, loaded, storage, connection } = await setUp();
    const load = () => firstValueFrom(storage.getCompanyAndStore());
    await firstValueFrom(storage.updateLocalDb('Companies', loaded.Company));
    // This id sorts before a guid, so a lookup that merely took the first store on the device
    // would find the wrong one.
    await firstValueFrom(storage.updateLocalDb('Stores', { StoreId: '0-another-store' }));
    connection.IsOnline = false;
    expect(await load()).toBeNull();

    await firstValueFrom(storage.updateLocalDb('Stores', loaded.Store));
    connection.IsOnline = true;
    await backend.fail({ path: 'Stores', status: 200, body: null, times: 1 });
    expect(await load()).toBeNull();
    // After eleven 404s the back-end answers again, so the load gives null and the till stays
    // online. In the loop below the 404s do not end, and the copy is used.
    await backend.fail({ path: 'Stores', status: 404, times: 11 });
    expect(await load()).toBeNull();
    expect(connection.IsOnline).toBe(true);

    for (const fail of [() => backend.fail({ path: 'Stores', status: 404 }), () => backend.goDown()]) {
      connection.IsOnline = true;
      await fail();
      expect(await load()).toMatchObject({
        Store: { StoreId: backend.storeId },
        Company: { CompanyId: backend.companyId },
      });
      expect(connection.IsOnline).toBe(false);
    }
    expect(alert).not.toHaveBeenCalled();
  });
});
