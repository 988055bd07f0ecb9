/*
 * Frames the settings of one store in tabs and guards the saving of them. saveClicked checks the
 * form around the fields and then leaves the work to StoreSettingsService. That service saves its
 * own editingStore, not the input given here, so the parent has to pass that same record for the
 * edits to be stored.
 */
import { Component, computed, effect, inject, input, signal, viewChild } from '@angular/core';
import { NgForm } from '@angular/forms';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Store } from '@model/store/store';
import { TranslatePipe } from '@ngx-translate/core';
import { KIT } from '@shared/kit';
import { showFault } from '@shared/records/show-fault';
import { ApiKeysTab } from '../api-keys/api-keys-tab';
import { CompanyStaff } from '../company-staff';
import { StoreUsersTab } from '../store-users/store-users-tab';
import { FactoryReset } from './factory-reset';
import { PublicPages } from './public-pages';
import { StoreGeneral } from './store-general';
import { StoreSettingsService } from './store-settings-service';

/**
 * Positions of the tabs counted from zero. They have to follow the order of the tabs in the
 * template.
 */
const GENERAL_TAB = 0;
const PUBLIC_PAGES_TAB = 2;

@Component({
  selector: 'store-settings',
  imports: [ApiKeysTab, FactoryReset, KIT, PublicPages, StoreGeneral, StoreUsersTab, TranslatePipe],
  templateUrl: './store-settings.html',
  styleUrl: '../account.scss',
})
export class StoreSettings {
  readonly currentStore = input.required<Store>();
  private readonly storeForm = viewChild.required(NgForm);

  readonly #state = inject(StateProvider);
  readonly #stores = inject(StoreSettingsService);
  readonly #toasts = inject(ToastProvider);
  protected readonly staff = inject(CompanyStaff);
  protected readonly selectedTabIndex = signal(GENERAL_TAB);
  /**
   * Compares keys and not objects. Without a store in the state this is false.
   */
  protected readonly sameStore = computed(() => this.currentStore().StoreId === this.#state.Store?.StoreId);
  /** The other tabs act at once, and have nothing to save. */
  readonly editsRecord = computed(() => [GENERAL_TAB, PUBLIC_PAGES_TAB].includes(this.selectedTabIndex()));

  constructor() {
    effect((onCleanup) => {
      // Read only so that the effect depends on it: another record marks the fields as touched
      // once more.
      this.currentStore();
      // The fields join the form a moment after they are drawn.
      const timer = setTimeout(() => this.storeForm().control.markAllAsTouched());
      // Runs when the record changes again or the component is destroyed, so a late timer does not
      // reach for a form that is gone.
      onCleanup(() => clearTimeout(timer));
    });
  }

  async saveClicked(): Promise<void> {
    // Tests for invalid instead of valid, so a form that is disabled or still being checked is let
    // through.
    if (!this.storeForm().invalid) return this.#stores.saveStore();
    this.selectedTabIndex.set(GENERAL_TAB);
    this.#toasts.toastError('Error saving. Please enter all required data and then try again.');
    showFault();
  }
}
