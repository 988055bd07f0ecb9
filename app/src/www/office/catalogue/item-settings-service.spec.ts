/*
 * Runs the catalogue's services against a test back-end that can be told to fail, and checks what
 * ends up in the store, in the back-end's records and in the exports. Each test opens its own
 * session first, then changes the store's records directly where it needs a special case.
 */
import { TestBed } from '@angular/core/testing';
import { StateProvider } from '@core/state/state-provider';
import { FileExportProvider } from '@shared/file-export/file-export-provider';
import { WIDGET_PROVIDERS } from '@www/testing/render';
import { signInTestSession } from '@www/testing/test-session';
import { expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { ItemWriter } from './item-editor/item-writer';
import { ItemSettingsService } from './item-settings-service';
import { prepareDataToExport } from './items-list/items-export';

/**
 * The session must be signed in before the services are injected, as they read the store from the
 * state. The check for a store also narrows its type for the tests.
 */
async function openCatalogue() {
  const { backend } = await signInTestSession({}, WIDGET_PROVIDERS);
  const state = TestBed.inject(StateProvider);
  if (!state.Store) throw new Error('No store');
  return { backend, state, store: state.Store, settings: TestBed.inject(ItemSettingsService) };
}

it('puts an item on a layout only once that is stored, and keeps the groups', async () => {
  const { backend, store, settings } = await openCatalogue();
  // Read anew at each call, because a stored layout may replace the record in the list.
  const groups = () => store.Layouts[0].ItemsCollection.map(({ layoutGroup }) => layoutGroup);
  const before = groups();
  // The offer is not awaited until the button is clicked: it settles only after the dialog has
  // closed.
  const accept = async () => {
    const offer = settings.addToLayout(store.Items[0]);
    await page.getByRole('button', { name: 'Yes, add to layout' }).click();
    await offer;
  };

  // A reply of 200 with an empty body counts as not stored, so the first attempt must leave the
  // layout as it was. The second one gets through.
  await backend.fail({ path: 'Layouts', status: 200, body: null, times: 1 });
  await accept();
  expect(groups()).toEqual(before);
  await accept();
  // The new entry is sent with a null group name and shows up as an empty group at the end.
  expect(groups()).toEqual([...before, '']);
});

it('stores a new variant once, however often it is saved', async () => {
  const { backend, store } = await openCatalogue();
  const writer = TestBed.inject(ItemWriter);
  const dress = store.Items.find(({ Name }) => Name === 'Dress') ?? store.Items[0];
  // The blank ItemId and the Id of 0 make this copy a new record and not a change to the dress.
  const variant = writer.copyOf(dress, { ItemId: '', Id: 0, ParentItemId: dress.ItemId, SKU: 'WOOL' });
  await backend.fail({ path: 'Items', method: 'POST', status: 200, body: null, times: 1 });
  await writer.save(variant);
  // After one failed save, two run at the same time with the same copy. Together they may create
  // just one record.
  await Promise.all([writer.save(variant), writer.save(variant)]);
  const stored = await backend.records('Items');
  expect(stored.filter(({ SKU }) => SKU === 'WOOL')).toHaveLength(1);
});

it('exports a price book as CSV without thousands separators', async () => {
  const { state, store, settings } = await openCatalogue();
  const written = vi.spyOn(TestBed.inject(FileExportProvider), 'exportToCsv').mockReturnValue();
  // Without progress tracking the duration column is left out, hence four headings in the expected
  // text.
  state.enableProgressTracking = false;
  // No item has this id, so the row gets the name for a deleted item and no original price. The
  // 1250 must come out without a comma, which would split the CSV cell.
  store.PriceBooks[0].Items = JSON.stringify([{ ItemId: 'gone', Price: 1250 }]);
  settings.selectedPriceBook.set(store.PriceBooks[0]);
  settings.exportPriceBook('csv');
  expect(written.mock.lastCall?.[0]).toMatch(/^ItemId,Item,Original price,Price,\ngone,Item deleted,,A?\$1250\.00,\n$/);
});

it("exports each item with its active variants, under the brand's columns", async () => {
  const { store } = await openCatalogue();
  const [dress, silk] = store.Items.filter(({ Name }) => Name === 'Dress');
  // The disabled variant has to drop out, and the parent's own override flag has to be exported as
  // 0.
  silk.Disable = dress.OverrideDefaults = true;
  const switches = { enableProgressTracking: false, enableCollectionTracking: true, enableAddingSubItems: false };
  const [headings, ...rows] = prepareDataToExport(store, { activeOnly: true, type: 'Products & Services' }, switches);

  expect(headings.join()).toBe(
    'ItemId,ParentItemId,Name,Pieces,Category,Style,Service,Fabric,Size,Garment,SupplyPrice,RetailPrice,Stock,SKU,Tax1,' +
      'CollectionTracking,DueDateTimeTracking,AllowAddOns,IsAddOn,StockTracking,Disable,SoldBy,UnitText,AutoEditPopup,' +
      'AutoPopupAddOns,OverrideDefaults',
  );
  // The first cell, the item's own id, is cut off. The parent has an empty ParentItemId, while the
  // remaining variant carries the parent's id.
  expect(rows.filter(([, , name]) => name === 'Dress').map((row) => row.slice(1).join())).toEqual([
    ',Dress,1,Dry cleaning,,,Cotton,,,0,19,0,,GST,1,1,1,0,0,0,Quantity,,0,0,0',
    `${dress.ItemId},Dress,1,Dry cleaning,,,Beaded,,,0,38,0,,GST,1,1,1,0,0,0,Quantity,,0,0,0`,
  ]);
  expect(rows.map(([, , name]) => name)).not.toContain('Business week');
});
