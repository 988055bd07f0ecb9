/*
 * Exercises the application-wide state through its public fields and methods: how changes reach
 * `computed` readers, when a late result may replace the work in hand, the navigation watchdog,
 * the brand, the side navigation and the list of stores. Time is faked throughout, so minutes pass
 * at once. The brand cases write to the shared `environment`, which is put back after each test.
 */
import { computed } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import type { StoreUser } from '@model/access/store-user';
import type { Item } from '@model/catalogue/item';
import type { Company } from '@model/company/company';
import type { Transaction } from '@model/transaction/transaction';
import { environment } from '@www/environments/environment';
import { settings } from '@www/environments/settings';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { VisitorInfo } from '../visitor/visitor-info';
import { StateProvider } from './state-provider';
import { ViewSize } from './view-size';

const buildDomain = environment.domain;
const storeUser = (fields: Partial<StoreUser>) => ({ UserId: 'ann', IsActive: true, ...fields }) as StoreUser;

beforeEach(() => void vi.useFakeTimers());

afterEach(() => {
  vi.useRealTimers();
  environment.domain = buildDomain;
});

it('publishes the same sale again, but not the same visitor', () => {
  const state = TestBed.inject(StateProvider);
  const visitor = (state.currentVisitorInfo = { City: 'Old' } as VisitorInfo);
  const sale = { Notes: 'Old' } as Transaction;
  // The field is readonly to the compiler only; `Object.assign` still goes through the setter that
  // holds the signal.
  Object.assign(state, { currentTransaction: sale });
  const [city, notes] = [
    computed(() => state.currentVisitorInfo?.City),
    computed(() => state.currentTransaction?.Notes),
  ];
  expect([city(), notes()]).toEqual(['Old', 'Old']);

  // Both objects change in place, which no signal notices. Setting the same visitor again counts
  // as equal, so its `computed` keeps the old city, whereas `currentTransaction` tells its readers
  // on every set.
  visitor.City = sale.Notes = 'New';
  state.currentVisitorInfo = visitor;
  state.refreshTransaction();
  expect([city(), notes()]).toEqual(['Old', 'New']);
});

it('puts a late reply in the hand only in place of what was there, or of an empty cart', () => {
  const state = TestBed.inject(StateProvider);
  const sale = (...ItemIds: string[]) =>
    ({ TransactionDetails: ItemIds.map((ItemId) => ({ ItemId })), Payments: [] as object[] }) as Transaction;
  // The default is evaluated at each call, so leaving out `inPlaceOf` means "in place of what is
  // there now".
  const put = (next: Transaction, inPlaceOf = state.inHand()) =>
    state.putInHand({ currentTransaction: next }, inPlaceOf);

  const beforeOpening = state.inHand();
  const cart = sale();
  put(cart);
  // The sale is no longer the one noted, but an empty cart has the content '' and may be replaced.
  expect(put(cart, beforeOpening)).toBe(true);

  cart.TransactionDetails = sale('shirt').TransactionDetails;
  const withShirt = state.inHand();
  expect([put(sale('order'), beforeOpening), state.currentTransaction]).toEqual([false, cart]);
  // Still the same sale object, so only the content shows the change: it was
  // `[null,0,[["shirt",null,null]]]` when noted and now has a second line.
  cart.TransactionDetails = sale('shirt', 'tie').TransactionDetails;
  expect(put(sale('order'), withShirt)).toBe(false);
  expect([put(sale('order')), state.currentTransaction]).toEqual([true, sale('order')]);

  state.isSavingSale = true;
  expect(put(sale('late'))).toBe(false);
});

it('puts a sale in the hand with its whole task', () => {
  const state = TestBed.inject(StateProvider);
  const [sale, currentBundleItem] = [{} as Transaction, {} as Item];
  state.putInHand({ currentTransaction: sale, editAction: 'Edit', returnOrRefundingTransaction: sale });
  // `NO_TASK` is assigned before the new values, so the edit and the return from the first call
  // are cleared although the sale is the same.
  state.putInHand({ currentTransaction: sale, currentBundleItem });
  const { editAction, returnOrRefundingTransaction } = state;
  expect([editAction, returnOrRefundingTransaction, state.currentBundleItem]).toEqual([
    undefined,
    undefined,
    currentBundleItem,
  ]);
});

it('forces one log-out a minute after a navigation that never ends', () => {
  const state = TestBed.inject(StateProvider);
  const logOut = vi.fn();
  state.logoutRequest.subscribe(logOut);

  state.isNavigating = true;
  vi.advanceTimersByTime(59_000);
  // Ending the navigation clears its timer, and the next one starts with a full minute.
  state.isNavigating = false;
  state.isNavigating = true;
  vi.advanceTimersByTime(59_000);
  expect(logOut).not.toHaveBeenCalled();

  // Setting true again changes nothing and must not restart the timer: 59,000 ms have passed, and
  // 1,000 more reach the limit.
  state.isNavigating = true;
  vi.advanceTimersByTime(1000);
  expect(logOut.mock.calls).toEqual([[true]]);
  vi.advanceTimersByTime(120_000);
  expect(logOut).toHaveBeenCalledOnce();
});

// The first switch alone decides the transaction types: kemrith has only that one and gets all
// five, quillora lacks it and gets two.
it.each([
  ['vendaro', 'green', [true, true, true, true], [0, 1, 2, 4, 3]],
  ['kemrith', 'amber', [true, false, false, false], [0, 1, 2, 4, 3]],
  ['quillora', 'teal', [false, true, false, false], [0, 1]],
  ['ploventa', 'blue', [true, true, true, true], [0, 1, 2, 4, 3]],
] as const)('takes on the brand %s', (brand, theme, switches, transactionTypes) => {
  // The brand is settled while the provider is constructed, so the domain must be set before
  // `inject`.
  environment.domain = settings.brands[brand].domain;
  const state = TestBed.inject(StateProvider);

  expect(document.title.toLowerCase()).toContain(brand);
  expect(state.defaultTheme).toBe(theme);
  expect([
    state.enableProgressTracking,
    state.enableDueDateTimeTracking,
    state.enableCollectionTracking,
    state.enableAddingSubItems,
  ]).toEqual(switches);
  expect(state.transactionTypesArray).toEqual(transactionTypes);
});

it('pins the side navigation open only on a wide screen with somebody at the counter', () => {
  const state = TestBed.inject(StateProvider);
  const isPinnedAt = (size: ViewSize) => {
    state.viewSizeChange.next(size);
    // The size passes through `delay(0)`, so the navigation follows only once the timers run.
    vi.advanceTimersByTime(1);
    return state.showLeftSideNav;
  };
  expect(isPinnedAt(ViewSize.LG)).toBe(false);
  state.currentStoreUser = storeUser({});
  expect([ViewSize.LG, ViewSize.MD].map(isPinnedAt)).toEqual([true, false]);
});

it.each<[Partial<StoreUser>, string[]]>([
  [{}, ['a', 'b']],
  [{ StoreId: 'a' }, ['a']],
  [{ UserId: 'bob' }, ['a']],
  [{ IsActive: false }, ['a']],
  [{ LimitAccessFromIPs: '10.0.0.1' }, ['a']],
  [{ LimitAccessFromIPs: '^110\\.' }, ['a', 'b']],
])('adding the store user %j lists the stores %j', (fields, listed) => {
  const state = TestBed.inject(StateProvider);
  state.Company = { Stores: [{ StoreId: 'a' }, { StoreId: 'b' }] } as Company;
  state.userStoreList = state.Company.Stores.slice(0, 1);
  state.currentStoreUser = storeUser({});
  state.currentVisitorInfo = { IP: '110.0.0.12' };

  state.syncUserStoreListOnAdd(storeUser({ StoreId: 'b', ...fields }));
  expect(state.userStoreList.map(({ StoreId }) => StoreId)).toEqual(listed);
});
