import { dayjs, type Dayjs, ISO_WITH_OFFSET, shownZone } from './dates';
import { type DelayRule, getDelay } from './times';

// A store's times are read by its own clock, also by a customer who is elsewhere.

const MINUTE_MS = 60_000;
const offsetFormats = new Map<string, Intl.DateTimeFormat>();

/** Ahead of UTC at that moment: "+11:00". */
function offsetText(zone: string, moment: number): string {
  const format =
    offsetFormats.get(zone) ?? new Intl.DateTimeFormat('en', { timeZone: zone, timeZoneName: 'longOffset' });
  offsetFormats.set(zone, format);
  return /[+-]\d+:\d+/.exec(format.format(moment))?.[0] ?? '+00:00';
}

/** In minutes. */
export function offsetAt(zone: string, moment: number): number {
  const text = offsetText(zone, moment);
  const [hours, minutes] = text.slice(1).split(':').map(Number);
  return (text.startsWith('-') ? -1 : 1) * (hours * 60 + minutes);
}

/** A date that reads as the store's clock does at that moment. It stands for another moment, so only show it. */
export function onStoreClock(date: Dayjs): Dayjs {
  if (!shownZone || !date.isValid()) return date;
  return dayjs.utc(date.valueOf() + offsetAt(shownZone, date.valueOf()) * MINUTE_MS);
}

/** The moment at which the store's clock reads as this date does, or that time on its day. */
export function fromStoreClock(shown: Dayjs, hour = shown.hour(), minute = shown.minute()): Dayjs {
  if (!shownZone) return shown.hour(hour).minute(minute);
  const seconds = [shown.second(), shown.millisecond()] as const;
  const reading = Date.UTC(shown.year(), shown.month(), shown.date(), hour, minute, ...seconds);
  const nearby = reading - offsetAt(shownZone, reading) * MINUTE_MS;
  return dayjs(reading - offsetAt(shownZone, nearby) * MINUTE_MS);
}

/** With the store's offset, which tells the back-end which day is meant. */
export function toStoreIso(date: Dayjs): string {
  if (!shownZone) return date.format(ISO_WITH_OFFSET);
  return onStoreClock(date).format('YYYY-MM-DDTHH:mm:ss.SSS') + offsetText(shownZone, date.valueOf());
}

/** Days, weekdays and times of day are those of the store. */
export function storeDelay(delay: DelayRule, from: Dayjs = dayjs()): Dayjs {
  return fromStoreClock(getDelay(delay, onStoreClock(from)));
}

/** "Australian Eastern Time"; none where the device's clock shows the same. */
export function foreignZoneName(): string | undefined {
  const now = dayjs();
  if (!shownZone || offsetAt(shownZone, now.valueOf()) === now.utcOffset()) return undefined;
  const format = new Intl.DateTimeFormat('en', { timeZone: shownZone, timeZoneName: 'longGeneric' });
  return format.formatToParts(now.toDate()).find(({ type }) => type === 'timeZoneName')?.value;
}
