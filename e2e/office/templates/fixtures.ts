/*
 * Extends the base test with a settings page object and a ready-made cash sale, and offers both
 * merged with the desktop fixtures as well.
 */
import { mergeTests } from '@playwright/test';
import { test as desktop } from '../../desktop/fixtures';
import { test as base, expect } from '../../fixtures';
import { RecordSettings } from '../../pages/record-settings';

interface TemplateFixtures {
  settings: RecordSettings;
  /** Sells a shirt to Alice Morgan for cash, and stops on the summary page. */
  sellShirt: () => Promise<void>;
}

export const test = base.extend<TemplateFixtures>({
  settings: ({ page }, use) => use(new RecordSettings(page)),
  // Hands over a function, so nothing is sold until the test calls it, after setting up its
  // actions.
  sellShirt: ({ shell, till }, use) =>
    use(async () => {
      await shell.goTo('transact');
      await till.cart.chooseCustomer('Alice Morgan');
      await till.grid.pick('Shirt');
      await till.cart.pay();
      await till.pay.cash();
      await expect(till.summary.title).toBeVisible();
    }),
});

export const desktopTest = mergeTests(test, desktop);

export { expect };
