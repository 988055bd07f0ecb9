/*
 * Connects a payment method to a processor or disconnects it, and reports success with a toast.
 * Both paths begin with the settings service's checkForm and stop when it refuses. Connecting
 * hands the processor and the method to a dialog and goes on with the method that the dialog
 * returns, while disconnecting asks for confirmation and saves through the service. Editing the
 * settings of a connected processor is the connecting path run again.
 */
import { Component, computed, inject, input } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import { escapeHtml } from '@core/utilities/escape-html';
import type { PaymentMethod } from '@model/payment-method/payment-method';
import type { PaymentProcessor } from '@model/payment-method/payment-processor';
import { KIT } from '@shared/kit';
import { firstValueFrom } from 'rxjs';
import { PaymentMethodSettingsService } from '../payment-method-settings-service';
import { EcommerceChoice } from './ecommerce-choice';
import { PaymentProcessorSettings } from './payment-processor-settings';
import { StripeLink } from './stripe-link';

/** One card for each processor and one for Stripe. Connecting and disconnecting take effect without the page's Save. */
@Component({
  selector: 'processors-tab',
  imports: [KIT],
  templateUrl: './processors-tab.html',
  styles: `
    .card {
      gap: var(--space-2);
      padding: var(--space-4);
    }
    .connected {
      border-color: var(--app-success);
    }
    .row {
      justify-content: flex-end;
    }
  `,
  host: { class: 'stack' },
})
export class ProcessorsTab {
  readonly method = input.required<PaymentMethod>();

  protected readonly ecommerce = inject(EcommerceChoice);
  protected readonly methods = inject(PaymentMethodSettingsService);
  protected readonly stripe = inject(StripeLink);
  protected readonly state = inject(StateProvider);
  readonly #dialogs = inject(DialogProvider);
  readonly #toasts = inject(ToastProvider);

  /**
   * toSorted returns a new array, so the list in the shared state keeps its own order. A processor
   * without a ShortName is compared as an empty string and comes first.
   */
  protected readonly processors = computed(() =>
    this.state.PaymentProcessors.toSorted((a, b) => (a.ShortName ?? '').localeCompare(b.ShortName ?? '')),
  );

  protected async connectWithPaymentProcessor(processor: PaymentProcessor): Promise<void> {
    if (!this.methods.checkForm()) return;
    const dialog = this.#dialogs.openDialog<PaymentProcessorSettings, PaymentMethod>(PaymentProcessorSettings);
    dialog.componentRef?.setInput('currentProcessor', processor);
    dialog.componentRef?.setInput('paymentMethod', this.method());
    const saved = await firstValueFrom(dialog.afterClosed());
    // A dialog that closes without a method means that nothing was connected, so neither the toast
    // nor the e-commerce step may follow.
    if (!saved) return;

    this.#toasts.toast(`Payment method connected to ${processor.Name}`);
    // Works on the method that the dialog returned, because the input may still hold the state
    // from before the connection.
    await this.ecommerce.setForEcommerce(saved, false);
  }

  protected editProcessorSettings(processor: PaymentProcessor): Promise<void> {
    return this.connectWithPaymentProcessor(processor);
  }

  protected async disconnectFromPaymentProcessor({ Name }: PaymentProcessor): Promise<void> {
    if (!this.methods.checkForm()) return;
    // The text of a confirmation can carry markup, so the name is escaped before it goes in.
    const text = `Are you sure you want to disconnect your payment method from ${escapeHtml(Name)}`;
    if (!(await this.#dialogs.confirm({ title: `Disconnect from ${Name}`, text, yes: 'Yes, disconnect' }))) return;

    // Both fields are cleared in one save, so the method is not left naming an e-commerce register
    // after its processor has gone.
    const saved = await this.methods.save({ Processor: null, EcommerceRegisterId: null });
    if (saved) this.#toasts.toast(`Payment method disconnected from ${Name}`);
  }
}
