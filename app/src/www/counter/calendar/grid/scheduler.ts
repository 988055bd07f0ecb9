import { type CdkDragEnd, CdkDrag } from '@angular/cdk/drag-drop';
import {
  afterRenderEffect,
  Component,
  computed,
  ElementRef,
  inject,
  input,
  output,
  signal,
  type TemplateRef,
  viewChildren,
} from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { LogProvider } from '@core/log/log-provider';
import { type Dayjs, dayjs } from '@core/utilities/dates';
import { KIT } from '@shared/kit';
import { interval, map } from 'rxjs';
import type { EventType } from '../calendar-request';
import { BookingCard } from './booking-card';
import type { CalendarBooking } from './calendar-booking';
import type { ScheduleColumn } from './schedule-columns';
import { createRegisterTimeIntervals, type TimeInterval } from './time-intervals';
import { atMinute, minuteOfDay, MINUTES_PER_DAY, snappedMinutes, type Step, toPixels } from './wall-clock';

export interface Slot {
  interval: TimeInterval;
  schedule: ScheduleColumn;
}

export interface Drop {
  booking: CalendarBooking;
  bookingDate: Dayjs;
  /** When the card went to another of the staff. */
  bookingWith?: string;
}

type ColumnTemplate = TemplateRef<{ $implicit: ScheduleColumn }>;

const CLOCK_TICK_MS = 30_000;
const LEAST_COLUMN_PX = 170;
const GAP_PX = 5;
/** Wide enough for an order's number, and for a thumb. */
const LEAST_CARD_PX = 48;
/** A day on which no clocks change, so that the ruler shows every hour once. */
const PLAIN_DAY = '2001-01-15';

/** The time grid. It scrolls as one sheet, whose headers, ruler and footers stay in view. It changes no transaction. */
@Component({
  selector: 'scheduler',
  imports: [BookingCard, CdkDrag, KIT],
  templateUrl: './scheduler.html',
  styleUrl: './scheduler.scss',
  host: { '(scroll)': 'onScroll()' },
})
export class Scheduler {
  readonly schedules = input.required<ScheduleColumn[]>();
  readonly eventType = input.required<EventType>();
  readonly zoomAmout = input.required<Step>();
  readonly header = input.required<ColumnTemplate>();
  readonly footer = input.required<ColumnTemplate>();
  readonly intervalSelected = output<Slot>();
  readonly bookingClick = output<CalendarBooking>();
  readonly bookingRescheduled = output<Drop>();

  readonly #host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #now = toSignal(interval(CLOCK_TICK_MS).pipe(map(() => dayjs())), { initialValue: dayjs() });
  private readonly lanes = viewChildren<ElementRef<HTMLElement>>('lane');
  /** How far down the sheet is scrolled, from 0 to 1. It starts at the time of day, and outlasts a zoom. */
  #scrolled = minuteOfDay(dayjs()) / MINUTES_PER_DAY;
  #hasShownWork = false;

  protected readonly ruler = computed(() => createRegisterTimeIntervals(dayjs(PLAIN_DAY), this.zoomAmout()));
  readonly #leastWidths = computed(() =>
    this.schedules().map(({ abreast }) => Math.max(LEAST_COLUMN_PX, abreast * LEAST_CARD_PX)),
  );
  protected readonly tracks = computed(() =>
    this.#leastWidths()
      .map((width) => `minmax(${width}px, 1fr)`)
      .join(' '),
  );
  protected readonly leastWidth = computed(() => this.#leastWidths().reduce((sum, width) => sum + width + GAP_PX, 0));
  protected readonly currentTimeMarginTop = computed(() => toPixels(minuteOfDay(this.#now()), this.zoomAmout()));
  /** The release that ends a drag also makes a click. */
  protected readonly wasDragged = signal(false);

  constructor() {
    inject(LogProvider).log('Scrolling to the current time...');
    afterRenderEffect(() => {
      this.zoomAmout();
      this.#host.scrollTop = this.#scrolled * this.#maxScrollTop();
    });
    afterRenderEffect(() => this.#revealWork(this.schedules()));
  }

  protected onScroll(): void {
    if (this.#maxScrollTop()) this.#scrolled = this.#host.scrollTop / this.#maxScrollTop();
  }

  /** A column is one stop for the Tab key, at its first working row. The arrow keys go on from there. */
  protected entryRow({ timeIntervals }: ScheduleColumn): number {
    return Math.max(
      timeIntervals.findIndex((row) => row.isWorking),
      0,
    );
  }

  protected moveFocus(event: Event, row: Element | null): void {
    event.preventDefault();
    if (row instanceof HTMLButtonElement) row.focus();
  }

  protected bookingClicked(booking: CalendarBooking, { detail: clicks }: MouseEvent): void {
    if (!this.wasDragged() || !clicks) this.bookingClick.emit(booking);
  }

  /** The card stays where it was dropped until the columns are built anew. */
  protected moveItemTo(booking: CalendarBooking, from: ScheduleColumn, { source, dropPoint }: CdkDragEnd): void {
    const lanes = this.lanes().map((lane) => lane.nativeElement.getBoundingClientRect());
    const to =
      this.schedules()[lanes.findIndex(({ left, right }) => left <= dropPoint.x && dropPoint.x <= right)] ?? from;
    const minutes = snappedMinutes(
      source.getRootElement().getBoundingClientRect().top - lanes[0].top,
      this.zoomAmout(),
    );
    source.reset();

    booking.topMargin = toPixels(minutes, this.zoomAmout());
    if (to !== from) to.bookings.push(...from.bookings.splice(from.bookings.indexOf(booking), 1));
    const bookingWith = to === from ? undefined : to.UserId;
    this.bookingRescheduled.emit({ booking, bookingDate: atMinute(to.day, minutes), bookingWith });
  }

  #maxScrollTop(): number {
    return this.#host.scrollHeight - this.#host.clientHeight;
  }

  /**
   * Where the columns do not all fit, today's is brought into view, or else the first that has a card. The first cards may
   * push it aside by what they widen; from then on the sheet stays where its user has it.
   */
  #revealWork(columns: readonly ScheduleColumn[]): void {
    if (this.#hasShownWork) return;
    this.#hasShownWork = columns.some(({ bookings }) => bookings.length);
    const wanted = columns.find(({ isToday }) => isToday) ?? columns.find(({ bookings }) => bookings.length);
    const lane = wanted && this.lanes()[columns.indexOf(wanted)].nativeElement;
    if (lane) lane.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  }
}
