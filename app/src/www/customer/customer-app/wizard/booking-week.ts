/*
 * Loads the free times of one week and holds them in signals, together with the chosen date and
 * day. A load first settles which week to show, then fetches its schedules and bookings, and
 * lastly turns them into days with slots. When the load yields nothing, the days shown before stay
 * as they are.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import { toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { type Dayjs, ISO_WITH_OFFSET } from '@core/utilities/dates';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import { type DaySchedule, type SlotSearch, weekOfSlots, type WeekSchedule } from '@model/booking/week-of-slots';
import { LatestLoad } from '@shared/load-state/latest-load';
import { map } from 'rxjs';

export interface WeekSearch extends SlotSearch {
  forAppointments: boolean;
}

/** The week of free times that a wizard shows. */
@Injectable()
export class BookingWeek {
  readonly #http = inject(HttpServiceProvider);
  readonly #log = inject(LogProvider);
  readonly #state = inject(StateProvider);
  readonly #utilities = inject(UtilitiesProvider);
  readonly #loads = new LatestLoad({ showsEveryFailure: true });

  readonly status = this.#loads.status;
  readonly selectedDate = signal<Dayjs | undefined>(undefined);
  readonly daySchedules = signal<DaySchedule[]>([]);
  readonly selectedDay = signal<DaySchedule | undefined>(undefined);
  readonly hasTimes = computed(() => this.daySchedules().some(({ TimeSlots }) => TimeSlots.length));

  /** The date moves before the call, or the slots would be built against another week's bookings. */
  async load(search: WeekSearch): Promise<void> {
    const firstDay = search.earliest.startOf('day');
    const selected = this.selectedDate();
    // A date chosen earlier is kept unless it lies before the first bookable day. If the earliest
    // time is the 4th at 10:00, firstDay is the 4th at 0:00: a selected 4th stays, a selected 3rd
    // becomes the 4th.
    const shown = selected && !selected.isBefore(firstDay) ? selected : firstDay;
    this.selectedDate.set(shown);
    const weekStart = this.#utilities.getWeekStart(shown);
    const query = toQuery({
      fromDate: weekStart.format(ISO_WITH_OFFSET),
      toDate: weekStart.add(7, 'day').subtract(1, 'ms').format(ISO_WITH_OFFSET),
      storeId: this.#state.currentStoreId,
      forAppointments: search.forAppointments,
      userIdsJson: JSON.stringify(search.userIds),
    });
    const call = this.#http.send<WeekSchedule>({
      method: 'GET',
      path: `CustomerApp/GetSchedules?${query}`,
      checkToken: false,
      reportFailure: false,
    });
    this.#log.log('Getting UserScheduleRange for the store...');
    this.status.set('loading');
    // A reply without ScheduleRanges is turned into null, so that it counts as no schedule and
    // never reaches weekOfSlots.
    const schedule = await this.#loads.run(call.pipe(map(({ reply }) => (reply?.ScheduleRanges ? reply : null))));
    if (!schedule) return;
    this.#log.log(['UserScheduleRanges:', schedule.ScheduleRanges]);
    this.#log.log(['Bookings: ', schedule.Bookings]);

    const days = weekOfSlots(weekStart, schedule, search);
    const usual = days.find(({ DayOfWeek }) => DayOfWeek === firstDay.day());
    this.daySchedules.set(days);
    // Prefers the weekday of the earliest bookable date, then the first day that has slots. If
    // that weekday is a Tuesday without slots and Thursday is the first with some, Thursday is
    // selected. In a week without any slots it stays on the Tuesday.
    this.selectedDay.set([usual, ...days].find((day) => day?.TimeSlots.length) ?? usual);
  }
}
