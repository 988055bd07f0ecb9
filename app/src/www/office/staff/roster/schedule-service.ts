import { inject, Injectable, Injector, signal } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { listOrNull } from '@core/storage/report-reader';
import { StorageProvider } from '@core/storage/storage-provider';
import { dayjs, type Dayjs } from '@core/utilities/dates';
import { merge } from '@core/utilities/merge';
import { toUtcDayIso } from '@core/utilities/stored-days';
import { Utilities } from '@core/utilities/utilities';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import type { UserScheduleRange } from '@model/staff/user-schedule-range';
import {
  concat,
  defer,
  EMPTY,
  filter,
  finalize,
  firstValueFrom,
  forkJoin,
  map,
  type Observable,
  of,
  switchMap,
} from 'rxjs';
import { EditSchedul, type EditedDay, type ShiftPlan } from './edit-schedul';
import { mergedShifts, repeatsAfter, upcomingShifts } from './shifts';

const CONTROLLER = 'UserScheduleRanges';
const WEEKS_AHEAD = [1, 2, 3, 4];

/** Loads and changes the shifts of one week. A change emits whether it was stored; nothing when the user backs out. */
@Injectable()
export class ScheduleService {
  readonly #busy = inject(Busy);
  readonly #dialogs = inject(DialogProvider);
  readonly #http = inject(HttpServiceProvider);
  readonly #injector = inject(Injector);
  readonly #log = inject(LogProvider);
  readonly #state = inject(StateProvider);
  readonly #storage = inject(StorageProvider);
  readonly #utilities = inject(UtilitiesProvider);

  /** Any day of the week. */
  readonly selectedDate = signal(dayjs());
  readonly loadingSchedule = signal(false);

  /** Calendar days travel as midnight UTC, so that they are the same day everywhere. */
  static toUtcDayIso = toUtcDayIso;

  static toDayAnchoredPayload(range: UserScheduleRange): object {
    const anchored = (date?: Dayjs | null) => (date?.isValid() ? ScheduleService.toUtcDayIso(date) : undefined);
    const data = JSON.parse(Utilities.stringify(range)) as object;
    return { ...data, StartDate: anchored(range.StartDate), EndDate: anchored(range.EndDate) ?? null };
  }

  /** The date that the weekday has in the selected week. */
  dayOf({ DayOfWeek = 0 }: Pick<UserScheduleRange, 'DayOfWeek'>): Dayjs {
    const start = this.#utilities.getWeekStart(this.selectedDate());
    return start.add((DayOfWeek - start.day() + 7) % 7, 'day');
  }

  loadAllSchedules(): Observable<Partial<UserScheduleRange>[] | null> {
    return this.loadSchedule(this.#state.Company?.CompanyId);
  }

  loadSchedule(
    companyId: string | undefined,
    { userId = 'null', currentStoreOnly = false, week = this.selectedDate() } = {},
  ): Observable<Partial<UserScheduleRange>[] | null> {
    this.#log.log('Getting UserScheduleRange for the store...');
    const fromDate = ScheduleService.toUtcDayIso(this.#utilities.getWeekStart(week));
    const toDate = dayjs.utc(fromDate).add(6, 'day').endOf('day').toISOString();
    const storeId = currentStoreOnly ? this.#state.Store?.StoreId : '';
    return this.#storage
      .getCollection<Partial<UserScheduleRange>[]>(
        CONTROLLER,
        'GetScheduleRanges',
        toQuery({ fromDate, toDate, userId, companyId, storeId }),
      )
      .pipe(map(listOrNull));
  }

  /** A plan that could not be stored is offered again, after the false. */
  openEditSchedule(
    range: UserScheduleRange,
    displayName = '',
    showStoreSelector = true,
    lastPlan?: ShiftPlan,
  ): Observable<boolean> {
    const userDisplayName = displayName || this.#nameOf(range);
    if (!userDisplayName) return of(false);

    const selectedDate = this.dayOf(range);
    const data: EditedDay = {
      userScheduleRange: range,
      selectedDate,
      userDisplayName,
      showStoreSelector,
      plan: lastPlan,
      hasUpcoming: () => this.#hasUpcoming(range, selectedDate),
    };
    const askAgain = (plan: ShiftPlan) =>
      defer(() => this.openEditSchedule(range, userDisplayName, showStoreSelector, plan));
    return this.#dialogs
      .openNarrowVarHeight<EditSchedul, ShiftPlan>(EditSchedul, { width: '450px', data, injector: this.#injector })
      .afterClosed()
      .pipe(
        switchMap((plan) => {
          if (!plan) return EMPTY;
          // Of a day without shifts there is nothing to delete.
          if (!plan.shifts.length)
            return range.UserScheduleRangeId ? this.deleteSchedule(range, userDisplayName) : EMPTY;
          return this.#caughtUp(range, plan).pipe(
            switchMap((current) => (current ? this.#save(range, selectedDate, current) : of(false))),
            switchMap((isStored) => (isStored ? of(true) : concat(of(false), askAgain(plan)))),
          );
        }),
      );
  }

  /** Without `thisDayOnly`, the user is asked about a range that repeats. */
  deleteSchedule(range: UserScheduleRange, displayName = '', thisDayOnly?: boolean): Observable<boolean> {
    const name = displayName || this.#nameOf(range);
    if (!name) return of(false);

    const day = this.dayOf(range);
    const given = repeatsAfter(range, day) ? thisDayOnly : true;
    const question = () =>
      this.#dialogs.showYesNo(
        'Repeating shift',
        `You are deleting a shift that repeats weekly. Deleting upcoming shifts will overwrite ${upcomingShifts(name, day, range.EndDate)}`,
        'Delete this shift only',
        'Delete upcoming shifts',
        'Close',
      );
    return (given === undefined ? defer(question) : of(given)).pipe(
      filter((answer) => answer !== undefined),
      switchMap((answer) => {
        const query = toQuery({ deleteUpcomingShifts: !answer, selectedDate: ScheduleService.toUtcDayIso(day) });
        return this.#post(`${CONTROLLER}/DeleteSchedule?${query}`, ScheduleService.toDayAnchoredPayload(range));
      }),
    );
  }

  /** A day off hides the weekly shifts that go on after it. After a longer leave they are not found. */
  async #hasUpcoming({ UserScheduleRangeId, CompanyId, UserId, DayOfWeek }: UserScheduleRange, day: Dayjs) {
    if (UserScheduleRangeId) return true;
    const weeks = WEEKS_AHEAD.map((ahead) =>
      this.loadSchedule(CompanyId, { userId: UserId, week: day.add(ahead, 'week') }),
    );
    const ranges = await this.#busy.during(firstValueFrom(forkJoin(weeks)));
    // A week that could not be read may have some.
    return ranges.some((week) => !week || week.some((range) => range.DayOfWeek === DayOfWeek));
  }

  /** What was not edited stays as another device has planned it meanwhile. Null when the back-end does not answer. */
  #caughtUp(range: UserScheduleRange, plan: ShiftPlan): Observable<ShiftPlan | null> {
    if (!range.UserScheduleRangeId) return of(plan);
    return this.loadSchedule(range.CompanyId, { userId: range.UserId }).pipe(
      map((rows) => {
        const row = rows?.find(({ DayOfWeek }) => DayOfWeek === range.DayOfWeek);
        if (!row) return rows && plan;
        const stored = range.remade(row);
        return {
          ...plan,
          storeId: merge({ opened: range.StoreId, edited: plan.storeId, stored: stored.StoreId }),
          shifts: mergedShifts({ opened: range.ShiftsList, edited: plan.shifts, stored: stored.ShiftsList }),
        };
      }),
    );
  }

  /** The body is the range as it was loaded; the new shifts travel in the query. */
  #save(range: UserScheduleRange, day: Dayjs, plan: ShiftPlan): Observable<boolean> {
    // Two devices may each have deleted what the other one kept.
    if (!plan.shifts.length) return this.deleteSchedule(range, '', !plan.weeklyRepeat);
    const query = toQuery({
      weeklyRepeat: plan.weeklyRepeat,
      specificDate: plan.specificDate && ScheduleService.toUtcDayIso(plan.specificDate),
      selectedDate: ScheduleService.toUtcDayIso(day),
      shifts: JSON.stringify(plan.shifts),
    });
    return this.#post(`${CONTROLLER}?${query}`, {
      ...ScheduleService.toDayAnchoredPayload(range),
      StoreId: plan.storeId,
    });
  }

  #post(path: string, body: object): Observable<boolean> {
    this.loadingSchedule.set(true);
    return this.#http.send({ method: 'POST', path, body }).pipe(
      map(({ kind }) => kind === 'answered'),
      finalize(() => this.loadingSchedule.set(false)),
    );
  }

  #nameOf({ UserId }: UserScheduleRange): string | undefined {
    return this.#state.Company?.Users.find((user) => user.UserId === UserId)?.DisplayName;
  }
}
