/*
 * Shows a parent item and its variants as one paged table and hands most actions to its host
 * through outputs. The two inputs and the shared active-only switch decide which items are
 * visible, and the page state cuts the rows out of those. The rows in turn decide whose stock is
 * renewed. A drop only emits a new list of ids, so the table takes the new order once the host
 * passes changed inputs.
 */
import { CdkDrag, type CdkDragDrop, CdkDropList } from '@angular/cdk/drag-drop';
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  ElementRef,
  inject,
  input,
  linkedSignal,
  output,
  signal,
} from '@angular/core';
import { toObservable } from '@angular/core/rxjs-interop';
import { MatPaginator, type PageEvent } from '@angular/material/paginator';
import { StateProvider } from '@core/state/state-provider';
import type { Attribute } from '@model/catalogue/attribute';
import type { Item } from '@model/catalogue/item';
import { MoveByKeys } from '@shared/directives/move-by-keys';
import { KIT } from '@shared/kit';
import { PaginatorPipe } from '@shared/pipes/list-pipes';
import { ItemSettingsService } from '../item-settings-service';
import { fullNameOf, withVariantMoved } from './family-rules';
import { followStock, StoredItems } from '../stored-items';
import { ItemWriter } from './item-writer';

/** An item and its variants, in the order in which the sale screen offers them. */
@Component({
  selector: 'variant-grid',
  imports: [CdkDrag, CdkDropList, KIT, MatPaginator, MoveByKeys],
  templateUrl: './variant-grid.html',
  styleUrl: './variant-grid.scss',
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { class: 'card flush' },
})
export class VariantGrid {
  readonly parent = input.required<Item>();
  readonly variants = input.required<readonly Item[]>();
  readonly addVariant = output();
  readonly editItem = output<Item>();
  readonly toggleDisable = output<Item>();
  readonly deleteItem = output<Item>();
  /** The parent's whole variant list, in its new order. */
  readonly reorder = output<string[]>();

  protected readonly state = inject(StateProvider);
  protected readonly writer = inject(ItemWriter);
  protected readonly fullNameOf = fullNameOf;
  readonly #activeOnly = inject(ItemSettingsService).activeOnly;
  readonly #host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #pages = inject(PaginatorPipe);
  readonly #parentId = computed(() => this.parent().ItemId);
  /**
   * Goes back to the first page when another parent is shown. A fresh copy of the same parent has
   * the same ItemId, so it leaves the page alone.
   */
  readonly #chosenPage = linkedSignal({ source: this.#parentId, computation: () => 0 });

  /**
   * The parent comes first even when it is disabled, so this list is never empty and the page
   * index below cannot become -1.
   */
  protected readonly visibleItems = computed(() => [
    this.parent(),
    ...this.variants().filter(({ Disable }) => !Disable || !this.#activeOnly()),
  ]);
  protected readonly pageSize = signal(50);
  /**
   * Held to the last page that exists. With page 2 chosen out of 120 items at 50 each, hiding all
   * but 60 gives min(2, 2 - 1) = 1.
   */
  protected readonly pageIndex = computed(() =>
    Math.min(this.#chosenPage(), Math.ceil(this.visibleItems().length / this.pageSize()) - 1),
  );
  protected readonly rows = computed(() =>
    this.#pages.transform(this.visibleItems(), this.pageSize(), this.pageIndex()),
  );

  constructor() {
    const stored = inject(StoredItems);
    // Joined to a string because signals compare strings by value: renewed records with the same
    // ids on the page do not count as a change.
    const shownIds = computed(() =>
      this.rows()
        .map(({ ItemId }) => ItemId)
        .join(),
    );
    // Without variants there is no table, and the item's own field follows its stock until somebody types.
    followStock(toObservable(shownIds), () => stored.renewStock(this.variants().length ? this.rows() : []));
  }

  protected get attributes(): Attribute[] {
    return this.parent().ItemAttributes.flatMap((entry) => entry.Attribute ?? []);
  }

  /**
   * Matched by id and not by position, since a row may list its attributes in another order than
   * the parent, or lack one and give undefined.
   */
  protected valueIn(row: Item, attribute: Attribute): string | undefined {
    return row.ItemAttributes.find(({ AttributeId }) => AttributeId === attribute.AttributeId)?.Value;
  }

  /**
   * The indexes count rows of the current page, so they are turned into ids first. On the second
   * page of 50, index 0 is the 51st visible item, and hidden variants shift positions too.
   */
  protected drop({ previousIndex, currentIndex }: CdkDragDrop<unknown>): void {
    const [moved, target] = [this.rows().at(previousIndex), this.rows().at(currentIndex)];
    const order = moved && target && withVariantMoved(this.parent().ItemVariants, moved.ItemId, target.ItemId);
    if (order) this.reorder.emit(order);
  }

  protected pageChanged({ pageSize, pageIndex }: PageEvent): void {
    this.pageSize.set(pageSize);
    this.#chosenPage.set(pageIndex);
    this.#host.scrollIntoView({ block: 'start' });
  }
}
