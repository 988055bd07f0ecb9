/*
 * Manages a company's users, each made of two records under one id: the account with the log-in
 * name and password hash, and the user with the personal details. Passwords are hashed while the
 * body is parsed, before the handlers run. Problems are returned as a list of codes and
 * descriptions and not thrown. A caller reaches an account only through a user of its own company.
 */
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import type { CompanyContext } from '../frame/context';
import { route } from '../frame/route';
import { keyOrNull, optionalText, withoutClientFields } from '../storage/fields';
import { users } from '../stores/store-records';
import { createAccount, setPasswordHash, userNameOf } from './accounts';
import { LOCK_OUT, wouldLockOut } from './administrators';
import { passwordErrors, userNameErrors } from './identity-rules';
import { hashPassword } from './passwords';

const NO_SUCH_USER = [{ Code: 'UnknownUser', Description: 'The user no longer exists.' }];

const upTo = (limit: number) => z.number().min(0).max(limit).nullish();

const details = z.looseObject({
  IsActive: z.boolean().optional(),
  PreferencesJson: optionalText,
  HourlyRate: z.number().min(0).nullish(),
  ProductionCapacity: upTo(1000),
  TransactionsCommissionRate: upTo(100),
  ProcessesCommissionRate: upTo(100),
});

/**
 * The hash is made even for a password that the rules refuse later, because the handler that
 * checks them does not wait.
 */
const newUser = details
  .extend({ UserId: z.guid().nullish(), UserName: z.string().trim().default(''), Password: z.string().default('') })
  .transform(async (user) => ({ user, passwordHash: await hashPassword(user.Password) }));

const newPassword = z
  .object({ userId: z.string(), newPassword: z.string() })
  .transform(async (body) => ({ ...body, passwordHash: await hashPassword(body.newPassword) }));

/** The log-in name of one of the company's own users. */
function staffNameOf(context: CompanyContext, userId: string): string | undefined {
  // Looks for the user in the company first, so the name of an account elsewhere is not given
  // away.
  return users.find(context, userId) && userNameOf(context, userId);
}

export const userRoutes = [
  route('POST Jwt', { body: newUser }, (context, { body: { user, passwordHash } }) => {
    // The client may choose the id. When a reply is lost and the request is repeated with the same
    // id, the stored user is returned and no second one is made.
    const userId = keyOrNull(user.UserId) ?? randomUUID();
    const stored = users.find(context, userId);
    if (stored) return stored;
    // The id has an account but no user in this company, so it cannot be taken for a new one.
    if (userNameOf(context, userId)) return NO_SUCH_USER;
    // Both lists are joined, so that the client can show the errors in name and password at once.
    const errors = [...userNameErrors(context, user.UserName), ...passwordErrors(user.Password)];
    if (errors.length) return errors;

    const { companyId } = context;
    // The account takes the same id as the user record below, which is how `userNameOf` finds the
    // name later.
    createAccount(context, { userId, userName: user.UserName, companyId, passwordHash, setupUrlId: null });
    return users.create(context, { ...user, UserId: userId });
  }),

  // The name in the query and in the body renames nobody.
  route('PUT Jwt/:id', { body: details.extend({ UserId: z.string() }) }, (context, { body }) => {
    const stored = users.find(context, body.UserId);
    if (!stored) return NO_SUCH_USER;
    // The check sees the changes before they are written, and so can still stop them.
    if (wouldLockOut(context, users, body)) return [{ Code: 'LastAdministrator', Description: LOCK_OUT }];
    return users.update(context, stored, withoutClientFields(body, ['UserName']));
  }),

  route('GET JWT/GetUserName', { params: { userId: z.string() } }, (context, { userId }) => {
    const UserName = staffNameOf(context, userId);
    return UserName && { UserName };
  }),

  route('POST JWT/ResetPassword', { body: newPassword }, (context, { body }) => {
    // Either branch gives a list, so an empty one means both that the user is the company's own
    // and that the password is accepted.
    const errors = staffNameOf(context, body.userId) ? passwordErrors(body.newPassword) : NO_SUCH_USER;
    if (errors.length) return errors;
    setPasswordHash(context, body.userId, body.passwordHash);
    return { message: 'Password changed' };
  }),
];
