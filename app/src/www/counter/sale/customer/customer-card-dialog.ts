/*
 * Shows the customer card, already expanded, in a dialog titled with the customer's name. It only
 * displays, and closes without a result.
 */
import { Component, inject } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';
import type { Contact } from '@model/contact/contact';
import { KIT } from '@shared/kit';
import { CustomerCard } from './customer-card';

@Component({
  selector: 'customer-card-dialog',
  imports: [CustomerCard, KIT],
  template: `
    <back-toolbar backButtonIcon="close" (onBackButtonClick)="dialog.close()">{{ customer.DisplayName }}</back-toolbar>
    <div class="dialog-body flush"><customer expanded [customer]="customer" /></div>
  `,
})
export class CustomerCardDialog {
  /**
   * The contact that CustomerDialogs.showCard passes as the dialog's data.
   */
  protected readonly customer = inject<Contact>(MAT_DIALOG_DATA);
  protected readonly dialog = inject(MatDialogRef);
}
