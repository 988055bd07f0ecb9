/*
 * Splits the fields of the given mapping into main and advanced ones for the template, and tells
 * whether any of them is a date.
 */
import { Component, computed, input } from '@angular/core';
import { KIT } from '../kit';
import type { ColumnMapping } from './column-mapping';
import { FieldSelectors } from './field-selectors';

/** Asks how the file is written, and which column fills which field. */
@Component({
  selector: 'mapping-step',
  imports: [FieldSelectors, KIT],
  templateUrl: './mapping-step.html',
  host: { class: 'stack' },
})
export class MappingStep {
  readonly file = input.required<ColumnMapping>();

  readonly #fields = computed(() => this.file().fields());
  protected readonly definitionHasDates = computed(() => this.#fields().some(({ type }) => type === 'date'));
  /**
   * A field that leaves advanced out counts as a main one.
   */
  protected readonly mainFields = computed(() => this.#fields().filter(({ advanced }) => !advanced));
  protected readonly advancedFields = computed(() => this.#fields().filter(({ advanced }) => advanced));
}
