import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { createAccount, resellerClaims } from '../accounts/accounts';
import type { Claims } from '../accounts/tokens';
import type { Context } from '../frame/context';
import { jsonText, parseList } from '../storage/fields';
import { Collection } from '../storage/records';
import { atReseller } from './resellers';

/** What a reseller's user may do. `stores` is the JSON text of the allowed stores' ids; an empty list allows all. */
const rights = z.object({
  canAccessReports: z.boolean().default(true),
  canAccessStores: z.boolean().default(true),
  canEditUsers: z.boolean().default(true),
  canViewUsers: z.boolean().default(true),
  canAddUsers: z.boolean().default(false),
  canApplySMSCredits: z.boolean().default(true),
  canAccessUsersWithHiddenRoles: z.boolean().default(false),
  stores: z
    .string()
    .refine((text) => jsonText(z.array(z.string())).safeParse(text).success)
    .default('[]'),
});
export type Rights = z.output<typeof rights>;
export const rightsText = jsonText(rights);

/** Of a reseller's first user, who has nobody to ask for more. */
export const EVERY_RIGHT = { canAddUsers: true, canAccessUsersWithHiddenRoles: true };

export interface ResellerUser {
  UserId: string;
  ResellerId: string;
  Email: string;
  /** The JSON text of the rights, once some were saved. */
  Auth?: string;
}

export const resellerUsers = new Collection<ResellerUser>({
  controller: 'ResellerUsers',
  key: 'UserId',
  owner: 'company',
});

export function rightsOf({ Auth }: ResellerUser): Rights {
  return rightsText.parse(Auth ?? '{}');
}

/** The stores to which the rights are limited; none when they allow all. */
export function storeLimitOf({ stores }: Rights): string[] {
  return parseList(stores, z.string());
}

export function createResellerUser(
  context: Context,
  { passwordHash, ...user }: Pick<ResellerUser, 'ResellerId' | 'Email'> & { passwordHash: string },
  given?: Partial<Rights>,
): void {
  const UserId = randomUUID();
  const Auth = given && JSON.stringify(rights.parse(given));
  createAccount(context, { userId: UserId, userName: user.Email, companyId: null, passwordHash, setupUrlId: null });
  resellerUsers.create(atReseller(context, user.ResellerId), { ...user, UserId, Auth });
}

/** The token tells the portal what to show. Every call is judged by the stored rights all the same. */
export function portalClaims(context: Context, userId: string): Claims {
  return { ...resellerClaims(userId), Auth: resellerUsers.findPublic(context, userId)?.Auth };
}
