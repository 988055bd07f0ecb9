import { inject, Injectable, signal } from '@angular/core';
import { toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { StateProvider } from '@core/state/state-provider';
import { dayjs, ISO_WITH_OFFSET } from '@core/utilities/dates';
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
  readonly #state = inject(StateProvider);
  readonly #utilities = inject(UtilitiesProvider);
  readonly #loads = new LatestLoad({ showsEveryFailure: true });

  readonly status = this.#loads.status;
  readonly selectedDate = signal(dayjs());
  readonly daySchedules = signal<DaySchedule[]>([]);
  readonly selectedDay = signal<DaySchedule | undefined>(undefined);

  /** The date moves before the call, or the slots would be built against another week's bookings. */
  async load(search: WeekSearch): Promise<void> {
    const { earliest } = search;
    if (this.selectedDate().isBefore(earliest)) this.selectedDate.set(earliest);
    const weekStart = this.#utilities.getWeekStart(this.selectedDate());
    const query = toQuery({
      fromDate: weekStart.format(ISO_WITH_OFFSET),
      toDate: weekStart.add(6, 'day').endOf('day').format(ISO_WITH_OFFSET),
      storeId: this.#state.currentStoreId,
      forAppointments: search.forAppointments,
      userIdsJson: JSON.stringify(search.userIds),
    });
    const call = this.#http.send<WeekSchedule>({
      method: 'GET',
      path: `CustomerApp/GetSchedules?${query}`,
      checkToken: false,
    });
    this.status.set('loading');
    const schedule = await this.#loads.run(call.pipe(map(({ reply }) => (reply?.ScheduleRanges ? reply : null))));
    if (!schedule) return;

    const days = weekOfSlots(weekStart, schedule, search);
    const usual = days.find(({ DayOfWeek }) => DayOfWeek === earliest.day());
    this.daySchedules.set(days);
    this.selectedDay.set([usual, ...days].find((day) => day?.TimeSlots.length) ?? usual);
  }
}
