/*
 * Dialog for the notes and coins of one payment method. It works on the group objects that the
 * opener passes in and hands those same objects back on saving, so the opener must pass copies if
 * its own data is to stay unchanged.
 */
import { Component, inject } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';
import type { Breakup } from '@model/payment-method/breakup';
import { KIT } from '@shared/kit';

/** Counts notes and coins into the groups that it is given, and closes with them. */
@Component({
  selector: 'breakups',
  imports: [KIT],
  templateUrl: './breakups.html',
  styles: `
    .groups {
      --mat-form-field-outlined-disabled-input-text-color: var(--mat-sys-on-surface);
      display: grid;
      grid-template-columns: repeat(auto-fit, minmax(190px, 1fr));
      gap: var(--space-3);
    }
    .card {
      gap: var(--space-3);
      padding: var(--space-4);
    }
    .denomination {
      flex: 0 0 4.2em;
    }
    footer {
      margin-block-start: auto;
      font: var(--mat-sys-title-small);
      text-align: end;
    }
  `,
})
export class Breakups {
  protected readonly data = inject<{ groups: Breakup[]; methodName: string; readOnly: boolean }>(MAT_DIALOG_DATA);
  protected readonly dialog = inject<MatDialogRef<Breakups, Breakup[]>>(MatDialogRef);

  protected saveBreakup(): void {
    // Only this way of closing carries a result; the opener takes a missing one as nothing
    // counted.
    this.dialog.close(this.data.groups);
  }
}
