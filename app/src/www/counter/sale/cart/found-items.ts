import { inject, Injectable } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import type { Item } from '@model/catalogue/item';
import type { Transaction } from '@model/transaction/transaction';

export interface FoundItem {
  itemScanned?: Item;
  itemSelected?: Item;
}

/**
 * What another page's finder hands to the cart, which asks for its variant and works out the discounts anew. It waits there:
 * whoever presses something else on the way must not leave it behind.
 */
@Injectable({ providedIn: 'root' })
export class FoundItems {
  readonly #state = inject(StateProvider);
  #waiting: (FoundItem & { sale?: Transaction })[] = [];

  add(found: FoundItem): void {
    this.#waiting.push({ ...found, sale: this.#state.currentTransaction });
  }

  /** Those for the sale in the cart. */
  take(): FoundItem[] {
    const found = this.#waiting.filter(({ sale }) => sale === this.#state.currentTransaction);
    this.#waiting = [];
    return found;
  }
}
