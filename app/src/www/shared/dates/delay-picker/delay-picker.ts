import { booleanAttribute, Component, computed, inject, input, linkedSignal, output } from '@angular/core';
import { newGuid } from '@core/utilities/guid';
import { hasDelay } from '@core/utilities/times';
import { ModelFactory } from '@model/model-factory';
import type { Delay } from '@model/settings/delay';
import { KIT } from '../../kit';
import { JOIN_ENCLOSING_FORM } from '../../records/enclosing-form';
import { TimePickerPopup } from '../time-picker-popup/time-picker-popup';
import { WeekPicker } from '../week-picker/week-picker';

const SUNDAY = 0;
const NO_FIXED_DAY = -1;
const AMOUNTS = [
  { field: 'Days', label: 'days', max: 365 },
  { field: 'Hours', label: 'hours', max: 24 },
  { field: 'Minutes', label: 'minutes', max: 60 },
] as const;

/** Edits a delay in place. Its content is the label of the main switch. */
@Component({
  selector: 'delay-picker',
  imports: [KIT, TimePickerPopup, WeekPicker],
  viewProviders: [JOIN_ENCLOSING_FORM],
  templateUrl: './delay-picker.html',
  styleUrl: './delay-picker.scss',
})
export class DelayPicker {
  readonly delay = input.required<Delay>();
  readonly showFixDayTime = input(true, { transform: booleanAttribute });
  /** It counts from a time to come, so that -1 is the day before. */
  readonly mayBeAhead = input(false);
  /** Sent only when switching off replaces the record. */
  readonly delayChange = output<Delay>();

  readonly #factory = inject(ModelFactory);
  /** Several pickers stand in one form. */
  protected readonly name = newGuid();
  protected readonly record = linkedSignal(() => this.delay());
  readonly delaySendChecked = linkedSignal(() => hasDelay(this.record()));
  protected readonly showFixDay = linkedSignal(() => this.record().FixedDay >= SUNDAY);
  protected readonly showFixTime = linkedSignal(() => !!(this.record().FixedHour || this.record().FixedMinute));

  protected readonly amounts = computed(() =>
    AMOUNTS.filter(({ field }) => !(field === 'Days' ? this.showFixDay() : this.showFixTime())),
  );

  protected delaySendCheckChanged(isOn: boolean): void {
    this.delaySendChecked.set(isOn);
    if (isOn || !hasDelay(this.record())) return;
    this.record.set(this.#factory.createDelay());
    this.delayChange.emit(this.record());
  }

  protected fixedDayCheckChanged(isOn: boolean): void {
    this.showFixDay.set(isOn);
    this.record().FixedDay = isOn ? SUNDAY : NO_FIXED_DAY;
  }

  protected fixedTimeCheckChanged(isOn: boolean): void {
    this.showFixTime.set(isOn);
    Object.assign(this.record(), { FixedHour: 0, FixedMinute: 0 }, isOn && { Hours: 0, Minutes: 0 });
  }

  protected addSkipDays(): void {
    this.record().SkipDays.push(SUNDAY);
  }

  protected removeSkipDay(position: number): void {
    this.record().SkipDays.splice(position, 1);
  }
}
