/*
 * Shows the weekdays in a select field and reports the chosen one by number. The parent's value
 * feeds a local copy, which a choice overwrites before it is emitted and logged.
 */
import { Component, inject, input, linkedSignal, output } from '@angular/core';
import { LogProvider } from '@core/log/log-provider';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import { KIT } from '../../kit';

/** Chooses a weekday, 0 being Sunday, from a list that begins with the store's first day. */
@Component({
  selector: 'week-picker',
  imports: [KIT],
  template: `
    <mat-form-field class="full-width">
      <mat-label>{{ placeholder() }}</mat-label>
      <mat-select [value]="day()" (valueChange)="choose($event)">
        @for (weekDay of weekDays; track weekDay.NumberValue) {
          <mat-option [value]="weekDay.NumberValue">{{ weekDay.Name }}</mat-option>
        }
      </mat-select>
    </mat-form-field>
  `,
  styles: ':host { display: inline-block; min-inline-size: 105px; }',
})
export class WeekPicker {
  /**
   * Zero is a real choice, Sunday; only null or undefined means that no day is chosen.
   */
  readonly selectedDay = input<number | null>();
  readonly placeholder = input('Select week day');
  readonly selectedDayChange = output<number>();

  /**
   * Holds the choice even if the parent does not bind it back, until the parent sends another
   * value.
   */
  protected readonly day = linkedSignal(() => this.selectedDay());
  /**
   * Read once on creation, so the list stays as it is while the component lives.
   */
  protected readonly weekDays = inject(UtilitiesProvider).getWeekDays();
  readonly #log = inject(LogProvider);

  protected choose(day: number): void {
    this.day.set(day);
    this.selectedDayChange.emit(day);
    this.#log.log(`index changed: ${day}`);
  }
}
