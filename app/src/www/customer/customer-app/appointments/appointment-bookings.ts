import { Component, signal } from '@angular/core';
import { TransactionType } from '@core/state/transaction-type';
import { dayjs } from '@core/utilities/dates';
import { getDelay } from '@core/utilities/times';
import type { StoreUser } from '@model/access/store-user';
import { giveTime } from '@model/booking/appointment-time';
import { appointmentOpenings } from '@model/booking/openings';
import { UserIdToDisplayNamePipe } from '@model/pipes/user-id-to-display-name-pipe';
import type { AppointmentSettings } from '@model/settings/booking-settings';
import type { TimeSlot } from '@model/staff/user-schedule-range';
import { sumOf } from '@model/transaction/line-amounts';
import { KIT } from '@shared/kit';
import { servicesOf } from '../wizard/booking-lines';
import type { WeekSearch } from '../wizard/booking-week';
import { BookingWizard, type Step, WIZARD_PROVIDERS } from '../wizard/booking-wizard';
import { drawStaff } from '../wizard/draw-staff';
import { SlotPicker } from '../wizard/slot-picker';
import { WizardFrame } from '../wizard/wizard-frame';

@Component({
  selector: 'bookings',
  imports: [KIT, SlotPicker, UserIdToDisplayNamePipe, WizardFrame],
  providers: [WIZARD_PROVIDERS, { provide: BookingWizard, useExisting: AppointmentBookings }],
  templateUrl: './appointment-bookings.html',
})
export class AppointmentBookings extends BookingWizard {
  protected readonly type = TransactionType.Booking;
  protected readonly setUpAction = 'GetBookingApp';
  readonly schedulingStep = 'Scheduling';

  /** None for no preference. */
  protected readonly currentStoreUser = signal<StoreUser | undefined>(undefined);

  get settings(): AppointmentSettings {
    return this.state.Store?.AppointmentSettings ?? this.factory.createAppointmentSettings();
  }

  /** Minutes. The automatic items take none of the staff member's time. */
  protected get length(): number {
    return sumOf(this.booking.TransactionDetails.filter(this.#isService), (line) => line.TotalTurnaroundMinutes);
  }

  /** A booking that has come back from the back-end no longer marks its automatic lines. */
  readonly #isService = (line: { BookingDateTime?: unknown; isAutomatic?: boolean }) =>
    this.booking.BookingDateTime ? !!line.BookingDateTime : !line.isAutomatic;

  protected staffSelected(member?: StoreUser): Promise<void> {
    this.currentStoreUser.set(member);
    return this.forward();
  }

  protected timeSlotSelected(slot: TimeSlot): Promise<void> {
    const { booking } = this;
    const BookingWith = drawStaff(slot).Key;
    let next = slot.Time;
    for (const line of servicesOf(booking)) {
      Object.assign(line, { BookingWith, BookingDateTime: next });
      next = next.add(line.TotalTurnaroundMinutes, 'minute');
    }
    Object.assign(booking, { BookingWith, BookingDateTime: slot.Time, BookingEndDateTime: next });
    return this.forward();
  }

  protected stepsAround(choosingLines: Step[]): Step[] {
    const { Users, AutoSelectStaff } = this.settings;
    const choosingStaff: Step[] = Users.length > 1 && !AutoSelectStaff ? ['Booking with'] : [];
    return [...choosingLines, ...choosingStaff, 'Scheduling'];
  }

  protected restore(): Step {
    this.currentStoreUser.set(undefined);
    const start = servicesOf(this.booking).at(0)?.BookingDateTime;
    return start?.isAfter(dayjs()) ? 'Payment' : this.bookingSteps()[0];
  }

  protected entering(step: Step): void {
    giveTime(servicesOf(this.booking), {
      interval: this.settings.Interval,
      productionPerHour: this.state.Store?.ProductionPerHour,
      itemOf: ({ Item }) => Item,
    });
    const BookingWith = step === 'Scheduling' ? this.currentStoreUser()?.UserId : undefined;
    for (const line of servicesOf(this.booking)) Object.assign(line, { BookingWith, BookingDateTime: undefined });
    Object.assign(this.booking, { BookingWith, BookingDateTime: undefined, BookingEndDateTime: undefined });
  }

  protected weekSearch(): WeekSearch | undefined {
    if (this.currentStep() !== 'Scheduling') return undefined;
    const { BookingOffset, Interval: interval, Users } = this.settings;
    const [chosen, length] = [this.currentStoreUser(), this.length];
    return {
      forAppointments: true,
      earliest: getDelay(BookingOffset),
      userIds: chosen ? [chosen.UserId] : Users,
      openings: (shift, bookings) => appointmentOpenings(shift, bookings, { interval, length }),
    };
  }
}
