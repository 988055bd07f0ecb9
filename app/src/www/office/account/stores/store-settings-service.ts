import { computed, inject, Injectable, signal, untracked } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { Utilities } from '@core/utilities/utilities';
import { ModelFactory } from '@model/model-factory';
import type { Store } from '@model/store/store';
import { changedValues, laterEdits } from '@shared/records/later-edits';
import { StoreWriter } from '@shared/records/store-writer';
import { PUBLIC_PAGES } from './public-page-fields';

const FORM_FIELDS = [
  ...(['Name', 'TimeZoneId', 'FirstDayOfWeek', 'Culture', 'CurrencyCode', 'CurrencyDisplay'] as const),
  ...(['TransactionsPrefix', 'ProductionPerHour', 'CallbackUrl', 'HeadingLogoUrl', 'HeadingSquareLogoUrl'] as const),
  ...PUBLIC_PAGES.flatMap(({ fields }) => fields.map(({ name }) => name)),
];

@Injectable({ providedIn: 'root' })
export class StoreSettingsService {
  readonly #factory = inject(ModelFactory);
  readonly #state = inject(StateProvider);
  readonly #writer = inject(StoreWriter);

  /** An entry of `Company.Stores`. Selecting, even the same store again, drops unsaved edits. */
  readonly selectedStore = signal<Store | undefined>(undefined, { equal: () => false });
  /** What the form changes: the store's own record, without its collections. */
  readonly editingStore = computed(() => {
    const selected = this.selectedStore();
    return selected && untracked(() => this.#copyOf(selected));
  });

  async saveStore(edited: Store): Promise<void> {
    const texts = Utilities.stringify(edited.TextMessageSettings);
    const hasNewTexts = texts !== Utilities.stringify(this.#copyOf(edited).TextMessageSettings);
    const changes = {
      ...Object.fromEntries(FORM_FIELDS.map((name) => [name, edited[name]])),
      ...(hasNewTexts && { TextMessageSettingsJson: texts }),
    };
    const before = this.#copyOf(edited);
    const typedMeanwhile = laterEdits(edited);
    const isSaved = await this.#writer.save(changes, edited.StoreId);
    const shown = this.editingStore();
    if (!isSaved || shown?.StoreId !== edited.StoreId) return;
    // The store may have been opened again meanwhile, with its old values.
    const typed = shown === edited ? typedMeanwhile() : changedValues(shown, before);
    this.selectedStore.set(this.selectedStore());
    Object.assign(this.editingStore() ?? {}, typed);
  }

  /** By its key the back-end knows a store that is sent again after a lost reply. */
  async addStore(Name: string, StoreId: string): Promise<Store | undefined> {
    const { CountryCode, Culture } = this.#state.Store ?? {};
    const draft = Object.assign(this.#factory.createStore(), { StoreId, Name, CountryCode, Culture });
    const store = await this.#writer.create(draft);
    if (store) this.selectedStore.set(store);
    return store;
  }

  #copyOf(store: Store): Store {
    const copy = this.#factory.createStore();
    copy.updateWithoutCollections(this.#writer.copiesOf(store.StoreId).at(0) ?? store);
    return copy;
  }
}
