import {
  afterNextRender,
  booleanAttribute,
  Component,
  computed,
  DestroyRef,
  effect,
  inject,
  input,
  linkedSignal,
  model,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ControlContainer, FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';
import { MatButton } from '@angular/material/button';
import { MatButtonToggleModule } from '@angular/material/button-toggle';
import {
  type MatDatepickerInputEvent,
  MatDatepickerModule,
  type MatDateRangePicker,
} from '@angular/material/datepicker';
import { MatIcon } from '@angular/material/icon';
import { MatInputModule } from '@angular/material/input';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import { dayjs, type Dayjs } from '@core/utilities/dates';
import { endedDays } from '@core/utilities/new-day';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import { merge, type Observable, type Subscription, timer } from 'rxjs';
import { onEach } from '../../directives/on-each';
import { ReplacedOnEntry } from '../../directives/replaced-on-entry';
import { DatePipe } from '../../pipes/date-pipe';
import { StoreDateAdapter } from '../../providers/store-date-adapter';
import { type DateValue, toDateTime, toLocalDay } from '../date-values';
import { DayLimit } from '../day-limit';

export type DatePickerMode = 'single' | 'range' | 'singleextra' | 'week';
type StepperButton = 'back' | 'today' | 'date' | 'forward';

const SETTLE_MS = 200;
const REPEAT_GUARD_MS = 2000;
const UNREADABLE = 'matDatepickerParse';

/** The hosts keep them, some of them longer than their picker. */
const enteredDays = new WeakSet<object>();

let enteredDates = 0;

/** One date, a range, or a stepper over days or weeks; never further back than the user's role allows. */
@Component({
  selector: 'm-date-picker',
  imports: [
    DatePipe,
    MatButton,
    MatButtonToggleModule,
    MatDatepickerModule,
    MatIcon,
    MatInputModule,
    ReactiveFormsModule,
    ReplacedOnEntry,
  ],
  templateUrl: './m-date-picker.html',
  styleUrl: './m-date-picker.scss',
})
export class MDatePicker {
  readonly mode = model<DatePickerMode>('single');
  readonly fromDate = input<DateValue>(dayjs());
  readonly toDate = input<DateValue>(dayjs().endOf('day'));
  /** Fills an empty from date with today. */
  readonly initialize = input(true, { transform: booleanAttribute });
  readonly isRequired = input(false, { transform: booleanAttribute });
  readonly markTouched = input<Observable<unknown>>();
  readonly filter = input<(date: Dayjs) => boolean>();
  readonly datePickerPlaceHolder = input('Select a date');
  readonly disabled = input(false, { transform: booleanAttribute });
  readonly limitByMonths = input<number>();
  readonly showModeSelector = input(false, { transform: booleanAttribute });
  readonly fromDateChange = output<Dayjs>();
  /** The end of a single date's day, but the start of a range's last day. */
  readonly toDateChange = output<Dayjs>();
  /** Follows the date outputs of each change. */
  readonly dateChange = output();
  /** The single field was emptied; the date outputs never send an empty date. */
  readonly cleared = output();

  readonly #state = inject(StateProvider);
  readonly #destroyRef = inject(DestroyRef);
  readonly #log = inject(LogProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #utilities = inject(UtilitiesProvider);
  readonly #to = linkedSignal(() => toDateTime(this.toDate()));
  readonly #dayLimit = new DayLimit();
  #isRangeEdited = false;
  #rangeReport?: Subscription;
  #lastRange = { key: '', at: 0 };

  protected readonly fromDateInternal = linkedSignal(() => toLocalDay(this.fromDate()));
  protected readonly date = new FormControl<Dayjs | null>(null);
  protected readonly dateRange = new FormGroup({
    begin: new FormControl<Dayjs | null>(null),
    end: new FormControl<Dayjs | null>(null),
  });
  protected readonly fault = signal('');
  protected readonly activatePicker = signal<StepperButton | undefined>(undefined);
  protected readonly inputDisabled = computed(() => this.#dayLimit.applies());
  protected readonly isPhone = computed(() => this.#state.currentViewSize === ViewSize.XS);
  protected readonly stepUnit = computed(() => (this.mode() === 'week' ? 'week' : 'day'));
  protected readonly weekPickerText = computed(() => {
    const from = this.fromDateInternal();
    if (!from) return 'Select a date';
    const start = this.#utilities.getWeekStart(from);
    return `${start.date()} - ${start.add(6, 'day').format('D MMM, YYYY')}`;
  });
  private readonly rangeCalendar = viewChild<MatDateRangePicker<Dayjs>>('rangeCalendar');

  constructor() {
    inject(StoreDateAdapter).useStoreCulture();
    this.#holdUpForm();
    onEach(this.markTouched, () => this.date.markAsTouched());
    effect(() => {
      this.date.markAsPristine();
      this.date.setValue(this.fromDateInternal());
    });
    effect(() => {
      this.dateRange.markAsPristine();
      this.dateRange.setValue({ begin: this.fromDateInternal(), end: this.#to() });
    });
    effect(() => [this.date, this.dateRange].forEach((field) => (this.disabled() ? field.disable() : field.enable())));
    endedDays.pipe(takeUntilDestroyed()).subscribe((day) => this.#followToday(day));
    afterNextRender(() => {
      if (this.initialize()) this.fromDateInternal.update((from) => from ?? dayjs().startOf('day'));
    });
  }

  protected readonly isAllowed = (date: Dayjs | null): boolean =>
    !date || ((this.filter()?.(date) ?? true) && this.#dayLimit.allows(date));

  protected dateEntered({ value, targetElement }: MatDatepickerInputEvent<Dayjs>): void {
    const day = toLocalDay(value);
    if (day) {
      if (this.mode() === 'single') enteredDays.add(day);
      if (this.isAllowed(day)) this.#fromDateChanged(day);
    } else if (!(targetElement as HTMLInputElement).value.trim()) {
      const before = this.fromDateInternal();
      this.fromDateInternal.set(null);
      this.cleared.emit();
      // A host that knows no empty date goes on with the one before.
      this.#soon(() => this.fromDateInternal.update((from) => from ?? (this.fromDate() ? before : null)));
    }
    this.#tellFault(this.date);
  }

  protected todayClicked(): void {
    this.activatePicker.set('today');
    this.#fromDateChanged(dayjs().startOf('day'));
  }

  protected step(direction: 1 | -1): void {
    const day = (this.fromDateInternal() ?? dayjs()).add(direction, this.stepUnit()).startOf('day');
    if (!this.#dayLimit.allows(day)) return;
    this.activatePicker.set(direction > 0 ? 'forward' : 'back');
    this.#fromDateChanged(day);
    this.#soon(() => this.activatePicker.set('date'));
  }

  protected modeSelected(mode: DatePickerMode): void {
    this.mode.set(mode);
    const from = this.fromDateInternal();
    if (mode === 'range' || !from) return;
    this.#sendToDate(from.endOf('day'));
    this.dateChange.emit();
  }

  protected dateRangeChanged(): void {
    this.#isRangeEdited = true;
    this.rangeLeft();
  }

  /** Whoever goes on with the other date has both reported together: the host's answer would write over what is typed. */
  protected rangeTyped(): void {
    this.#rangeReport?.unsubscribe();
  }

  protected rangeLeft(): void {
    this.#rangeReport?.unsubscribe();
    this.#rangeReport = this.#soon(() => this.reportRange());
  }

  protected reportRange(): void {
    if (!this.#isRangeEdited || this.rangeCalendar()?.opened) return;
    this.#isRangeEdited = false;
    // The host goes on with the date before where one was emptied, or not picked.
    const { begin, end } = this.dateRange.controls;
    if (!begin.value && begin.valid) begin.setValue(this.fromDateInternal());
    if (!end.value && end.valid) end.setValue(this.#to());
    const from = toLocalDay(this.dateRange.value.begin);
    const to = toLocalDay(this.dateRange.value.end);
    const fields = Object.values(this.dateRange.controls);
    // Each field was checked when it was typed, perhaps against the other's earlier date.
    for (const field of fields) field.updateValueAndValidity();
    this.#tellFault(this.dateRange.controls.begin, this.dateRange.controls.end);
    if (!from || !to || this.dateRange.invalid) return;

    const limit = this.limitByMonths();
    if (limit && to.diff(from, 'month') > limit) {
      // The host goes on showing other days than these.
      for (const field of fields) field.setErrors({ tooLong: true });
      this.fault.set(`At most ${limit} months`);
      this.#toasts.toastError(`'Start date' must be within ${limit} months of 'End date.'`, 'OK', 5000);
      return;
    }
    if (this.#isRepeat(from, to)) return;
    for (const day of [from, to]) enteredDays.add(day);
    this.#log.log(`Selected range: ${from.format('L')} - ${to.format('L')}`);
    this.fromDateInternal.set(from);
    this.fromDateChange.emit(from);
    this.#sendToDate(to);
    this.dateChange.emit();
  }

  #tellFault(...fields: FormControl[]): void {
    const errors = Object.assign({}, ...fields.map((field) => field.errors)) as object;
    const isRange = fields.length > 1;
    if (UNREADABLE in errors) {
      this.fault.set(`Enter ${isRange ? 'each' : 'the'} date like ${dayjs().format('L')}`);
      // The page goes on showing what belongs to the date before.
      this.#toasts.toastError(this.fault());
    } else if ('matStartDateInvalid' in errors || 'matEndDateInvalid' in errors) {
      this.fault.set('The end is before the start');
    } else {
      this.fault.set(isRange ? 'These dates cannot be chosen' : 'This date cannot be chosen');
    }
  }

  /** While an entered date is refused, the form would store another one than stands here. */
  #holdUpForm(): void {
    const form = inject(ControlContainer, { optional: true })?.control;
    if (!(form instanceof FormGroup)) return;
    const fields = [this.date, ...Object.values(this.dateRange.controls)];
    const isRefused = (field: FormControl) => field.dirty && field.invalid && !field.hasError('required');
    const isTaken = new FormControl(null, () => fields.find(isRefused)?.errors ?? null);
    const name = `entered date ${++enteredDates}`;
    form.addControl(name, isTaken);
    merge(...fields.map((field) => field.statusChanges))
      .pipe(takeUntilDestroyed())
      .subscribe(() => isTaken.updateValueAndValidity());
    // The view that it leaves is being drawn, and would miss that the form is whole again.
    this.#destroyRef.onDestroy(() => queueMicrotask(() => form.removeControl(name)));
  }

  /** A list or report that stays open over midnight goes on with the new day. A date that somebody enters stays. */
  #followToday(ended: Dayjs): void {
    const days = [this.fromDate(), this.toDate(), this.fromDateInternal(), this.#to()];
    if (days.some((day) => day instanceof Object && enteredDays.has(day))) return;
    const [from, today] = [this.fromDateInternal(), dayjs().startOf('day')];
    const isOneDay = !!from?.isSame(ended, 'day');
    if (this.mode() === 'range') {
      if (!this.#to()?.isSame(ended, 'day')) return;
      if (isOneDay) this.fromDateChange.emit(today);
      this.#sendToDate(today);
      this.dateChange.emit();
    } else if (isOneDay && (this.mode() === 'singleextra' || this.showModeSelector())) this.#fromDateChanged(today);
  }

  #fromDateChanged(day: Dayjs): void {
    this.fromDateInternal.set(day);
    if (this.mode() === 'single') this.#sendToDate(day.endOf('day'));
    this.fromDateChange.emit(day);
    this.dateChange.emit();
  }

  #sendToDate(to: Dayjs): void {
    this.#to.set(to);
    this.toDateChange.emit(to);
  }

  #isRepeat(from: Dayjs, to: Dayjs): boolean {
    const range = { key: `${from.valueOf()}-${to.valueOf()}`, at: performance.now() };
    if (range.key === this.#lastRange.key && range.at - this.#lastRange.at < REPEAT_GUARD_MS) return true;
    this.#lastRange = range;
    return false;
  }

  #soon(action: () => void): Subscription {
    return timer(SETTLE_MS).pipe(takeUntilDestroyed(this.#destroyRef)).subscribe(action);
  }
}
