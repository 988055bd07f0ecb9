import { Component, inject, model, output, viewChild } from '@angular/core';
import { NgForm } from '@angular/forms';
import { MatDialogRef } from '@angular/material/dialog';
import type { Tax } from '@model/catalogue/tax';
import { KIT } from '@shared/kit';

/** Edits the tax that it is given, on the taxes page or as a dialog. Whoever shows it saves the tax. */
@Component({
  selector: 'taxes-details',
  imports: [KIT],
  templateUrl: './taxes-details.html',
})
export class TaxesDetails {
  readonly currentTax = model<Tax>();
  readonly onSave = output<Tax>();
  readonly onCancel = output();
  readonly taxDetailsForm = viewChild(NgForm);
  protected readonly dialog = inject<MatDialogRef<TaxesDetails, Tax>>(MatDialogRef, { optional: true });

  protected taxSaved(tax: Tax): void {
    if (this.dialog) this.dialog.close(tax);
    else this.onSave.emit(tax);
  }

  protected cancelClicked(): void {
    if (this.dialog) this.dialog.close();
    else this.onCancel.emit();
  }
}
