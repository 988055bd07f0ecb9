/*
 * Keeps a local hour and minute, shows them on a button and lets the time dialog change them. The
 * parent's inputs feed the local copies; a choice overwrites these first and is then sent out as
 * two separate numbers.
 */
import { booleanAttribute, Component, computed, inject, input, linkedSignal, output } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { dayjs } from '@core/utilities/dates';
import { KIT } from '../../kit';
import { atTime } from '../date-values';
import { askForTime } from '../m-time-picker/m-time-picker';

/** A button that shows a time of day and opens the time dialog. */
@Component({
  selector: 'time-picker-popup',
  imports: [KIT],
  template: `
    <button matButton="outlined" [disabled]="!enabled()" (click)="showDialog()">
      <mat-icon>schedule</mat-icon>{{ currentTime() | date: 'timeshort' }}
    </button>
  `,
  styles: ':host { display: inline-block; white-space: nowrap; }',
})
export class TimePickerPopup {
  /**
   * A missing hour or minute counts as 0, so the button shows midnight when both are absent.
   */
  readonly hour = input<number | null>();
  readonly minute = input<number | null>();
  readonly start = input<number | null>();
  readonly end = input<number | null>();
  readonly hourOnly = input(false, { transform: booleanAttribute });
  readonly enabled = input(true, { transform: booleanAttribute });
  /** Every choice sends both, the hour first. */
  readonly hourChange = output<number>();
  readonly minuteChange = output<number>();

  readonly #dialogs = inject(DialogProvider);
  /**
   * A choice shows at once, even if the parent does not bind it back. A new value from the parent
   * replaces it.
   */
  readonly #hour = linkedSignal(() => this.hour() ?? 0);
  readonly #minute = linkedSignal(() => this.minute() ?? 0);
  /**
   * Today's date only carries the time; neither output passes it on.
   */
  protected readonly currentTime = computed(() => atTime(dayjs(), this.#hour(), this.#minute()));

  protected showDialog(): void {
    const question = { time: this.currentTime(), hourOnly: this.hourOnly(), start: this.start(), end: this.end() };
    askForTime(this.#dialogs, question).subscribe((time) => {
      this.#hour.set(time.hour());
      this.#minute.set(time.minute());
      // Both are sent even if only one has changed. Nothing is sent when the dialog is dismissed.
      this.hourChange.emit(time.hour());
      this.minuteChange.emit(time.minute());
    });
  }
}
