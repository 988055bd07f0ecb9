import { inject, Injectable } from '@angular/core';
import { fillAll } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { Store } from '@model/store/store';
import { StateProvider } from '../state/state-provider';
import { StoreLoader } from '../storage/store-loader';

const PATIENCE_MS = 30_000;

/** A till hears of changed items, and not of the taxes that were made for them. Without those it would sell them untaxed. */
@Injectable({ providedIn: 'root' })
export class NewTaxes {
  readonly #factory = inject(ModelFactory);
  readonly #loader = inject(StoreLoader);
  readonly #state = inject(StateProvider);
  /** What the back-end does not have for this store either, as an item that came from a sister store may name. */
  readonly #foreign = new Set<string>();
  #adding: Promise<void> | undefined;

  /** Adds the taxes that items name and the store lacks. All else stays as it is: somebody may be in the middle of a sale. */
  add(): Promise<void> {
    return (this.#adding ??= this.#add().finally(() => (this.#adding = undefined)));
  }

  async #add(): Promise<void> {
    const store = this.#state.Store;
    const wanted = store ? this.#unknownIn(store) : [];
    if (!store || !wanted.length) return;
    const reply = await this.#loader.latest(PATIENCE_MS);
    if (reply?.Store?.StoreId !== store.StoreId || this.#state.Store !== store) return;
    const missing = new Set(this.#unknownIn(store));
    const added = reply.Store.Taxes.filter(({ TaxId }) => missing.has(TaxId));
    store.Taxes.push(...fillAll(this.#factory.createTax, added));
    for (const id of this.#unknownIn(store)) if (wanted.includes(id)) this.#foreign.add(id);
    if (added.length) this.#state.refreshStore();
  }

  #unknownIn({ Items: items, Taxes: taxes }: Store): string[] {
    const known = new Set([...this.#foreign, ...taxes.map(({ TaxId }) => TaxId)]);
    const unknown = new Set<string>();
    for (const item of items) for (const id of item.ItemTaxes) if (!known.has(id)) unknown.add(id);
    return [...unknown];
  }
}
