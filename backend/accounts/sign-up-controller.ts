/*
 * Signs up a visitor who has no company yet, in one or two calls. The first mails a code and keeps
 * it in a short link; the second brings that link's id with the code, or else a password, and
 * creates the account. Each account gets a setup link, whose id goes back to the client and is
 * also kept with the account. Refusals are returned as values and not thrown, so the count of
 * tries is stored even when the code is wrong.
 */
import { randomInt, randomUUID } from 'node:crypto';
import dayjs from 'dayjs';
import { z } from 'zod';
import type { CompanyContext } from '../frame/context';
import { publicRoute } from '../frame/route';
import { queueEmail } from '../messaging/outbox';
import { createAccount, findAccount } from './accounts';
import { hashPassword } from './passwords';
import { NO_COMPANY, shortLinks } from './short-links';

const CODE_LIFE_MINUTES = 30;
const MAX_ATTEMPTS = 5;

const visitor = z.object({ Email: z.string().trim().default(''), Password: z.string().nullish() });
/**
 * The hash is made while the body is parsed, which leaves the handler itself without anything to
 * await.
 */
const visitorWithHash = visitor.transform(async ({ Email, Password }) => ({
  email: Email,
  passwordHash: Password ? await hashPassword(Password) : null,
}));

/** The address that the code was sent to, when the code is right. Each try counts, so that it cannot be guessed. */
function verifiedEmail(context: CompanyContext, urlId: string, code: string): string | undefined {
  const link = shortLinks.find(context, urlId);
  const pending = link?.Verification;
  // The count starts at 0, so five tries are compared and the sixth is refused, even with the
  // right code.
  if (!pending || pending.attempts >= MAX_ATTEMPTS || dayjs(context.now).isAfter(link.ExpiryDate)) return undefined;
  // Counted before the comparison, so a right code uses up a try as well.
  shortLinks.update(context, link, { Verification: { ...pending, attempts: pending.attempts + 1 } });
  return pending.code === code.trim() ? pending.email : undefined;
}

export const signUpRoutes = [
  publicRoute('POST jwt/SendVerificationEmail', { body: visitor }, (context, { body: { Email: email } }) => {
    if (!z.email().safeParse(email).success) return null;
    const scope = { ...context, companyId: NO_COMPANY };
    // The upper bound is exclusive: the code runs from 100000 to 999999 and always has six digits.
    const code = String(randomInt(100_000, 1_000_000));
    const link = shortLinks.create(scope, {
      ExpiryDate: dayjs(context.now).add(CODE_LIFE_MINUTES, 'minutes').toISOString(),
      Verification: { email, code, attempts: 0 },
    });
    queueEmail(scope, {
      Recipient: email,
      Subject: 'Your verification code',
      Copy: `Your verification code is ${code}.`,
    });
    return { urlId: link.UrlId };
  }),

  // A sign-up brings either the code that was mailed or a password.
  publicRoute(
    'POST jwt/CreateUser',
    { params: { urlId: z.string().default(''), verificationCode: z.string().default('') }, body: visitorWithHash },
    (context, { urlId, verificationCode, body: { email, passwordHash } }) => {
      const scope = { ...context, companyId: NO_COMPANY };
      // When a link id is sent, the email in the body is ignored and the name is the address that
      // the code was mailed to.
      const userName = urlId || !passwordHash ? verifiedEmail(scope, urlId, verificationCode) : email;
      if (userName === undefined) return { error: 'The verification code is wrong or has expired.' };
      if (!z.email().safeParse(userName).success) return { error: 'Please enter a valid email address.' };
      if (findAccount(context, userName)) return { error: 'This email address is already registered.' };

      const setupUrlId = shortLinks.create(scope, { UrlAddress: '/signup/setup' }).UrlId;
      // The null company is what makes a later log-in answer `NotSetup` with this link's id.
      createAccount(context, { userId: randomUUID(), userName, companyId: null, passwordHash, setupUrlId });
      return { message: 'User created', urlId: setupUrlId };
    },
  ),
];
