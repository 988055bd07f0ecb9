/*
 * Shows the items that the opener puts into the public signals and closes with the tapped item as
 * the dialog's result. The signals start out empty, so the opener has to set them on the instance.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import type { Item } from '@model/catalogue/item';
import type { Layout } from '@model/catalogue/layout';
import type { PriceBook } from '@model/catalogue/price-book';
import { KIT } from '@shared/kit';
import { ItemInfoPipe } from '@shared/pipes/item-pipes';
import { ItemTile } from './item-tile';
import { pictureOf } from './tiles';

/** A dialog with all the items of one layout group. It closes with the tapped one. */
@Component({
  selector: 'group-item-selector',
  imports: [ItemInfoPipe, ItemTile, KIT],
  templateUrl: './group-item-selector.html',
  styleUrl: './group-item-selector.scss',
})
export class GroupItemSelector {
  readonly items = signal<readonly Item[]>([]);
  readonly priceBook = signal<PriceBook | null | undefined>(undefined);
  readonly selectedLayout = signal<Layout | undefined>(undefined);

  /**
   * Prices are hidden only by an explicit false: before a layout is set, or when its flag is null
   * or undefined, they show.
   */
  protected readonly showPrice = computed(() => this.selectedLayout()?.ShowPrice ?? true);
  protected readonly showDuration = computed(() => this.selectedLayout()?.ShowDuration ?? true);
  protected readonly pictureOf = pictureOf;
  readonly #dialog = inject<MatDialogRef<unknown, Item>>(MatDialogRef);

  protected itemSelected(item: Item): void {
    this.#dialog.close(item);
  }

  /**
   * Closing without a value gives the opener undefined, which tells it that nothing was picked.
   */
  protected close(): void {
    this.#dialog.close();
  }
}
