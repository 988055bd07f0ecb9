/*
 * Reads what a role may do from its permission rows, and works out whether a change would leave a
 * company without an administrator. `wouldLockOut` writes nothing: it runs `hasAdministrator` on
 * the stored rows, then on copies with the change laid over them.
 */
import { z } from 'zod';
import type { CompanyContext } from '../frame/context';
import { type Fields, parseList } from '../storage/fields';
import type { Collection } from '../storage/records';
import { roles, storeUsers, users } from '../stores/store-records';

const USERS_AND_ROLES_PAGES = [172, 173];
const CAN_BE_GIVEN = 370;

export const LOCK_OUT = 'The company must keep one active user who may open the users and the roles.';

const permission = z.object({ type: z.number(), value: z.unknown() });

/** Most permissions are a role's unless it says otherwise. */
export function grants(role: Fields, type: number, { unlessSet = true } = {}): boolean {
  // The first row of that type decides, and only a literal `true` grants; the default counts only
  // when there is no row.
  const row = parseList(role['BooleanPermissions'], permission).find((each) => each.type === type);
  return row ? row.value === true : unlessSet;
}

/** A role that cannot be given is a hidden one. */
export function canBeGiven(role: Fields): boolean {
  return grants(role, CAN_BE_GIVEN);
}

/** Whether the company would lose its last administrator if a user, store user or role were changed like this. */
export function wouldLockOut(context: CompanyContext, changed: Collection, changes: Fields): boolean {
  // Clearing the store puts the question to the whole company.
  const company = { ...context, storeId: undefined };
  const asStored = (collection: Collection): Fields[] => collection.list(company);
  // A change whose key matches no stored row has no effect here.
  const asChanged = (collection: Collection) =>
    asStored(collection).map((row) =>
      collection === changed && row[changed.key] === changes[changed.key] ? { ...row, ...changes } : row,
    );
  // A company that has no administrator already is not held back.
  return hasAdministrator(asStored) && !hasAdministrator(asChanged);
}

function hasAdministrator(rowsOf: (collection: Collection) => Fields[]): boolean {
  const keysOf = (collection: Collection, test: (row: Fields) => unknown) =>
    new Set(rowsOf(collection).flatMap((row) => (test(row) ? [row[collection.key]] : [])));
  const activeUsers = keysOf(users, (user) => user['IsActive']);
  const mightyRoles = keysOf(roles, (role) => USERS_AND_ROLES_PAGES.every((type) => grants(role, type)));
  // One row must meet all three conditions.
  return rowsOf(storeUsers).some(
    ({ IsActive, UserId, RoleId }) => IsActive && activeUsers.has(UserId) && mightyRoles.has(RoleId),
  );
}
