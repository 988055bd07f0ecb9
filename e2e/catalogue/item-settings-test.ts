/*
 * Extends the shared fixtures with the item settings page, bound to each test's own page.
 */
import { test as base } from '../fixtures';
import { ItemSettings } from '../pages/item-settings';

export const ITEMS = 'settings/itemsettings/items';

export const test = base.extend<{ items: ItemSettings }>({
  items: ({ page }, use) => use(new ItemSettings(page)),
});
