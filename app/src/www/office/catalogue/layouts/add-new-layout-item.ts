/*
 * Lets the user tick items to add to a layout. The ticks are a set of ids apart from the items,
 * and the result is worked out from both.
 */
import { ScrollingModule } from '@angular/cdk/scrolling';
import { Component, computed, inject, signal } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import type { Item } from '@model/catalogue/item';
import { KIT } from '@shared/kit';
import { HeldItems } from '../held-items';

/** Closes with the ticked items in the store's order. The ticks stay here, off the store's own items. */
@Component({
  selector: 'add-new-layout-item',
  imports: [KIT, ScrollingModule],
  templateUrl: './add-new-layout-item.html',
  styleUrl: './add-new-layout-item.scss',
})
export class AddNewLayoutItem {
  readonly #held = inject(HeldItems);
  protected readonly dialog = inject<MatDialogRef<AddNewLayoutItem, Item[]>>(MatDialogRef);
  /**
   * Variants and add-ons are not offered.
   */
  protected readonly items = computed(() => this.#held.all().filter((item) => !item.ParentItemId && !item.IsAddOn));
  protected readonly tickedIds = signal<ReadonlySet<string>>(new Set());
  /**
   * Filtering the items, not the ids, gives the store's order and drops a ticked item that has
   * since gone.
   */
  protected readonly ticked = computed(() => this.items().filter(({ ItemId }) => this.tickedIds().has(ItemId)));

  protected toggle({ ItemId }: Item): void {
    // A signal notices only a new object, so the set is copied before it is changed.
    const ids = new Set(this.tickedIds());
    // The delete returns false for an id that was not ticked, and only then is it added.
    if (!ids.delete(ItemId)) ids.add(ItemId);
    this.tickedIds.set(ids);
  }

  protected tickAll(ticked: boolean): void {
    this.tickedIds.set(new Set(ticked ? this.items().map(({ ItemId }) => ItemId) : []));
  }
}
