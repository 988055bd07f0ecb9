/*
 * Narrows a list of store users, by status, roster or id through one pipe and by typed text
 * through the other. Both read an undefined list as empty and, when there is nothing to narrow by,
 * return the very array they were given. Being pure pipes, they run again in a template when an
 * argument is replaced, not when a user is edited in place.
 */
import { Injectable, Pipe, type PipeTransform } from '@angular/core';
import { dayjs, type Dayjs } from '@core/utilities/dates';
import { isActive, type StoreUser } from '@model/access/store-user';
import type { User } from '@model/company/user';
import { sameId } from '../records/same-id';

type StoreUsers = readonly StoreUser[] | undefined;

export const StoreUserFilter = { All: -1, Active: 0, Scheduled: 1 } as const;

/**
 * A day listed with an empty `ShiftsList` does not count as worked, because its length is 0.
 */
const worksOn = (storeUser: StoreUser, weekday: number) =>
  storeUser.daySchedules?.some((day) => day.DayOfWeek === weekday && day.ShiftsList?.length);

@Injectable({ providedIn: 'root' })
@Pipe({ name: 'storeusersfilter' })
export class StoreUsersFilterPipe implements PipeTransform {
  /** @param filter a `StoreUserFilter` or one user's `UserId`. */
  transform(storeUsers: StoreUsers = [], filter: number | string, date?: Dayjs | Date | string): readonly StoreUser[] {
    switch (filter) {
      case StoreUserFilter.All:
        return storeUsers;
      case StoreUserFilter.Active:
        return storeUsers.filter(isActive);
      case StoreUserFilter.Scheduled:
        // Without a date, dayjs takes the present moment, so today's weekday decides, counted from
        // 0 for Sunday.
        return storeUsers.filter((storeUser) => isActive(storeUser) && worksOn(storeUser, dayjs(date).day()));
      default:
        // The switch compares strictly, so the number 1 means Scheduled while the string '1' is
        // looked up here as an id.
        return storeUsers.filter((storeUser) => sameId(storeUser.UserId, filter));
    }
  }
}

/** Whether the user's name, job title or e-mail address holds the search text. */
export function userMatches(user: User | undefined, search: string): boolean {
  const texts = [user?.FirstName, user?.LastName, user?.DisplayName, user?.JobTitle, user?.Email];
  return texts.some((text) => (text ?? '').toLocaleLowerCase().includes(search.toLocaleLowerCase()));
}

@Injectable({ providedIn: 'root' })
@Pipe({ name: 'filterstoreusers' })
export class FilterStoreUsersPipe implements PipeTransform {
  transform(storeUsers: StoreUsers = [], search?: string): readonly StoreUser[] {
    if (!search) return storeUsers;
    return storeUsers.filter(({ User }) => userMatches(User, search));
  }
}
