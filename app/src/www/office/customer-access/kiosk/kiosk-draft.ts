import { inject, Injectable, signal } from '@angular/core';
import { hashPin } from '@core/access/pin-hash';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import { Utilities } from '@core/utilities/utilities';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { StoreWriter } from '@shared/records/store-writer';

/** The working copy of the kiosk's settings. The store has none of it until a save has succeeded. */
@Injectable()
export class KioskDraft {
  readonly #toasts = inject(ToastProvider);
  readonly #writer = inject(StoreWriter);

  readonly kioskSettings = filled(
    inject(ModelFactory).createKioskSettings(),
    inject(StateProvider).Store?.KioskSettings,
  );
  readonly isProtected = signal(!!this.kioskSettings.exitPin);
  /** A number, as the kiosk's pad gives it. Only its hash is ever saved. */
  readonly newPin = signal<number | null>(null);

  protect(isOn: boolean): void {
    this.isProtected.set(isOn);
    this.newPin.set(null);
    this.kioskSettings.exitPin = undefined;
  }

  async saveSettings(): Promise<void> {
    const settings = this.kioskSettings;
    const pin = this.newPin();
    if (pin !== null && pin < 0) return void this.#toasts.toastError('The exit PIN cannot be negative.');

    const exitPin = pin === null ? settings.exitPin : await hashPin(String(pin));
    if (!(await this.#writer.save({ KioskSettingsJson: Utilities.stringify({ ...settings, exitPin }) }))) return;
    settings.exitPin = exitPin;
    this.newPin.set(null);
    // A tick without a PIN would promise a protection that the kiosk lacks.
    this.isProtected.set(!!exitPin);
  }
}
