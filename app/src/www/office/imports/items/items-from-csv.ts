/*
 * Hosts the import wizard for items and hands it one definition, built when the component is
 * created. The wizard's rows go to ItemImport for the preview, and the chosen items go back to it
 * for storing. Once the import is over, the menus are refreshed and the user is taken to the item
 * list.
 */
import { Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import { stillHere } from '@core/routing/still-here';
import { GlobalsProvider } from '@core/session/globals-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Item } from '@model/catalogue/item';
import type { ImportDefinition } from '@shared/import-wizard/definition/import-definition';
import { sampleUrlOf } from '@shared/import-wizard/definition/sample-files';
import { ImportWizardComponent } from '@shared/import-wizard/import-wizard';
import { KIT } from '@shared/kit';
import { defer } from 'rxjs';
import { attributeIdsOf, ATTRIBUTES_GROUP, itemFields } from './item-fields';
import { ItemImport } from './item-import';

@Component({
  selector: 'itemsFromCsv',
  imports: [ImportWizardComponent, KIT],
  templateUrl: '../file-import-page.html',
  providers: [ItemImport],
  host: { class: 'page' },
})
export class ItemsFromCsvComponent {
  readonly #globals = inject(GlobalsProvider);
  readonly #import = inject(ItemImport);
  readonly #isStillHere = stillHere();
  readonly #router = inject(Router);
  readonly #state = inject(StateProvider);

  /**
   * Reads the store state at once, so it has to stand below the injected fields: initializers run
   * from top to bottom.
   */
  protected readonly definition = this.#buildDefinition();

  #buildDefinition(): ImportDefinition<Item> {
    const fields = itemFields(this.#state.Store?.Attributes ?? [], this.#state);
    return {
      title: 'Import products and services',
      entityNamePlural: 'items',
      sampleUrl: sampleUrlOf(this.#state, 'Item'),
      fields,
      reorderableGroups: [ATTRIBUTES_GROUP],
      // The attribute ids are worked out anew at each call, from fields as it stands then.
      buildRecords: (rows) => this.#import.buildRecords(rows, attributeIdsOf(fields)),
      // With defer the import starts on subscription, not when the wizard asks for the observable.
      importRecords: (items, onProgress) => defer(() => this.#import.importRecords(items, onProgress)),
      afterImport: () => void this.#afterImport(),
    };
  }

  async #afterImport(): Promise<void> {
    // A store with items is no longer offered the setup wizard.
    this.#globals.updateMenus();
    // The menus are updated either way, but the navigation is skipped when this check fails.
    if (await this.#isStillHere())
      await this.#router.navigateByUrl(`${this.#state.appRoot}settings/itemsettings/items`);
  }
}
