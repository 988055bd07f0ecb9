/*
 * Shows the company's stores in a side list with the settings of the chosen one. The selection is
 * held by StoreSettingsService, which outlives the page, so the constructor sets it anew from the
 * route. A new store is also created through that service, which may select it itself.
 */
import { Location } from '@angular/common';
import { afterNextRender, Component, computed, inject, viewChild } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { LogProvider } from '@core/log/log-provider';
import { joinRoute } from '@core/routing/join-route';
import { StateProvider } from '@core/state/state-provider';
import type { Store } from '@model/store/store';
import { EntryFormDialogProvider } from '@shared/entry-form/entry-form-dialog-provider';
import { KIT } from '@shared/kit';
import { askUntilStored } from '@shared/records/ask-until-stored';
import { sameId } from '@shared/records/same-id';
import { SidenavSelector } from '@shared/sidenav-selector/sidenav-selector';
import { StoreSettings } from './store-settings';
import { StoreSettingsService } from './store-settings-service';

@Component({
  selector: 'stores-list',
  imports: [KIT, SidenavSelector, StoreSettings],
  templateUrl: './stores-list.html',
  host: { class: 'page' },
})
export class StoresList {
  readonly #entryForm = inject(EntryFormDialogProvider);
  protected readonly state = inject(StateProvider);
  protected readonly stores = inject(StoreSettingsService);
  protected readonly form = viewChild(StoreSettings);

  protected readonly navItems = computed(() =>
    this.state.Company?.Stores.map((store) => ({ icon: 'store', title: store.Name, object: store })),
  );

  constructor() {
    const id = inject(ActivatedRoute).snapshot.paramMap.get('id');
    const stores = this.state.Company?.Stores ?? [];
    // An id that matches no store falls back to the first one, and without stores nothing is
    // selected. Setting the signal also drops edits left from an earlier visit.
    this.stores.selectedStore.set(stores.find(({ Id }) => sameId(Id, id)) ?? stores.at(0));
    if (!id) return;

    inject(LogProvider).log(`Navigating to store: ${id}`);
    const location = inject(Location);
    // Takes the id out of the address without navigating. The present history state is passed
    // along because replaceState would otherwise overwrite it with null.
    afterNextRender(() =>
      location.replaceState(joinRoute(this.state.appRoot, 'account/stores'), '', location.getState()),
    );
  }

  protected async addNewStore(): Promise<void> {
    // The pattern wants at least one character that is not white space: " Main" passes, three
    // blanks do not. The id that askUntilStored supplies becomes the StoreId of the new store.
    await askUntilStored<string, Store>(
      (name) => this.#entryForm.askForNew('store', { typed: name, pattern: '\\s*\\S.*', ok: 'Create store' }),
      (name, id) => this.stores.addStore(name, id),
    );
  }
}
