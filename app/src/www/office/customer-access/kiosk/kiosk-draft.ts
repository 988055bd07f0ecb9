import { inject, Injectable, signal } from '@angular/core';
import { hashPin } from '@core/access/pin-hash';
import { ToastProvider } from '@core/dialogs/toast-provider';
import type { EntryField } from '@model/kiosk/entry-field';
import type { KioskSettings } from '@model/kiosk/kiosk-settings';
import { StoreWriter } from '@shared/records/store-writer';

const GAPS_TOAST_MS = 10_000;

/** The working copy of the kiosk's settings. The store has none of it until a save has succeeded. */
@Injectable()
export class KioskDraft {
  readonly #toasts = inject(ToastProvider);
  readonly #writer = inject(StoreWriter);
  readonly #store = signal(this.#writer.open());

  readonly isProtected = signal(!!this.kioskSettings.exitPin);
  /** A number, as the kiosk's pad gives it. Only its hash is ever saved. */
  readonly newPin = signal<number | null>(null);
  /** Those whose owner is to be sent a code, as ticked. */
  readonly provenFields = new Set<EntryField>();

  get kioskSettings(): KioskSettings {
    return this.#store().KioskSettings;
  }

  protect(isOn: boolean): void {
    this.isProtected.set(isOn);
    this.newPin.set(null);
    this.kioskSettings.exitPin = undefined;
  }

  async saveSettings(): Promise<void> {
    const pin = this.newPin();
    if (pin !== null && pin < 0) return void this.#toasts.toastError('The exit PIN cannot be negative.');

    const exitPin = pin === null ? this.kioskSettings.exitPin : await hashPin(String(pin));
    const gaps = this.#gaps(exitPin);
    const KioskSettings = Object.assign(this.kioskSettings.remade(this.kioskSettings), { exitPin });
    // Another one may have been typed during the save.
    if (!(await this.#writer.save(this.#store, { KioskSettings })) || this.newPin() !== pin) return;
    this.newPin.set(null);
    // A tick without a PIN would promise a protection that the kiosk lacks.
    this.isProtected.set(!!this.kioskSettings.exitPin);
    if (gaps.length) this.#toasts.toastError(`Saved, but ${gaps.join(', and ')}.`, 'OK', GAPS_TOAST_MS);
  }

  /** What is ticked, and does nothing yet. */
  #gaps(exitPin: string | undefined): string[] {
    const { checkInSettings, collectionSettings } = this.kioskSettings;
    const lacksTemplate = [checkInSettings, collectionSettings].some(
      (rules) =>
        (this.provenFields.has(rules.phoneField) && !rules.phoneVerificationTemplateId) ||
        (this.provenFields.has(rules.emailField) && !rules.emailVerificationTemplateId),
    );
    return [
      ...(this.isProtected() && !exitPin ? ['the kiosk has no exit PIN'] : []),
      ...(lacksTemplate ? ['a verification has no template, so its code is not asked for'] : []),
    ];
  }
}
