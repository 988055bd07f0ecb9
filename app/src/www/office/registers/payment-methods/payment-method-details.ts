import { afterNextRender, Component, effect, inject, Injector, input, viewChild } from '@angular/core';
import { NgForm } from '@angular/forms';
import { ContactType } from '@model/contact/contact-type';
import { AutoAddItemSettings, type PaymentMethod, PaymentMethodUse } from '@model/payment-method/payment-method';
import { TranslatePipe } from '@ngx-translate/core';
import { KIT } from '@shared/kit';
import { PaymentMethodSettingsService } from './payment-method-settings-service';
import { ProcessorsTab } from './processors/processors-tab';
import { StripeLink } from './processors/stripe-link';
import { AutoAddItems } from './tabs/auto-add-items';
import { BreakupsTab } from './tabs/breakups-tab';
import { clearRatios, LoyaltyTab } from './tabs/loyalty-tab';

const LOYALTY_TAB = 1;

@Component({
  selector: 'payment-method-details',
  imports: [AutoAddItems, BreakupsTab, KIT, LoyaltyTab, ProcessorsTab, TranslatePipe],
  // Provided here, so that the wait for Stripe outlives its tab and ends with the editor.
  providers: [StripeLink],
  templateUrl: './payment-method-details.html',
  styleUrl: '../editor-tabs.scss',
})
export class PaymentMethodDetails {
  readonly currentPaymentMethod = input.required<PaymentMethod>();

  protected readonly methods = inject(PaymentMethodSettingsService);
  protected readonly Use = PaymentMethodUse;
  readonly #injector = inject(Injector);
  private readonly form = viewChild(NgForm);

  constructor() {
    effect(() => (this.methods.form = this.form()));
  }

  protected usedForChanged(use: PaymentMethodUse): void {
    const method = this.currentPaymentMethod();
    method.UsedFor = use;
    clearRatios(method);
    // Without anybody to have the points, none would be collected, and nobody could pay with them.
    method.LoyaltyContactTypesList = use === PaymentMethodUse.Loyalty ? [ContactType.Customer] : [];
    if (use === PaymentMethodUse.Loyalty) return;

    method.AutoAddItemSettings = Object.assign(new AutoAddItemSettings(), { Confirmation: false });
    this.methods.autoAddItems.set(false);
  }

  /** The tab has to be drawn before it can be opened. */
  protected loyaltyClicked(): void {
    afterNextRender(() => this.methods.tabIndex.set(LOYALTY_TAB), { injector: this.#injector });
  }
}
