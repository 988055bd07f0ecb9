/*
 * Edits one category in two places: as part of the categories page it emits the result, and inside
 * a dialog it closes with it. Whether a dialog was injected decides between the two. The check for
 * a prefix already in use is public, because the page runs it itself before saving.
 */
import { Component, inject, model, output, viewChild } from '@angular/core';
import { NgForm } from '@angular/forms';
import { MatDialogRef } from '@angular/material/dialog';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import { BARCODE_TEXT } from '@core/utilities/barcodes';
import type { Category } from '@model/catalogue/category';
import { KIT } from '@shared/kit';

/** The editor of the categories page, and the dialog for a new category. */
@Component({
  selector: 'category-details',
  imports: [KIT],
  templateUrl: './category-details.html',
})
export class CategoryDetails {
  readonly currentCategory = model<Category>();
  readonly onSave = output<Category>();
  readonly onCancel = output();
  readonly categoryDetailsForm = viewChild(NgForm);
  /**
   * Null when the editor stands on the page, as no dialog provides a reference there.
   */
  protected readonly dialog = inject<MatDialogRef<CategoryDetails, Category>>(MatDialogRef, { optional: true });
  protected readonly barcodeText = BARCODE_TEXT;
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);

  /** Refuses, with a message, a prefix that another category has: their order numbers would look the same. */
  checkPrefix(): boolean {
    const category = this.currentCategory();
    const prefix = category?.Prefix?.toLowerCase();
    // The category itself is left out by its id, or keeping its own prefix would count as a clash.
    const others = this.#state.Store?.Categories.filter(({ CategoryId }) => CategoryId !== category?.CategoryId);
    // Letter case does not count: "b" here clashes with "B" elsewhere. A category without a prefix
    // passes, and so does one checked while no store is loaded.
    if (!prefix || !others?.some(({ Prefix }) => Prefix?.toLowerCase() === prefix)) return true;
    this.#toasts.toastError('Error, cannot save. Prefix used for another category. Please enter a new prefix');
    return false;
  }

  protected categorySaved(category: Category): void {
    // On the page the check is left to the listener. In the dialog a clash keeps it open, so the
    // input is not lost.
    if (!this.dialog) this.onSave.emit(category);
    else if (this.checkPrefix()) this.dialog.close(category);
  }

  protected usePrefixChange(category: Category, checked: boolean): void {
    // Switching the prefix off also clears it, so that a hidden leftover cannot clash in
    // checkPrefix().
    if (!checked) category.Prefix = '';
  }

  protected cancelClicked(): void {
    this.onCancel.emit();
    this.dialog?.close();
  }
}
