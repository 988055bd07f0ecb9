import { Component, computed, input } from '@angular/core';
import { monogramOf, tintOf } from './tiles';

/** A button for an item, a variant or an add-on. Without a picture it shows tinted initials. */
@Component({
  selector: 'button[item-tile]',
  templateUrl: './item-tile.html',
  styleUrl: './item-tile.scss',
  host: { class: 'tile', type: 'button', '[style.--tint]': 'tint()' },
})
export class ItemTile {
  readonly label = input.required<string>();
  readonly picture = input<string>();
  readonly duration = input('');
  readonly price = input('');
  /** None when the item's stock is not tracked. */
  readonly stock = input<number>();

  protected readonly tint = computed(() => tintOf(this.label()));
  protected readonly monogram = computed(() => monogramOf(this.label()));
}
