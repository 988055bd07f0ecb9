// The free times of a shift. The local back-end checks a booking with the same searches. Moments are in milliseconds.

import { dayjs } from '@core/utilities/dates';
import { numeric, sumOf } from '../transaction/line-amounts';
import { type TrackedLine, turnaroundMinutes } from '../transaction/progress';

export const MINUTE_MS = 60_000;
const DAY_MINUTES = 24 * 60;

/** Time that a staff member has given away. */
export interface Booking {
  BookingDateTime: string;
  /** Minutes. */
  Duration?: number | null;
  BookingWith?: string | null;
}

export interface Span {
  from: number;
  to: number;
}

/** A start at which one staff member has room. */
export interface Opening {
  start: number;
  free: number;
  capacity: number;
}

const spanFrom = (from: number, minutes: number): Span => ({ from, to: from + minutes * MINUTE_MS });
const spanOf = ({ BookingDateTime, Duration }: Booking) => spanFrom(dayjs(BookingDateTime).valueOf(), Duration ?? 0);

/** A span without length meets only one that it starts inside. */
function bookingsCoincide(a: Span, b: Span): boolean {
  return (a.to > b.from && b.from >= a.from) || (b.to > a.from && a.from >= b.from);
}

/** `judge` gives the places that are free at a start, or else the start to try next. The search always moves on. */
function scan(shift: Span, interval: number, judge: (start: number) => Omit<Opening, 'start'> | number): Opening[] {
  const step = Math.max(1, interval) * MINUTE_MS;
  const openings: Opening[] = [];
  for (let start = shift.from; start + step <= shift.to;) {
    const verdict = judge(start);
    if (typeof verdict !== 'number') openings.push({ start, ...verdict });
    start = typeof verdict === 'number' && verdict > start ? verdict : start + step;
  }
  return openings;
}

/** More than a day of somebody's time is not given away online, unless the store has made one service that long. */
export function takesTooLong(services: readonly TrackedLine[]): boolean {
  const longest = Math.max(DAY_MINUTES, ...services.map((line) => numeric(line.TurnaroundTimeMinutes)));
  return sumOf(services, turnaroundMinutes) > longest;
}

/** An appointment of `length` minutes may run past the shift's end. After a booking the starts follow from its end. */
export function appointmentOpenings(
  shift: Span,
  bookings: readonly Booking[],
  { interval, length }: { interval: number; length: number },
): Opening[] {
  const taken = bookings.map(spanOf);
  return scan(
    shift,
    interval,
    (start) => taken.find((span) => bookingsCoincide(span, spanFrom(start, length)))?.to ?? { free: 1, capacity: 1 },
  );
}

export function driverOpenings(
  shift: Span,
  bookings: readonly Booking[],
  { interval, capacity: given }: { interval: number; capacity?: number },
): Opening[] {
  const capacity = Math.max(1, given ?? 1);
  const taken = bookings.map(spanOf);
  return scan(shift, interval, (start) => {
    const overlapping = taken.filter((span) => bookingsCoincide(span, spanFrom(start, interval)));
    const free = capacity - overlapping.length;
    return free > 0 ? { free, capacity } : overlapping[0].from + interval * MINUTE_MS;
  });
}

/** A driver's places in one slot follow each other, and are taken in order. */
export function nextPlaceIn({ start, free, capacity }: Opening, interval: number): { start: number; minutes: number } {
  const minutes = Math.ceil(interval / capacity);
  return { start: start + minutes * (capacity - free) * MINUTE_MS, minutes };
}
