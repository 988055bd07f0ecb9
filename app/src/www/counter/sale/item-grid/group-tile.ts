/*
 * Lays out up to MAX_THUMBNAILS pictures in a button, with the column count and the proportions
 * both derived from the number actually shown, not from the size of the group.
 */
import { Component, computed, input } from '@angular/core';
import type { Item } from '@model/catalogue/item';
import { KIT } from '@shared/kit';
import { getCols, getRowHeight, MAX_THUMBNAILS, pictureOf, tintOf } from './tiles';

/** A button for a layout's group, with a thumbnail of each of its first items. */
@Component({
  selector: 'button[group-tile]',
  imports: [KIT],
  templateUrl: './group-tile.html',
  styleUrl: './group-tile.scss',
  host: { class: 'tile', type: 'button', 'aria-haspopup': 'dialog' },
})
export class GroupTile {
  readonly label = input.required<string>();
  readonly items = input.required<readonly Item[]>();

  protected readonly thumbnails = computed(() => this.items().slice(0, MAX_THUMBNAILS));
  protected readonly columns = computed(() => getCols(this.thumbnails().length));
  /**
   * CSS writes a ratio with a slash: five thumbnails give '1.5:1', which becomes '1.5/1'.
   */
  protected readonly ratio = computed(() => getRowHeight(this.thumbnails().length).replace(':', '/'));
  protected readonly pictureOf = pictureOf;
  protected readonly tintOf = tintOf;
}
