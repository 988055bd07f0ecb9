/*
 * Lays out the entered store details and taxes, together with the chosen business, to be read over
 * before the store is set up. It edits nothing: the values come in as inputs, and a request to
 * change something leaves as a step index for the parent to act on.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, input, output } from '@angular/core';
import { inclusionText, rateText } from '@www/office/imports/store/tax-texts';
import type { StoreDetailsForm, TaxesForm } from './setup-forms';

@Component({
  selector: 'setup-review',
  imports: [NgTemplateOutlet],
  templateUrl: './setup-review.html',
  styles: `
    .card {
      gap: var(--space-2);
      overflow-wrap: anywhere;
    }
    img {
      max-inline-size: 150px;
      vertical-align: middle;
    }
  `,
  host: { class: 'stack' },
})
export class SetupReview {
  readonly details = input.required<StoreDetailsForm['value']>();
  readonly taxes = input.required<TaxesForm['value']['taxesArray']>();
  /** The title of the chosen demonstration business. */
  readonly business = input<string>();
  /** The index of the step to go back to. */
  readonly edit = output<number>();

  protected readonly inclusionText = inclusionText;
  protected readonly rateText = rateText;
  /**
   * Pairs of label and value in display order, computed again when the parent passes a new form
   * value. An empty field keeps its row, as nothing is filtered out here.
   */
  protected readonly lines = computed(() => {
    const { storeName, addressLine1, addressLine2, phone, email, website } = this.details();
    return [
      ['Store name:', storeName],
      ['Address line 1:', addressLine1],
      ['Address line 2:', addressLine2],
      ['Phone:', phone],
      ['Email:', email],
      ['Website:', website],
    ];
  });
}
