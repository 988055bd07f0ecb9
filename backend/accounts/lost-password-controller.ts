import dayjs from 'dayjs';
import { z } from 'zod';
import settings from '../../app/settings.json' with { type: 'json' };
import { customersAt, isSharedLogIn } from '../customer-app/customer-accounts';
import type { Context } from '../frame/context';
import { AccountRefusal } from '../frame/errors';
import { publicRoute } from '../frame/route';
import { sendFromService } from '../messaging/service-messages';
import { Collection } from '../storage/records';
import { users } from '../stores/store-records';
import { findAccount, setPasswordHash, userNameOf } from './accounts';
import { passwordErrors } from './identity-rules';
import { isPassword, withHash } from './passwords';
import { outsideCompanies } from './short-links';

const LINK_LIFE_MINUTES = 60;
const OWN_ORIGINS = Object.values(settings.brands).map(({ domain }) => settings.subdomain + domain);
const THIS_MACHINE = /^https?:\/\/(localhost|127\.0\.0\.1)(:\d+)?$/;

const CHANGED = { message: 'Password changed' };
const DEAD_LINK = [{ Code: 'InvalidToken', Description: 'This link has expired or has already been used.' }];

/** `SetHash` is that of the password which the link has set, by which a resent call is known. */
const resets = new Collection<{ UrlId: string; UserId: string; ExpiresAt: string; SetHash?: string }>({
  controller: 'PasswordResets',
  key: 'UrlId',
  owner: 'company',
  parent: 'UserId',
});

/** Staff keep their log-in name when they change their address, so it may name one that they no longer have. */
function addressOf(context: Context, userId: string): string | undefined {
  const candidates = [users.findPublic(context, userId)?.['Email'], userNameOf(context, userId)];
  return candidates.map((candidate) => z.email().safeParse(candidate).data).find(Boolean);
}

/**
 * Where to send the links, by log-in: that of the name, and those of the staff and customers who have that address. A store
 * may write any address into its customers' records, and so gets no link to a log-in that other companies' stores serve.
 */
function recipients(context: Context, nameOrAddress: string): Map<string, string> {
  const sql = `SELECT user_id AS id FROM accounts CROSS JOIN records ON key = user_id
               WHERE kind = ? AND lower(body ->> 'Email') = lower(?)`;
  const staff = context.db.all<{ id: string }>(sql, users.controller, nameOrAddress.trim()).map(({ id }) => id);
  const customers = customersAt(context, nameOrAddress).filter(({ userId }) => !isSharedLogIn(context, userId));
  const named = findAccount(context, nameOrAddress);
  return new Map([
    ...customers.map(({ userId }) => [userId, nameOrAddress.trim()] as const),
    ...[named?.userId ?? [], staff].flat().flatMap((userId) => {
      const address = addressOf(context, userId);
      return address ? [[userId, address] as const] : [];
    }),
  ]);
}

/** A link to any other site would hand it the account. */
function ownBase({ publicUrl }: Context, baseUrl: string): string {
  return OWN_ORIGINS.includes(baseUrl) || THIS_MACHINE.test(baseUrl) ? baseUrl : publicUrl();
}

export const lostPasswordRoutes = [
  publicRoute(
    'GET jwt/SendResetPasswodEmail',
    { params: { id: z.string().min(1), baseUrl: z.string().default('') } },
    (context, { id, baseUrl }) => {
      const scope = outsideCompanies(context);
      const links = recipients(context, id);
      if (!links.size) throw new AccountRefusal('There is no such user with an email address.');
      for (const [UserId, Recipient] of links) {
        const ExpiresAt = dayjs(context.now).add(LINK_LIFE_MINUTES, 'minutes').toISOString();
        const { UrlId } = resets.create(scope, { UserId, ExpiresAt });
        const link = `${ownBase(context, baseUrl)}/lostpassword/resetpassword/${UrlId}/${UserId}`;
        sendFromService(context, {
          Recipient,
          Subject: 'Reset your password',
          Copy: `To choose a new password for ${userNameOf(context, UserId)}, open this link within ${LINK_LIFE_MINUTES} minutes: ${link}`,
        });
      }
      return { message: 'Email sent' };
    },
  ),

  publicRoute(
    'GET jwt/ResetPasswordExt',
    { params: { userId: z.string(), urlId: z.string(), newPassword: z.string().transform(withHash) } },
    async (context, { userId, urlId, newPassword }) => {
      const scope = outsideCompanies(context);
      const reset = resets.find(scope, urlId);
      if (reset?.UserId !== userId || reset.ExpiresAt < context.now || !userNameOf(context, userId)) return DEAD_LINK;
      if (reset.SetHash) return (await isPassword(newPassword.text, reset.SetHash)) ? CHANGED : DEAD_LINK;
      const errors = passwordErrors(newPassword.text);
      if (errors.length) return errors;

      setPasswordHash(context, userId, newPassword.hash);
      for (const other of resets.childrenOf(scope, userId))
        if (other.UrlId !== urlId) resets.remove(scope, other.UrlId);
      resets.update(scope, reset, { SetHash: newPassword.hash });
      return CHANGED;
    },
  ),
];
