/*
 * Keeps an ordered list of ids and shows it as records. The ids come in by input and are resolved
 * to `selectedItems`, which feeds the chips and decides what the menu may offer. Adding, removing
 * and dropping each build a new list of records and hand it to `#choose`, which turns it back into
 * ids, stores them and emits them.
 */
import { CdkDrag, type CdkDragDrop, CdkDropList, moveItemInArray } from '@angular/cdk/drag-drop';
import { booleanAttribute, Component, computed, input, linkedSignal, output } from '@angular/core';
import { MatChipsModule } from '@angular/material/chips';
import { MoveByKeys } from '../directives/move-by-keys';
import { KIT } from '../kit';

/** Picks an ordered list of records by their ids: chips to drag and remove, and a menu to add from. */
@Component({
  selector: 'chip-multi-select',
  imports: [CdkDrag, CdkDropList, KIT, MatChipsModule, MoveByKeys],
  templateUrl: './chip-multi-select.html',
  styles: `
    mat-chip {
      cursor: grab;
    }
  `,
  host: { class: 'row wrap' },
})
export class ChipMultiSelect<T extends object, Id = string> {
  readonly items = input<readonly T[]>([]);
  readonly selectedItemIds = input<readonly Id[] | null>();
  readonly selectedProperty = input.required<keyof T>();
  readonly nameProperty = input('Name');
  readonly itemName = input('');
  readonly itemNamePloral = input('');
  readonly allowDuplicate = input(false, { transform: booleanAttribute });
  readonly selectedItemIdsChange = output<Id[]>();

  /**
   * A local change shows at once, even if the parent does not pass it back; a new input value
   * replaces it.
   */
  readonly #ids = linkedSignal(() => this.selectedItemIds() ?? []);
  /** An id whose record is gone has no chip, and so leaves the list with the next change. */
  readonly selectedItems = computed(() =>
    this.#ids().flatMap((id) => this.items().find((item) => this.#idOf(item) === id) ?? []),
  );
  protected readonly candidates = computed(() =>
    this.items().filter((item) => this.allowDuplicate() || !this.selectedItems().includes(item)),
  );
  protected readonly plural = computed(() => this.itemNamePloral().toLowerCase());

  addItem(item: T): void {
    this.#choose([...this.selectedItems(), item]);
  }

  /**
   * Works by position because the same record can be in the list twice.
   */
  removeItem(position: number): void {
    this.#choose(this.selectedItems().toSpliced(position, 1));
  }

  drop({ previousIndex, currentIndex }: Pick<CdkDragDrop<unknown>, 'previousIndex' | 'currentIndex'>): void {
    // `moveItemInArray` changes its array in place, so it gets a copy and not the computed value.
    // Moving 0 to 2 turns a, b, c into b, c, a.
    const items = [...this.selectedItems()];
    moveItemInArray(items, previousIndex, currentIndex);
    this.#choose(items);
  }

  protected nameOf(item: T): unknown {
    return item[this.nameProperty() as keyof T];
  }

  #choose(items: T[]): void {
    const ids = items.map((item) => this.#idOf(item));
    // Stored before it is emitted, so a listener that reads `selectedItems` sees the new choice.
    this.#ids.set(ids);
    this.selectedItemIdsChange.emit(ids);
  }

  #idOf(item: T): Id {
    return item[this.selectedProperty()] as Id;
  }
}
