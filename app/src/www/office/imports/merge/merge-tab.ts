/*
 * Holds the loaded pairs, the selection and the wanted page as signals, from which the shown rows
 * and the select-all state are computed. Loading replaces the pairs, and merging takes them out
 * one by one as MergeService reports them. The selection holds the Pair objects themselves, so it
 * is matched by identity and means nothing for a newly loaded list.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { MatPaginator, type PageEvent } from '@angular/material/paginator';
import { StateProvider } from '@core/state/state-provider';
import { KIT } from '@shared/kit';
import { StoreIdToNamePipe } from '@shared/pipes/lookup-pipes';
import { type MergeKind, pluralOf } from './merge-kinds';
import { MergeService } from './merge-service';
import type { Pair } from './pairing';

/** Lists the twins of one kind of record, and merges those that the user selects. */
@Component({
  selector: 'merge-tab',
  imports: [KIT, MatPaginator, StoreIdToNamePipe],
  templateUrl: './merge-tab.html',
  styleUrl: './merge-tab.scss',
  host: { class: 'stack' },
})
export class MergeTab {
  readonly kind = input.required<MergeKind>();
  protected readonly mergeService = inject(MergeService);
  protected readonly state = inject(StateProvider);

  protected readonly storeChoices = [this.mergeService.store1Id, this.mergeService.store2Id];
  protected readonly plural = computed(() => pluralOf(this.kind()));
  /** The stores of the last load, which the columns are named for. */
  protected readonly listedStores = signal<string[] | undefined>(undefined);
  protected readonly pairs = signal<Pair[]>([]);
  /** In the order in which they were selected. */
  protected readonly selection = signal<ReadonlySet<Pair>>(new Set());
  /**
   * An empty list does not count as fully selected.
   */
  protected readonly isAllSelected = computed(
    () => !!this.pairs().length && this.selection().size === this.pairs().length,
  );

  /**
   * May lie past the end once pairs are merged away. With 21 pairs at 10 a page the last index is
   * 2; when one goes, pageIndex falls to 1, and for an empty list to 0.
   */
  readonly #wantedPage = signal(0);
  protected readonly pageSize = signal(10);
  /** The list stays on its page as far as it still reaches. */
  protected readonly pageIndex = computed(() =>
    Math.max(0, Math.min(this.#wantedPage(), Math.ceil(this.pairs().length / this.pageSize()) - 1)),
  );
  protected readonly shownPairs = computed(() => {
    const start = this.pageIndex() * this.pageSize();
    return this.pairs().slice(start, start + this.pageSize());
  });

  protected async view(): Promise<void> {
    const storeIds = this.mergeService.chosenStores();
    if (!storeIds) return;
    this.selection.set(new Set());
    const pairs = await this.mergeService.findPairs(this.kind(), storeIds);
    // Without a result the former pairs stay, still under the store names they were loaded for.
    if (!pairs) return;
    this.pairs.set(pairs);
    this.listedStores.set(storeIds);
    this.#wantedPage.set(0);
  }

  protected async mergeSelected(): Promise<void> {
    // The selection is copied into an array because the callback changes it while the merge runs.
    await this.mergeService.merge(this.kind(), [...this.selection()], (merged) => {
      this.pairs.update((pairs) => pairs.filter((pair) => pair !== merged));
      this.toggle(merged);
    });
    this.selection.set(new Set());
  }

  protected toggle(pair: Pair): void {
    // A changed copy is set, since a signal given the same Set again would notify nobody.
    const selection = new Set(this.selection());
    if (!selection.delete(pair)) selection.add(pair);
    this.selection.set(selection);
  }

  protected masterToggle(): void {
    // Pairs selected earlier come first and so keep their order; the Set drops the repeats.
    this.selection.set(new Set(this.isAllSelected() ? [] : [...this.selection(), ...this.pairs()]));
  }

  protected pageChanged({ pageIndex, pageSize }: PageEvent, list: HTMLElement): void {
    this.#wantedPage.set(pageIndex);
    this.pageSize.set(pageSize);
    list.scrollTop = 0;
  }
}
