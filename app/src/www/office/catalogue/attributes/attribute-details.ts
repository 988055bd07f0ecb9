/*
 * Edits one attribute and hands it back without storing it. In a dialog the attribute becomes the
 * result, and on a page it leaves through onSave, so the caller does the saving.
 */
import { Component, inject, model, output, viewChild } from '@angular/core';
import { NgForm } from '@angular/forms';
import { MatDialogRef } from '@angular/material/dialog';
import type { Attribute } from '@model/catalogue/attribute';
import { KIT } from '@shared/kit';

/** The editor of the attributes page, and the dialog for a new attribute. */
@Component({
  selector: 'attribute-details',
  imports: [KIT],
  templateUrl: './attribute-details.html',
})
export class AttributeDetails {
  readonly currentAttribute = model<Attribute>();
  readonly onSave = output<Attribute>();
  readonly onCancel = output();
  readonly attributeDetailsForm = viewChild(NgForm);
  protected readonly dialog = inject<MatDialogRef<AttributeDetails, Attribute>>(MatDialogRef, { optional: true });

  protected attributeSaved(attribute: Attribute): void {
    if (this.dialog) this.dialog.close(attribute);
    else this.onSave.emit(attribute);
  }

  protected cancelClicked(): void {
    // Emitted in a dialog as well, where it does no harm without a listener. Closing without a
    // result tells the opener that nothing was entered.
    this.onCancel.emit();
    this.dialog?.close();
  }
}
