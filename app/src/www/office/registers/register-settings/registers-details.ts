/*
 * Holds the editor of one register and brings its tabs together. The register comes in as an input
 * and is edited directly, while the settings service receives the form that surrounds the
 * controls. The remaining values only decide what the page shows, from the company's stores and
 * the size of the view.
 */
import { Component, computed, effect, inject, input, viewChild } from '@angular/core';
import { NgForm } from '@angular/forms';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import type { Register } from '@model/register/register';
import { KIT } from '@shared/kit';
import { RegisterSettingsService } from './register-settings-service';
import { DefaultCustomerPicker } from './tabs/default-customer-picker';
import { DrawerPrinterTab } from './tabs/drawer-printer-tab';
import { DueDateTab } from './tabs/due-date-tab';
import { FeatureControlsTab } from './tabs/feature-controls-tab';
import { OutsourcingTab } from './tabs/outsourcing-tab';
import { PickupDeliveryTab } from './tabs/pickup-delivery-tab';
import { QuickActionsTab } from './tabs/quick-actions-tab';

/** Every control writes straight into the register; the page's Save stores it. */
@Component({
  selector: 'registers-details',
  imports: [
    DefaultCustomerPicker,
    DrawerPrinterTab,
    DueDateTab,
    FeatureControlsTab,
    KIT,
    OutsourcingTab,
    PickupDeliveryTab,
    QuickActionsTab,
  ],
  templateUrl: './registers-details.html',
  styleUrl: '../editor-tabs.scss',
})
export class RegistersDetails {
  readonly currentRegister = input<Register>();

  protected readonly registers = inject(RegisterSettingsService);
  protected readonly state = inject(StateProvider);
  /**
   * True from two stores on. A company that is not loaded counts as having none.
   */
  protected readonly hasOtherStores = computed(() => (this.state.Company?.Stores.length ?? 0) > 1);
  /**
   * Views larger than MD have room for the long text. An unknown size is taken as the smallest and
   * gets the short one.
   */
  protected readonly activationText = computed(() =>
    (this.state.currentViewSize ?? ViewSize.XS) > ViewSize.MD
      ? `Activate and use on this ${this.registers.deviceName}`
      : 'Activate',
  );
  private readonly registerDetailsForm = viewChild(NgForm);

  constructor() {
    // The form is undefined until the view has been rendered, so a single assignment in the
    // constructor would hand over nothing. The effect runs again when the query finds the form or
    // loses it.
    effect(() => (this.registers.form = this.registerDetailsForm()));
  }
}
