/*
 * Lets Angular Material's date and time controls work with dayjs values in the current store's
 * culture. The constructor and an effect keep the adapter's locale in step with the store, and
 * `#localised` turns that locale into a loaded dayjs one whenever a value is made or formatted.
 * Typed text goes through `parse` or `parseTime` to the parsers in `typed-dates`, and other values
 * through `deserialize`.
 */
import { effect, inject, Injectable } from '@angular/core';
import { DateAdapter, type MatDateFormats } from '@angular/material/core';
import { StateProvider } from '@core/state/state-provider';
import { dayjs, type Dayjs, localeNamesOf } from '@core/utilities/dates';
import 'dayjs/locale/en-au';
import { parseTypedDate, parseTypedTime } from './typed-dates';

const DEFAULT_CULTURE = 'en-AU';
const MONDAY = 1;
/**
 * Accepts a date alone or one followed by T and a time, but not one followed by a space.
 */
const ISO_DATE = /^\d{4}-\d{2}-\d{2}(T|$)/;

export const StoreDateFormats: MatDateFormats = {
  parse: { dateInput: 'L', timeInput: 'LT' },
  display: {
    dateInput: 'L',
    timeInput: 'LT',
    monthYearLabel: 'MMM YYYY',
    dateA11yLabel: 'LL',
    monthYearA11yLabel: 'MMMM YYYY',
    timeOptionLabel: 'LT',
  },
};

const sequence = <T>(length: number, at: (index: number) => T) => Array.from({ length }, (_, index) => at(index));

/** Makes the date controls work by the store's clock, in its culture and with its first weekday. */
@Injectable({ providedIn: 'root' })
export class StoreDateAdapter extends DateAdapter<Dayjs, string> {
  readonly #state = inject(StateProvider);

  constructor() {
    super();
    // The effect first runs some time after construction, so this direct call gives the earliest
    // users a locale too.
    this.useStoreCulture();
    effect(() => this.useStoreCulture());
  }

  /** Follows a switch of store by itself; a picker calls it in case the culture was edited in place. */
  useStoreCulture(): void {
    this.setLocale(this.#state.Store?.Culture || DEFAULT_CULTURE);
  }

  getFirstDayOfWeek = () => this.#state.Store?.FirstDayOfWeek ?? MONDAY;
  today = () => this.#localised().startOf('day');
  getYear = (date: Dayjs) => date.year();
  getMonth = (date: Dayjs) => date.month();
  getDate = (date: Dayjs) => date.date();
  getDayOfWeek = (date: Dayjs) => date.day();
  getNumDaysInMonth = (date: Dayjs) => date.daysInMonth();
  getYearName = (date: Dayjs) => this.format(date, 'YYYY');
  getDateNames = () => sequence(31, (index) => String(index + 1));
  clone = (date: Dayjs) => this.#localised(date);
  format = (date: Dayjs, pattern: string) => this.#localised(date).format(pattern);
  addCalendarYears = (date: Dayjs, years: number) => date.add(years, 'year');
  /**
   * dayjs keeps to the end of a shorter month: 31 January plus one month is the last day of
   * February.
   */
  addCalendarMonths = (date: Dayjs, months: number) => date.add(months, 'month');
  addCalendarDays = (date: Dayjs, days: number) => date.add(days, 'day');
  toIso8601 = (date: Dayjs) => date.format('YYYY-MM-DD');
  isDateInstance = (value: unknown) => dayjs.isDayjs(value);
  isValid = (date: Dayjs) => date.isValid();
  invalid = () => dayjs(NaN);
  override getHours = (date: Dayjs) => date.hour();
  override getMinutes = (date: Dayjs) => date.minute();
  override getSeconds = (date: Dayjs) => date.second();
  override addSeconds = (date: Dayjs, seconds: number) => date.add(seconds, 'second');

  getMonthNames(style: 'long' | 'short' | 'narrow'): string[] {
    return sequence(12, (month) => this.createDate(2000, month, 1).format(style === 'long' ? 'MMMM' : 'MMM'));
  }

  getDayOfWeekNames(style: 'long' | 'short' | 'narrow'): string[] {
    const pattern = { long: 'dddd', short: 'ddd', narrow: 'dd' }[style];
    // `day` moves within a week that starts on Sunday, so index 0 is Sunday whatever the store's
    // first weekday, which is the order Material expects.
    return sequence(7, (day) => this.today().day(day).format(pattern));
  }

  createDate(year: number, month: number, day: number): Dayjs {
    // Material counts months from 0, so year 2025, month 3, day 5 becomes '2025-4-5'. The year is
    // padded because dayjs looks for four digits.
    return this.#localised(`${String(year).padStart(4, '0')}-${month + 1}-${day}`);
  }

  override setTime(date: Dayjs, hours: number, minutes: number, seconds: number): Dayjs {
    return date.hour(hours).minute(minutes).second(seconds).millisecond(0);
  }

  parse(value: unknown): Dayjs | null {
    if (typeof value !== 'string') return this.deserialize(value);
    // Blank text means no date, which is null, whereas unreadable text gives an invalid date that
    // a form can report.
    if (!value.trim()) return null;
    // The culture's own pattern sets the order: '5/4/2025' is 5 April under DD/MM/YYYY and 4 May
    // under MM/DD/YYYY.
    return this.#localised(parseTypedDate(value, this.#localised().localeData().longDateFormat('L')));
  }

  override parseTime(value: unknown): Dayjs | null {
    if (typeof value !== 'string') return this.deserialize(value);
    return value.trim() ? this.#localised(parseTypedTime(value, this.#localised().locale())) : null;
  }

  override deserialize(value: unknown): Dayjs | null {
    if (value === '') return null;
    // The base class would turn these into an invalid date, since it accepts only null and valid
    // instances of the adapter's own date type.
    if (value instanceof Date || (typeof value === 'string' && ISO_DATE.test(value))) return this.#localised(value);
    return super.deserialize(value);
  }

  /** Looked up on each use, since a culture's file may still be loading when the adapter is made. */
  #localised(date?: Dayjs | Date | string): Dayjs {
    const loaded = localeNamesOf(this.locale).find((name) => name in dayjs.Ls);
    // The fallback matters: dayjs answers `locale` without a name with the current locale's name
    // instead of a date. 'en' is built in.
    return dayjs(date).locale(loaded ?? 'en');
  }
}
