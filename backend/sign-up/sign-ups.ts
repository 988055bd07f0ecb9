import { randomInt, randomUUID } from 'node:crypto';
import dayjs from 'dayjs';
import { createAccount, findAccount, removeAccount } from '../accounts/accounts';
import { outsideCompanies, shortLinks } from '../accounts/short-links';
import type { Context } from '../frame/context';
import { AccountRefusal } from '../frame/errors';
import { resellerUsers } from '../resellers/reseller-users';
import type { Fields } from '../storage/fields';
import { Collection } from '../storage/records';

const CODE_LIFE_MINUTES = 30;
const LINK_LIFE_DAYS = 7;
const MAX_WRONG_TRIES = 5;

/**
 * A request for an account. Its id is given out before the address is proved, so until then there is neither a log-in nor
 * a short link: asking in another's name opens nothing and takes nothing away.
 */
const signUps = new Collection<{
  UrlId: string;
  Email: string;
  ResellerId: string;
  /** The visitor record that the set-up page gets back. */
  Payload: string;
  Code?: { digits: string; expiresAt: string; wrongTries: number };
  CodesSent: number;
}>({ controller: 'SignUps', key: 'UrlId', owner: 'company', defaults: { CodesSent: 0 } });

export type SignUp = NonNullable<ReturnType<typeof signUps.find>>;

export function startSignUp(context: Context, visitor: { Email: string }, ResellerId: string): SignUp {
  const Payload = JSON.stringify(visitor);
  return signUps.create(outsideCompanies(context), { Email: visitor.Email, ResellerId, Payload });
}

export function findSignUp(context: Context, urlId: string): SignUp | undefined {
  return signUps.find(outsideCompanies(context), urlId);
}

/** A log-in whose set-up was never finished does not count: its address can sign up again. */
export function isRegistered(context: Context, userName: string): boolean {
  const account = findAccount(context, userName);
  return !!account && (!!account.companyId || !!resellerUsers.findPublic(context, account.userId));
}

/** Frees the name for a new log-in, and closes the link of the unfinished one that held it. */
export function claimUserName(context: Context, userName: string): void {
  if (isRegistered(context, userName)) throw new AccountRefusal('This email address is already registered.');
  const unfinished = findAccount(context, userName);
  if (!unfinished) return;
  closeSetupLink(context, unfinished.setupUrlId);
  removeAccount(context, unfinished.userId);
}

/** Replaces the code that was sent before. */
export function newCode(context: Context, signUp: SignUp): string {
  const digits = String(randomInt(100_000, 1_000_000));
  const expiresAt = dayjs(context.now).add(CODE_LIFE_MINUTES, 'minutes').toISOString();
  const changes = { Code: { digits, expiresAt, wrongTries: 0 }, CodesSent: signUp.CodesSent + 1 };
  signUps.update(outsideCompanies(context), signUp, changes);
  return digits;
}

/** A wrong try is counted, so the caller must answer it without throwing. */
export function isRightCode(context: Context, signUp: SignUp, typed: string): boolean {
  const { Code } = signUp;
  if (!Code || Code.wrongTries >= MAX_WRONG_TRIES || Code.expiresAt < context.now) return false;
  if (Code.digits === typed.trim()) return true;
  signUps.update(outsideCompanies(context), signUp, { Code: { ...Code, wrongTries: Code.wrongTries + 1 } });
  return false;
}

/** Makes, once, the log-in and the link to its company set-up. */
export function openAccount(context: Context, { UrlId, Email, Payload }: SignUp, passwordHash: string | null): void {
  const scope = outsideCompanies(context);
  if (shortLinks.find(scope, UrlId)) return;
  claimUserName(context, Email);
  const userId = randomUUID();
  createAccount(context, { userId, userName: Email, companyId: null, passwordHash, setupUrlId: UrlId });
  shortLinks.create(scope, { UrlId, UrlAddress: `/signup/companysetup/${userId}`, Payload });
  renewSetupLink(context, UrlId);
}

export function isSetupLinkOpen(context: Context, urlId: string): boolean {
  const link = shortLinks.find(outsideCompanies(context), urlId);
  return !!link?.Enabled && dayjs(link.ExpiryDate).isAfter(context.now);
}

export function renewSetupLink(context: Context, urlId: string | null): void {
  changeLink(context, urlId, { ExpiryDate: dayjs(context.now).add(LINK_LIFE_DAYS, 'days').toISOString() });
}

export function closeSetupLink(context: Context, urlId: string | null): void {
  changeLink(context, urlId, { Enabled: false, Payload: undefined });
}

function changeLink(context: Context, urlId: string | null, changes: Fields): void {
  const scope = outsideCompanies(context);
  const link = shortLinks.find(scope, urlId);
  if (link) shortLinks.update(scope, link, changes);
}
