import { inject, Injectable } from '@angular/core';
import { LocalKey } from '@core/databases/local-key';
import { LocalStorageProvider } from '@core/databases/local-storage-provider';
import { StoreItems } from '@core/session/store-items';
import { StateProvider } from '@core/state/state-provider';
import { useRegionOf } from '@core/utilities/region';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { Store } from '@model/store/store';
import { RecordWriter } from './record-writer';
import { StoredCompany, uneditedFields } from './stored-company';

/** Saves a store's own record. The signed-in store and its entry in `Company.Stores` both follow the reply. */
@Injectable({ providedIn: 'root' })
export class StoreWriter {
  readonly #factory = inject(ModelFactory);
  readonly #keys = inject(LocalStorageProvider);
  readonly #localCopy = inject(StoreItems);
  readonly #state = inject(StateProvider);
  readonly #stored = inject(StoredCompany);
  readonly #writer = inject(RecordWriter);

  /**
   * Lays the changes over the store, the signed-in one unless another is named, and tells whether it was saved. Settings
   * go in as their JSON texts. A failure is shown here and changes nothing.
   */
  async save(changes: Partial<Store>, storeId = this.#state.Store?.StoreId): Promise<boolean> {
    const [freshest] = this.copiesOf(storeId);
    if (!freshest) return false;
    const edited = { ...freshest, ...changes };
    const stored = (await this.#stored.read())?.Stores.find(({ StoreId }) => StoreId === storeId);
    const draft = this.#factory.createStore();
    draft.updateWithoutCollections({ ...edited, ...uneditedFields<Partial<Store>>(stored, freshest, edited) });
    const reply = await this.#writer.send(() => draft.submitChanges());
    if (!reply) return false;

    for (const copy of this.copiesOf(storeId)) copy.updateWithoutCollections(reply);
    if (storeId === this.#state.Store?.StoreId) {
      await useRegionOf(reply);
      this.#keys.setItem(LocalKey.Culture, reply.Culture).subscribe();
      this.#state.refreshStore();
    }
    this.#publishCompany();
    return true;
  }

  /** Stores a new store and gives its entry in `Company.Stores`. */
  async create(draft: Store): Promise<Store | undefined> {
    const company = this.#state.Company;
    const reply = await this.#writer.send(() => draft.submitChanges());
    if (!reply || !company) return undefined;

    const store = filled(this.#factory.createStore(), reply);
    company.Stores = [...company.Stores, store];
    this.#publishCompany();
    // The reply may be to an earlier try, after which another name was typed.
    if (store.Name !== draft.Name) await this.save({ Name: draft.Name }, store.StoreId);
    return store;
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
