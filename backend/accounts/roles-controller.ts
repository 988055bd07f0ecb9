/*
 * Serves the role records through the shared record routes, and refuses an update that
 * `wouldLockOut` reports.
 */
import { z } from 'zod';
import { Refusal } from '../frame/errors';
import { recordRoutes } from '../settings/record-routes';
import { roles, storeUsers } from '../stores/store-records';
import { LOCK_OUT, wouldLockOut } from './administrators';

export const roleRoutes = recordRoutes(roles, {
  body: z.looseObject({ Name: z.string().trim().min(1), BooleanPermissions: z.string() }),
  beforeUpdate: (context, changes) => {
    if (wouldLockOut(context, roles, changes)) throw new Refusal(LOCK_OUT);
  },
  // The caller's store is cleared, so that a role given in another store counts too.
  isInUse: (context, key) => storeUsers.list({ ...context, storeId: undefined }).some(({ RoleId }) => RoleId === key),
});
