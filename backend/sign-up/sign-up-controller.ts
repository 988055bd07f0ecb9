/*
 * Serves the sign-up pages, from the first request for a code to the finished company. A visitor
 * asks for a code by mail, sends it back to open a log-in and a set-up link, and may then have
 * codes sent to a phone before setting up the company. A reseller can skip the code by giving a
 * password for the client. The sign-up's UrlId ties these steps together, and the set-up closes
 * the link that the proved code opened.
 */
import { randomBytes, randomInt } from 'node:crypto';
import { z } from 'zod';
import { findAccount, setPasswordHash } from '../accounts/accounts';
import { refuseWeakPassword } from '../accounts/identity-rules';
import { withHash } from '../accounts/passwords';
import type { Context } from '../frame/context';
import { AccountRefusal, NotAllowed } from '../frame/errors';
import { publicRoute, routeFor } from '../frame/route';
import { sendFromService } from '../messaging/service-messages';
import { brandResellerOf } from '../resellers/brands';
import { portalUser } from '../resellers/portal-access';
import { jsonText, optionalNumber, optionalText } from '../storage/fields';
import { createCompany } from './new-company';
import {
  closeSetupLink,
  findSignUp,
  isRegistered,
  isRightCode,
  isSetupLinkOpen,
  newCode,
  openAccount,
  startSignUp,
} from './sign-ups';

/**
 * newCode counts mailed codes as well, so a sign-up that began with one mailed code has four left
 * for the phone.
 */
const MAX_CODES = 5;

/** All that is kept of a visitor record. */
const visitor = z.object({
  IP: optionalText,
  City: optionalText,
  CountryCode: optionalText,
  CountryName: optionalText,
  Latitude: optionalNumber,
  Longitude: optionalNumber,
  TimeZone: optionalText,
  ZipCode: optionalText,
  RegionCode: optionalText,
  RegionName: optionalText,
  ResellerId: optionalText,
  BaseUrl: optionalText,
  Email: z.string().trim().default(''),
});
type Visitor = z.output<typeof visitor>;

/**
 * Hashing is asynchronous, so it happens while the body is parsed and the handlers can stay
 * synchronous. The plain text is kept beside the hash for the strength check.
 */
const visitorWithPassword = visitor
  .extend({ Password: optionalText })
  .transform(async ({ Password, ...record }) => ({ record, password: Password ? await withHash(Password) : null }));

/**
 * Trimmed before its length is checked, so a name of nothing but spaces is refused.
 */
const name = z.string().trim().min(1);
const phone = { UrlId: z.string(), MobileCell: z.string().trim(), CountryCode: z.string().default('') };

/**
 * Without a password one is made up: ten hex digits and a number from 10 to 99, twelve characters
 * in all. isChosen remembers which case it was, because the closing mail spells out only a made-up
 * password.
 */
const setupRequest = z
  .object({
    Data: jsonText(z.object({ ...phone, FullName: name, CompanyName: name, StoreName: name.optional() })),
    TimeZone: optionalText,
    Password: optionalText,
  })
  .transform(async ({ Data, TimeZone, Password }) => ({
    details: { ...Data, TimeZone },
    isChosen: !!Password,
    password: await withHash(Password || `${randomBytes(5).toString('hex')}${randomInt(10, 100)}`),
  }));

const isAddress = (text: string) => z.email().safeParse(text).success;

/** A stranger can sign up only with one of the brands, whatever reseller the record names. */
function mailCode(context: Context, record: Visitor, kind: 'verification' | 'activation'): string {
  const signUp = startSignUp(context, record, brandResellerOf(record.ResellerId));
  sendFromService(context, {
    Recipient: record.Email,
    Subject: `Your ${kind} code`,
    Copy: `Your ${kind} code is ${newCode(context, signUp)}.`,
  });
  // The asker gets only the id. The code travels by mail, and both are needed to go on.
  return signUp.UrlId;
}

const created = (urlId: string) => ({ message: 'User created', urlId });

export const signUpRoutes = [
  // An unfinished log-in counts only if it can log in, and not for the reseller who may want to finish it.
  routeFor('reseller', 'anyone')('GET jwt', { params: { userName: z.string() } }, (context, { userName }) => {
    const account = findAccount(context, userName);
    // True only for a reseller whose own sign-up opened this log-in.
    const isOwn =
      context.caller === 'reseller' &&
      findSignUp(context, account?.setupUrlId ?? '')?.ResellerId === portalUser(context).ResellerId;
    // True means that the name is taken and null that it is free. An unfinished log-in without a
    // password therefore reads as free to everybody.
    return isRegistered(context, userName) || (account?.passwordHash && !isOwn) ? true : null;
  }),

  publicRoute('POST jwt/SendVerificationEmail', { body: visitor }, (context, { body }) =>
    isAddress(body.Email) ? { urlId: mailCode(context, body, 'verification') } : null,
  ),

  // It brings a code that was mailed, or a reseller's password for a client, or nothing and so asks for a code.
  routeFor('reseller', 'anyone')(
    'POST jwt/CreateUser',
    { params: { urlId: z.string().default(''), verificationCode: z.string().default('') }, body: visitorWithPassword },
    (context, { urlId, verificationCode, body: { record, password } }) => {
      // Checked before the code, so a weak password does not use up one of the wrong tries.
      if (password) refuseWeakPassword(password.text);
      if (urlId) {
        const signUp = findSignUp(context, urlId);
        // Answered and not thrown, because isRightCode may just have counted a wrong try that has
        // to be kept.
        if (!signUp || !isRightCode(context, signUp, verificationCode))
          return { error: 'The verification code is wrong or has expired.' };
        // Without a password the log-in opens with a null hash, and the company set-up fills it in
        // later.
        openAccount(context, signUp, password?.hash ?? null);
        return created(urlId);
      }

      if (!isAddress(record.Email)) throw new AccountRefusal('Please enter a valid email address.');
      // No password means a request for a code. A name that is taken is answered with a list of
      // errors, a free one with the new sign-up's id.
      if (!password)
        return isRegistered(context, record.Email)
          ? [{ Code: 'DuplicateUserName', Description: `User name '${record.Email}' is already taken. ` }]
          : created(mailCode(context, record, 'activation'));

      if (context.caller !== 'reseller') throw new NotAllowed();
      // The sign-up goes to the reseller who is asking, not to the one that the record names.
      const signUp = startSignUp(context, record, portalUser(context, 'canAccessStores').ResellerId);
      openAccount(context, signUp, password.hash);
      return created(signUp.UrlId);
    },
  ),

  publicRoute(
    'GET jwt/confirmCode',
    { params: { urlId: z.string(), confirmationCode: z.string() } },
    (context, { urlId, confirmationCode }) => {
      const signUp = findSignUp(context, urlId);
      if (!signUp || !isRightCode(context, signUp, confirmationCode)) return false;
      // The code is not used up, so confirming again within its life also returns true.
      // openAccount finds the link in place and changes nothing.
      openAccount(context, signUp, null);
      return true;
    },
  ),

  // Only once the address is proved: otherwise a code sent to any phone would prove it.
  publicRoute('POST jwt/SendCode', { body: z.object({ Data: jsonText(z.object(phone)) }) }, (context, { body }) => {
    const { UrlId, CountryCode, MobileCell } = body.Data;
    const signUp = findSignUp(context, UrlId);
    if (!signUp || !isSetupLinkOpen(context, UrlId) || signUp.CodesSent >= MAX_CODES) return false;
    // Leaves only the plus sign and digits: "+61412 345" becomes "+61412345". The new code
    // replaces the one before it, the mailed one included.
    sendFromService(context, {
      Recipient: `+${CountryCode}${MobileCell}`.replace(/[^+\d]/g, ''),
      Copy: `Your code is ${newCode(context, signUp)}.`,
    });
    return true;
  }),

  // The reseller is the one that the sign-up began with, which a token has proved.
  publicRoute('POST jwt/setupNewCompany', { body: setupRequest }, (context, { body }) => {
    const { details, password, isChosen } = body;
    const signUp = findSignUp(context, details.UrlId);
    const account = signUp && findAccount(context, signUp.Email);
    // Must come before the next check: a finished set-up has closed its link, so a second
    // submission would otherwise be told that the link has expired.
    if (account?.companyId && account.setupUrlId === details.UrlId)
      throw new AccountRefusal('Your company is already set up. Your login details have been sent to your email.');
    if (!signUp || !account || !isSetupLinkOpen(context, details.UrlId))
      throw new AccountRefusal('This link has expired. Please sign up again.');
    // Comes before the first write, so a refused password leaves the link open for another
    // attempt.
    refuseWeakPassword(password.text);

    // The sign-up's reseller is put in last, and the link is closed only once the company and the
    // password are stored.
    createCompany(context, account, { ...details, ResellerId: signUp.ResellerId });
    setPasswordHash(context, account.userId, password.hash);
    closeSetupLink(context, details.UrlId);
    sendFromService(context, {
      Recipient: account.userName,
      Subject: 'Your login details',
      Copy: `Your company is ready. Log in as ${account.userName} with the password ${isChosen ? 'that was chosen for it' : password.text}`,
    });
    return { result: true, password: password.text };
  }),
];
