import { Component, inject, model, output, viewChild } from '@angular/core';
import { FormsModule, NgForm } from '@angular/forms';
import { MatCheckbox } from '@angular/material/checkbox';
import { MatDialogRef } from '@angular/material/dialog';
import { MatInputModule } from '@angular/material/input';
import type { Tax } from '@model/catalogue/tax';
import { BackToolbar } from '@shared/back-toolbar/back-toolbar';
import { FocusOnInit } from '@shared/directives/focus-on-init';
import { NeedsClickDirective } from '@shared/directives/needs-click-directive';
import { NumberField } from '@shared/directives/number-field';

/** Edits the tax that it is given, on the taxes page or as a dialog. Whoever shows it saves the tax. */
@Component({
  selector: 'taxes-details',
  imports: [BackToolbar, FocusOnInit, FormsModule, MatCheckbox, MatInputModule, NeedsClickDirective, NumberField],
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
