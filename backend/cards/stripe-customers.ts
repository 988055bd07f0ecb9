/*
 * Reads the tokens that a contact keeps as JSON text, and adds a Stripe one when it is lacking.
 */
import { changeContact, type Contact } from '../contacts/contacts';
import type { CompanyContext } from '../frame/context';
import { newReference } from './charges';

export function tokensOf(contact: Contact | undefined): Record<string, string | undefined> {
  const text = contact?.['PaymentTokens'];
  return typeof text === 'string' && text ? (JSON.parse(text) as Record<string, string>) : {};
}

export function asStripeCustomer(context: CompanyContext, contact: Contact): Contact {
  const tokens = tokensOf(contact);
  // An existing token is kept, so cards stored under it stay reachable.
  if (tokens['Stripe']) return contact;
  return changeContact(context, contact, {
    PaymentTokens: JSON.stringify({ ...tokens, Stripe: `cus_${newReference()}` }),
  });
}
