import { inject, Injectable, linkedSignal, signal, untracked } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { ModelFactory } from '@model/model-factory';
import type { Store } from '@model/store/store';
import { waiting } from '@shared/records/record-fields';
import { StoreWriter } from '@shared/records/store-writer';

@Injectable({ providedIn: 'root' })
export class StoreSettingsService {
  readonly #factory = inject(ModelFactory);
  readonly #state = inject(StateProvider);
  readonly #writer = inject(StoreWriter);

  /** An entry of `Company.Stores`. Selecting, even the same store again, drops unsaved edits. */
  readonly selectedStore = signal<Store | undefined>(undefined, { equal: () => false });
  /** What the form changes: the store's own record, without its collections. */
  readonly editingStore = linkedSignal(() => {
    const selected = this.selectedStore();
    return selected && untracked(() => this.#writer.open(selected.StoreId));
  });

  async saveStore(): Promise<void> {
    await this.#writer.save(this.editingStore);
  }

  /** By its key the back-end knows a store that is sent again after a lost reply. */
  async addStore(Name: string, StoreId: string): Promise<Store | undefined> {
    const { CountryCode, Culture } = this.#state.Store ?? {};
    const draft = Object.assign(this.#factory.createStore(), { StoreId, Name, CountryCode, Culture });
    const isWaiting = waiting(this.editingStore);
    const store = await this.#writer.create(draft);
    if (store && isWaiting()) this.selectedStore.set(store);
    return store;
  }
}
