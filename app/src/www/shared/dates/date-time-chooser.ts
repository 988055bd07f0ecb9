import { booleanAttribute, Directive, inject, input, linkedSignal, output } from '@angular/core';
import { LogProvider } from '@core/log/log-provider';
import { dayjs, type Dayjs } from '@core/utilities/dates';
import { type DelayRule, getNextDelay } from '@core/utilities/times';
import { StoreDateAdapter } from '../providers/store-date-adapter';
import { type DateValue, toDateTime } from './date-values';

/** What the two date-and-time pickers share. */
@Directive()
export abstract class DateTimeChooser {
  readonly dateTime = input<DateValue>();
  /** Allows days before today. */
  readonly ignoreMinDate = input(false, { transform: booleanAttribute });
  /** Replaces the value at the start, counted from now. */
  readonly delay = input<DelayRule | null>();
  /** The delay of what comes first, such as the pickup before a delivery. */
  readonly delayBefore = input<DelayRule | null>();
  readonly startHour = input<number | null>();
  readonly endHour = input<number | null>();
  readonly dateTimeChange = output<Dayjs>();

  protected readonly selectedDateTime = linkedSignal(() => toDateTime(this.dateTime()));
  readonly #log = inject(LogProvider);

  constructor() {
    inject(StoreDateAdapter).useStoreCulture();
  }

  protected applyDelay(): void {
    const [delay, now] = [this.delay(), dayjs()];
    if (!delay) return;
    const before = getNextDelay(this.delayBefore() ?? {}, now);
    const soonest = getNextDelay(delay, now);
    const offered = soonest.isBefore(before) ? getNextDelay(delay, before) : soonest;
    if (offered.isAfter(now)) this.choose(offered);
  }

  protected choose(dateTime: Dayjs): void {
    this.selectedDateTime.set(dateTime);
    this.dateTimeChange.emit(dateTime);
    this.#log.log(`Selected Date Time ${dateTime.format()}`);
  }
}
