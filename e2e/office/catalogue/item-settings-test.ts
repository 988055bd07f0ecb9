import { test as base } from '../../fixtures';
import { ImportWizard } from '../../pages/import-wizard';
import { ItemSettings } from '../../pages/item-settings';
import { LayoutEditor } from '../../pages/layout-editor';

export const ITEMS = 'settings/itemsettings/items';

export const test = base.extend<{ items: ItemSettings; layout: LayoutEditor; wizard: ImportWizard }>({
  items: ({ page }, use) => use(new ItemSettings(page)),
  layout: ({ page }, use) => use(new LayoutEditor(page)),
  wizard: ({ page }, use) => use(new ImportWizard(page)),
});
