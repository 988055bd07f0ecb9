/*
 * Renders the toolbar's menu with a chosen number of stores and checks how the store list behaves
 * around its search limit and without a connection. Both tests go through openMenu, which fills
 * the state before rendering and then opens the menu.
 */
import { TestBed } from '@angular/core/testing';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import type { Store } from '@model/store/store';
import { render, setUpWidgets } from '@www/testing/render';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { ContextMenu } from './context-menu';

/**
 * The first name must stay the one that openMenu clicks, because the first store becomes the
 * current one. Two names contain "north", for the search test.
 */
const NAMES = ['Quay Street', 'Northside', 'North Pier', 'Airport', 'Harbour', 'Mall'];
const entry = (name: string) => page.getByRole('menuitem', { name, exact: true });
const store = (name: string) => page.getByRole('menuitemradio', { name, exact: true });

async function openMenu(storeCount: number): Promise<void> {
  const state = setUpWidgets();
  state.userStoreList = NAMES.slice(0, storeCount).map((Name) => ({ Name, StoreId: Name }) as Store);
  state.Store = state.userStoreList[0];
  await render(ContextMenu);
  await page.getByRole('button', { name: 'Quay Street' }).click();
}

it('searches among more than five stores', async () => {
  // Six is the smallest count above the limit of five.
  await openMenu(6);
  await entry('Switch store').click();
  const search = page.getByPlaceholder('Search for store');
  // The blanks and capitals check that the search trims and ignores case.
  await search.fill(' NORTH ');
  await expect.element(store('Airport')).not.toBeInTheDocument();
  await expect.element(store('North Pier')).toBeInTheDocument();
  await search.fill('zoo');
  await expect.element(entry('No stores found')).toBeDisabled();
});

it('lists five stores without a search, and none while offline', async () => {
  await openMenu(5);
  await entry('Switch store').click();
  await expect.element(store('Harbour')).toBeInTheDocument();
  await expect.element(page.getByPlaceholder('Search for store')).not.toBeInTheDocument();
  TestBed.inject(ConnectionStatusProvider).IsOnline = false;
  await expect.element(entry('Switch store')).toBeDisabled();
});
