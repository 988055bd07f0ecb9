/*
 * Decides whom the roster lists: visibleTo() narrows the users by the viewer's role, usersFilter()
 * by words and scheduled shifts. The functions change none of their arguments and return new
 * arrays, which lets signals build on them.
 */
import type { StoreUser } from '@model/access/store-user';
import type { User } from '@model/company/user';
import type { UserScheduleRange } from '@model/staff/user-schedule-range';

export const EVERY_STORE = 'all';

export interface RosterFilter {
  /** A user matches with any one of them. */
  filters: readonly string[];
  scheduledOnly: boolean;
  /**
   * Narrows the list only together with scheduledOnly; alone it hides no user.
   */
  filteredStoreId: string;
}

export function isWorkedIn(range: UserScheduleRange, filteredStoreId: string): boolean {
  return range.IsWorking && (filteredStoreId === EVERY_STORE || range.StoreId === filteredStoreId);
}

/** The active users whose shifts the viewer's role may see. */
export function visibleTo(viewer: StoreUser, users: readonly User[], storeUsers: readonly StoreUser[]): User[] {
  // Both conditions must hold: without canScheduleAllStores even the viewer needs an entry in
  // storeUsers to be listed.
  const { canViewOtherStaffSchedule, canScheduleAllStores } = viewer.Role;
  return users.filter(
    ({ UserId, IsActive }) =>
      IsActive &&
      (canViewOtherStaffSchedule || UserId === viewer.UserId) &&
      (canScheduleAllStores || storeUsers.some((member) => member.UserId === UserId)),
  );
}

export function usersFilter(users: readonly User[], { filters, scheduledOnly, filteredStoreId }: RosterFilter): User[] {
  // Blank texts must go, since every text includes the empty string and everybody would match.
  const words = filters.map((text) => text.toLowerCase().trim()).filter(Boolean);
  const isScheduled = (user: User) =>
    user.DaySchedules.some((day) => day.ShiftsList.length > 0 && isWorkedIn(day, filteredStoreId));
  const matches = ({ DisplayName, FirstName, LastName, JobTitle, Email }: User) => {
    // Missing fields join as nothing, so they cannot match as "undefined".
    const text = [DisplayName, FirstName, LastName, JobTitle, Email].join(' ').toLowerCase();
    return words.length === 0 || words.some((word) => text.includes(word));
  };
  return users.filter((user) => matches(user) && (!scheduledOnly || isScheduled(user)));
}

/** A chip that is emptied, or made to repeat another, goes. */
export function withEditedChip(chips: readonly string[], index: number, newText: string): string[] {
  const text = newText.trim();
  if (text === chips[index]) return [...chips];
  const others = chips.toSpliced(index, 1);
  // Compares with the other chips only, so a chip may change its own upper and lower case.
  const isRedundant = !text || others.some((chip) => chip.toLowerCase() === text.toLowerCase());
  return isRedundant ? others : chips.with(index, text);
}
