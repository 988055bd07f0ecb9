import { createRequire } from 'node:module';
import dayjs from 'dayjs';
import timezone from 'dayjs/plugin/timezone';
import utc from 'dayjs/plugin/utc';
import { z } from 'zod';
import { localeOfCulture } from '@core/utilities/culture-locale';
import { localeNamesOf } from '@core/utilities/dates';
import type { CompanyContext, StoreContext } from '../frame/context';
import { Refusal } from '../frame/errors';
import { stores } from '../stores/store-records';
import { zoneOfStore } from '../stores/store-zone';

dayjs.extend(utc);
dayjs.extend(timezone);

/** The first and the last moment that count, as the times are stored. */
export type TimeRange = [first: string, last: string];

/** Days in the store's short form. An empty one sets no limit. */
export const dayRangeParams = { fromDateString: z.string().default(''), toDateString: z.string().default('') };

/** From the start of the first day to the end of the last, by the store's clock. The days are in `writer`'s culture. */
export function dayRange(
  context: StoreContext,
  days: { fromDateString: string; toDateString: string },
  writer = context,
): TimeRange {
  const zone = zoneOfStore(context);
  const moment = (day: string, time: string) =>
    day.trim() && dayjs.tz(`${isoDay(day, localeOf(writer))}T${time}`, zone).toISOString();
  return [moment(days.fromDateString, '00:00:00.000') || '0000', moment(days.toDateString, '23:59:59.999') || '9999'];
}

/** When the store's clock shows what `reader`'s does in the range. */
export function sameHoursIn(context: StoreContext, range: TimeRange, reader: StoreContext): TimeRange {
  const [zone, readersZone] = [zoneOfStore(context), zoneOfStore(reader)];
  if (zone === readersZone) return range;
  const moment = (at: string) =>
    dayjs.tz(dayjs(at).tz(readersZone).format('YYYY-MM-DDTHH:mm:ss.SSS'), zone).toISOString();
  return [moment(range[0]), moment(range[1])];
}

/** Gives a stored time as the store's clock shows it and its culture writes it. */
export function storeClock(context: StoreContext): (at: string) => dayjs.Dayjs {
  const [zone, locale = 'en'] = [zoneOfStore(context), localeOf(context)];
  return (at) => dayjs(at).tz(zone).locale(locale);
}

/** Moves a stored time by what the store's clock shows: a month on may be an hour more or less. */
export function moveByStoreClock(
  context: StoreContext,
  at: string,
  move: (reading: dayjs.Dayjs) => dayjs.Dayjs,
): string {
  const zone = zoneOfStore(context);
  const reading = dayjs.utc(dayjs(at).tz(zone).format('YYYY-MM-DDTHH:mm:ss.SSS'));
  return dayjs.tz(move(reading).format('YYYY-MM-DDTHH:mm:ss.SSS'), zone).toISOString();
}

function isoDay(text: string, locale: ILocale | undefined): string {
  const numbers = text.match(/\d+/g) ?? [];
  const order: string[] = (locale?.formats?.L ?? 'MM/DD/YYYY').match(/([YMD])(?!\1)/g) ?? [];
  const [year, month, day] = ['Y', 'M', 'D'].map((part) => (numbers[order.indexOf(part)] ?? '').padStart(2, '0'));
  const iso = `${year.padStart(4, '20')}-${month}-${day}`;
  if (numbers.length !== 3 || dayjs.utc(iso).format('YYYY-MM-DD') !== iso) throw new Refusal(`Not a date: ${text}`);
  return iso;
}

const locales = new Map<string, ILocale | undefined>();

/** The locale that the store's tills work with: they take theirs from the same library, with the same fallbacks. */
export function localeOf(context: CompanyContext & { storeId: string }): ILocale | undefined {
  const { Culture = 'en' } = stores.find(context, context.storeId) ?? {};
  if (!locales.has(Culture)) locales.set(Culture, readLocale(Culture));
  return locales.get(Culture);
}

function readLocale(culture: string): ILocale | undefined {
  const [name, language] = localeNamesOf(culture);
  const locale = findLocale(name) ?? findLocale(language) ?? findLocale('en');
  return locale && localeOfCulture(locale, name);
}

function findLocale(name: string): ILocale | undefined {
  if (!/^[a-z-]+$/.test(name)) return undefined;
  try {
    return createRequire(import.meta.url)(`dayjs/locale/${name}.js`) as ILocale;
  } catch {
    return undefined;
  }
}
