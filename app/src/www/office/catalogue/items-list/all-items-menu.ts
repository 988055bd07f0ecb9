import { Component, inject, input } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatMenuModule } from '@angular/material/menu';
import { MatTooltip } from '@angular/material/tooltip';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { StateProvider } from '@core/state/state-provider';
import { Busy } from '@shared/busy/busy';
import { FileExportProvider } from '@shared/file-export/file-export-provider';
import { NOT_DELETED } from '@shared/records/record-writer';
import { firstValueFrom } from 'rxjs';
import { HeldItems } from '../held-items';
import { ItemSettingsService } from '../item-settings-service';
import type { ItemTypeFilter } from './item-filters';
import { prepareDataToExport } from './items-export';

const EXPORT_NAME = 'items_export';

/** What is done to the whole catalogue at once. */
@Component({
  selector: 'all-items-menu',
  imports: [MatIcon, MatIconButton, MatMenuModule, MatTooltip],
  templateUrl: './all-items-menu.html',
  host: { class: 'row' },
})
export class AllItemsMenu {
  readonly itemTypeFilter = input.required<ItemTypeFilter>();
  protected readonly held = inject(HeldItems);
  protected readonly state = inject(StateProvider);
  readonly #busy = inject(Busy);
  readonly #dialogs = inject(DialogProvider);
  readonly #files = inject(FileExportProvider);
  readonly #http = inject(HttpServiceProvider);
  readonly #itemSettingsService = inject(ItemSettingsService);
  readonly #toasts = inject(ToastProvider);

  protected exportToCsv(): void {
    this.#files.exportDataToCsv(this.#table(), EXPORT_NAME);
  }

  protected exportToExcel(): void {
    this.#files.exportDataToExcel(this.#table(), EXPORT_NAME);
  }

  protected async increaseAll(): Promise<void> {
    // The editor's copy has the old price, which its next save would put back.
    if (await firstValueFrom(this.#itemSettingsService.increaseAllPrices()))
      this.#itemSettingsService.selectedItem.update((item) => item);
  }

  protected async deleteAll(): Promise<void> {
    const text = 'Are you sure you want to delete all items? You cannot undo this action';
    const question = this.#dialogs.showYesNo('Deleting all items', text, 'Yes, delete all items', 'Cancel');
    if (!(await firstValueFrom(question))) return;

    const reply = await this.#busy.during(this.#http.delete('items/deleteall', ''));
    if (reply === null) {
      this.#toasts.toastError(NOT_DELETED);
    } else if (reply) {
      this.held.remove(() => true);
      this.#itemSettingsService.selectedItem.set(undefined);
      this.#toasts.toast('All items deleted successfully.');
    } else {
      this.#dialogs.showMessage(
        'Cannot remove all items',
        'You have some transactions that prevent all items to be deleted. Please remove all transactions and try again.',
        'OK',
      );
    }
  }

  #table(): string[][] {
    const filters = { activeOnly: this.#itemSettingsService.activeOnly(), type: this.itemTypeFilter() };
    return this.state.Store ? prepareDataToExport(this.state.Store, filters, this.state) : [];
  }
}
