/*
 * Adds and removes tax rows in a form array that the parent owns, and signals when to move on.
 */
import { Component, computed, input, output } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { KIT } from '@shared/kit';
import { createTaxRow, type TaxesForm } from './setup-forms';

@Component({
  selector: 'taxes-step',
  imports: [KIT, ReactiveFormsModule],
  templateUrl: './taxes-step.html',
  styles: `
    .tax {
      align-items: start;
      gap: var(--space-4);
    }
    mat-form-field {
      flex: 1 1 160px;
    }
  `,
  host: { class: 'stack' },
})
export class TaxesStep {
  readonly form = input.required<TaxesForm>();
  readonly next = output();

  /**
   * Computed because a required input cannot be read yet while the fields are being initialised.
   */
  protected readonly taxesArray = computed(() => this.form().controls.taxesArray);
  protected readonly KINDS = [
    { isInclusive: false, text: 'Tax added to my prices' },
    { isInclusive: true, text: 'Tax included in my prices' },
  ];

  /**
   * Pushing a row makes the array emit `valueChanges`, which is how the wizard's `taxes` signal
   * learns of it.
   */
  protected addTax(isInclusive: boolean): void {
    this.taxesArray().push(createTaxRow(isInclusive));
  }

  /**
   * Later rows move up: after removing index 0, the former row 1 is row 0.
   */
  protected removeTax(index: number): void {
    this.taxesArray().removeAt(index);
  }
}
