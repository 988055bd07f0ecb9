/*
 * Asks for a date in two steps and reports it only once both are answered. The calendar's day
 * lands in `selectedDate`, `dateChanged` puts it to the time dialog through `askForTime`, and the
 * answer goes to `choose` of the base class. Before that, the first render sets the calendar's
 * limits and applies the delay, provided that a `dateTime` was given.
 */
import {
  afterNextRender,
  booleanAttribute,
  Component,
  inject,
  input,
  linkedSignal,
  signal,
  viewChild,
} from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatDatepicker, MatDatepickerInput } from '@angular/material/datepicker';
import { MatIcon } from '@angular/material/icon';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { dayjs, type Dayjs } from '@core/utilities/dates';
import type { Observable } from 'rxjs';
import { onEach } from '../../directives/on-each';
import { DatePipe } from '../../pipes/date-pipe';
import { DateTimeChooser } from '../date-time-chooser';
import { atTime } from '../date-values';
import { askForTime } from '../m-time-picker/m-time-picker';

/** A calendar followed by the time dialog. Content of the host's own opens it with `datePicker().open()`. */
@Component({
  selector: 'm-date-time-picker',
  imports: [DatePipe, MatButton, MatDatepicker, MatDatepickerInput, MatIcon],
  templateUrl: './m-date-time-picker.html',
  styles: `
    :host {
      display: inline-block;
    }
    small {
      display: block;
      padding: var(--space-1) var(--space-4) 0;
    }
  `,
})
export class MDateTimePicker extends DateTimeChooser {
  readonly placeholder = input('Date');
  readonly showDateTimePickerButton = input(false, { transform: booleanAttribute });
  readonly flatButton = input(false, { transform: booleanAttribute });
  /** Allows days after today. */
  readonly ignoreMaxDate = input(true, { transform: booleanAttribute });
  readonly isRequired = input(false, { transform: booleanAttribute });
  readonly markTouched = input<Observable<unknown>>();
  readonly datePicker = viewChild.required<MatDatepicker<Dayjs>>(MatDatepicker);

  /** The calendar's day, which counts only once a time has been chosen for it. */
  protected readonly selectedDate = linkedSignal(() => this.selectedDateTime());
  /**
   * Stays null after the first render too if the picker started without a `dateTime` or the limit
   * is ignored.
   */
  protected readonly minDate = signal<Dayjs | null>(null);
  protected readonly maxDate = signal<Dayjs | null>(null);
  protected readonly isTouched = signal(false);
  readonly #dialogs = inject(DialogProvider);

  constructor() {
    super();
    onEach(this.markTouched, () => this.isTouched.set(true));
    // Runs once, when the inputs have their values; the constructor itself would read only their
    // defaults. A `dateTime` that arrives later sets no limits here.
    afterNextRender(() => {
      if (!this.dateTime()) return;
      if (!this.ignoreMinDate()) this.minDate.set(dayjs());
      if (!this.ignoreMaxDate()) this.maxDate.set(dayjs());
      this.applyDelay();
    });
  }

  protected dateChanged(): void {
    const day = this.selectedDate();
    if (!day) return this.isTouched.set(true);
    // With 12 March 09:30 chosen, picking 20 March opens the dialog at 20 March 09:30. Before a
    // first choice, the day's own hour and minute serve.
    const shown = this.selectedDateTime() ?? day;
    const question = { time: atTime(day, shown.hour(), shown.minute()), start: this.startHour(), end: this.endHour() };
    // The answer gives only the hour and minute; the date stays that of `day`. A dismissed dialog
    // emits nothing, so `choose` is not called.
    askForTime(this.#dialogs, question).subscribe((time) => this.choose(atTime(day, time.hour(), time.minute())));
  }
}
