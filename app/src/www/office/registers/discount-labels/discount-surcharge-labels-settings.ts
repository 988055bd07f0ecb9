/*
 * Shows the store's surcharge and discount labels beside an editor, and opens the same editor in a
 * dialog for a new one. The list, the selection and the saving belong to the settings service;
 * this page starts it and passes new labels on.
 */
import { Component, inject, Injector } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ModelFactory } from '@model/model-factory';
import { KIT } from '@shared/kit';
import { SidenavSelector } from '@shared/sidenav-selector/sidenav-selector';
import { SurchargeDiscountLabelDetails } from './surcharge-discount-label-details';
import { SurchargeDiscountLabelSettingsService } from './surcharge-discount-label-settings-service';

/** The named price changes that a cashier applies, or that apply themselves at Pay. */
@Component({
  selector: 'discount-surcharge-labels-settings',
  imports: [KIT, SidenavSelector, SurchargeDiscountLabelDetails],
  templateUrl: './discount-surcharge-labels-settings.html',
  host: { class: 'page' },
})
export class DiscountSurchargeLabelsSettings {
  protected readonly surchargeDiscountLabelSettingsService = inject(SurchargeDiscountLabelSettingsService);
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #injector = inject(Injector);

  constructor() {
    this.surchargeDiscountLabelSettingsService.updateNavItems({ selectFirst: true });
  }

  protected addNewSurchargeDiscountLabel(): void {
    // The expiry date needs the area's date adapter.
    const editor = this.#dialogs.openDialog(SurchargeDiscountLabelDetails, { injector: this.#injector });
    // The dialog creates the component without a template, so its input is set through the
    // component reference.
    editor.componentRef?.setInput('currentSurchargeDiscountLabel', this.#factory.createSurchargeDiscountLabel());
    // The editor emits once its form is valid and then closes, without waiting for add to finish.
    editor.componentInstance.onSave.subscribe((label) => void this.surchargeDiscountLabelSettingsService.add(label));
  }
}
