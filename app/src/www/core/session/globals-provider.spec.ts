/*
 * Follows a device from its token to a loaded store and on to the current sale, against a test
 * back-end that can fail, go down and come back. `logIn` leaves a session that names no store,
 * whereas `enterStore` takes a token from the back-end directly, so that one `loadStore` is
 * enough. Items, layouts and local copies arrive after `loadStore` has answered, which is why so
 * many expectations poll. Several tests clear the state and load again, to show what comes from
 * the copy on the device.
 */
import { OverlayContainer } from '@angular/cdk/overlay';
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import type { TestCompany } from '@backend/testing/controls-client';
import type { CompanyOptions } from '@backend/testing/controls-types';
import { ContactType } from '@model/contact/contact-type';
import { ModelFactory } from '@model/model-factory';
import { setUpDevice, skipResendPauses } from '@www/testing/test-session';
import { firstValueFrom } from 'rxjs';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { IndexedDbProvider } from '../databases/indexed-db-provider';
import { LocalKey } from '../databases/local-key';
import { LocalStorageProvider } from '../databases/local-storage-provider';
import { ConnectionStatusProvider } from '../http/connection-status-provider';
import { StateProvider } from '../state/state-provider';
import { TransactionType } from '../state/transaction-type';
import { dayjs } from '../utilities/dates';
import { AuthProvider } from './auth-provider';
import { GlobalsProvider } from './globals-provider';
import { StoreItems } from './store-items';

/**
 * These look their service up at each call, so that nothing is created before the test has set up
 * its device.
 */
const state = () => TestBed.inject(StateProvider);
const globals = () => TestBed.inject(GlobalsProvider);
const keys = () => TestBed.inject(LocalStorageProvider);
const address = () => TestBed.inject(Router).url;
const loadStore = () => firstValueFrom(globals().loadStore(TestBed.inject(ModelFactory), TestBed.inject(AuthProvider)));
/**
 * Gives undefined while there is no such table, so a poll may begin before the copy exists.
 */
const localCopies = (table: 'Stores' | 'Companies') => TestBed.inject(IndexedDbProvider).findTable(table)?.count();

/** As after the log-in card: the session names no store yet. */
async function logIn(options: CompanyOptions): Promise<TestCompany> {
  const { backend } = await setUpDevice(options);
  const reply = await firstValueFrom(TestBed.inject(AuthProvider).login(backend.userName, backend.password));
  await keys().refreshJWT(reply?.access_token ?? '');
  // Without a stored store, `loadStore` has to find one by itself or offer the choice.
  await firstValueFrom(keys().removeItem(LocalKey.StoreId));
  return backend;
}

async function enterStore(options: CompanyOptions = {}): Promise<TestCompany> {
  const { backend } = await setUpDevice(options);
  await keys().refreshJWT(await backend.token());
  return backend;
}

describe('loading the store', () => {
  it('takes the only store, then loads it with its items and layouts and leads to the PIN pad', async () => {
    const backend = await logIn({ stores: 1 });
    // The first call only exchanges the account's token for one of the store, and answers false.
    // The second finds the store named and loads it.
    expect(await loadStore()).toBe(false);
    expect(await backend.calls('jwt/GetToken')).toMatchObject([{ query: `storeId=${backend.storeId}`, outcome: 200 }]);

    expect(await loadStore()).toBe(true);
    // The credentials are dropped once the store's token has been fetched with them.
    expect(TestBed.inject(AuthProvider).userLoggingIn).toBeUndefined();
    // Day.js writes its locales in lower case and calls American English plain "en": "en-US"
    // becomes "en-us" and then "en", while "en-GB" becomes "en-gb".
    expect(dayjs.locale()).toBe(state().Store?.Culture?.toLowerCase().replace('-us', ''));
    await expect.poll(address).toBe('/app/pin');
    await expect.poll(() => state().Store?.Layouts[0].ItemsCollection.length).toBeGreaterThan(0);
    await expect.poll(() => localCopies('Stores')).toBe(1);
    expect([state().isNavigating, state().IsLoadingItemsAndImages]).toEqual([false, false]);
  });

  it('offers the choice between several stores', async () => {
    const backend = await logIn({ stores: 2 });
    expect(await loadStore()).toBe(false);
    expect(
      state()
        .Stores?.map(({ StoreId }) => StoreId)
        .sort(),
    ).toEqual(backend.storeIds.toSorted());
    // The busy flag has to be down again, as it is now the user's turn to choose.
    expect([state().Store, state().isNavigating]).toEqual([undefined, false]);
  });

  // An empty answer with status 200 means an account without a store, which leads to the sign-up.
  // A failure says nothing about the account, so it leads back to the start.
  it.each([
    { path: 'Stores/GetStoresList', status: 200, landing: '/signup' },
    { path: 'Stores/GetStoresList', status: 500, landing: '/app/start' },
    { path: 'Stores/GetStoresList', status: 401, landing: '/app/start' },
    { path: 'jwt/GetToken', status: 500, landing: '/app/start' },
  ])('leads to $landing when $path gives nothing, by status $status', async ({ path, status, landing }) => {
    // With a single store `loadStore` goes on to ask for its token, which the last row needs in
    // order to fail there.
    const backend = await logIn({ stores: 1 });
    await backend.fail({ path, status, body: null });

    expect(await loadStore()).toBeFalsy();
    await expect.poll(address).toBe(landing);
  });

  it('writes the copy again five minutes after it fetched the items', async () => {
    await enterStore();
    // The spy only records, so the timers run as usual. The refresh is found by its delay of
    // 300,000 ms and called by hand instead of waiting five minutes.
    const timers = vi.spyOn(window, 'setTimeout');
    onTestFinished(() => timers.mockRestore());
    await loadStore();
    // The first copy has to be finished before the name changes, or it could contain the new name
    // itself.
    await expect.poll(() => localCopies('Stores')).toBe(1);

    Object.assign(state().Store ?? {}, { Name: 'Renamed' });
    const [refresh] = timers.mock.calls.find(([, delay]) => delay === 300_000) ?? [];
    (refresh as () => void)();
    await expect
      .poll(() => TestBed.inject(IndexedDbProvider).table('Stores').toArray())
      .toMatchObject([{ Name: 'Renamed' }]);
  });

  it('fetches the items later when the line was cut before they came, and next time makes do with its copy', async () => {
    const backend = await enterStore({ stores: 2 });
    const items = TestBed.inject(StoreItems);
    const calls = async () => (await backend.calls('Items')).length;
    await backend.fail({ path: 'Items' });
    skipResendPauses();

    expect(await loadStore()).toBe(true);
    await expect.poll(calls).toBe(11);
    await expect.poll(() => items.areMissing).toBe(true);
    // No copy is written as long as the items are missing.
    expect(await localCopies('Stores')).toBe(0);
    await backend.comeBack();
    await items.fetchMissing();
    expect([items.areMissing, state().Store?.Items.length]).toEqual([false, expect.any(Number)]);
    await expect.poll(() => localCopies('Stores')).toBe(1);

    const names = state().Store?.Items.map(({ Name }) => Name);
    await backend.fail({ path: 'Items' });
    // With the store gone from memory, the names expected below can only come from the copy.
    state().Store = undefined;
    expect(await loadStore()).toBe(true);
    // 11 failed requests from the first load, 1 that succeeded after the line came back, and 11
    // failed ones from this load make 23.
    await expect.poll(calls).toBe(23);
    await expect.poll(() => state().Store?.Items.map(({ Name }) => Name)).toEqual(names);
    await expect.poll(() => state().Store?.Layouts[0].ItemsCollection.length).toBeGreaterThan(0);

    await backend.patch('Items', 'Shirt', { RetailPrice: 99 }, backend.storeId);
    await backend.comeBack();
    // Writes the token straight to the storage that windows share, as a log-in in another window
    // would, while this window keeps its own store in the state.
    const logInElsewhere = async (StoreId: string) =>
      firstValueFrom(keys().setItem(LocalKey.Jwt, await backend.token({ StoreId })));
    await logInElsewhere(backend.storeIds[1]);
    await items.fetchMissing();
    // The fetch is put off rather than dropped: it stays due until the token names this store
    // again.
    expect(items.areDue, 'another window has switched to another store').toBe(true);
    expect(await calls(), 'the items of the other store are not fetched').toBe(23);
    await logInElsewhere(backend.storeId);
    await backend.remove('Items', 'Jacket');
    await items.fetchMissing();
    // Looks at the items on the layouts rather than at the store's list, since a refresh has to
    // reach both.
    const onGrid = state().Store?.Layouts.flatMap(({ ItemsCollection }) => ItemsCollection);
    expect(onGrid?.find(({ Name }) => Name === 'Shirt')?.RetailPrice).toBe(99);
    expect(
      onGrid?.some(({ Name }) => Name === 'Jacket'),
      'an item that was deleted meanwhile',
    ).toBe(false);
    expect(items.areDue).toBe(false);
  });

  it('keeps a copy at once, and starts from it when the back-end is down', async () => {
    const backend = await enterStore({ itemsWithStore: true });
    await loadStore();
    const items = state().Store?.Items.map(({ Name, RetailPrice }) => [Name, RetailPrice]);
    // The items came along with the store, so they needed no request of their own and the copy
    // could be written at once.
    expect(await backend.calls('Items')).toEqual([]);
    await expect.poll(() => Promise.all([localCopies('Stores'), localCopies('Companies')])).toEqual([1, 1]);

    // Both are cleared, so that whatever appears after the back-end has gone down was read from
    // the device.
    state().Store = state().Company = undefined;
    await backend.goDown();
    skipResendPauses();
    expect(await loadStore()).toBe(true);
    expect(TestBed.inject(ConnectionStatusProvider).IsOnline).toBe(false);
    expect(state().Store?.Items.map(({ Name, RetailPrice }) => [Name, RetailPrice])).toEqual(items);
    expect(state().Store?.StoreUsers[0].Role.Name).not.toBe('');
    expect(state().PaymentProcessors).toEqual([]);
  });

  it("picks this device's register with its default customer, or the first when it is gone", async () => {
    const backend = await enterStore({ cacheContacts: false });
    const [first, second] = await backend.records<{ RegisterId: string }>('Registers', backend.storeId);
    const hotel = await backend.record('Contacts', 'Seaview Hotel');
    // Only the second register gets this customer, which tells it apart from the first.
    await backend.patch('Registers', second.RegisterId, { DefaultCustomerId: hotel['ContactId'] });

    await firstValueFrom(keys().setItem(LocalKey.CurrentRegisterId, second.RegisterId));
    await loadStore();
    // The customer may arrive after the register has been picked, hence the poll.
    await expect.poll(() => state().currentRegister?.DefaultCustomer?.DisplayName).toBe('Seaview Hotel');

    // An unknown id must not leave the device without a register.
    await firstValueFrom(keys().setItem(LocalKey.CurrentRegisterId, 'gone'));
    await loadStore();
    expect(state().currentRegister?.RegisterId).toBe(first.RegisterId);
  });

  it('comes back to the theme that was saved for the store', async () => {
    await enterStore();
    await loadStore();
    await globals().initializeTheme();
    globals().setTheme('teal', 'Dark', true);
    // Applied without the third argument, so it is shown but not saved, and the next
    // `initializeTheme` has to bring teal back.
    globals().setTheme('red', 'Light');

    await globals().initializeTheme();
    // Overlays are drawn in a container outside the application's own element, so it needs the
    // theme's classes too. The whole class name is compared, so a leftover of the red theme would
    // fail.
    expect(TestBed.inject(OverlayContainer).getContainerElement().className).toBe(
      'cdk-overlay-container dark-teal dark',
    );
    expect(document.querySelector('meta[name=theme-color]')?.getAttribute('content')).toBe('#2a897c');
  });
});

describe('the current sale', () => {
  async function startSale() {
    await firstValueFrom(globals().cancelAndPrepareForNewTransaction(TestBed.inject(ModelFactory)));
    // Fails the test when there is no sale, and spares the callers a check for undefined.
    return state().currentTransaction ?? expect.unreachable();
  }

  it('is replaced by an empty invoice, with nothing left of the edit before it', async () => {
    const backend = await enterStore();
    await loadStore();
    const dropped = await startSale();
    // Leaves traces of an unfinished conversion, all of which the next sale has to clear.
    state().putInHand({ currentTransaction: dropped, convertingTransaction: dropped, editAction: 'Convert' });
    globals().setTransactionType(TransactionType.Quote);

    const sale = await startSale();
    expect(sale.TransactionId).not.toBe(dropped.TransactionId);
    expect([sale.StoreId, state().currentTransactionType]).toEqual([backend.storeId, TransactionType.Invoice]);
    expect([state().convertingTransaction, state().editAction]).toEqual([undefined, undefined]);
    await expect.poll(address).toBe('/app/transact/cart');
  });

  it('swaps the dates of one type for the defaults of the next', async () => {
    await enterStore();
    await loadStore();
    const sale = Object.assign(await startSale(), { DueDateTime: dayjs(), PickupDuration: 5 });

    globals().setTransactionType(TransactionType.Quote);
    expect([sale.DueDateTime, sale.ExpirationDateTime?.isSame(dayjs().add(1, 'day'), 'day')]).toEqual([null, true]);

    globals().setTransactionType(TransactionType.PickupDelivery);
    // The duration of 5 was set before and is kept, because defaults fill only what is empty. The
    // delivery had none and takes the register's 30.
    expect([sale.ExpirationDateTime, sale.PickupDuration, sale.DeliveryDuration]).toEqual([null, 5, 30]);

    Object.assign(sale, { TransactionType: TransactionType.Booking, BookingDateTime: dayjs(), BookingWith: 'sam' });
    // From booking to booking, the time and person held by the sale itself stay. Only a change to
    // another type, as below, clears them.
    globals().setTransactionType(TransactionType.Booking);
    expect(sale.BookingWith).toBe('sam');
    globals().setTransactionType(TransactionType.Invoice);
    expect([sale.BookingDateTime, sale.BookingWith]).toEqual([null, null]);
  });
});

it('lists a group once, with its terms of today, until it is deleted or becomes a customer', async () => {
  await setUpDevice();
  const hotel = Object.assign(TestBed.inject(ModelFactory).createContact(), { ContactType: ContactType.Group });
  // The same contact comes twice with different terms, so the second has to replace the first
  // entry instead of adding one.
  for (const SurchargeDiscountId of ['ten', 'twenty']) {
    globals().updateContactGroups(Object.assign(hotel, { Preferences: JSON.stringify({ SurchargeDiscountId }) }));
    expect(state().contactGroups.map((group) => group.ContactPreferences)).toMatchObject([{ SurchargeDiscountId }]);
  }

  // The second change takes the deletion back, so that the new type alone has to keep the contact
  // off the list.
  for (const change of [{ IsDeleted: true }, { IsDeleted: false, ContactType: ContactType.Customer }]) {
    globals().updateContactGroups(Object.assign(hotel, change));
    expect(state().contactGroups).toHaveLength(0);
  }
});
