import { mailAddresses, withFirstAddress } from '@core/utilities/mail-addresses';
import type { Contact } from './contact';

export type TypedDetails = NonNullable<Contact['typed']>;

export const isNameField = (field: string) => ['DisplayName', 'FirstName', 'LastName'].includes(field);

/** What a form with one box for each field shows of a customer, who may have several phones and addresses. */
export function shownDetail(contact: Contact, field: string): string {
  if (field === 'Phone') return contact.getPhoneNumber();
  if (field === 'Email') return mailAddresses(contact.Email).at(0) ?? '';
  const value: unknown = Reflect.get(contact, field);
  return typeof value === 'string' ? value : '';
}

/** Lays what was typed into such boxes over the contact. Nothing else of it changes. */
export function withTyped(contact: Contact, typed: TypedDetails): Contact {
  const { DisplayName, FirstName, LastName, Phone, Email, ...others } = typed;
  Object.assign(contact, others);
  if (DisplayName && DisplayName !== contact.DisplayName) {
    contact.DisplayName = DisplayName;
    contact.createNameFieldsFromDisplayName(true);
  } else if (FirstName || LastName) {
    // The store may know them by the display name alone.
    contact.createNameFieldsFromDisplayName();
    contact.FirstName = FirstName ?? contact.FirstName;
    contact.LastName = LastName ?? contact.LastName;
    contact.DisplayName = [contact.FirstName, contact.MiddleName, contact.LastName].filter(Boolean).join(' ');
  }
  if (Phone) contact.setFirstPhone(Phone);
  if (Email) contact.Email = withFirstAddress(contact.Email, Email);
  return contact;
}
