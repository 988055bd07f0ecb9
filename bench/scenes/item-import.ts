/*
 * Exports the items as CSV, uploads that same file to the import wizard and times the step from
 * Continue to the rows of the preview. Only that last click is measured.
 */
import { readFileSync } from 'node:fs';
import { ImportWizard } from '../../e2e/pages/import-wizard';
import { ItemSettings } from '../../e2e/pages/item-settings';
import type { Counter } from '../counter';
import type { Readings } from '../rows';

/** The store's own export, up to its preview. Nothing is imported. */
export async function itemImport(counter: Counter): Promise<Readings> {
  const { page, shell } = counter;
  await counter.unlock();
  await shell.goTo('settings/itemsettings/items');
  // The wait is set up before the export is pressed, because a download that began earlier would
  // be missed.
  const download = page.waitForEvent('download');
  await new ItemSettings(page).press('Export', 'CSV');
  const file = readFileSync(await (await download).path());

  const wizard = new ImportWizard(page);
  await shell.goTo('settings/imports/items');
  await wizard.upload('items.csv', file);
  await wizard.button('Continue').waitFor();
  await counter.quiet();
  return { importPreview: [await counter.time(() => wizard.button('Continue').click(), 'preview-step tbody')] };
}
