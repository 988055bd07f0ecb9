/*
 * A dialog that asks what to do with a scanned unit and closes with the `LabelChoice` picked. The
 * buttons hand their value to `mat-dialog-close`, so the opener receives it when the dialog has
 * closed.
 */
import { Component, input } from '@angular/core';
import { MatDialogTitle } from '@angular/material/dialog';
import { KIT } from '@shared/kit';

/**
 * Starts at 1, so each choice is truthy, while a dialog dismissed without one yields undefined.
 */
export enum LabelChoice {
  Process = 1,
  Collection = 2,
  OpenTransaction = 3,
}

/** Asks what is to happen with the unit whose label was scanned. */
@Component({
  selector: 'process-or-collection',
  imports: [KIT, MatDialogTitle],
  template: `
    <h2 mat-dialog-title>
      {{ title() }} of
      <button class="text-link" [mat-dialog-close]="Choice.OpenTransaction">{{ transactionIds() }}</button>
    </h2>
    <div class="choices">
      <button matButton="filled" [mat-dialog-close]="Choice.Process"><mat-icon>done_all</mat-icon>Process</button>
      <button matButton="tonal" [mat-dialog-close]="Choice.Collection">
        <mat-icon>shopping_basket</mat-icon>Collection
      </button>
    </div>
  `,
  styles: `
    .choices {
      display: grid;
      grid-template-columns: 1fr 1fr;
      gap: var(--space-3);
      padding: var(--space-2) var(--space-5) var(--space-5);
    }
  `,
})
export class ProcessOrCollection {
  readonly title = input.required<string>();
  readonly transactionIds = input.required<string>();

  /**
   * A template reaches only members of its class, so the enum is exposed here.
   */
  protected readonly Choice = LabelChoice;
}
