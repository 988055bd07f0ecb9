import type { Dayjs } from '@core/utilities/dates';
import { atTime } from '../dates/date-values';
import type { StoreDateAdapter } from '../providers/store-date-adapter';
import { parseTypedTime } from '../providers/typed-dates';

/** As `plainDate` writes it, or as older versions did, in the store's culture. Null for any other text. */
export function readExtraDate(adapter: StoreDateAdapter, text: string): Dayjs | null {
  const [, dayText = text, timeText] = /^(.*?)\s+(\d{1,2}:\d{2}.*)$/.exec(text) ?? [];
  const day = adapter.parse(dayText);
  if (!day?.isValid()) return null;
  if (!timeText) return day;

  const time = parseTypedTime(timeText, day.locale());
  return time.isValid() ? atTime(day, time.hour(), time.minute()) : null;
}
