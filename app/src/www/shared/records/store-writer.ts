import { inject, Injectable, type WritableSignal } from '@angular/core';
import { LocalKey } from '@core/databases/local-key';
import { LocalStorageProvider } from '@core/databases/local-storage-provider';
import { StoreItems } from '@core/session/store-items';
import { StateProvider } from '@core/state/state-provider';
import { useRegionOf } from '@core/utilities/region';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { Store } from '@model/store/store';
import { RecordWriter } from './record-writer';

/** Saves a store's own record. The signed-in store and its entry in `Company.Stores` both follow the reply. */
@Injectable({ providedIn: 'root' })
export class StoreWriter {
  readonly #factory = inject(ModelFactory);
  readonly #keys = inject(LocalStorageProvider);
  readonly #localCopy = inject(StoreItems);
  readonly #state = inject(StateProvider);
  readonly #writer = inject(RecordWriter);

  /** A copy to edit of the store's own record: the signed-in one, unless another is named. */
  open(storeId = this.#state.Store?.StoreId): Store {
    return this.#writer.open(this.copiesOf(storeId).at(0) ?? this.#factory.createStore());
  }

  /** Saves the copy that a page shows. False when it was not saved, which the user has then been told. */
  async save(shown: WritableSignal<Store | undefined>, changes?: Partial<Store>): Promise<boolean> {
    const saved = await this.#writer.save(shown, {
      changes,
      send: (store) => store.submitChanges(),
      keep: (row) => {
        for (const copy of this.copiesOf(row.StoreId)) copy.updateWithoutCollections(row);
        return filled(this.#factory.createStore(), row);
      },
    });
    if (!saved) return false;

    if (saved.record.StoreId === this.#state.Store?.StoreId) {
      await useRegionOf(saved.record, { isTill: true });
      this.#keys.setItem(LocalKey.Culture, saved.record.Culture).subscribe();
      this.#state.refreshStore();
    }
    this.#publishCompany();
    return true;
  }

  /** Stores a new store and gives its entry in `Company.Stores`. */
  async create(draft: Store): Promise<Store | undefined> {
    const company = this.#state.Company;
    const saved = await this.#writer.save(draft, {
      send: (store) => store.submitChanges(),
      keep: (row) => filled(this.#factory.createStore(), row),
    });
    if (!saved || !company) return undefined;

    company.Stores = [...company.Stores, saved.record];
    this.#publishCompany();
    return saved.record;
  }

  /** The records of a store in the state. The signed-in one comes first: it has what was saved since the start. */
  copiesOf(storeId: string | undefined): Store[] {
    const { Store, Company } = this.#state;
    return [...(Store ? [Store] : []), ...(Company?.Stores ?? [])].filter(({ StoreId }) => StoreId === storeId);
  }

  #publishCompany(): void {
    this.#state.refreshCompany();
    this.#localCopy.refreshLocalCopy();
  }
}
