/*
 * Tests planning and clearing shifts through the routes, against a backend with two stores. A
 * shared helper opens the backend and returns calls that save, remove and read the cashier's
 * shifts by the number of the Sunday, from 0 to 4. Most results are read as one text with the
 * starting hour on each of the five Sundays, so that a whole scenario fits on a line.
 */
import { expect, it } from 'vitest';
import { useBackend } from '../testing/test-backend';
import { daysAfter, type ScheduleRange } from './schedules';

const { open } = useBackend();

/** Five Sundays, on which the generated roster has nobody. */
const SUNDAYS = [0, 7, 14, 21, 28].map((days) => daysAfter('2031-03-02', days));
/**
 * Without a week the text is empty, which the save route reads as no end.
 */
const anchor = (week?: number) => (week === undefined ? '' : `${SUNDAYS[week]}T00:00:00.000Z`);

async function roster() {
  const { company, client } = await open({ stores: 2 });
  const UserId = company.users.cashier.userId;
  const week = (first: string, storeId = '') =>
    client.get<ScheduleRange[]>(
      `UserScheduleRanges/GetScheduleRanges?fromDate=${first}T00:00:00.000Z&toDate=${daysAfter(first, 6)}T23:59:59.999Z&userId=null&storeId=${storeId}`,
    );
  const save = (FromHour: number, from: number, repeat: boolean, until?: number, StoreId = company.storeId) => {
    const shifts = JSON.stringify([{ FromHour, FromMin: 0, ToHour: 17, ToMin: 0 }]);
    const query = `weeklyRepeat=${repeat}&specificDate=${anchor(until)}&selectedDate=${anchor(from)}&shifts=${shifts}`;
    return client.post(`UserScheduleRanges?${query}`, { UserId, StoreId, Shifts: '[]' });
  };
  const remove = (from: number, upcoming: boolean, until?: number) =>
    client.post(`UserScheduleRanges/DeleteSchedule?deleteUpcomingShifts=${upcoming}&selectedDate=${anchor(from)}`, {
      UserId,
      StoreId: company.storeId,
      EndDate: anchor(until) || null,
    });
  const startHours = async () => {
    const weeks = await Promise.all(SUNDAYS.map((sunday) => week(sunday)));
    const sundays = weeks.map((ranges) => ranges.filter(({ DayOfWeek }) => DayOfWeek === 0));
    // The first number in `Shifts` is `FromHour`, as `save` writes it first. A Sunday without
    // shifts shows as `-`, and two ranges on one Sunday would show as `9+7`.
    return sundays.map((ranges) => ranges.map(({ Shifts }) => /\d+/.exec(Shifts)).join('+') || '-').join(' ');
  };
  return { company, week, save, remove, startHours };
}

type Change = (calls: Awaited<ReturnType<typeof roster>>) => Promise<unknown>;

it.each<[string, Change, string]>([
  ['one day is changed', ({ save }) => save(7, 1, false), '9 7 9 8 9'],
  ['a changed day is changed again', ({ save }) => save(7, 3, false), '9 9 9 7 9'],
  ['a weekly change spares a day that was changed alone', ({ save }) => save(7, 1, true), '9 7 7 8 7'],
  ['a weekly change replaces the day that it is made on', ({ save }) => save(7, 3, true), '9 9 9 7 7'],
  ['an end date ends the range', ({ save }) => save(7, 0, true, 1), '7 7 - 8 -'],
  ['one day is deleted', ({ remove }) => remove(1, false), '9 - 9 8 9'],
  ['a changed day is deleted', ({ remove }) => remove(3, false), '9 9 9 - 9'],
  ['upcoming days are deleted', ({ remove }) => remove(1, true), '9 - - 8 -'],
])('%s, and a repeat changes nothing', async (_, change, expected) => {
  const calls = await roster();
  // Each case starts from `9 9 9 8 9`: weekly shifts from 9, with one Sunday changed alone to 8.
  await calls.save(9, 0, true);
  await calls.save(8, 3, false);

  await change(calls);
  expect(await calls.startHours()).toBe(expected);
  // The records are compared too, as a repeat could leave the hours alike and still add or split
  // ranges.
  const stored = await calls.company.records('UserScheduleRanges');
  expect(await change(calls)).not.toHaveProperty('Error');
  expect(await calls.company.records('UserScheduleRanges')).toEqual(stored);
});

it('replaces later weekly shifts up to the end date, and keeps a day off', async () => {
  const { save, remove, startHours } = await roster();
  await save(9, 1, true);
  await remove(2, false);
  // The weekly 9 starts on 9 March, inside the new stretch of 2 to 23 March, so it is removed and
  // a copy resumes on 30 March. The day off on 16 March is an exception, which the weekly change
  // leaves in place.
  await save(7, 0, true, 3);
  expect(await startHours()).toBe('7 7 - 7 9');
});

it('deletes no shift of another store', async () => {
  const { company, save, remove, startHours } = await roster();
  await save(9, 0, true);
  await save(8, 3, false, undefined, company.storeIds[1]);
  await remove(1, true);
  expect(await startHours()).toBe('9 - - 8 -');
});

it('keeps a person in one store a day, and only in the company’s stores', async () => {
  const { company, week, save } = await roster();
  const [first, second] = company.storeIds;
  await save(9, 0, true);
  await save(9, 0, false, undefined, second);
  const weekdaysIn = async (storeId: string) => new Set((await week(SUNDAYS[0], storeId)).map((r) => r.DayOfWeek));

  // Eighteen ranges come from the generated roster. The cashier's Sunday adds one, although a
  // weekly range and an exception both cover it.
  expect(await week(SUNDAYS[0])).toHaveLength(3 * 6 + 1);
  // The first store lacks the Sunday, as the exception in the second stands in place of its weekly
  // range.
  expect([(await weekdaysIn(first)).size, (await weekdaysIn(second)).size]).toEqual([6, 7]);
  expect(await save(9, 0, true, undefined, (await open()).company.storeId)).toHaveProperty('Error');
});
