/*
 * Edits the filter words, the store and the scheduled-only choice, which the parent shares through
 * two-way bindings. The words are replaced by a new array on each change, because a signal does
 * not notify when it is given the same reference.
 */
import { COMMA, ENTER } from '@angular/cdk/keycodes';
import { Component, computed, inject, model } from '@angular/core';
import { type MatChipInputEvent, MatChipsModule } from '@angular/material/chips';
import { StateProvider } from '@core/state/state-provider';
import { KIT } from '@shared/kit';
import { EVERY_STORE, withEditedChip } from './users-filter';

@Component({
  selector: 'roster-filters',
  imports: [KIT, MatChipsModule],
  templateUrl: './roster-filters.html',
  styles: '.words { min-inline-size: 280px; }',
})
export class RosterFilters {
  readonly filters = model.required<string[]>();
  readonly filteredStoreId = model.required<string>();
  readonly scheduledOnly = model.required<boolean>();

  readonly #state = inject(StateProvider);
  protected readonly everyStore = EVERY_STORE;
  protected readonly separators = [ENTER, COMMA];
  /**
   * Users who may not schedule for all stores get an empty list.
   */
  protected readonly stores = computed(() =>
    this.#state.currentStoreUser?.Role.canScheduleAllStores ? (this.#state.userStoreList ?? []) : [],
  );

  protected add({ value, chipInput }: MatChipInputEvent): void {
    // Blank input adds no chip, and " bar " is stored as "bar". The field is cleared in either
    // case, ready for the next word.
    if (value.trim()) this.filters.update((chips) => [...chips, value.trim()]);
    chipInput.clear();
  }

  protected edit(index: number, text: string): void {
    this.filters.update((chips) => withEditedChip(chips, index, text));
  }

  protected remove(index: number): void {
    this.filters.update((chips) => chips.toSpliced(index, 1));
  }
}
