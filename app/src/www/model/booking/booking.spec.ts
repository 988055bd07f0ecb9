/*
 * Checks the booking rules: which start times are open to staff and drivers, how those combine
 * into a week, how long services take, and whether a place lies inside an area. The helpers place
 * all times on one fixed Tuesday and write openings as clock times, so that each expectation reads
 * as a list of starts.
 */
import { dayjs } from '@core/utilities/dates';
import { expect, it } from 'vitest';
import { giveTime } from './appointment-time';
import { covers } from './coverage';
import { appointmentOpenings, driverOpenings, nextPlaceIn, type Opening } from './openings';
import { weekOfSlots } from './week-of-slots';

const at = (time: string) => dayjs(`2031-03-04T${time}`);
const shift = (from: string, to: string) => ({ from: at(from).valueOf(), to: at(to).valueOf() });
/**
 * Bookings belong to ann unless a test says otherwise, which matters where slots are worked out
 * for each person.
 */
const booked = (time: string, Duration: number, BookingWith = 'ann') => ({
  BookingDateTime: at(time).toISOString(),
  Duration,
  BookingWith,
});
const clock = (moment: number) => dayjs(moment).format('HH:mm');
const starts = (openings: Opening[]) => openings.map(({ start }) => clock(start)).join(' ');

// After a booking the grid restarts at its end: 09:20 plus 30 minutes gives 09:50, then 10:05. A
// booking without length takes up one interval, so 10:10 blocks until 10:25.
it.each([
  ['none', [], 30, '09:00 09:15 09:30 09:45 10:00 10:15 10:30 10:45'],
  ['one off the grid', [booked('09:20', 30)], 30, '09:50 10:05 10:20 10:35'],
  ['one without length', [booked('10:10', 0)], 60, '09:00 10:25 10:40'],
  ['one around a start, for no length', [booked('09:10', 80)], 0, '09:00 10:30 10:45'],
] as const)('finds appointments past these bookings: %s', (_, bookings, length, expected) => {
  // The interval has to fit before closing time, but not the whole length: 10:45 is offered for 30
  // minutes although the shift ends at 11:00.
  expect(starts(appointmentOpenings(shift('09:00', '11:00'), bookings, { interval: 15, length }))).toBe(expected);
});

// With room for two, a pair of bookings fills the slot, and the next one is counted from whichever
// is listed first: 09:15 after 09:00, but 09:20 after 09:05. A booking from before the shift
// blocks until it ends, and a slot longer than the shift gives nothing.
it.each([
  [20, 1, [], '09:00 09:20 09:40'],
  [15, 2, [booked('09:00', 5), booked('09:05', 5)], '09:15 09:30 09:45'],
  [15, 2, [booked('09:05', 5), booked('09:00', 5)], '09:20 09:35'],
  [15, 1, [booked('09:10', 10)], '09:25 09:40'],
  [15, 1, [booked('08:30', 60)], '09:30 09:45'],
  [90, 1, [], ''],
])('finds a driver’s slots of %i minutes for %i', (interval, capacity, bookings, expected) => {
  expect(starts(driverOpenings(shift('09:00', '10:00'), bookings, { interval, capacity }))).toBe(expected);
});

// The slot is shared out in whole minutes: 15 over 4 places is 3.75, rounded to 4, and with three
// places taken the next starts at 09:12.
it.each([
  [3, 2, '09:05', 5],
  [4, 1, '09:12', 4],
  [1, 1, '09:00', 15],
])('gives the next of %i places, with %i free', (capacity, free, start, minutes) => {
  const place = nextPlaceIn({ start: at('09:00').valueOf(), free, capacity }, 15);
  expect([clock(place.start), place.minutes]).toEqual([start, minutes]);
});

// The week starts on Monday, the day before the fixed date. Bob has Monday off and ann has
// Wednesday off, while eve works on Thursday but is not among the users asked for.
it('merges the staff’s slots, also on a day that the first has off, and offers none up to the earliest time', () => {
  const Shifts = JSON.stringify([{ FromHour: 9, FromMin: 0, ToHour: 12, ToMin: 0 }]);
  const range = (UserId: string, DayOfWeek: number) => ({ UserId, DayOfWeek, Shifts });
  const ScheduleRanges = [range('ann', 1), range('ann', 2), range('bob', 2), range('bob', 3), range('eve', 4)];
  const days = weekOfSlots(
    at('00:00').subtract(1, 'day'),
    { ScheduleRanges, Bookings: [booked('11:00', 60)] },
    {
      earliest: at('09:00'),
      userIds: ['ann', 'bob'],
      openings: (span, bookings) => appointmentOpenings(span, bookings, { interval: 60, length: 60 }),
    },
  );
  const slots = days.map(({ TimeSlots }) =>
    TimeSlots.map(({ Time, AvailableUsers }) => `${Time.hour()} ${AvailableUsers.map(({ Key }) => Key).join('+')}`),
  );
  // Monday lies before the earliest time. On Tuesday 9 is left out because it equals that time,
  // and ann is missing at 11 because of her booking.
  expect(slots).toEqual([[], ['10 ann+bob', '11 bob'], ['9 bob', '10 bob', '11 bob'], [], [], [], []]);
  // Monday still counts as a working day although it has no slots left.
  expect(days.filter(({ IsWorking }) => IsWorking).map(({ DayShortName }) => DayShortName)).toEqual([
    'Mon',
    'Tue',
    'Wed',
  ]);
});

it('offers no time that an appointment of the day before runs into', () => {
  const Shifts = JSON.stringify([{ FromHour: 9, FromMin: 0, ToHour: 12, ToMin: 0 }]);
  // The booking starts on Tuesday at 14:00 and lasts 21 hours, so it ends on Wednesday at 11:00
  // and leaves only the last hour of the shift.
  const [, wednesday] = weekOfSlots(
    at('00:00'),
    { ScheduleRanges: [{ UserId: 'ann', DayOfWeek: 3, Shifts }], Bookings: [booked('14:00', 21 * 60)] },
    {
      earliest: at('00:00'),
      userIds: ['ann'],
      openings: (span, bookings) => appointmentOpenings(span, bookings, { interval: 60, length: 60 }),
    },
  );
  expect(wednesday.TimeSlots.map(({ Time }) => Time.hour())).toEqual([11]);
});

// At 80 per hour a price of 80 gives 60 minutes and 120 gives 90, while 10 would give 7.5 and is
// raised to the slot of 30. A duration on the item wins over the price, hence 45. The tracked
// service keeps its 20 minutes, even though that is less than a slot.
it.each([
  [
    'nobody tracks, by its usual price, or a higher one',
    [{ OriginalPrice: 80, Price: 60 }, { OriginalPrice: 10 }, { OriginalPrice: 40, Price: 120 }],
    [60, 30, 90],
  ],
  ['nobody tracks, by its old duration', [{ OriginalPrice: 80, minutes: 45 }], [45]],
  [
    'is sold by the hour, with goods that take none',
    [
      { SoldBy: 3, given: 60 },
      { OriginalPrice: 80, given: 30 },
    ],
    [60, 0],
  ],
  ['is sold by the session', [{ SoldBy: 3, given: 1, UnitText: 'session' }], [30]],
  ['is tracked, with goods that take none', [{ ProgressTracking: true, given: 20 }, { OriginalPrice: 80 }], [20, 0]],
])('gives time to what %s', (_, rows: Record<string, unknown>[], expected) => {
  const services = rows.map(
    ({ OriginalPrice, Price = 0, given = 0, minutes = 0, SoldBy = 0, UnitText = 'hr', ProgressTracking = false }) => ({
      OriginalPrice: Number(OriginalPrice),
      Price: Number(Price),
      Quantity: 1,
      TurnaroundTimeMinutes: Number(given),
      Item: {
        ProgressTracking: !!ProgressTracking,
        SoldBy: Number(SoldBy),
        TurnaroundTimeMinutes: Number(minutes),
        UnitText: String(UnitText),
      },
    }),
  );
  giveTime(services, { interval: 30, productionPerHour: 80, itemOf: ({ Item }) => Item });
  expect(services.map((line) => line.TurnaroundTimeMinutes)).toEqual(expected);
});

it('covers what lies inside an area, and not its notch', () => {
  // The outline is a square of 4 by 4 whose top edge dips to latitude 1 in the middle.
  const corners = [0, 4, 4, 2, 0].map((lng, index) => ({ lng, lat: [0, 0, 4, 1, 4][index] }));
  const isCovered = (Latitude?: number, Longitude?: number) => covers(corners, { Latitude, Longitude });
  // Latitude 3 is inside near the right edge, at longitude 3.9, but falls into the notch at
  // longitude 2. A place without coordinates is not covered.
  expect([isCovered(0.5, 2), isCovered(3, 3.9), isCovered(3, 2), isCovered(1, 5), isCovered()]).toEqual([
    true,
    true,
    false,
    false,
    false,
  ]);
  // An area without corners covers nothing.
  expect(covers([], { Latitude: 0, Longitude: 0 })).toBe(false);
});
