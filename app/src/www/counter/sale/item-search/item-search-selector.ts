/*
 * Filters the store's items down to those that can be sold on their own, searches them for the
 * typed text and emits the one picked. The control's value is a string while typing and an Item
 * once an option is taken, and the matches follow it in both cases. A pick empties the box, goes
 * through chooseVariant and reaches the output only if that gives an item.
 */
import { Component, booleanAttribute, computed, DestroyRef, inject, input, linkedSignal, output } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { FormControl, ReactiveFormsModule } from '@angular/forms';
import { MatAutocompleteModule } from '@angular/material/autocomplete';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Item } from '@model/catalogue/item';
import { KIT } from '@shared/kit';
import { ItemSearchPipe } from '../variants/item-search-pipe';
import { PickerDialogs } from '../variants/picker-dialogs';
import { EndReached } from './end-reached';

const PAGE_SIZE = 50;

/** A search box that picks one sellable item; a family leads through the variant picker. */
@Component({
  selector: 'item-search-selector',
  imports: [EndReached, KIT, MatAutocompleteModule, ReactiveFormsModule],
  templateUrl: './item-search-selector.html',
})
export class ItemSearchSelector {
  readonly placeholder = input('');
  readonly includeAddOns = input(false, { transform: booleanAttribute });
  readonly itemSelected = output<Item>();

  readonly #destroyRef = inject(DestroyRef);
  readonly #dialogs = inject(PickerDialogs);
  readonly #log = inject(LogProvider);
  readonly #search = inject(ItemSearchPipe);
  readonly #state = inject(StateProvider);

  protected readonly itemSelectionControl = new FormControl<string | Item>('', { nonNullable: true });
  readonly #value = toSignal(this.itemSelectionControl.valueChanges, { initialValue: '' });

  protected readonly matches = computed(() => {
    const { Store, IsLoadingItemsAndImages } = this.#state;
    const value = this.#value();
    // While items load, the list is empty, so that a half-filled catalogue is not offered.
    // Variants are left out because their parent stands for them.
    const sellable = (IsLoadingItemsAndImages ? [] : Store?.Items)?.filter(
      (item) => !item.Bundle && !item.ParentItemId && (!item.IsAddOn || this.includeAddOns()),
    );
    return this.#search.transform(sellable, typeof value === 'string' ? value : value.Name);
  });

  /** The panel grows as it is scrolled, so that a large catalogue opens at once. */
  protected readonly limit = linkedSignal({ source: this.matches, computation: () => PAGE_SIZE });

  protected showMore(): void {
    // The limit goes from 50 to 100, then 150; new matches put it back to 50.
    this.limit.update((limit) => limit + PAGE_SIZE);
  }

  protected displayFn(this: void, value: string | Item | null): string {
    // The type of null is "object" too, hence the optional access.
    return typeof value === 'object' ? (value?.Name ?? '') : '';
  }

  protected itemToAddSelected(item: Item): void {
    // The control is non-nullable, so a reset gives the empty string and not null, on which
    // matches would fail when it reads the name.
    this.itemSelectionControl.reset();
    this.#dialogs
      .chooseVariant(item, { display: 'list' })
      .pipe(takeUntilDestroyed(this.#destroyRef))
      .subscribe((result) => {
        if (!result?.item) return;
        this.#log.log(['Dialog result:', result]);
        this.itemSelected.emit(result.item);
      });
  }
}
