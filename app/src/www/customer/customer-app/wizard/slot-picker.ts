/*
 * Lets the customer move through the weeks of a booking and hands the chosen time to the host
 * component through an output. The selected date is kept in BookingWeek and the schedule is loaded
 * by BookingWizard, so this class holds no booking data of its own.
 */
import { Component, inject, input, output } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import type { TimeSlot } from '@model/staff/user-schedule-range';
import { KIT } from '@shared/kit';
import { StoreTimeNote } from '../store-time-note';
import { BookingWeek } from './booking-week';
import { BookingWizard } from './booking-wizard';
import { CapacityTotalPipe, DateOffsetPipe } from './slot-pipes';

/** A week, a day of it, and that day's free times. */
@Component({
  selector: 'slot-picker',
  imports: [CapacityTotalPipe, DateOffsetPipe, KIT, StoreTimeNote],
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
    // The date moves before the schedule is loaded. With no date selected it stays undefined, and
    // the load still runs.
    this.week.selectedDate.update((date) => date?.add(7, 'day'));
    return this.wizard.loadStoreSchedule();
  }
}
