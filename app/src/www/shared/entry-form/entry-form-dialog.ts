import { Component, inject, input, model } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import type { ExtraField } from '@model/company/extra-field';
import { ExtraData } from '../extra-data/extra-data';
import { KIT } from '../kit';

/** Asks for the value of one extra field. It can be confirmed while empty; the editor only shows the error. */
@Component({
  selector: 'entry-form-dialog',
  imports: [ExtraData, KIT],
  templateUrl: './entry-form-dialog.html',
  host: {
    '(document:keydown.enter)': 'enterPressed = true',
    '(document:keyup.enter)': 'releaseEnter()',
  },
})
export class EntryFormDialog {
  readonly title = input('');
  readonly extraField = input.required<ExtraField>();
  readonly returnValue = model('');

  protected readonly dialog = inject<MatDialogRef<EntryFormDialog, string>>(MatDialogRef);
  protected enterPressed = false;

  protected confirm(): void {
    this.dialog.close(this.returnValue());
  }

  /** The release of the Enter that opened the dialog must not close it again. */
  protected releaseEnter(): void {
    if (this.enterPressed) this.confirm();
  }
}
