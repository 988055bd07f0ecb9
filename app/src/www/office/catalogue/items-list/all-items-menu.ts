/*
 * Exports the catalogue to CSV or Excel, raises all prices and deletes all items. Both exports
 * share one table builder, which waits for the stock to be renewed before it reads the store. The
 * two changing actions act on the selected item of the shared settings service once they have
 * succeeded, so that the editor does not go on with what is outdated.
 */
import { Component, inject, input } from '@angular/core';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { FileExportProvider } from '@shared/file-export/file-export-provider';
import { KIT } from '@shared/kit';
import { firstValueFrom } from 'rxjs';
import { CatalogueDeletion } from '../catalogue-deletion';
import { HeldItems } from '../held-items';
import { ItemSettingsService } from '../item-settings-service';
import { StoredItems } from '../stored-items';
import type { ItemTypeFilter } from './item-filters';
import { ITEM_NUMBERS, prepareDataToExport } from './items-export';

const EXPORT_NAME = 'items_export';

/** What is done to the whole catalogue at once. */
@Component({
  selector: 'all-items-menu',
  imports: [KIT],
  templateUrl: './all-items-menu.html',
  host: { class: 'row' },
})
export class AllItemsMenu {
  readonly itemTypeFilter = input.required<ItemTypeFilter>();
  protected readonly held = inject(HeldItems);
  protected readonly state = inject(StateProvider);
  readonly #busy = inject(Busy);
  readonly #deletion = inject(CatalogueDeletion);
  readonly #files = inject(FileExportProvider);
  readonly #itemSettingsService = inject(ItemSettingsService);
  readonly #stored = inject(StoredItems);

  protected async exportToCsv(): Promise<void> {
    this.#files.exportDataToCsv(await this.#table(), EXPORT_NAME, ITEM_NUMBERS);
  }

  protected async exportToExcel(): Promise<void> {
    this.#files.exportDataToExcel(await this.#table(), EXPORT_NAME, ITEM_NUMBERS);
  }

  protected async increaseAll(): Promise<void> {
    // The editor's copy has the old price, which its next save would put back.
    if (await firstValueFrom(this.#itemSettingsService.increaseAllPrices()))
      this.#itemSettingsService.selectedItem.update((item) => item);
  }

  protected async deleteAll(): Promise<void> {
    const text = 'Are you sure you want to delete all items? You cannot undo this action';
    // The selection is cleared only after a deletion that went through. Otherwise the item stays
    // open in the editor.
    if (await this.#deletion.deleteAll('Deleting all items', text))
      this.#itemSettingsService.selectedItem.set(undefined);
  }

  async #table(): Promise<string[][]> {
    // The wait has to come first, since the rows are a snapshot of the store at the moment they
    // are built.
    await this.#busy.during(this.#stored.renewStock(this.held.all()));
    // The search text is not passed on, so a searched list still exports all items that pass the
    // other two filters. Both are read after the wait, so a change made meanwhile counts.
    const filters = { activeOnly: this.#itemSettingsService.activeOnly(), type: this.itemTypeFilter() };
    // Without a store the table is empty and lacks even its headings.
    return this.state.Store ? prepareDataToExport(this.state.Store, filters, this.state) : [];
  }
}
