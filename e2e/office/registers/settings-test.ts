/*
 * Gives the journeys of this folder a settings page object for each test.
 */
import { test as base } from '../../fixtures';
import { SettingsList } from '../../pages/settings-list';

export const test = base.extend<{ settings: SettingsList }>({
  settings: ({ page }, use) => use(new SettingsList(page)),
});

export { expect } from '../../fixtures';
