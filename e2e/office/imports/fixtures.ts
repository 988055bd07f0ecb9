/*
 * Adds to the shared test object a wizard built on the test's own page, along with the small page
 * actions that the import journeys have in common.
 */
import type { Locator, Page } from '@playwright/test';
import { test as base } from '../../fixtures';
import { ImportWizard } from '../../pages/import-wizard';

export const test = base.extend<{ wizard: ImportWizard }>({
  wizard: ({ page }, use) => use(new ImportWizard(page)),
});

export const buttonIn = (area: Page | Locator, name: string) => area.getByRole('button', { name, exact: true });

export async function choose(page: Page, field: string, option: string): Promise<void> {
  // The field's name matches loosely, while the option's must be exact, so "Shop" cannot pick
  // "Shop 2".
  await page.getByRole('combobox', { name: field }).press('Enter');
  await page.getByRole('option', { name: option, exact: true }).click();
  // Waits until the list has closed, since it could otherwise cover the next control.
  await page.getByRole('option', { name: option, exact: true }).waitFor({ state: 'detached' });
}

/** Presses "Next step" of the open step; that of the step before it may still be folding away. */
export async function nextStep(page: Page): Promise<void> {
  await page.locator('.mat-vertical-content-container-active').getByRole('button', { name: 'Next step' }).click();
}
