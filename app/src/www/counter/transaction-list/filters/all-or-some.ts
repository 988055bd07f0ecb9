/*
 * Offers a multiple select with an extra checkbox that ticks or clears all options at once. The
 * state of that box and the closed field's text are derived from options and values, so nothing
 * has to be kept in step by hand. Changes go out through the two-way values model.
 */
import { Component, computed, input, model } from '@angular/core';
import { KIT } from '@shared/kit';

/** A multiple choice with one box for all of its options. */
@Component({
  selector: 'all-or-some',
  imports: [KIT],
  template: `
    <mat-form-field class="full-width">
      <mat-label>{{ label() }}</mat-label>
      <mat-select multiple [(value)]="values">
        <mat-select-trigger>{{ hasAll() ? allLabel() : chosenNames() }}</mat-select-trigger>
        <mat-checkbox [checked]="hasAll()" [indeterminate]="!hasAll() && values().length > 0" (change)="toggleAll()">
          {{ allLabel() }}
        </mat-checkbox>
        @for (option of options(); track option.value) {
          <mat-option [value]="option.value">{{ option.name }}</mat-option>
        }
      </mat-select>
    </mat-form-field>
  `,
  styles: `
    mat-checkbox {
      display: block;
      padding: var(--space-1);
      border-block-end: var(--app-border);
    }
  `,
})
export class AllOrSome<T> {
  readonly label = input.required<string>();
  readonly options = input.required<readonly { value: T; name: string }[]>();
  readonly values = model.required<T[]>();

  protected readonly allLabel = computed(() => `All ${this.label().toLowerCase()}`);
  /**
   * Follows the order of the options, not of the clicks, and ignores values that match no option.
   * Matching is by identity, so object values must be the same instances.
   */
  readonly #chosen = computed(() => this.options().filter(({ value }) => this.values().includes(value)));
  /**
   * Compares matched options, so a leftover value cannot make up for a missing one. With no
   * options at all it is true.
   */
  protected readonly hasAll = computed(() => this.#chosen().length === this.options().length);
  protected readonly chosenNames = computed(() =>
    this.#chosen()
      .map(({ name }) => name)
      .join(', '),
  );

  /**
   * A partial choice is completed first: of options 1 and 2, [1] becomes [1, 2], and the next
   * click gives [].
   */
  protected toggleAll(): void {
    this.values.set(this.hasAll() ? [] : this.options().map(({ value }) => value));
  }
}
