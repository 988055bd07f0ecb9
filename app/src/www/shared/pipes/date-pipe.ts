import { Injectable, Pipe, type PipeTransform } from '@angular/core';
import { dayjs, type Dayjs } from '@core/utilities/dates';
import { Utilities } from '@core/utilities/utilities';

const PATTERNS = {
  short: 'L',
  dayplusdate: 'ddd L',
  day: 'D',
  dayname: 'dddd',
  dayshortname: 'ddd',
  datetime: 'L hh:mm A',
  daydatetime: 'ddd L hh:mm A',
  timeshort: 'hh:mm A',
};

type DateValue = Dayjs | Date | string | number | null | undefined;
type TextFormat = keyof typeof PATTERNS | 'minutetospan';

/** The named date formats, in the store's culture. It stands in for Angular's pipe of the same name. */
@Injectable({ providedIn: 'root' })
@Pipe({ name: 'date' })
export class DatePipe implements PipeTransform {
  transform(value: DateValue, format: TextFormat): string;
  transform(value: DateValue, format?: TextFormat | 'minute'): DateValue;
  transform(value: DateValue, format?: TextFormat | 'minute'): DateValue {
    if (value == null || value === '' || Number.isNaN(value)) return '';
    if (!format) return value;
    if (format === 'minutetospan') return Utilities.getTimeFromMins(Number(value));

    // A date keeps the locale in which it was made, which may be that of the store before this one.
    const date = dayjs(value).locale(dayjs.locale());
    if (!date.isValid()) return '';
    if (format === 'minute') return date.minute();
    return format in PATTERNS ? date.format(PATTERNS[format]) : '';
  }
}
