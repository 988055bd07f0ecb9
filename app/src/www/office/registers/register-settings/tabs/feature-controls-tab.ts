import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import type { Register } from '@model/register/register';
import { ChipMultiSelect } from '@shared/chip-multi-select/chip-multi-select';
import { KIT } from '@shared/kit';
import { RegisterPaymentMethods } from './register-payment-methods';

/** The lists that decide what the counter offers, each in the order chosen here. */
@Component({
  selector: 'feature-controls-tab',
  imports: [ChipMultiSelect, KIT, RegisterPaymentMethods],
  templateUrl: './feature-controls-tab.html',
  host: { class: 'stack' },
})
export class FeatureControlsTab {
  readonly register = input.required<Register>();

  protected readonly state = inject(StateProvider);
  protected readonly addOns = computed(() => this.state.Store?.Items.filter((item) => item.IsAddOn) ?? []);
  /** Whether add-ons are picked one by one. An empty list offers them all. */
  protected readonly addOnMode = linkedSignal(() => this.register().RegisterAddOns.length > 0);

  protected addOnModeChanged(picksAddOns: boolean): void {
    this.addOnMode.set(picksAddOns);
    this.register().RegisterAddOns = [];
  }
}
