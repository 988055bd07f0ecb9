/*
 * Signs customers up for the app, changes their contact details and resets their passwords. A
 * sign-up names a store and a contact. Once its input and password pass, it either opens a new
 * log-in or, for an address that has one, goes through `answerKnown`. Both ways write through
 * `enter`, which checks the invitation and stores the contact before it links the log-in. Sign-up
 * reports problems as an `error` in the reply, while a contact update throws a `Refusal` for an
 * address that is taken.
 */
import { isSameNumber } from '@core/utilities/international-number';
import { ADDRESS_FIELDS, NAME_FIELDS } from '@model/contact/detail-fields';
import { joinedContact, phonesOf } from '@model/contact/joined-contact';
import { z } from 'zod';
import { type Account, customerClaims, findAccount, renameAccount, setPasswordHash } from '../accounts/accounts';
import { passwordErrors } from '../accounts/identity-rules';
import { hashPassword, isPassword } from '../accounts/passwords';
import { changeContact, type Contact, findContact, saveContact } from '../contacts/contacts';
import type { StoreContext } from '../frame/context';
import { Refusal } from '../frame/errors';
import { customerRoute, publicRoute } from '../frame/route';
import { followMerges, idsMergedInto } from '../merges/merged-ids';
import type { Fields } from '../storage/fields';
import { stores } from '../stores/store-records';
import { shopNamed } from './booking-settings';
import {
  customerAccounts,
  customerAt,
  customerNamed,
  joinStore,
  logInAddress,
  oneAddress,
  openCustomerAccount,
  profile,
} from './customer-accounts';
import { ownContact } from './customer-records';

type Reply = { message: string } | { error: string };

const CREATED = { message: 'User created' };
const REGISTERED = { error: 'This email address is already registered.' };
const REGISTERED_BEFORE = {
  error: 'This email address already has a log-in, from before or from another store. Please enter its password.',
};

/**
 * Hashing is awaited while the input is parsed, so a sign-up with a new address does its reads and
 * writes without a pause. The text stays beside the hash because `passwordErrors` judges the text.
 */
const newPassword = z.string().transform(async (text) => ({ text, hash: await hashPassword(text) }));
/**
 * The GUID is put in lower case so that one sent in capitals names the same contact.
 */
const signUp = profile.extend({ Email: oneAddress, ContactId: z.guid().toLowerCase(), StoreId: z.string() });

/** A name or an address is replaced whole, so that no part of the old one stays. */
const blanks = (fields: string[]) => Object.fromEntries(fields.map((field) => [field, null]));

/** They have not seen what the store knows of them. Their page calls every number a mobile, so only the number counts. */
function changesOfInvited(shop: StoreContext, entered: z.output<typeof profile>, invited: Contact): Fields {
  const countryCode = stores.find(shop, shop.storeId)?.CountryCode;
  const stored = phonesOf(invited);
  // When a stored number already gets texts, numbers new to the store come in with texts off; when
  // none does, they come in with texts on. With one texting number stored, entering it and a
  // second one leaves the first as it was and adds the second without texts.
  const getsTexts = stored.some((phone) => phone.EnableTextMessage);
  const phones = phonesOf(entered).map((phone) => {
    const known = stored.find(({ Number }) => isSameNumber(Number, phone.Number, countryCode));
    return known ? { ...known, Number: phone.Number } : { ...phone, EnableTextMessage: !getsTexts };
  });
  return joinedContact({ ...entered, Phones: JSON.stringify(phones) }, invited, countryCode);
}

/**
 * For an address that has a log-in. A customer of another company's store, or one whose record here was deleted, joins
 * this store by giving its password. Checking that takes longer than the call's transaction.
 */
async function answerKnown(
  shop: StoreContext,
  account: Account,
  { ContactId, password, join }: { ContactId: string; password: string; join: () => Reply },
): Promise<Reply> {
  // An account without a password hash has no owner here, whatever password is given.
  const isOwner = !!account.passwordHash && (await isPassword(password, account.passwordHash));
  const own = customerAccounts.find(shop, account.userId);
  const customer = own && customerNamed(shop, own.ContactId);
  if (customer) {
    // A GUID that names no customer here counts as the customer's own. A repeated sign-up with the
    // right password is therefore answered as a success, though nothing is written, while an
    // invitation for a different customer is refused.
    const invited = customerNamed(shop, ContactId) ?? customer;
    return isOwner && invited.ContactId === customer.ContactId ? CREATED : REGISTERED;
  }
  const home = account.companyId && customerAccounts.find({ ...shop, companyId: account.companyId }, account.userId);
  // A log-in that is a customer's neither here nor in its own company cannot join, even with the
  // right password.
  if (!own && !home) return REGISTERED;
  // `join` looks up the invitation only when it runs, so its checks and its writes share this one
  // transaction.
  return isOwner ? shop.db.transaction(join) : REGISTERED_BEFORE;
}

/** Who enters another address, before any others, logs in with that one from then on. */
const updateContact = (address: `PUT ${string}`) =>
  customerRoute(address, { body: profile }, (context, { body }) => {
    const { customer } = customerAt(context);
    const logIn = logInAddress(body) ?? '';
    const isMoving = logIn !== logInAddress(customer);
    const holder = isMoving && findAccount(context, logIn);
    // This comes before the first write. The address may already be the caller's own log-in; that
    // is allowed, and nothing is renamed then.
    if (holder && holder.userId !== context.loginId) throw new Refusal(REGISTERED.error);
    const NewLogIn = isMoving && !holder && customerAccounts.find(context, context.loginId) ? logIn : undefined;
    if (NewLogIn) renameAccount(context, context.loginId, NewLogIn);
    // The order counts: the body goes over the blanks, so a name or address field missing from it
    // ends as null.
    const changes = { ...blanks([...NAME_FIELDS, ...ADDRESS_FIELDS]), ...body };
    return { ...ownContact(changeContact(context, customer, changes)), NewLogIn };
  });

export const customerAccountRoutes = [
  // The GUID of a contact is the invitation: an e-mail address proves nothing.
  publicRoute('POST CustomerApp/CreateCustomerAppUser', { params: { password: newPassword } }, (context, input) => {
    // The route declares no body, so details that fail to parse are answered here with a message.
    const sent = signUp.safeParse(input.body).data;
    if (!sent) return { error: 'Please check your details and try again.' };
    const { ContactId, StoreId, ...entered } = sent;
    const shop = shopNamed(context, StoreId);
    if (!shop) return { error: 'The store could not be found.' };
    const weakness = passwordErrors(input.password.text).at(0);
    if (weakness) return { error: weakness.Description };

    const enter = (openLogIn: () => void) => {
      const invited = findContact(shop, followMerges(shop, ContactId));
      // The invitation is used up once the contact, or one merged into it, has a customer account.
      // An unknown GUID gives an empty list and so passes.
      const ids = invited ? [invited.ContactId, ...idsMergedInto(shop, invited.ContactId)] : [];
      if (invited?.IsDeleted || ids.some((id) => customerAccounts.childrenOf(shop, id).length))
        return { error: 'This invitation can no longer be used. Please log in, or ask the store.' };
      // An unknown GUID becomes the ID of a new contact, made from the entered details.
      if (invited) changeContact(shop, invited, changesOfInvited(shop, entered, invited));
      else saveContact(shop, { ...entered, ContactId, SearchableId: '', Notes: '' });
      // The contact is stored by now, so the log-in is linked to something that exists.
      openLogIn();
      return CREATED;
    };
    const account = findAccount(shop, entered.Email);
    if (account) {
      const join = () => enter(() => joinStore(shop, ContactId, account.userId));
      return answerKnown(shop, account, { ContactId, password: input.password.text, join });
    }
    const login = { userName: entered.Email, passwordHash: input.password.hash };
    return enter(() => openCustomerAccount(shop, ContactId, login));
  }),

  updateContact('PUT CustomerApp/UpdateContact'),
  updateContact('PUT CustomerApp/UpdateContact/:id'),

  // The new password ends the caller's token too.
  customerRoute('POST CustomerApp/ResetMyPassword', { body: newPassword }, async (context, { body }) => {
    const errors = passwordErrors(body.text);
    if (errors.length) return errors;
    // Without a customer account in this company the password stays as it is.
    if (!customerAccounts.find(context, context.loginId)) return null;
    setPasswordHash(context, context.loginId, body.hash);
    // Issued after the new hash is stored, to replace the token that the change has ended.
    const access_token = await context.tokens.issue(customerClaims({ ...context, userId: context.loginId }));
    return { message: 'Password changed', access_token };
  }),
];
