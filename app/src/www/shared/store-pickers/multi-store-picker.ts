import { Component, computed, inject, input, linkedSignal, output } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { KIT } from '../kit';

/** Stands first in the list of ids while every store is chosen. */
export const ALL_STORES = 'All';

/** Picks among the stores that the user may open, and reports once, when its drop-down closes. */
@Component({
  selector: 'multi-store-picker',
  imports: [KIT],
  templateUrl: './multi-store-picker.html',
  host: { class: 'stack' },
})
export class MultiStorePicker {
  readonly selectedStoreIds = input<string[]>([]);
  readonly selectedStoreIdsChange = output<string[]>();
  readonly selectionChange = output<string[]>();

  readonly #state = inject(StateProvider);
  protected readonly stores = computed(() => this.#state.userStoreList ?? []);
  protected readonly all = ALL_STORES;
  protected readonly chosen = linkedSignal(this.selectedStoreIds);

  protected choose(ticked: string[]): void {
    const everyStore = this.stores().map((store) => store.StoreId);
    const allTicked = ticked.includes(ALL_STORES);
    const allToggled = allTicked !== this.chosen().includes(ALL_STORES);
    const stores = everyStore.filter((id) => (allToggled ? allTicked : ticked.includes(id)));
    this.chosen.set(stores.length === everyStore.length ? [ALL_STORES, ...stores] : stores);
  }

  protected report(): void {
    this.selectedStoreIdsChange.emit(this.chosen());
    this.selectionChange.emit(this.chosen());
  }
}
