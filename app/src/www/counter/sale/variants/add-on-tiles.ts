/*
 * Takes the add-ons of the variant picker and changes their quantities step by step. The counts
 * live on the items themselves, so the event that follows a step carries no value: whoever listens
 * reads the new counts from the same items.
 */
import { Component, inject, input, output } from '@angular/core';
import { joinRoute } from '@core/routing/join-route';
import { StateProvider } from '@core/state/state-provider';
import type { Item } from '@model/catalogue/item';
import type { PriceBook } from '@model/catalogue/price-book';
import { ClickStopPropagation } from '@shared/directives/click-stop-propagation';
import { KIT } from '@shared/kit';
import { ItemInfoPipe } from '@shared/pipes/item-pipes';
import { ItemTile } from '../item-grid/item-tile';
import { pictureOf } from '../item-grid/tiles';
import { ItemSearchPipe } from './item-search-pipe';

/** The add-on mode of the variant picker. The quantities are kept on the items. */
@Component({
  selector: 'add-on-tiles',
  imports: [ClickStopPropagation, ItemInfoPipe, ItemSearchPipe, ItemTile, KIT],
  templateUrl: './add-on-tiles.html',
  styleUrl: './add-on-tiles.scss',
})
export class AddOnTiles {
  readonly addOns = input.required<readonly Item[]>();
  readonly searchText = input('');
  readonly priceBook = input<PriceBook | null>();
  readonly showPrice = input(false);
  readonly level = input(1);
  readonly moreLevels = input(false);
  readonly tapped = output<Item>();
  readonly quantityChanged = output();

  protected readonly itemSettings = joinRoute(inject(StateProvider).appRoot, 'settings/itemsettings/items');
  protected readonly pictureOf = pictureOf;

  /**
   * The step is signed and added as it comes: from 2, a step of -1 leaves 1. The count is written
   * before the event goes out, so a listener already finds the new one on the item.
   */
  protected step(addOn: Item, step: number): void {
    addOn.addOnQuantity += step;
    this.quantityChanged.emit();
  }
}
