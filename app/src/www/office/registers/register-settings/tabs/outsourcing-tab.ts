/*
 * Edits a register's outsourcing settings in place: the list of stores and the one default among
 * them. The settings object belongs to the parent and is changed directly, so nothing is emitted
 * or saved here. The stores on offer come from the shared state.
 */
import { Component, computed, inject, input } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import type { OutsourcingSettings } from '@model/settings/outsourcing-settings';
import { KIT } from '@shared/kit';
import { StoreIdToNamePipe } from '@shared/pipes/lookup-pipes';

@Component({
  selector: 'outsourcing-tab',
  imports: [KIT, StoreIdToNamePipe],
  templateUrl: './outsourcing-tab.html',
  host: { class: 'stack' },
})
export class OutsourcingTab {
  readonly settings = input.required<OutsourcingSettings>();

  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);
  /**
   * The current store is left out, and without a company the list is empty.
   */
  protected readonly otherStores = computed(
    () => this.#state.Company?.Stores.filter(({ StoreId }) => StoreId !== this.#state.Store?.StoreId) ?? [],
  );

  /**
   * Also true when there is no other store, because `every` holds for an empty list. This is a
   * getter and not a `computed` because the settings change in place, which no signal reports.
   */
  protected get hasEveryStore(): boolean {
    return this.otherStores().every(({ StoreId }) => this.settings().StoreIds.includes(StoreId));
  }

  protected get defaultCandidates(): string[] {
    const { StoreIds, DefaultStoreId } = this.settings();
    return StoreIds.filter((id) => id !== DefaultStoreId);
  }

  protected addOutsourceStore(storeId: string): void {
    const { StoreIds } = this.settings();
    if (StoreIds.includes(storeId)) this.#toasts.toast('This store has already been selected.');
    else StoreIds.push(storeId);
  }

  /**
   * Puts a new array on the settings, whereas adding pushes onto the existing one, so don't hold
   * on to `StoreIds` across calls.
   */
  protected removeOutsourceStore(storeId: string): void {
    const settings = this.settings();
    settings.StoreIds = settings.StoreIds.filter((id) => id !== storeId);
    // Otherwise every sale would still be sent there.
    if (settings.DefaultStoreId === storeId) settings.DefaultStoreId = '';
  }
}
