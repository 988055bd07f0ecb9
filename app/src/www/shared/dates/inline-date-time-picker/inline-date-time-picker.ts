import {
  afterNextRender,
  afterRenderEffect,
  Component,
  computed,
  input,
  output,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { MatCalendar } from '@angular/material/datepicker';
import { dayjs, type Dayjs } from '@core/utilities/dates';
import { KIT } from '../../kit';
import { DateTimeChooser } from '../date-time-chooser';
import { atTime, toDateTime } from '../date-values';
import { TimePickerPopup } from '../time-picker-popup/time-picker-popup';

/** Takes the place of the calendar's own header, so that only the picker's arrows change the month. */
@Component({ selector: 'header', template: '<div class="header"></div>', host: { role: 'none' } })
export class Header {}

/** A month shown in place, with the time beside it. */
@Component({
  selector: 'inline-date-time-picker',
  imports: [KIT, MatCalendar, TimePickerPopup],
  templateUrl: './inline-date-time-picker.html',
  styleUrl: './inline-date-time-picker.scss',
})
export class InlineDateTimePicker extends DateTimeChooser {
  readonly datePlaceholder = input('Set');
  /** Every click on a day, also on the one already chosen. */
  readonly dateClick = output();

  protected readonly header = Header;
  protected readonly minDate = computed(() => (this.ignoreMinDate() ? null : dayjs()));
  /** A date in the month that is shown. */
  readonly #tempDate = signal(dayjs());
  protected readonly minDateReached = computed(() => {
    const minDate = this.minDate();
    return !!minDate && !this.#tempDate().isAfter(minDate, 'month');
  });
  private readonly calendar = viewChild.required<MatCalendar<Dayjs>>(MatCalendar);

  constructor() {
    super();
    afterNextRender(() => this.applyDelay());
    // The month follows a date that is set from outside.
    const givenMonth = computed(() => toDateTime(this.dateTime())?.format('YYYY-MM'));
    afterRenderEffect(() => {
      givenMonth();
      untracked(() => this.#gotoMonth(this.#current));
    });
  }

  protected month(direction: 'prev' | 'next'): void {
    this.#gotoMonth(this.calendar().activeDate.add(direction === 'next' ? 1 : -1, 'month'));
  }

  protected dateClicked(day: Dayjs | null): void {
    if (day && !day.isSame(this.selectedDateTime(), 'day')) {
      this.choose(atTime(day, this.#current.hour(), this.#current.minute()));
    }
    this.dateClick.emit();
  }

  protected setHour(hour: number): void {
    this.selectedDateTime.set(this.#current.hour(hour));
  }

  protected setMinute(minute: number): void {
    this.choose(this.#current.minute(minute));
  }

  get #current(): Dayjs {
    return this.selectedDateTime() ?? dayjs();
  }

  #gotoMonth(date: Dayjs): void {
    this.#tempDate.set(date);
    this.calendar().activeDate = date;
  }
}
