/*
 * Manages which users work in which store, with their role and PIN. A body is parsed first, and a
 * typed PIN is hashed there, before any handler runs. Create and update then go through the same
 * checks of role and PIN, and a create whose id is already stored becomes an update. Update and
 * delete also ask `wouldLockOut` before they write.
 */
import { pbkdf2Sync } from 'node:crypto';
import { hashPin, isPinHash } from '@core/access/pin-hash';
import { z } from 'zod';
import type { CompanyContext } from '../frame/context';
import { Refusal } from '../frame/errors';
import { route } from '../frame/route';
import { scheduleRanges } from '../staff/schedules';
import { optionalText } from '../storage/fields';
import { roles, stores, storeUsers, users } from '../stores/store-records';
import { canBeGiven, LOCK_OUT, wouldLockOut } from './administrators';

const storeUserBody = z
  .looseObject({
    StoreUserId: optionalText,
    StoreId: z.string(),
    UserId: z.string(),
    RoleId: z.string(),
    Pin: optionalText.refine((pin) => !pin || isPinHash(pin) || /^\d+$/.test(pin), 'A PIN has only digits.'),
    TimeOutSecs: z.number().min(0).optional(),
    IsActive: z.boolean().optional(),
  })
  .transform(async ({ Pin, ...fields }) => {
    // A PIN arrives in one of three forms: digits just typed, a hash that the client sends back
    // unchanged, or nothing. Only the digits are hashed; `typedPin` keeps them for `checkPin`,
    // which cannot compare two salted hashes of the same PIN.
    const typedPin = Pin && !isPinHash(Pin) ? Pin : undefined;
    return { typedPin, fields: { ...fields, Pin: typedPin ? await hashPin(typedPin) : (Pin ?? '') } };
  });

type Sent = z.output<typeof storeUserBody>;

export const storeUserRoutes = [
  route('GET StoreUsers/IsSoleUser', { params: { storeId: z.string().min(1) } }, (context, { storeId }) => {
    return storeUsers.list({ ...context, storeId }).length === 1;
  }),

  route('POST StoreUsers', { body: storeUserBody }, (context, { body }) => {
    const { StoreUserId, StoreId: storeId, UserId, RoleId } = body.fields;
    // After a lost reply the dialog comes back, and its entries may have been changed since.
    if (storeUsers.find(context, StoreUserId)) return changeStoreUser(context, body);
    if (!stores.find(context, storeId) || !users.find(context, UserId))
      throw new Refusal('The store or the user no longer exists.');
    // A user has at most one record in a store, whatever id the new one brings.
    if (storeUsers.childrenOf(context, UserId).some(({ StoreId }) => StoreId === storeId))
      throw new Refusal('This user already works in the store.');
    checkNewRole(context, RoleId);
    checkPin({ ...context, storeId }, body);
    return storeUsers.create({ ...context, storeId }, body.fields);
  }),

  route('PUT StoreUsers/:id', { body: storeUserBody }, (context, { body }) => changeStoreUser(context, body)),

  // One that is gone already counts as deleted, so that a repeat succeeds.
  route('DELETE StoreUsers/:key', { params: { key: z.string() } }, (context, { key }) => {
    const stored = storeUsers.find(context, key);
    // An id that is found outside this company gives false; one that is found nowhere gives true.
    if (!stored) return !storeUsers.findPublic(context, key);
    // For the lock-out check a deletion is the same as making the record inactive.
    if (wouldLockOut(context, storeUsers, { ...stored, IsActive: false })) return false;

    // The user's shifts in this store go too. Those in other stores belong to other records and
    // stay.
    for (const range of scheduleRanges.childrenOf(context, stored.UserId)) {
      if (range['StoreId'] === stored.StoreId) scheduleRanges.remove(context, String(range[scheduleRanges.key]));
    }
    storeUsers.remove(context, key);
    return true;
  }),
];

function changeStoreUser(context: CompanyContext, body: Sent) {
  const stored = storeUsers.find(context, body.fields.StoreUserId);
  if (!stored) throw new Refusal('The user no longer works in the store.');
  // The stored user wins over the one in the body, so an update cannot hand the record to somebody
  // else.
  const changes = { ...body.fields, UserId: stored.UserId };
  // Checked only when it changes, so that a role which can no longer be given does not block other
  // edits.
  if (changes.RoleId !== stored.RoleId) checkNewRole(context, changes.RoleId);
  checkPin({ ...context, storeId: stored.StoreId }, body);
  if (wouldLockOut(context, storeUsers, changes)) throw new Refusal(LOCK_OUT);
  return storeUsers.update(context, stored, changes);
}

function checkNewRole(context: CompanyContext, roleId: string): void {
  const role = roles.find(context, roleId);
  if (!role) throw new Refusal('The role no longer exists.');
  if (!canBeGiven(role)) throw new Refusal('This role cannot be given to store users.');
}

function checkPin(store: CompanyContext & { storeId: string }, { fields, typedPin }: Sent): void {
  const otherPins = storeUsers
    .list(store)
    .filter(({ StoreUserId }) => StoreUserId !== fields.StoreUserId)
    .map(({ Pin }) => String(Pin));
  // Only a store with no other users can do without a PIN.
  if (!fields.Pin && otherPins.length) throw new Refusal('Please create a pin number.');
  // Typed digits are tried against every other hash in the store: 1234 is derived anew with the
  // salt and rounds of each. A hash sent back can only be compared as text.
  if (otherPins.some((other) => (typedPin ? opens(typedPin, other) : other === fields.Pin)))
    throw new Refusal('Pin number is already taken');
}

/** `verifyPin` without waiting: the check and the write must share one database transaction. */
function opens(pin: string, stored: string): boolean {
  if (!isPinHash(stored)) return false;
  // The stored text has four parts split by `$`, the first of which is not needed here. This must
  // stay in step with what `hashPin` writes.
  const [, rounds, salt = '', hash] = stored.split('$');
  return pbkdf2Sync(pin, salt, Number(rounds), 32, 'sha256').toString('hex') === hash;
}
