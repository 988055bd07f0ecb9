/*
 * Stores one pay structure in the company's record, points each listed team member at it, and then
 * creates clock entries for past days. postingsOn decides who worked in which store on each
 * weekday, so the entries follow the same rota as the roster. The loop runs from the oldest day to
 * yesterday and draws from one generator seeded with the number of days, so its order decides
 * which shift gets which minutes.
 */
import { randomUUID } from 'node:crypto';
import dayjs from 'dayjs';
import type { CompanyContext } from '../frame/context';
import { timeLogs } from '../staff/time-logs';
import { companies, companyOf, users } from '../stores/store-records';
import { Random } from './random';
import { postingsOn, type Team } from './roster';

const SATURDAY = 6;

/** Puts the team on a pay structure, and has them clock the rostered days up to yesterday. */
export function addPayroll(context: CompanyContext, team: Team, days: number): void {
  const structure = {
    Id: randomUUID(),
    Name: 'Shop award',
    Description: 'A quarter more on Saturdays, and time and a half after eight hours',
    Rules: [
      { RuleType: 'Day of week', DayOfWeek: SATURDAY, Rate: 25 },
      { RuleType: 'Daily overtime', DailyOverTime: 8, Rate: 50 },
    ],
  };
  companies.update(context, companyOf(context), { EmployeePayStructuresJson: JSON.stringify([structure]) });
  for (const user of users.list(context).filter(({ UserId }) => team.userIds.includes(UserId))) {
    users.update(context, user, { PayStructure: structure.Id });
  }

  const random = new Random(days);
  for (let age = days; age > 0; age--) {
    const day = dayjs(context.now).subtract(age, 'day').startOf('day');
    for (const { UserId, storeId } of postingsOn(day.day(), team)) {
      clockedMinutes(random).forEach((minute, index) => {
        // Minutes past 59 roll over into hours, so 525 gives 08:45. Even positions are the
        // clock-ins: arriving and coming back from lunch.
        const LogDateTime = day.minute(minute).toISOString();
        timeLogs.create({ ...context, storeId }, { UserId, LogType: index % 2 === 0, LogDateTime });
      });
    }
  }
}

/** In, out to lunch, back and home, as minutes of the day. Now and then somebody stays late. */
function clockedMinutes(random: Random): number[] {
  const lunch = 12 * 60 + random.between(0, 60);
  const late = random.chance(0.15) ? random.between(45, 120) : random.between(0, 10);
  return [9 * 60 - random.between(0, 10), lunch, lunch + random.between(25, 45), 17 * 60 + late];
}
