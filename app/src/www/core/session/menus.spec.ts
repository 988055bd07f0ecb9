/*
 * Checks which links `Menus` puts into the state, working on a small made-up table and the
 * injected `StateProvider`. Each test sets who is signed in, what is hidden or how many are
 * waiting, has the menus built or the queue count delivered, and compares the titles in order.
 * Timers are faked, because counts from the queue reach the menu after a delay.
 */
import { TestBed } from '@angular/core/testing';
import type { StoreUser } from '@model/access/store-user';
import type { Register } from '@model/register/register';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { MenuDefinition } from '../configuration/configuration';
import { ConfigurationProvider } from '../configuration/configuration-provider';
import { StateProvider } from '../state/state-provider';
import type { MenuLink } from '../state/state-records';
import { Menus } from './menus';

/**
 * The tests lean on single rows: key 40 gets hidden, `reports` is refused by the role, and the
 * wizard row has no `MENUID`, so `getMenu` does not pick it up for any menu.
 */
const TABLE: MenuDefinition[] = [
  { KEY: 1, MENUID: 'Main', ROUTE: 'transact', LABEL: 'Sale' },
  { KEY: 10, MENUID: 'Main', ROUTE: 'transactionhistory', LABEL: 'Transaction History' },
  { KEY: 30, MENUID: 'Main', ROUTE: 'reports', LABEL: 'Reports' },
  { KEY: 40, MENUID: 'Main', ROUTE: 'tools', LABEL: 'Tools' },
  { KEY: 111, MENUID: 'Settings', ROUTE: 'settings/processlabels', LABEL: 'Processes' },
  { KEY: 113, MENUID: 'Settings', ROUTE: 'settings/notes', LABEL: 'Notes' },
  { KEY: 150, MENUID: 'CustomerAccess', ROUTE: 'customeraccess/kiosk', LABEL: 'Kiosk' },
  { KEY: 198, ROUTE: 'wizard', LABEL: 'Setup Wizard' },
];

const titles = (links: MenuLink[]) => links.map(({ Title }) => Title).join(', ');
let state: StateProvider;
let menus: Menus;

beforeEach(() => {
  // This has to come before `Menus` is injected, since its constructor subscribes to the delayed
  // queue count and real timers could be started by then.
  vi.useFakeTimers();
  TestBed.configureTestingModule({ providers: [{ provide: ConfigurationProvider, useValue: { menus: TABLE } }] });
  state = TestBed.inject(StateProvider);
  state.currentStoreUser = { checkAccess: (route: string) => route !== 'reports' } as StoreUser;
  // Any register, even an empty object, stops the store from counting as new, which keeps the
  // wizard out of the other expectations.
  state.currentRegister = {} as Register;
  menus = TestBed.inject(Menus);
});

afterEach(() => vi.useRealTimers());

it('leaves out what the role, the hidden keys and the brand rule out', () => {
  state.hiddenMenus = [40];
  state.enableProgressTracking = false;
  menus.updateMenus();
  expect(titles(state.allLinks)).toBe('Sale, Transaction History, Notes, Kiosk');
  expect(state.settingLinks[0].Url).toBe('/app/settings/notes');
});

// Without a user the access check yields undefined. That drops every row of the table, but the
// wizard is withheld on an explicit false alone.
it('offers only the set-up wizard in an empty store with nobody at the counter', () => {
  state.currentStoreUser = state.currentRegister = undefined;
  menus.updateMenus();
  expect(titles(state.allLinks)).toBe('Setup Wizard');
});

it('offers no wizard to a role that may not open it', () => {
  state.currentStoreUser = { checkAccess: (route: string) => !['reports', 'wizard'].includes(route) } as StoreUser;
  state.currentRegister = undefined;
  menus.updateMenus();
  expect(titles(state.mainMenuLinks)).toBe('Sale, Transaction History, Tools');
});

// No time is advanced here, so the link can come only from `updateMenus` reading the current count
// itself.
it('keeps the service queue when the menus are built again', () => {
  state.serviceQueueUpdate.next(1);
  menus.updateMenus();
  expect(titles(state.mainMenuLinks)).toContain('Service Queue');
});

it('lists the service queue once, while somebody waits', () => {
  menus.updateMenus();
  const menuAfter = (count: number) => {
    state.serviceQueueUpdate.next(count);
    vi.advanceTimersByTime(2000);
    return titles(state.mainMenuLinks);
  };
  // Going from 3 to 5 must not add a second link, and 0 takes the one link out again.
  expect([3, 5, 0].map(menuAfter)).toEqual([
    'Sale, Transaction History, Service Queue, Tools',
    'Sale, Transaction History, Service Queue, Tools',
    'Sale, Transaction History, Tools',
  ]);
});

// Rebuilding makes new link objects that start as not opened, so the mark has to be carried over
// by URL.
it('keeps the mark of the open page when the menu is built again', () => {
  menus.updateMenus();
  state.mainMenuLinks[0].IsOpened = true;
  menus.updateMenus();
  expect(titles(state.mainMenuLinks.filter(({ IsOpened }) => IsOpened))).toBe('Sale');
});
