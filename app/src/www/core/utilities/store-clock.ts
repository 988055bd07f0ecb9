import type { PluginFunc } from 'dayjs';

// Where the device's clock differs from the store's, every date that the date library makes reads, counts and is read by
// the store's. `valueOf()` stays the true moment. Only `new Date(…)` and its local fields go by the device, so avoid them.

const MINUTE_MS = 60_000;
const DAY_MS = 24 * 60 * MINUTE_MS;

/** Empty where the device's own clock shows the store's time. */
let storeZone = '';
/** Asking the browser for an offset is slow, and only a day on which the clocks change has two. */
const offsetsOfDays = new Map<number, [atStart: number, atEnd: number]>();

/** Begins to go by the clock of this IANA zone; by the device's own without one. */
export function goByClockOf(zone: string | undefined): void {
  storeZone = zone && !isDeviceClock(zone) ? zone : '';
  offsetsOfDays.clear();
}

/** "Australian Eastern Time"; none where the device's clock shows the same. */
export function foreignZoneName(): string | undefined {
  return storeZone ? zoneName(storeZone) : undefined;
}

export function zoneName(zone: string): string | undefined {
  const format = new Intl.DateTimeFormat('en', { timeZone: zone, timeZoneName: 'longGeneric' });
  return format.formatToParts().find(({ type }) => type === 'timeZoneName')?.value;
}

const offsetFormats = new Map<string, Intl.DateTimeFormat>();

/** Minutes ahead of UTC at that moment. */
export function offsetAt(zone: string, moment: number): number {
  const format =
    offsetFormats.get(zone) ?? new Intl.DateTimeFormat('en', { timeZone: zone, timeZoneName: 'longOffset' });
  offsetFormats.set(zone, format);
  const [, sign, hours, minutes] = /([+-])(\d+):(\d+)/.exec(format.format(moment)) ?? [];
  return sign ? Number(`${sign}1`) * (Number(hours) * 60 + Number(minutes)) : 0;
}

/** Neighbours such as Melbourne and Sydney have zones of their own and the same clock. */
function isDeviceClock(zone: string): boolean {
  if (zone === Intl.DateTimeFormat().resolvedOptions().timeZone) return true;
  const now = Date.now();
  // Day by day, since summer time begins on different ones.
  return Array.from({ length: 366 }, (_, day) => now - day * DAY_MS).every(
    (moment) => offsetAt(zone, moment) === -new Date(moment).getTimezoneOffset(),
  );
}

/** How far the store's clock is ahead of UTC. */
function storeAhead(moment: number): number {
  if (Number.isNaN(moment)) return 0;
  const day = Math.floor(moment / DAY_MS);
  const known = offsetsOfDays.get(day) ?? [offsetAt(storeZone, day * DAY_MS), offsetAt(storeZone, (day + 1) * DAY_MS)];
  offsetsOfDays.set(day, known);
  return (known[0] === known[1] ? known[0] : offsetAt(storeZone, moment)) * MINUTE_MS;
}

/** When the store's clock shows what a UTC clock shows at `reading`, by JavaScript's rules for the device's clock. */
function momentOf(reading: number): number {
  const [before, after] = [storeAhead(reading - DAY_MS), storeAhead(reading + DAY_MS)];
  // A time that comes twice is the first one, and one that is left out lies after the change.
  const isAfter = storeAhead(reading - before) !== before && storeAhead(reading - after) === after;
  return reading - (isAfter ? after : before);
}

interface ParseInput {
  date: unknown;
  utc?: boolean;
  args: Iterable<unknown>;
}

/** A date as the plugins of the date library see it. `$u` marks one whose fields are UTC's. */
interface Internals {
  $d: Date;
  $u?: boolean;
  $offset?: number;
  clone: () => Internals;
  parse: (this: Internals, input: ParseInput) => void;
  init: (this: Internals) => void;
  $set: (this: Internals, unit: string, value: number) => Internals;
  startOf: (this: Internals, unit?: string, isStart?: boolean) => Internals;
  utcOffset: (this: Internals, offset?: number | string, keepLocalTime?: boolean) => number | Internals;
}

const isForeign = ({ $u, $offset }: Internals) => !!storeZone && !$u && $offset === undefined;

/** A text that names no offset: a time of day, and no moment yet. */
function isReading({ date, args: [, format] }: ParseInput): boolean {
  if (typeof date !== 'string' || Array.isArray(format)) return false;
  if (typeof format === 'string') return !/Z|^x$/i.test(format.replace(/\[.*?\]/g, ''));
  return /^\d{4}[-/\d]*([T\s]+[\d:.]*)?$/i.test(date);
}

/** The date library's own code does the work, on a UTC date that shows what the store's clock does. */
export const storeClock: PluginFunc = (_, { prototype }) => {
  const dates = prototype as unknown as Internals;
  const { parse, init, $set, startOf, utcOffset } = dates;

  const change = (date: Internals, fields: Pick<Internals, '$u' | '$d'>) => {
    Object.assign(date, fields);
    date.init();
    return date;
  };
  const readingOf = ({ $d }: Internals) => ({ $u: true, $d: new Date($d.getTime() + storeAhead($d.getTime())) });
  const toReading = (date: Internals) => change(date.clone(), readingOf(date));
  const toMoment = (reading: Internals) =>
    change(reading, { $u: undefined, $d: new Date(momentOf(reading.$d.getTime())) });

  dates.parse = function (input) {
    const isStores = !!storeZone && !input.utc && isReading(input);
    parse.call(this, isStores ? { ...input, utc: true } : input);
    if (isStores) toMoment(this);
  };
  dates.init = function () {
    if (!isForeign(this)) return init.call(this);
    const { $d } = this;
    Object.assign(this, readingOf(this));
    init.call(this);
    Object.assign(this, { $u: undefined, $d });
  };
  dates.$set = function (unit, value) {
    if (!isForeign(this)) return $set.call(this, unit, value);
    return Object.assign(this, toMoment($set.call(toReading(this), unit, value)));
  };
  dates.startOf = function (unit, isStart) {
    if (!unit || !isForeign(this)) return startOf.call(this, unit, isStart);
    return toMoment(startOf.call(toReading(this), unit, isStart));
  };
  dates.utcOffset = function (offset, keepLocalTime) {
    return offset === undefined && isForeign(this)
      ? storeAhead(this.$d.getTime()) / MINUTE_MS
      : utcOffset.call(this, offset, keepLocalTime);
  };
};
