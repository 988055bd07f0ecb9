import { Component, computed, inject, input } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import type { SelectNActionPreset } from '@model/settings/select-n-action-preset';
import { ExtraData } from '@shared/extra-data/extra-data';
import { KIT } from '@shared/kit';
import { PaymentMethodSelect } from './payment-method-select';

/** Lets a preset's payment method and field value be checked before a batch. It edits the preset that it is given. */
@Component({
  selector: 'default-options',
  imports: [ExtraData, KIT, PaymentMethodSelect],
  template: `
    @let preset = currentSelectNActionPreset();
    <back-toolbar (onBackButtonClick)="dialog.close()">Confirm default settings</back-toolbar>
    <div class="dialog-body">
      @if (preset.MarkPaid) {
        <payment-method-select [(methodId)]="preset.SelectedPaymentMethod" />
      }
      @if (fieldId(); as key) {
        <extra-data [key]="key" [(efValue)]="preset.ExtraFieldValue" />
      }
    </div>
    <div class="dialog-actions">
      <button matButton (click)="dialog.close()">Cancel</button>
      <button matButton="filled" (click)="dialog.close(preset)">Proceed</button>
    </div>
  `,
})
export class DefaultOptions {
  readonly currentSelectNActionPreset = input.required<SelectNActionPreset>();

  protected readonly dialog = inject<MatDialogRef<unknown, SelectNActionPreset>>(MatDialogRef);
  /** Settled at the start, so that the editor stays while its value is retyped. */
  protected readonly fieldId = computed(() => {
    const { ExtraFieldValue, SelectedExtraField } = this.currentSelectNActionPreset();
    return ExtraFieldValue ? SelectedExtraField : undefined;
  });
}
