import { dayjs } from '@core/utilities/dates';
import { shownFieldValue } from '@core/utilities/stored-days';
import type { ConfigType } from 'dayjs';
import type { Tags } from './fill-tags';

const DATE_PATTERNS = {
  date: 'L',
  time: 'hh:mm A',
  day: 'dddd',
  shortDay: 'ddd',
  month: 'MMMM',
  shortMonth: 'MMM',
  year: 'YYYY',
};

type DateForm = keyof typeof DATE_PATTERNS;

/** The date in one of the forms that documents use; empty text without a date. */
export function formatDate(date: ConfigType, form: DateForm = 'date'): string {
  return date ? dayjs(date).format(DATE_PATTERNS[form]) : '';
}

/** One tag for each form: `dateTags(due, 'Due', ['date', 'shortDay'])` gives {DueDate} and {ShortDueDay}. */
export function dateTags(date: ConfigType, subject: string, forms: readonly DateForm[]): Tags {
  const names: Record<DateForm, string> = {
    date: `${subject}Date`,
    time: `${subject}Time`,
    day: `${subject}Day`,
    shortDay: `Short${subject}Day`,
    month: `${subject}Month`,
    shortMonth: `Short${subject}Month`,
    year: `${subject}Year`,
  };
  return Object.fromEntries(forms.map((form) => [names[form], () => formatDate(date, form)]));
}

/** {CurrentDate}, {CurrentTime}, {CurrentDay}, {ShortCurrentDay} and {CurrentYear}. */
export function currentDateTags(now = dayjs()): Tags {
  return dateTags(now, 'Current', ['date', 'time', 'day', 'shortDay', 'year']);
}

export interface ExtraValue {
  Name?: string;
  Value?: unknown;
  /** For dates, where the application's own is not the store's. */
  Locale?: ILocale;
}

/** The value stored for the extra field of that name, as text. */
export function extraValue(values: readonly ExtraValue[] | null | undefined, name?: string): string {
  const entry = values?.find(({ Name }) => Name === name);
  const value = shownFieldValue(entry?.Value, entry?.Locale);
  if (value instanceof Date || dayjs.isDayjs(value)) return formatDate(value);
  return typeof value === 'string' || typeof value === 'number' ? String(value) : '';
}

/** An {Ext-<name>} tag for each of the company's extra fields with that target. */
export function extraFieldTags(
  fields: readonly { Name?: string; Target?: number }[] | null | undefined,
  target: number,
  values: readonly ExtraValue[] | null | undefined,
): Tags {
  const own = (fields ?? []).filter((field) => field.Target === target);
  return Object.fromEntries(own.map(({ Name }) => [`Ext-${Name}`, extraValue(values, Name)]));
}
