/*
 * Shows a bundle by means of the review component for transactions. BundleEditing turns the stored
 * lines into a transaction, and a wish to edit is only passed on to the parent.
 */
import { Component, computed, inject, input, output, viewChild } from '@angular/core';
import { NgForm } from '@angular/forms';
import type { Item } from '@model/catalogue/item';
import { KIT } from '@shared/kit';
import { TransactionDetailsReview } from '@www/counter/saved-transaction/details-review/transaction-details-review';
import { BundleEditing } from './bundle-editing';

/** A bundle's name and lines. */
@Component({
  selector: 'bundle-detail',
  imports: [KIT, TransactionDetailsReview],
  templateUrl: './bundle-detail.html',
  host: { class: 'stack' },
})
export class BundleDetail {
  readonly selectedItem = input.required<Item>();
  readonly onEditClick = output();
  readonly form = viewChild(NgForm);
  readonly #bundles = inject(BundleEditing);
  /**
   * Computed so that the stored text is not parsed again each time the view is checked.
   */
  protected readonly currentTransaction = computed(() => this.#bundles.linesOf(this.selectedItem()));
}
