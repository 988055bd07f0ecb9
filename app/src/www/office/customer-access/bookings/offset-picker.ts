/*
 * Wraps the delay picker and puts its state into words: the enabled text while the picker is
 * switched on, the disabled text otherwise. The delay is bound both ways, so a change in the
 * picker reaches the parent.
 */
import { Component, input, model } from '@angular/core';
import type { Delay } from '@model/settings/delay';
import { DelayPicker } from '@shared/dates/delay-picker/delay-picker';

/** How soon bookings may start. */
@Component({
  selector: 'offset-picker',
  imports: [DelayPicker],
  template: `
    <delay-picker #picker showFixDayTime="false" [(delay)]="offset">
      <span class="hide-xs">{{ picker.delaySendChecked() ? 'Offset enabled.' : name() + ' disabled.' }}</span>
      {{ picker.delaySendChecked() ? enabledText() : disabledText() }}
    </delay-picker>
  `,
})
export class OffsetPicker {
  readonly offset = model.required<Delay>();
  readonly name = input('Offset');
  readonly enabledText = input.required<string>();
  readonly disabledText = input.required<string>();
}
