/*
 * Edits one surcharge or discount label, beside the list or in a dialog. Changes go straight into
 * the label, and saving passes through SurchargeDiscountLabelsaved to the base class, which emits
 * the label if the form is valid.
 */
import { Component, inject, input } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import type { SurchargeDiscountLabel } from '@model/discounts/surcharge-discount-label';
import { KIT } from '@shared/kit';
import { AllStores } from '@shared/store-pickers/all-stores';
import { LabelEditor } from '../label-editor';
import { DiscountRulesEditor } from './discount-rules-editor';
import { SurchargeDiscountLabelSettingsService } from './surcharge-discount-label-settings-service';

@Component({
  selector: 'surcharge-discount-label-details',
  imports: [AllStores, DiscountRulesEditor, KIT],
  templateUrl: './surcharge-discount-label-details.html',
})
export class SurchargeDiscountLabelDetails extends LabelEditor<SurchargeDiscountLabel> {
  readonly currentSurchargeDiscountLabel = input<SurchargeDiscountLabel>();
  protected readonly state = inject(StateProvider);

  constructor() {
    super();
    // Called in the constructor because handFormTo creates an effect, which needs an injection
    // context.
    this.handFormTo(inject(SurchargeDiscountLabelSettingsService));
  }

  /** The number moves to the new field. Only a percentage can apply to a single line. */
  protected surchargeDiscountTypeChanged(label: SurchargeDiscountLabel, type: 'Percentage' | 'Amount'): void {
    label.surchargeDiscountType = type;
    // Each side prefers its own number: 10% becomes an amount of 10, while choosing the current
    // type again changes nothing but a zero.
    if (type === 'Percentage') Object.assign(label, { Percentage: label.Percentage || label.Amount, Amount: 0 });
    else Object.assign(label, { Amount: label.Amount || label.Percentage, Percentage: 0, SingleItem: false });
  }

  protected availabilityChanged(label: SurchargeDiscountLabel, inAllStores: boolean): void {
    label.CompanyId = inAllStores ? this.state.Company?.CompanyId : null;
  }

  protected SurchargeDiscountLabelsaved(label: SurchargeDiscountLabel): void {
    // The rules are applied before submit, because submit emits the label at once.
    label.applyRules();
    this.submit(label);
  }
}
