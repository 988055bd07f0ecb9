/*
 * Turns the raw rows of a file into texts by field key, as an import definition takes them.
 * Loading rows or switching the header maps the columns anew and then judges the date format
 * again; so does a new column for a date field. Mapping, field order and format are signals, so
 * the preview fields and the errors follow from them. `cellMaps` applies the mapping and then
 * rewrites the number columns.
 */
import { moveItemInArray } from '@angular/cdk/drag-drop';
import { computed, signal } from '@angular/core';
import type { NumberStyle } from '@core/utilities/typed-numbers';
import { judgeDateFormat, offeredDateFormats, sampleDates } from './date-detection';
import {
  type ImportCells,
  type ImportDefinition,
  type ImportField,
  type ImportMapping,
  NOT_IMPORTED,
} from './definition/import-definition';
import { plainColumn } from './definition/import-numbers';
import type { FileCell } from './file-rows';
import { cellsOf, columnsOf, mapByHeader } from './mapping-rules';

/** A file's rows, and how the user wants them read: the header, each field's column and the date format. */
export class ColumnMapping {
  readonly #rawRows = signal<FileCell[][]>([]);
  /**
   * The definition's list is a plain array reordered in place, which no signal notices. Raising
   * this count makes `fields` compute again.
   */
  readonly #reorderings = signal(0);
  /**
   * Stays set after the user's first choice, even when other rows are loaded: from then on the
   * format is judged but no longer switched.
   */
  #dateFormatTouched = false;

  readonly hasHeader = signal(true);
  readonly mapping = signal<ImportMapping>({});
  readonly advancedExpanded = signal(false);
  readonly dateFormats = offeredDateFormats();
  readonly dateFormat = signal(this.dateFormats[0]);
  readonly dateFormatHint = signal('');
  readonly dateFormatWarning = signal(false);

  readonly columns = computed(() => columnsOf(this.#rawRows(), this.hasHeader()));
  readonly fields = computed(() => {
    this.#reorderings();
    // A copy, because a signal that returns the same array counts as unchanged and its dependents
    // would not update.
    return [...this.definition.fields];
  });
  readonly previewFields = computed(() => this.fields().filter((field) => this.#isMapped(field)));
  /** A new value whenever the rows would be read differently. */
  readonly reading = computed(() => [this.mapping(), this.fields(), this.dateFormat()]);
  readonly missingFields = computed(() => this.fields().filter((field) => field.required && !this.#isMapped(field)));
  readonly mappingValid = computed(() => !this.missingFields().length);
  readonly mappingError = computed(() => {
    if (!this.#rawRows().length || !this.mappingValid()) return '';
    return this.definition.validateMapping?.(new Set(this.previewFields().map(({ key }) => key))) ?? '';
  });

  constructor(readonly definition: ImportDefinition) {}

  load(rows: FileCell[][]): void {
    this.#rawRows.set(rows);
    this.#autoMap();
  }

  hasHeaderChanged(hasHeader: boolean): void {
    this.hasHeader.set(hasHeader);
    this.#autoMap();
  }

  mappingChanged(field: ImportField, source: number | string): void {
    this.mapping.update((mapping) => ({ ...mapping, [field.key]: source }));
    if (field.type === 'date') this.#detectDateFormat();
  }

  dateFormatChanged(format: string): void {
    this.dateFormat.set(format);
    this.#dateFormatTouched = true;
    this.#detectDateFormat();
  }

  /** In the definition's own list, where the definition reads the user's order. */
  moveField(field: ImportField, onto: ImportField): void {
    const { fields } = this.definition;
    moveItemInArray(fields, fields.indexOf(field), fields.indexOf(onto));
    this.#reorderings.update((count) => count + 1);
  }

  /** @param style how the store that the file is for writes its numbers */
  cellMaps(style?: NumberStyle): ImportCells[] {
    const fields = this.previewFields();
    const rows = this.#dataRows().map((row) => cellsOf(row, fields, this.mapping()));
    for (const field of fields.filter(({ type }) => type === 'number')) {
      const { key } = field;
      // These are the same objects as in `rows`, so writing to them below changes the result.
      // Blank cells are left out, and `numbers` lines up with this shorter list.
      const filled = rows.filter((cells) => cells[key]);
      const numbers = plainColumn(
        filled.map((cells) => cells[key] ?? ''),
        style,
        field,
      );
      filled.forEach((cells, index) => (cells[key] = numbers[index]));
    }
    return rows;
  }

  #autoMap(): void {
    const mapping = mapByHeader(this.fields(), this.hasHeader() ? this.columns() : []);
    // Runs before the mapping is stored, since it may change the object in place and the signal
    // would not notice that afterwards.
    this.definition.afterAutoMap?.(mapping, this.columns());
    this.mapping.set(mapping);
    this.advancedExpanded.set(this.previewFields().some(({ advanced }) => advanced));
    this.#detectDateFormat();
  }

  #detectDateFormat(): void {
    // A field mapped to a constant holds a string and has no column to sample. Unmapped fields,
    // whose -1 is a number too, are already gone from `previewFields`.
    const dateColumns = this.previewFields()
      .filter(({ type }) => type === 'date')
      .map(({ key }) => this.mapping()[key])
      .filter((source) => typeof source === 'number');
    const { format, hint, warning } = judgeDateFormat(sampleDates(this.#dataRows(), dateColumns), this.dateFormats, {
      current: this.dateFormat(),
      chosenByUser: this.#dateFormatTouched,
    });
    this.dateFormat.set(format);
    this.dateFormatHint.set(hint);
    this.dateFormatWarning.set(warning);
  }

  #dataRows(): FileCell[][] {
    return this.#rawRows().slice(this.hasHeader() ? 1 : 0);
  }

  #isMapped({ key }: ImportField): boolean {
    // Compared with the constant rather than tested for truth, because column 0 is a real column.
    // A key that the mapping lacks counts as not imported.
    return (this.mapping()[key] ?? NOT_IMPORTED) !== NOT_IMPORTED;
  }
}
