import { getDelay } from '@core/utilities/times';
import { covers } from '@model/booking/coverage';
import { appointmentOpenings, driverOpenings, MINUTE_MS, nextPlaceIn } from '@model/booking/openings';
import { TIME_TAKEN } from '@model/booking/refusals';
import { sumOf } from '@model/transaction/line-amounts';
import { turnaroundMinutes } from '@model/transaction/progress';
import dayjs from 'dayjs';
import { z } from 'zod';
import { Refusal } from '../frame/errors';
import { type Fields, parseList } from '../storage/fields';
import { zoneOfStore } from '../stores/store-zone';
import { type Diary, workingDay } from './booked-times';
import type { BookedLine } from './booking-lines';
import type { BookingRequest } from './booking-request';

// The times of a new booking. They are checked in the database transaction that stores it, so none is given twice.

const part = z.string().max(200).nullish();
const address = z.object({
  Subpremise: part,
  StreetNumber: part,
  StreetName: part,
  CitySuburb: part,
  State: part,
  ZipPostCode: part,
  Country: part,
  Latitude: z.number(),
  Longitude: z.number(),
});

const iso = (ms: number) => new Date(ms).toISOString();

/** A delay that names a fixed day or time can end before it begins. */
function earliest(
  { shop, settings }: Diary,
  offset: `${'Booking' | 'Pickup' | 'Delivery'}Offset`,
  from: string,
): number {
  const zone = zoneOfStore(shop);
  const delayed = getDelay(settings[offset], dayjs(from).tz(zone));
  // Read again, since the clocks may have changed on the way.
  return Math.max(Date.parse(from), dayjs.tz(delayed.format('YYYY-MM-DDTHH:mm:ss.SSS'), zone).valueOf());
}

/** Books the services back to back, with the staff member and from the time of the first requested line. */
export function planAppointment(diary: Diary, request: BookingRequest, services: BookedLine[]) {
  const { BookingDateTime, BookingWith } = request.TransactionDetails[0];
  const { Interval: interval, Users } = diary.settings;
  const start = Date.parse(BookingDateTime ?? '');
  const staff = Users.find(({ UserId }) => UserId === BookingWith);
  if (!staff || !(start > earliest(diary, 'BookingOffset', diary.shop.now))) throw new Refusal(TIME_TAKEN);

  const startOf = (index: number) => start + sumOf(services.slice(0, index), turnaroundMinutes) * MINUTE_MS;
  const end = startOf(services.length);
  const { shifts, bookings } = workingDay(diary, staff.UserId, start, end);
  const length = sumOf(services, turnaroundMinutes);
  // Searched from the wanted start, which stays free when another booking has moved the slots around it.
  const isFree = shifts
    .filter(({ from }) => from <= start)
    .some(({ to }) => appointmentOpenings({ from: start, to }, bookings, { interval, length }).at(0)?.start === start);
  if (!isFree) throw new Refusal(TIME_TAKEN);

  return {
    head: { BookingDateTime: iso(start), BookingEndDateTime: iso(end), BookingWith },
    services: services.map((line, index) => ({ ...line, BookingWith, BookingDateTime: iso(startOf(index)) })),
  };
}

export function planTrips(diary: Diary, request: BookingRequest, services: BookedLine[]) {
  const pickup = planTrip(diary, request, 'Pickup', diary.shop.now);
  return { head: { ...pickup, ...planTrip(diary, request, 'Delivery', request.PickupDateTime ?? '') }, services };
}

/** Gives the next free place of the requested slot: another customer may have taken the very one that was asked for. */
function planTrip(diary: Diary, request: BookingRequest, side: 'Pickup' | 'Delivery', after: string): Fields {
  const { Interval: interval, Users } = diary.settings;
  const place = parseList(`[${request[`${side}Address`]}]`, address).at(0);
  const covering = Users.filter(({ Coverage }) => place && covers(Coverage, place));
  if (!covering.length) throw new Refusal(`Sorry, we do not serve the ${side.toLowerCase()} address.`);

  const wanted = Date.parse(request[`${side}DateTime`] ?? '');
  const driver = covering.find(({ UserId }) => UserId === request[`${side}By`]);
  if (!driver || !wanted) throw new Refusal(TIME_TAKEN);
  const { shifts, bookings } = workingDay(diary, driver.UserId, wanted);
  const slot = shifts
    .flatMap((shift) => driverOpenings(shift, bookings, { interval, capacity: driver.IntervalCapacity }))
    .find(({ start }) => start <= wanted && wanted < start + interval * MINUTE_MS);
  if (!slot || slot.start <= earliest(diary, `${side}Offset`, after)) throw new Refusal(TIME_TAKEN);

  const { start, minutes } = nextPlaceIn(slot, interval);
  return {
    [`${side}DateTime`]: iso(start),
    [`${side}Duration`]: minutes,
    [`${side}By`]: driver.UserId,
    [`${side}Address`]: JSON.stringify(place),
  };
}
