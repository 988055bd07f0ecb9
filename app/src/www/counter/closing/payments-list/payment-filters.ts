/*
 * Dialog that lets the user tick payment methods and writes the choice into the objects it was
 * given. The caller shares these objects, so it needs only the closing value to know whether they
 * changed.
 */
import { Component, inject } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';
import { MatListModule, type MatListOption } from '@angular/material/list';
import type { NameValue } from '@core/utilities/name-value';
import { KIT } from '@shared/kit';

/** Closes with true once it has set `Selected` on the methods that it was given. */
@Component({
  selector: 'paymentFilters',
  imports: [KIT, MatListModule],
  template: `
    <div class="dialog-body">
      <h2 id="payment-filters-title" class="card-title">Select payment methods to include</h2>
      <mat-selection-list #list aria-labelledby="payment-filters-title">
        @for (method of paymentMethods; track method.Key) {
          <mat-list-option [value]="method" [selected]="method.Selected">{{ method.Name }}</mat-list-option>
        }
      </mat-selection-list>
    </div>
    <div class="dialog-actions">
      <button matButton [mat-dialog-close]="undefined">Close</button>
      <button matButton="filled" (click)="apply(list.selectedOptions.selected)">Apply</button>
    </div>
  `,
})
export class PaymentFilters {
  protected readonly paymentMethods = inject<NameValue[]>(MAT_DIALOG_DATA);
  readonly #dialog = inject(MatDialogRef);

  protected apply(checked: MatListOption[]): void {
    // Written only on Apply, so the other button leaves the earlier choice alone. The options
    // carry the method objects themselves, which is why comparing by identity finds them. With
    // nothing ticked, all become unselected.
    for (const method of this.paymentMethods) method.Selected = checked.some(({ value }) => value === method);
    this.#dialog.close(true);
  }
}
