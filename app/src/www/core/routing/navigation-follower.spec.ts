/*
 * Runs the follower against a real router that has a catch-all route and one route whose guard
 * refuses, with an analytics object that merely collects page paths. A test navigates and then
 * reads what the follower has left in the shared state, the window's title, the log or the
 * collected paths. The follower is started before any navigation, because it hears only the events
 * that come after it has subscribed.
 */
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import type { StoreUser } from '@model/access/store-user';
import type { Company } from '@model/company/company';
import { environment } from '@www/environments/environment';
import { Analytics, type PageView } from '@www/integrations/analytics/analytics';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { ErrorQueueProvider } from '../log/error-queue-provider';
import { StateProvider } from '../state/state-provider';
import type { MenuLink } from '../state/state-records';
import { NavigationFollower } from './navigation-follower';

let state: StateProvider;
let viewed: string[];
const go = (address: string) => TestBed.inject(Router).navigateByUrl(address);

beforeEach(() => {
  viewed = [];
  const analytics = { isAvailable: true, sendPageView: (view: PageView) => viewed.push(view.page_path) };
  TestBed.configureTestingModule({
    providers: [
      provideRouter([
        { path: 'app/closed', canActivate: [() => false], children: [] },
        { path: '**', children: [] },
      ]),
      { provide: Analytics, useValue: analytics },
    ],
  });
  state = TestBed.inject(StateProvider);
  TestBed.inject(NavigationFollower).start();
});

// The environment is one object shared by the tests, so production mode would otherwise leak into
// the next one.
afterEach(() => void (environment.production = false));

it('lists only the stores where the user is active, admitted from this address and allowed on the page', async () => {
  const ann = { UserId: 'ann', IsActive: true, checkAccess: () => true };
  // Each store differs from "Open" in one respect at most, so a single failed condition has to be
  // enough to drop it.
  const store = (Name: string, changes: object) => ({ Name, StoreUsers: [{ ...ann, ...changes }] });
  state.currentStoreUser = ann as unknown as StoreUser;
  state.currentVisitorInfo = { IP: '10.0.0.2' };
  state.Company = {
    Stores: [
      store('Open', {}),
      store('Inactive', { IsActive: false }),
      store('Barred', { LimitAccessFromIPs: '10.0.0.1' }),
      store('Refused', { checkAccess: () => false }),
      store('Not hers', { UserId: 'bob' }),
    ],
  } as unknown as Company;

  await go('/app/transact');
  expect(state.userStoreList?.map(({ Name }) => Name)).toEqual(['Open']);
});

it('highlights the area and titles the window', async () => {
  const sale = { Url: '/app/transact', Label: 'Sale' } as MenuLink;
  const history = { Url: '/app/transactionhistory', Label: 'History' } as MenuLink;
  state.allLinks = state.mainMenuLinks = [sale, history];
  const shownAt = async (address: string) => {
    await go(address);
    return [document.title, sale.IsOpened, history.IsOpened, state.settingsSelected];
  };

  expect(await shownAt('/app/transact/cart')).toEqual(['Sale', true, false, false]);
  expect(await shownAt('/app/transactionhistory/open')).toEqual(['History', false, true, false]);
  // No link has the area "contact", so both are closed and the title stays as the step before left
  // it.
  expect(await shownAt('/app/contact/1')).toEqual(['History', false, false, true]);
  expect(await shownAt('/app/settings/menu')).toEqual(['Settings', false, false, true]);
});

it.each(['/url', '/signup/companysetup', '/lostpassword/resetpassword'])(
  'keeps what follows %s out of the log and the page views',
  async (page) => {
    environment.production = true;
    await go(`${page}/secret/secret%20%7B%22secret%22%7D`);
    // One mask stands for both segments that follow the page. The view is sent from a timer, hence
    // the poll.
    await expect.poll(() => viewed).toEqual([`${page}/***`]);
    expect(TestBed.inject(ErrorQueueProvider).Logs.join()).not.toContain('secret');
  },
);

it('counts neither the PIN pad nor a refused navigation as a page view', async () => {
  environment.production = true;
  await go('/app/pin');
  await go('/app/closed');
  // A refused navigation ends with a cancel event, which has to clear the flag as well, though it
  // never gets as far as a page view.
  expect(state.isNavigating).toBe(false);
  await go('/app/transact');
  await expect.poll(() => viewed).toEqual(['/app/transact']);
});
