import type { Dayjs } from '@core/utilities/dates';
import { ExtraFieldType } from '@model/company/extra-field';
import { atTime } from '../dates/date-values';
import type { StoreDateAdapter } from '../providers/store-date-adapter';
import { parseTypedTime } from '../providers/typed-dates';

const TIME = 'hh:mm A';

export function writeExtraDate(adapter: StoreDateAdapter, date: Dayjs, type: ExtraFieldType): string {
  return adapter.format(date, type === ExtraFieldType.DateTime ? `L ${TIME}` : 'L');
}

/** Null for a text that is no date in the store's culture. */
export function readExtraDate(adapter: StoreDateAdapter, text: string): Dayjs | null {
  const [, dayText = text, timeText] = /^(.*?)\s+(\d{1,2}:\d{2}.*)$/.exec(text) ?? [];
  const day = adapter.parse(dayText);
  if (!day?.isValid()) return null;
  if (!timeText) return day;

  const time = parseTypedTime(timeText, day.locale());
  return time.isValid() ? atTime(day, time.hour(), time.minute()) : null;
}
