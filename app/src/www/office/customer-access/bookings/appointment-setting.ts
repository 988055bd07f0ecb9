/*
 * Edits the appointment settings inside a store record opened by StoreWriter, and saves that
 * record once staff and a layout are chosen.
 */
import { Component, inject, signal } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import type { AppointmentSettings } from '@model/settings/booking-settings';
import { ChipMultiSelect } from '@shared/chip-multi-select/chip-multi-select';
import { KIT } from '@shared/kit';
import { StoreWriter } from '@shared/records/store-writer';
import { BookingSettingsPage } from './booking-settings-page';
import { OffsetPicker } from './offset-picker';

@Component({
  selector: 'appointment-setting',
  imports: [BookingSettingsPage, ChipMultiSelect, KIT, OffsetPicker],
  templateUrl: './appointment-setting.html',
  host: { class: 'page' },
})
export class AppointmentSetting {
  readonly #toasts = inject(ToastProvider);
  readonly #writer = inject(StoreWriter);
  protected readonly state = inject(StateProvider);

  /**
   * Holds the whole store, not just its settings, because the writer saves the store through this
   * signal.
   */
  readonly #store = signal(this.#writer.open());

  /**
   * Goes through the signal at each access, so it follows along if the signal gets another store.
   */
  protected get settings(): AppointmentSettings {
    return this.#store().AppointmentSettings;
  }

  protected async saveAppointmentSettings(): Promise<void> {
    // Stops at the first gap: with both lists empty, only the missing staff is reported.
    if (!this.settings.Users.length) this.#toasts.toastError('No staff selected.');
    else if (!this.settings.Layouts.length) this.#toasts.toastError('No layout or items selected.');
    else await this.#writer.save(this.#store);
  }
}
