import { z } from 'zod';
import { type Account, findAccount, setPasswordHash } from '../accounts/accounts';
import { passwordErrors } from '../accounts/identity-rules';
import { hashPassword, isPassword } from '../accounts/passwords';
import { changeContact, type Contact, findContact, saveContact } from '../contacts/contacts';
import type { StoreContext } from '../frame/context';
import { customerRoute, publicRoute } from '../frame/route';
import type { Fields } from '../storage/fields';
import { shopNamed } from './booking-settings';
import { customerAccounts, customerAt, openCustomerAccount, profile } from './customer-accounts';
import { ADDRESS_FIELDS, NAME_FIELDS, ownContact } from './customer-records';

const CREATED = { message: 'User created' };

const newPassword = z.string().transform(async (text) => ({ text, hash: await hashPassword(text) }));
const signUp = profile.extend({ ContactId: z.guid().toLowerCase(), StoreId: z.string() });

/** A name or an address is replaced whole, so that no part of the old one stays. */
const blanks = (fields: string[]) => Object.fromEntries(fields.map((field) => [field, null]));

/** What an invited customer leaves empty stays as the store has it. */
function changesOfInvited({ Phones, ...entered }: z.output<typeof profile>): Fields {
  const kept = Object.entries(entered).filter(([field]) => !!entered.Street || !ADDRESS_FIELDS.includes(field));
  return {
    ...blanks([...NAME_FIELDS, ...(entered.Street ? ADDRESS_FIELDS : [])]),
    ...Object.fromEntries(kept),
    ...(Phones !== '[]' && { Phones }),
  };
}

async function answerRepeat(shop: StoreContext, account: Account, invited: Contact | undefined, password: string) {
  const own = customerAccounts.find(shop, account.userId);
  const isTheirs = own && (!invited || invited.ContactId === own.ContactId);
  const isRepeat = isTheirs && account.passwordHash && (await isPassword(password, account.passwordHash));
  return isRepeat ? CREATED : { error: 'This email address is already registered.' };
}

const updateContact = (address: `PUT ${string}`) =>
  customerRoute(address, { body: profile }, (context, { body }) => {
    const { customer } = customerAt(context);
    return ownContact(changeContact(context, customer, { ...blanks([...NAME_FIELDS, ...ADDRESS_FIELDS]), ...body }));
  });

export const customerAccountRoutes = [
  // The GUID of a contact is the invitation: an e-mail address proves nothing.
  publicRoute('POST CustomerApp/CreateCustomerAppUser', { params: { password: newPassword } }, (context, input) => {
    const sent = signUp.safeParse(input.body).data;
    if (!sent) return { error: 'Please check your details and try again.' };
    const { ContactId, StoreId, ...entered } = sent;
    const shop = shopNamed(context, StoreId);
    if (!shop) return { error: 'The store could not be found.' };
    const weakness = passwordErrors(input.password.text).at(0);
    if (weakness) return { error: weakness.Description };

    const invited = findContact(shop, ContactId);
    const account = findAccount(shop, entered.Email);
    if (account) return answerRepeat(shop, account, invited, input.password.text);
    if (invited?.IsDeleted || customerAccounts.childrenOf(shop, ContactId).length)
      return { error: 'This invitation can no longer be used. Please log in, or ask the store.' };

    if (invited) changeContact(shop, invited, changesOfInvited(entered));
    else saveContact(shop, { ...entered, ContactId, SearchableId: '', Notes: '' });
    openCustomerAccount(shop, ContactId, { userName: entered.Email, passwordHash: input.password.hash });
    return CREATED;
  }),

  updateContact('PUT CustomerApp/UpdateContact'),
  updateContact('PUT CustomerApp/UpdateContact/:id'),

  customerRoute('POST CustomerApp/ResetMyPassword', { body: newPassword }, (context, { body }) => {
    const errors = passwordErrors(body.text);
    if (errors.length) return errors;
    if (!customerAccounts.find(context, context.loginId)) return null;
    setPasswordHash(context, context.loginId, body.hash);
    return { message: 'Password changed' };
  }),
];
