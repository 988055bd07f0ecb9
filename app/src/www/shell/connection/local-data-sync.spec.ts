/*
 * Runs LocalDataSync against a test back-end and the real local database, to check what goes up,
 * what comes down and in which order. Most tests put rows into the local queue or change records
 * at the back-end, call initialize, catchUp or pushLeftovers, and then compare both sides. Others
 * make the back-end refuse, swallow or garble a call, to see that nothing queued is lost and that
 * the next run makes up for it. ContactCache is exercised along the way, since its revision
 * decides which customers are fetched.
 */
import { TestBed } from '@angular/core/testing';
import { MatDialog } from '@angular/material/dialog';
import type { TestCompany } from '@backend/testing/controls-client';
import { IndexedDbProvider } from '@core/databases/indexed-db-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { StateProvider } from '@core/state/state-provider';
import { ContactCache } from '@core/storage/contact-cache';
import { SyncStatus } from '@core/storage/sync-status';
import { EmptyGuid, newGuid } from '@core/utilities/guid';
import type { Contact } from '@model/contact/contact';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { MoneyAdvice } from '@www/payments/gate/money-advice';
import { WIDGET_PROVIDERS } from '@www/testing/render';
import { signInTestSession } from '@www/testing/test-session';
import { Subject } from 'rxjs';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { page } from 'vitest/browser';
import { LocalDataSync } from './local-data-sync';

let backend: TestCompany;
let db: IndexedDbProvider;
let sync: LocalDataSync;

/**
 * The revision up to which this device holds the customers, as stored in the database and not as
 * held in memory.
 */
const contactsRevision = async () => (await db.getRevision('Contacts'))?.Revision;
/**
 * Stores a row as if it had been saved offline: the status marks it as still to be sent.
 */
const queue = (table: string, row: object) => db.insertIntoOrUpdateDB(table, { ...row, SyncStatus: SyncStatus.Sync });

beforeEach(async () => {
  ({ backend } = await signInTestSession({}, WIDGET_PROVIDERS));
  db = TestBed.inject(IndexedDbProvider);
  sync = TestBed.inject(LocalDataSync);
});

// The credit can be booked only for a customer the back-end knows, so a balance of 5 proves the
// order. The counter at 900 is ahead of the back-end and has to survive the fetch of the counters.
it('starts by sending a queued customer before their credit, and never winds a counter back', async () => {
  const ContactId = newGuid();
  await queue('Contacts', { ContactId, DisplayName: 'Nina', ContactType: 0, Revision: 0 });
  await queue('InStoreCredits', { InStoreCreditId: newGuid(), ContactId, Amount: 5 });
  await db.table('Categories').put({ CategoryId: EmptyGuid, MaxId: 900 } as object);

  await sync.initialize();

  expect(await backend.record('Contacts', 'Nina')).toMatchObject({ InStoreCredits: 5 });
  expect(await db.table('Categories').get(EmptyGuid)).toMatchObject({ MaxId: 900 });
});

it('fetches the payment processors that an offline start left out', async () => {
  const state = TestBed.inject(StateProvider);
  // An empty list is what makes the exchange fetch them; a filled one is left alone.
  state.PaymentProcessors = [];
  await sync.catchUp();
  expect(state.PaymentProcessors).not.toEqual([]);
});

it('asks who has replied or checked in when something may have gone unheard, and not with each push', async () => {
  const state = TestBed.inject(StateProvider);
  const asked = () => backend.calls('TextReplies/unseen');
  await sync.initialize();
  await backend.add('QueuedTextMessages', { Direction: 1, Sender: 'Alice', Copy: 'On my way' });
  await backend.add('QueuedServiceRequests', { ContactJson: '{}' });
  // Gives the push something to send. With empty queues it would do nothing, and the check below
  // would prove little.
  await queue('Contacts', { ContactId: newGuid(), DisplayName: 'Nina', ContactType: 0, Revision: 0 });
  await sync.pushLeftovers();
  expect(await asked()).toEqual([]);

  // Marks the customers as possibly outdated, which turns the next push into a full catch-up, and
  // that asks for announcements too.
  TestBed.inject(ContactCache).isDue = true;
  await sync.pushLeftovers();
  await expect.poll(() => state.notifications).toMatchObject([{ Header: 'Alice: On my way' }]);
  await expect.poll(() => state.serviceQueueUpdate.value).toBe(1);
});

it('tells once of a credit that is refused, and keeps it', async () => {
  const toasts = vi.spyOn(TestBed.inject(ToastProvider), 'toastError');
  const { ContactId } = await backend.record('Contacts', 'Alice Morgan');
  await queue('InStoreCredits', { InStoreCreditId: newGuid(), ContactId, Amount: 5 });
  await backend.fail({ path: 'InStoreCredits', status: 200, body: { Error: 'No' } });

  await sync.initialize();
  // Meets the same credit in the queue again, yet the toast below may appear just once.
  await sync.catchUp();

  expect(toasts.mock.calls.map(([text]) => text)).toEqual([
    'In-store credit of 5.00 for Alice Morgan was refused by the server. It is still saved on this device.',
  ]);
  expect(await db.getObjectsToSync('InStoreCredits')).toHaveLength(1);
});

it('pushes again what is left, tells once of a refusal, and says when a sale ends up overpaid', async () => {
  const toasts = vi.spyOn(TestBed.inject(ToastProvider), 'toastError');
  const overpaid = vi.spyOn(TestBed.inject(MoneyAdvice), 'overpaid');
  const order = await backend.addOrder({ lines: [{ item: 'Trousers' }], state: 'paid' });
  await queue('Transactions', { ...order, Revision: 0, Payments: [{ PaymentMethodId: 'card', Amount: 12 }] });
  // Two refusals, then success. Of the four ticks the first two are refused with a single toast,
  // the third stores the sale, and the fourth finds the queue empty and sends nothing, hence three
  // calls.
  await backend.fail({ path: 'Transactions/UpdateMulti', status: 200, body: { Error: 'No' }, times: 2 });

  for (let tick = 0; tick < 4; tick++) await sync.pushLeftovers();

  expect(toasts.mock.calls.map(([text]) => text)).toEqual([expect.stringContaining('refused by the server (No)')]);
  expect(await backend.calls('Transactions/UpdateMulti')).toHaveLength(3);
  // The order was paid before the queued card payment of 12 came in, which leaves a balance of
  // -12.
  expect(overpaid.mock.calls).toMatchObject([[{}, -12]]);
});

// Were the revision raised first, a failed write would leave customers missing that later fetches
// take for known. With -1 kept, the second start loads them all.
it('raises the revision only after the customers are written', async () => {
  vi.spyOn(db, 'bulkPut').mockRejectedValueOnce(new Error('Disk full'));
  await sync.initialize();
  expect(await contactsRevision()).toBe(-1);

  await sync.initialize();
  expect(await db.table('Contacts').count()).toBe((await backend.records('Contacts')).length);
});

it('writes the customers while a PIN is typed, and only then covers the page', async () => {
  const state = TestBed.inject(StateProvider);
  const { openDialogs } = TestBed.inject(MatDialog);
  const user = state.currentStoreUser;
  // Without a user the PIN is still being typed, and a dialog would cover the pad.
  state.currentStoreUser = undefined;
  // Keeps the write open until the test lets it finish, so that the dialog can be observed in
  // between.
  const isWritten = new Subject<true>();
  const write = vi.spyOn(db, 'bulkPutRecursive').mockReturnValue(isWritten);
  const started = sync.initialize();
  await vi.waitFor(() => expect(write).toHaveBeenCalled());
  // Gives a dialog that opens too early the time to show up.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(openDialogs).toEqual([]);

  state.currentStoreUser = user;
  const count = (await backend.records('Contacts')).length;
  await expect
    .element(page.getByRole('dialog', { name: 'Loading customers' }))
    .toHaveTextContent(`Loading ${count} customers. Please wait until this window is closed`);
  isWritten.next(true);
  await started;
  await expect.poll(() => openDialogs).toEqual([]);
});

// Each change raises the revision at the back-end. A contact that carries the next one can be
// written as it is, while a jump means that something in between was not heard.
it('writes contacts that follow each other, and fetches the changes only after a gap', async () => {
  const cache = TestBed.inject(ContactCache);
  const change = async (name: string) => {
    await backend.patch('Contacts', name, { Notes: 'Changed' });
    return filled(TestBed.inject(ModelFactory).createContact(), await backend.record<Contact>('Contacts', name));
  };
  await sync.initialize();

  const inSequence = [await change('Alice Morgan'), await change('Ben Carter')];
  await Promise.all(inSequence.map((contact) => cache.receive(contact)));
  expect(await contactsRevision()).toBe(inSequence[1].Revision);
  // The one call is the load at the start, so neither of the two contacts caused another.
  expect(await backend.calls('Contacts/GetAll')).toHaveLength(1);

  // Changed at the back-end but not passed to the cache, so Daniel's contact arrives with a
  // revision that skips one.
  const missed = await change('Priya Patel');
  await cache.receive(await change('Daniel Okafor'));
  expect(await db.findContactById(missed.ContactId)).toMatchObject({ Notes: 'Changed' });
});

it('keeps the newest balance when an earlier notice is taken in after it, as two windows may do', async () => {
  const { ContactId } = await backend.record<Contact>('Contacts', 'Alice Morgan');
  const earn = async (Delta: number) => {
    await backend.call('POST', 'Contacts/AdjustLoyaltyPoints', { ContactId, Delta });
    return filled(TestBed.inject(ModelFactory).createContact(), await backend.record<Contact>('Contacts', ContactId));
  };
  await sync.initialize();
  const earlier = await earn(20);
  const latest = await earn(50);

  // The rows are written before the revision is raised.
  await db.bulkPut('Contacts', [await backend.record('Contacts', ContactId)]);
  await TestBed.inject(ContactCache).receive(earlier);
  expect(await db.findContactById(ContactId)).toMatchObject({ TotalPoints: latest.TotalPoints });
});

it('asks again for the changes that a short silence has swallowed, so that later ones do not wait for them', async () => {
  await sync.initialize();
  const { doubts, verdicts } = TestBed.inject(ConnectionStatusProvider);
  // No ConnectionWatch runs here, so the test itself answers each doubt with a sign of life.
  doubts.subscribe(() => verdicts.next(true));
  // Bound before the spy is installed, or the mock would call itself without end.
  const setRealInterval = window.setInterval.bind(window);
  // RxJS timers run on setInterval, so waits pass 40 times faster: 20 s become half a second.
  const clock = vi.spyOn(window, 'setInterval').mockImplementation((run, ms = 0) => setRealInterval(run, ms / 40));
  onTestFinished(() => clock.mockRestore());

  await backend.patch('Contacts', 'Alice Morgan', { Notes: 'Changed' });
  await backend.swallow({ path: 'Contacts/GetAll', times: 1 });
  await TestBed.inject(ContactCache).refresh();
  const { ContactId } = await backend.record<Contact>('Contacts', 'Alice Morgan');
  expect(await db.findContactById(ContactId)).toMatchObject({ Notes: 'Changed' });
});

it('sends what is queued, though the line has swallowed the load of all customers', async () => {
  const setRealInterval = window.setInterval.bind(window);
  const clock = vi.spyOn(window, 'setInterval').mockImplementation((run, ms = 0) => setRealInterval(run, ms / 40));
  onTestFinished(() => clock.mockRestore());
  await backend.swallow({ path: 'Contacts/GetAll', times: 1 });
  // Not awaited, because its load of the customers hangs on the swallowed call.
  void sync.initialize();
  await vi.waitFor(async () => expect(await backend.calls('Contacts/GetAll')).toHaveLength(1));

  await queue('Transactions', await backend.addOrder({ lines: [{ item: 'Trousers' }], state: 'paid' }));
  // Waits for the customers no longer than the patience of 20 s, here 500 ms, and then sends the
  // sale all the same.
  await sync.pushLeftovers();
  expect(await db.getObjectsToSync('Transactions')).toEqual([]);
});

it('shows a balance right after a push that moved nothing, since the back-end had the sale already', async () => {
  await sync.initialize();
  const { ContactId } = await backend.record<Contact>('Contacts', 'Alice Morgan');
  const order = await backend.addOrder({ lines: [{ item: 'Trousers' }], customer: 'Alice Morgan' });
  const LoyaltyPoints = [{ ContactId, Points: 12 }];
  // The back-end books the 12 points here, before the device pushes the same sale.
  const stored = await backend.call<object>('PUT', 'Transactions/1', { ...order, LoyaltyPoints });
  const { TotalPoints } = await backend.record<Contact>('Contacts', 'Alice Morgan');
  await sync.catchUp();

  // Counts the points a second time on the device, as a sale saved offline does. The Revision of
  // the row stays as it is, so no fetch of changes would correct the balance; the reply to the
  // push has to.
  await db.table<Contact>('Contacts').update(ContactId, { TotalPoints: TotalPoints + 12 });
  await queue('Transactions', stored);
  await sync.pushLeftovers();
  expect(await db.findContactById(ContactId)).toMatchObject({ TotalPoints });
});

it('fetches what was missed as soon as it can, when a first try fails', async () => {
  await sync.initialize();
  await backend.patch('Contacts', 'Alice Morgan', { Notes: 'Changed' });
  await backend.answerWithForeignPage({ path: 'Contacts/GetAll' });
  // Resolves although the fetch fails, and leaves the customers marked as due.
  await sync.catchUp();
  await backend.comeBack();
  // The queues are empty, so it is that mark alone that makes this tick fetch.
  await sync.pushLeftovers();
  const { ContactId } = await backend.record<Contact>('Contacts', 'Alice Morgan');
  expect(await db.findContactById(ContactId)).toMatchObject({ Notes: 'Changed' });
});

it('fetches no customers for a company that does not cache them', async () => {
  // The setting is changed after the sign-in and before the first load, as it is read at each run.
  Object.assign(TestBed.inject(StateProvider).Company ?? {}, { CacheContacts: false });
  await sync.initialize();
  await sync.catchUp();
  // Covers all calls under this path, the load of all customers as well as the fetch of changes.
  expect(await backend.calls('Contacts')).toEqual([]);
});
