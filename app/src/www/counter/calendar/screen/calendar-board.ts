import { computed, inject, Injectable, signal } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { MAT_DIALOG_DATA } from '@angular/material/dialog';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { TransactionType } from '@core/state/transaction-type';
import { ViewSize } from '@core/state/view-size';
import { type Dayjs, dayjs } from '@core/utilities/dates';
import { endedDays } from '@core/utilities/new-day';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import { fillAll } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { UserScheduleRange } from '@model/staff/user-schedule-range';
import type { Transaction } from '@model/transaction/transaction';
import { LatestLoad } from '@shared/load-state/latest-load';
import { StoreUserFilter, StoreUsersFilterPipe } from '@shared/pipes/store-user-pipes';
import { SavedTransactions } from '@www/counter/saved-transaction/actions/saved-transactions';
import { map, type Observable, tap } from 'rxjs';
import type { CalendarRequest, EventType } from '../calendar-request';
import type { Layout } from '../grid/keep-rules';
import { buildColumns, type ScheduleColumn } from '../grid/schedule-columns';
import type { Step } from '../grid/wall-clock';
import { CalendarFilters } from './calendar-filters';
import { calendarPath, type CalendarReply, type Question } from './calendar-query';
import { isShownUnsaved, isWithin, type Period } from './period';

const REPLY_NAMES: Record<EventType, string> = {
  booking: 'Day summary for calendars component: ',
  pickup: 'Transactions: ',
  delivery: 'Transactions: ',
  'pickup & delivery': 'Transactions: ',
  due: 'Transactions and  Schedules',
};

export const ZOOM_STEPS: readonly Step[] = [5, 10, 15, 30];

/** What one calendars screen shows: the user's choices, what was loaded for them, and the columns that follow. */
@Injectable()
export class CalendarBoard {
  readonly #factory = inject(ModelFactory);
  readonly #http = inject(HttpServiceProvider);
  readonly #log = inject(LogProvider);
  readonly #saved = inject(SavedTransactions);
  readonly #staff = inject(StoreUsersFilterPipe);
  readonly #state = inject(StateProvider);
  readonly #utilities = inject(UtilitiesProvider);
  readonly #loads = new LatestLoad();

  readonly request = inject<CalendarRequest>(MAT_DIALOG_DATA);
  readonly eventType = signal(this.request.eventType);
  readonly view = signal(this.request.view ?? 'day');
  readonly selectedDate = signal(this.request.selectedDate ?? dayjs());
  readonly selectedStoreId = signal(this.request.selectedStoreId ?? this.#state.Store?.StoreId);
  /** A column for each of the staff, where the view has that choice. */
  readonly allocated = signal(true);
  /** Which of the staff: a `StoreUserFilter`, or one user's id. */
  readonly selectedFilter = signal<number | string>(StoreUserFilter.Scheduled);
  /** From 1, the finest rows, to 4. */
  readonly zoom = signal(ZOOM_STEPS.length);
  readonly filters = new CalendarFilters();
  readonly showFilters = signal(this.eventType() !== 'due');

  readonly transactions = signal<Transaction[]>([]);
  readonly userScheduleRanges = signal<UserScheduleRange[]>([]);
  readonly schedulesLoaded = signal(false);
  /** The period is empty because it could not be loaded, not because it is free. */
  readonly hasFailed = signal(false);

  readonly differentStoreSelected = computed(() => this.selectedStoreId() !== this.#state.Store?.StoreId);
  readonly step = computed(() => ZOOM_STEPS[this.zoom() - 1]);
  readonly layout = computed((): Layout => {
    if (this.view() === 'week') return 'week';
    return this.allocated() && this.eventType() !== 'due' ? 'staff' : 'store';
  });
  readonly #period = computed((): Period => {
    const date = this.selectedDate();
    const start = this.view() === 'week' ? this.#utilities.getWeekStart(date) : date.startOf('day');
    return { start, end: start.add(1, this.view()).startOf('day') };
  });
  readonly #today = toSignal(endedDays.pipe(map(() => dayjs())), { initialValue: dayjs() });
  /** What the loaded transactions belong to. The columns follow it, so that no card stands under another day's name. */
  readonly #loadedPeriod = signal(this.#period());

  readonly schedules = computed(() => {
    // Transactions change in place, and the store users' shifts with the ranges.
    this.#saved.changes();
    this.userScheduleRanges();
    const isCurrent = this.#loadedPeriod().start.isSame(this.#period().start);
    const standing = (isCurrent ? this.transactions() : [])
      .filter((sale) => !sale.isWithdrawn)
      .sort((a, b) => b.TransactionDateTime.valueOf() - a.TransactionDateTime.valueOf());
    const everybody = this.#state.Store?.StoreUsers ?? [];
    const chosen = this.selectedFilter();
    const storeUsers = this.#staff.transform(everybody, chosen, this.selectedDate());
    return buildColumns(standing, {
      ...this.filters.switches(),
      eventType: this.eventType(),
      layout: this.layout(),
      outsourceStoreId: this.selectedStoreId(),
      today: this.#today(),
      firstDay: this.#period().start,
      step: this.step(),
      storeUsers,
      absentees: typeof chosen === 'number' ? everybody.filter((other) => !storeUsers.includes(other)) : undefined,
      register: this.#state.currentRegister,
      isPhone: this.#state.currentViewSize === ViewSize.XS,
    });
  });

  constructor() {
    const isPlacingBooking = this.request.currentTransaction?.TransactionType === TransactionType.Booking;
    this.filters.initFilters(this.eventType(), { isPlacingBooking });
    this.#saved.missed
      .pipe(takeUntilDestroyed())
      .subscribe((id) => this.transactions.update((all) => all.filter(({ TransactionId }) => TransactionId !== id)));
  }

  /** Loads the shown period. A failed load empties it. */
  async updateSchedule(): Promise<void> {
    this.#log.log('Updating schedule: updateSchedule()');
    const question = this.#question();
    const call = this.#http.get<CalendarReply>(calendarPath(question));
    const reply = await this.#loads.run(call.pipe(map((answer) => answer ?? {})));
    if (!reply) return;
    this.#log.log([REPLY_NAMES[question.eventType], reply]);
    this.#show(reply, question);
  }

  /** Brings in what customers and other tills have booked meanwhile. Without an answer, what is shown stays. */
  catchUp(): Observable<unknown> {
    const question = this.#question();
    const call = { path: calendarPath(question), retryOnFailure: false, reportFailure: false, logRequest: false };
    return this.#http
      .send<CalendarReply>({ method: 'GET', ...call })
      .pipe(tap(({ reply }) => reply?.Transactions && this.#show(reply, question)));
  }

  /** Builds the cards anew: after a change in place, or to put a dragged one back. */
  refill(): void {
    this.#saved.publish();
  }

  pickupDeliveryToggle(eventType: EventType): void {
    this.eventType.set(eventType);
    this.filters.initFilters(eventType);
    this.#startOver();
  }

  viewChanged(view: 'day' | 'week'): void {
    this.view.set(view);
    this.#startOver();
  }

  switchStore(storeId: string): void {
    this.selectedStoreId.set(storeId);
    this.#startOver();
  }

  dateChanged(date: Dayjs): void {
    this.selectedDate.set(date);
    void this.updateSchedule();
  }

  /** Goes with a card from its day to its new date, and loads only when that has left the period. */
  follow(date: Dayjs | null | undefined, from: Dayjs): void {
    // Its user has chosen another day while it was saved.
    if (!date || !this.selectedDate().isSame(from, 'day')) return;
    if (isWithin(this.#period(), date)) this.selectedDate.set(date);
    else this.dateChanged(date);
  }

  /** Shows one of the staff alone and, asked again, all who work; or one day of the week. Nothing is loaded. */
  selectSchedule(column: ScheduleColumn): void {
    const { UserId } = column;
    this.selectedFilter.update((filter) => (UserId && filter !== UserId ? UserId : StoreUserFilter.Scheduled));
    if (this.view() === 'day') return;
    this.transactions.set(this.getScheduleTransactions(column));
    this.view.set('day');
    this.selectedDate.set(column.day);
    this.#loadedPeriod.set(this.#period());
  }

  /** Each once. What is not confirmed is never printed, sent, exported or driven to. */
  getScheduleTransactions({ bookings }: ScheduleColumn): Transaction[] {
    const shown = new Set(bookings.map(({ transaction }) => transaction));
    return this.transactions().filter((transaction) => transaction.Confirmed && shown.has(transaction));
  }

  #question(): Question {
    const outsourceStoreId = this.differentStoreSelected() ? this.selectedStoreId() : undefined;
    return { eventType: this.eventType(), view: this.view(), period: this.#period(), outsourceStoreId };
  }

  #show(reply: CalendarReply, { eventType, period }: Question): void {
    this.hasFailed.set(!reply.Transactions);
    const loaded = this.#log.muted(() => fillAll(this.#factory.createTransaction, reply.Transactions));
    if (eventType === 'due' && loaded.length) this.showFilters.set(loaded.some((sale) => sale.ProgressTracking));
    this.#updateUserScheduleRanges(fillAll(this.#factory.createUserScheduleRange, reply.Schedules));

    const sale = this.request.currentTransaction;
    this.transactions.set(sale && isShownUnsaved(sale, eventType, period) ? [...loaded, sale] : loaded);
    this.#loadedPeriod.set(period);
  }

  #startOver(): void {
    this.transactions.set([]);
    void this.updateSchedule();
  }

  #updateUserScheduleRanges(ranges: UserScheduleRange[]): void {
    for (const storeUser of this.eventType() === 'due' ? [] : (this.#state.Store?.StoreUsers ?? [])) {
      storeUser.daySchedules = ranges.filter(({ UserId }) => UserId === storeUser.UserId);
      storeUser.updateWorkingMins();
    }
    this.userScheduleRanges.set(ranges);
    this.schedulesLoaded.set(true);
  }
}
