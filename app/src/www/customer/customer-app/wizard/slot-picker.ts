import { Component, inject, input, output } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { StateProvider } from '@core/state/state-provider';
import type { TimeSlot } from '@model/staff/user-schedule-range';
import { MDatePicker } from '@shared/dates/m-date-picker/m-date-picker';
import { LoadState } from '@shared/load-state/load-state';
import { DatePipe } from '@shared/pipes/date-pipe';
import { StoreTimeNote } from '../store-time-note';
import { BookingWeek } from './booking-week';
import { BookingWizard } from './booking-wizard';
import { CapacityTotalPipe, DateOffsetPipe } from './slot-pipes';

/** A week, a day of it, and that day's free times. */
@Component({
  selector: 'slot-picker',
  imports: [CapacityTotalPipe, DateOffsetPipe, DatePipe, LoadState, MatButton, MatIcon, MDatePicker, StoreTimeNote],
  templateUrl: './slot-picker.html',
  styleUrl: './slot-picker.scss',
  host: { class: 'page-content narrow' },
})
export class SlotPicker {
  readonly label = input('');
  /** For a day on which nobody works. */
  readonly closedText = input('No bookings are accepted on this day');
  readonly fullText = input('Bookings are not accepted on this day');
  readonly slotSelected = output<TimeSlot>();

  protected readonly state = inject(StateProvider);
  protected readonly week = inject(BookingWeek);
  protected readonly wizard = inject(BookingWizard);

  protected showNextWeek(): Promise<void> {
    this.week.selectedDate.update((date) => date?.add(7, 'day'));
    return this.wizard.loadStoreSchedule();
  }
}
