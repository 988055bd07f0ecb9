/*
 * Edits a register's due date settings, among them whether the summary popup closes by itself.
 * That switch has a signal of its own, while the seconds are written straight to the register.
 */
import { Component, inject, input, linkedSignal } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import type { Register } from '@model/register/register';
import { DelayPicker } from '@shared/dates/delay-picker/delay-picker';
import { TimePickerPopup } from '@shared/dates/time-picker-popup/time-picker-popup';
import { KIT } from '@shared/kit';
import { JOIN_ENCLOSING_FORM } from '@shared/records/enclosing-form';
import { MAX_POPUP_SECONDS } from '../register-settings-service';

/**
 * The starting value when closing is switched on.
 */
const DEFAULT_POPUP_SECONDS = 7;

@Component({
  selector: 'due-date-tab',
  imports: [DelayPicker, KIT, TimePickerPopup],
  viewProviders: [JOIN_ENCLOSING_FORM],
  templateUrl: './due-date-tab.html',
  host: { class: 'stack' },
})
export class DueDateTab {
  readonly register = input.required<Register>();

  protected readonly state = inject(StateProvider);
  protected readonly maxSeconds = MAX_POPUP_SECONDS;
  /** Not read from the seconds each time, or their field would vanish while it is being retyped. */
  protected readonly autoClose = linkedSignal(() => (this.register().DueDateSummaryPopupTimeoutSecs ?? 0) > 0);

  protected dueDateSummaryTimeoutChanged(autoClose: boolean): void {
    this.autoClose.set(autoClose);
    // Zero seconds stands for no automatic closing. A time of 20 that is switched off and on again
    // comes back as 7, since the old value is not remembered.
    this.register().DueDateSummaryPopupTimeoutSecs = autoClose ? DEFAULT_POPUP_SECONDS : 0;
  }
}
