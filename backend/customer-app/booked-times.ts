import { TransactionType } from '@core/state/transaction-type';
import { type Booking, MINUTE_MS, type Span } from '@model/booking/openings';
import { isSold } from '@model/transaction/debts';
import { minutesLeft } from '@model/transaction/progress';
import { isWithdrawn, linesLeft } from '@model/transaction/what-is-left';
import dayjs from 'dayjs';
import { z } from 'zod';
import { worksInStore } from '../accounts/accounts';
import type { StoreContext } from '../frame/context';
import type { TimeRange } from '../lists/day-range';
import type { DateKind } from '../lists/list-indexes';
import { byDate, selectTransactions } from '../lists/transaction-page';
import { type Day, daysAfter, schedulesBetween } from '../staff/schedules';
import { dateTime, parseList } from '../storage/fields';
import { zoneOfStore } from '../stores/store-zone';
import type { StoredTransaction } from '../transactions/transaction-schema';
import type { BookingSettings, BookingType } from './booking-settings';

/** One kind of booking at one store. */
export interface Diary {
  shop: StoreContext;
  type: BookingType;
  settings: BookingSettings;
}

/** How long before a range an appointment that runs into it is looked for. */
const LOOK_BACK_MS = 7 * 24 * 60 * MINUTE_MS;

const booking = z.object({ BookingDateTime: dateTime, Duration: z.number(), BookingWith: z.string().nullish() });
const shift = z.object({ FromHour: z.number(), FromMin: z.number(), ToHour: z.number(), ToMin: z.number() });

/** An appointment that takes no time still holds its slot, or that could be given twice. */
function appointmentsOn(sale: StoredTransaction, interval: number): unknown[] {
  const lines = linesLeft(sale).filter((line) => line['BookingDateTime']);
  const takesTime = lines.some((line) => minutesLeft(line) > 0);
  return lines.map((line) => ({ ...line, Duration: takesTime ? minutesLeft(line) : interval }));
}

function tripOn(sale: StoredTransaction, side: 'Pickup' | 'Delivery') {
  const Duration = Number(sale[`${side}Duration`]) || 0;
  return { BookingDateTime: sale[`${side}DateTime`], Duration, BookingWith: sale[`${side}By`] };
}

/** Who alone has shifts in the store on the day of that moment. */
function aloneAt(shop: StoreContext, moment: string): string | undefined {
  const day = dayjs(moment).tz(zoneOfStore(shop)).format('YYYY-MM-DD');
  const staff = schedulesBetween(shop, day, day).filter(
    ({ UserId, Shifts }) => parseList(Shifts, shift).length && worksInStore(shop, UserId, shop.storeId),
  );
  return staff.length === 1 ? staff[0].UserId : undefined;
}

/**
 * The time that these users have given away within the range, earliest first. Unconfirmed and parked bookings count, and
 * whoever works alone also has what is with nobody.
 */
export function bookingsIn({ shop, type, settings }: Diary, userIds: string[], range: TimeRange): Booking[] {
  const from = Date.parse(range[0]);
  const sales = (kind: DateKind, lookBack = 0) =>
    selectTransactions(shop, byDate(shop, kind, [new Date(from - lookBack).toISOString(), range[1]])).filter(
      (sale) => (sale.TransactionType !== TransactionType.Quote || isSold(sale)) && !isWithdrawn(sale),
    );
  const rows =
    type === TransactionType.Booking
      ? sales('line booking', LOOK_BACK_MS).flatMap((sale) => appointmentsOn(sale, settings.Interval))
      : [
          ...sales('pickup').map((sale) => tripOn(sale, 'Pickup')),
          ...sales('delivery').map((sale) => tripOn(sale, 'Delivery')),
        ];
  return rows
    .flatMap((row) => booking.safeParse(row).data ?? [])
    .filter(({ BookingDateTime: at }) => at <= range[1])
    .filter(({ BookingDateTime: at, Duration }) => range[0] <= at || from < Date.parse(at) + Duration * MINUTE_MS)
    .map((row) => ({ ...row, BookingWith: row.BookingWith || aloneAt(shop, row.BookingDateTime) }))
    .filter(({ BookingWith }) => BookingWith && userIds.includes(BookingWith))
    .sort((a, b) => a.BookingDateTime.localeCompare(b.BookingDateTime));
}

export function rangesIn(shop: StoreContext, userIds: string[], first: Day, last: Day) {
  return schedulesBetween(shop, first, last)
    .filter((range) => userIds.includes(range.UserId) && range['IsWorking'] !== false)
    .map(({ UserId, DayOfWeek, Shifts }) => ({ UserId, DayOfWeek, Shifts }));
}

/** A user's shifts on the store's day of that moment, and their bookings from its start until `until` at least. */
export function workingDay(diary: Diary, userId: string, moment: number, until = moment) {
  const zone = zoneOfStore(diary.shop);
  const day = dayjs(moment).tz(zone).format('YYYY-MM-DD');
  const at = (date: Day, hour = 0, minute = 0) =>
    dayjs.tz(`${date}T${[hour, minute].map((part) => String(part).padStart(2, '0')).join(':')}`, zone).valueOf();
  const iso = (ms: number) => new Date(ms).toISOString();

  const shifts = parseList(rangesIn(diary.shop, [userId], day, day).at(0)?.Shifts, shift).map(
    ({ FromHour, FromMin, ToHour, ToMin }): Span => ({ from: at(day, FromHour, FromMin), to: at(day, ToHour, ToMin) }),
  );
  const end = Math.max(at(daysAfter(day, 1)) - 1, until);
  return { shifts, bookings: bookingsIn(diary, [userId], [iso(at(day)), iso(end)]) };
}
