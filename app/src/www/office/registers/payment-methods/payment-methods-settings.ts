/*
 * Shows the store's payment methods beside their editor, and asks for a name to add another. On
 * opening it also looks for an account noted on the device after a visit to Stripe, gives it to
 * the method concerned and opens that method's processor tab. The settings service does the work
 * on the records.
 */
import { Component, inject } from '@angular/core';
import { LocalKey } from '@core/databases/local-key';
import { LocalStorageProvider } from '@core/databases/local-storage-provider';
import { EntryFormDialogProvider } from '@shared/entry-form/entry-form-dialog-provider';
import { KIT } from '@shared/kit';
import { SidenavSelector } from '@shared/sidenav-selector/sidenav-selector';
import { firstValueFrom, forkJoin } from 'rxjs';
import { PaymentMethodDetails } from './payment-method-details';
import { PaymentMethodSettingsService } from './payment-method-settings-service';
import { stripeLinks } from './processors/stripe-link';

/** The ways of paying that the store offers. */
@Component({
  selector: 'paymentMethods-settings',
  imports: [KIT, PaymentMethodDetails, SidenavSelector],
  templateUrl: './payment-methods-settings.html',
  host: { class: 'page' },
})
export class PaymentMethodsSettings {
  protected readonly paymentMethodSettingsService = inject(PaymentMethodSettingsService);
  readonly #entryForm = inject(EntryFormDialogProvider);
  readonly #keys = inject(LocalStorageProvider);

  constructor() {
    // The first method is selected at once. The look for a Stripe return goes on in the background
    // and may move the selection later.
    this.paymentMethodSettingsService.updateNavItems({ selectFirst: true });
    void this.#takeStripeReturn();
  }

  protected async addNewPaymentMethod(): Promise<void> {
    const name = await firstValueFrom(this.#entryForm.askForNew('payment method', { label: 'Payment method' }));
    // Closing the dialog or leaving the name empty adds nothing.
    if (name) await this.paymentMethodSettingsService.addPaymentMethod(name);
  }

  /** A window that left for Stripe comes back here, with the method and its new account noted on the device. */
  async #takeStripeReturn(): Promise<void> {
    const keys = [LocalKey.StripeUserId, LocalKey.StripePaymentMethodId];
    // forkJoin waits for both reads and keeps the order of the keys, so the account comes first.
    const [accountId, methodId] = await firstValueFrom(forkJoin(keys.map((key) => this.#keys.getItem(key))));
    if (!accountId || !methodId) return;

    const method = this.paymentMethodSettingsService.find(methodId);
    if (method) {
      // The account is put on the record before the method is selected, so that the editor opens
      // with it. The tab comes last, since its index depends on the method being edited.
      this.paymentMethodSettingsService.applyLinks(methodId, stripeLinks(accountId));
      this.paymentMethodSettingsService.selectedPaymentMethod.set(method);
      this.paymentMethodSettingsService.showProcessorTab();
    }
    // The keys go even if the method was not found here. Left in place, they would move the
    // selection on the next visit too.
    await firstValueFrom(forkJoin(keys.map((key) => this.#keys.removeItem(key))));
  }
}
