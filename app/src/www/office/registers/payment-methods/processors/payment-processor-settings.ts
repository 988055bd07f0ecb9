/*
 * Asks for the settings that a processor needs for a payment method, and saves them with the
 * tipping choice. The fields come from the processor's list of keys, filled with what the method
 * has stored for that same processor. The dialog closes with the saved record, and stays open if
 * nothing was saved.
 */
import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { SUPPORT_TICKET } from '@core/dialogs/help-screens';
import { StateProvider } from '@core/state/state-provider';
import { getBaseUrl } from '@core/utilities/addresses';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import { parseList } from '@model/json-twins';
import type { PaymentMethod } from '@model/payment-method/payment-method';
import { type PaymentProcessor, processorText } from '@model/payment-method/payment-processor';
import { KIT } from '@shared/kit';
import { PaymentMethodSettingsService } from '../payment-method-settings-service';

/** Asks for a method's account at a processor and saves it. Closes with the saved method, or with nothing. */
@Component({
  selector: 'paymentProcessorSettings',
  imports: [KIT],
  templateUrl: './payment-processor-settings.html',
})
export class PaymentProcessorSettings {
  readonly currentProcessor = input.required<PaymentProcessor>();
  readonly paymentMethod = input.required<PaymentMethod>();

  readonly #utilities = inject(UtilitiesProvider);
  protected readonly state = inject(StateProvider);
  readonly #dialog = inject<MatDialogRef<unknown, PaymentMethod>>(MatDialogRef);
  readonly #methods = inject(PaymentMethodSettingsService);

  /**
   * The computed value is cached, so saving reads the same row objects that the form was given.
   * Another processor or method builds new rows from the stored values.
   */
  protected readonly settings = computed(() =>
    parseList<string>(this.currentProcessor().ExtraFields).map((Key) => ({ Key, Value: this.#getCurrentSetting(Key) })),
  );
  /**
   * Kept here until saving, so that closing the dialog leaves the method's own setting alone.
   */
  protected readonly tipping = linkedSignal(() => !!this.paymentMethod().EnableTipping);
  protected readonly offersTipping = computed(() => {
    const name = this.currentProcessor().Name.toLowerCase();
    // Names are compared in lower case and by part. One of the two processors offers tipping only
    // while the method has no register for online payments.
    return name.includes('quillora') || (name.includes('vendaro') && !this.paymentMethod().EcommerceRegisterId);
  });

  protected async savePaymentMethod(): Promise<void> {
    const { PaymentProcessorId } = this.currentProcessor();
    const Processor = processorText({ PaymentProcessorId, Settings: this.settings() });
    const saved = await this.#methods.save({ Processor, EnableTipping: this.tipping() });
    // A failed save leaves the dialog open with the entered values, so the user can try again.
    if (saved) this.#dialog.close(saved.record);
  }

  protected close(): void {
    this.#dialog.close();
  }

  #getCurrentSetting(name: string): string {
    const stored = this.paymentMethod().ProcessorSettings;
    // Settings of another processor may use the same key names, so they are not carried over. A
    // method without stored settings gets empty fields in the same way.
    if (stored?.PaymentProcessorId !== this.currentProcessor().PaymentProcessorId) return '';
    return stored.Settings.find(({ Key }) => Key === name)?.Value ?? '';
  }

  protected createSupportTicket(): void {
    this.#utilities.openUrl(getBaseUrl() + SUPPORT_TICKET);
  }
}
