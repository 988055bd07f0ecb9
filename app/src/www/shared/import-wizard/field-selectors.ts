/*
 * Lays out the column selectors by section and hands a drag on to the `ColumnMapping` it was
 * given, which holds the mapping and reorders the fields. Nothing is stored here.
 */
import { CdkDrag, type CdkDragDrop, CdkDragHandle, CdkDropList } from '@angular/cdk/drag-drop';
import { Component, computed, input } from '@angular/core';
import { MoveByKeys } from '../directives/move-by-keys';
import { KIT } from '../kit';
import type { ColumnMapping } from './column-mapping';
import { CONST_PREFIX, type ImportField, NOT_IMPORTED } from './definition/import-definition';
import { type FieldSection, sections } from './mapping-rules';

/** A column selector for each of the fields, in their sections. */
@Component({
  selector: 'field-selectors',
  imports: [CdkDrag, CdkDragHandle, CdkDropList, KIT, MoveByKeys],
  templateUrl: './field-selectors.html',
  host: { class: 'stack' },
})
export class FieldSelectors {
  readonly file = input.required<ColumnMapping>();
  readonly fields = input.required<ImportField[]>();

  /**
   * Made members because a template can reach only what its component has.
   */
  protected readonly NOT_IMPORTED = NOT_IMPORTED;
  protected readonly CONST_PREFIX = CONST_PREFIX;
  protected readonly sections = computed(() => sections(this.fields(), this.file().definition.reorderableGroups));

  protected fieldLabel({ label, type, required }: ImportField): string {
    // A required date field labelled "Due" reads "Due (DD/MM/YYYY) *".
    return label + (type === 'date' ? ` (${this.file().dateFormat()})` : '') + (required ? ' *' : '');
  }

  protected groupDropped({ fields }: FieldSection, { previousIndex, currentIndex }: CdkDragDrop<unknown>): void {
    // The indexes count within one section, so they are turned into fields before the move in the
    // full list.
    this.file().moveField(fields[previousIndex], fields[currentIndex]);
  }
}
