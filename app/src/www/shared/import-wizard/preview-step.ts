/*
 * Shows the records page by page and lets the user tick those to import. The records, or the
 * faulty ones alone, pass through a chain of computed signals that sorts them and cuts out one
 * page. Ticks are written straight into the record objects, which no signal notices, so the count
 * of ticked rows has to be set again after each change.
 */
import { Component, computed, input, linkedSignal, output, signal } from '@angular/core';
import { MatCheckbox } from '@angular/material/checkbox';
import { MatPaginator, type PageEvent } from '@angular/material/paginator';
import { MatSortModule, type Sort } from '@angular/material/sort';
import { KIT } from '../kit';
import type { ImportField, ImportRecord } from './definition/import-definition';
import { countCautions, remarkOn, sortRecords } from './preview-rules';

/** The rows as they would be imported. Ticks are kept on the records themselves. */
@Component({
  selector: 'preview-step',
  imports: [KIT, MatPaginator, MatSortModule],
  templateUrl: './preview-step.html',
  styleUrl: './preview-step.scss',
  host: { class: 'stack' },
})
export class PreviewStep {
  readonly records = input.required<ImportRecord[]>();
  readonly previewFields = input.required<ImportField[]>();
  readonly entityNamePlural = input.required<string>();
  readonly back = output();
  readonly confirmed = output();

  /**
   * A template can call only what its class holds, hence this member for an imported function.
   */
  protected readonly remarkOn = remarkOn;
  protected readonly pageSize = signal(10);
  protected readonly sortState = signal<Sort>({ active: '', direction: '' });
  /**
   * New records lift the filter, or a list without errors would start out empty.
   */
  protected readonly showErrorsOnly = linkedSignal({ source: this.records, computation: () => false });
  protected readonly selectedCount = linkedSignal(() => this.#countTicked());

  readonly #faulty = computed(() => this.records().filter(({ errorReason }) => errorReason));
  protected readonly errorCount = computed(() => this.#faulty().length);
  protected readonly duplicateCount = computed(() => this.records().filter((record) => record.duplicateReason).length);
  protected readonly cautions = computed(() => countCautions(this.records()));
  protected readonly allSelected = computed(
    () => !!this.selectedCount() && this.selectedCount() === this.records().length,
  );
  protected readonly someSelected = computed(() => !!this.selectedCount() && !this.allSelected());

  protected readonly visibleRecords = computed(() => (this.showErrorsOnly() ? this.#faulty() : this.records()));
  readonly #sortedRecords = computed(() => sortRecords(this.visibleRecords(), this.sortState()));
  /** New records, another filter and another order all start on the first page. */
  protected readonly pageIndex = linkedSignal({ source: this.#sortedRecords, computation: () => 0 });
  protected readonly pagedRecords = computed(() => {
    // With ten to a page, index 2 starts at 20, and slice simply ends early on the last page.
    const start = this.pageIndex() * this.pageSize();
    return this.#sortedRecords().slice(start, start + this.pageSize());
  });

  protected toggleRecord(record: ImportRecord, ticked: boolean): void {
    this.#tick([record], ticked);
  }

  protected toggleAll(box: MatCheckbox): void {
    // With a faulty row the box is never full, so a second click on it must clear it.
    const anyLeft = this.selectedCount() < this.records().length - this.errorCount();
    // With three records, one faulty and two ticked, 2 < 2 is false and all ticks go. With one
    // ticked, 1 < 2 ticks both. This covers every record, also those on other pages or filtered
    // out.
    this.#tick(this.records(), anyLeft);
    // The box flips itself on a click. Where allSelected stays false, a binding to it sees no
    // change, so the box is set by hand.
    box.checked = this.allSelected();
  }

  protected toggleErrorsOnly(): void {
    this.showErrorsOnly.update((shown) => !shown);
  }

  protected sortChanged(sort: Sort): void {
    this.sortState.set(sort);
  }

  protected pageChanged({ pageIndex, pageSize }: PageEvent): void {
    this.pageSize.set(pageSize);
    this.pageIndex.set(pageIndex);
  }

  protected rowsHave(count: number): string {
    return `${count} row${count > 1 ? 's have' : ' has'}`;
  }

  #tick(records: readonly ImportRecord[], ticked: boolean): void {
    // A row with an error cannot be ticked, alone or with the rest, but one with a duplicate
    // warning can.
    for (const record of records) record.selected = ticked && !record.errorReason;
    this.selectedCount.set(this.#countTicked());
  }

  #countTicked(): number {
    return this.records().filter(({ selected }) => selected).length;
  }
}
