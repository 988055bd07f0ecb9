import type { Contact } from '@model/contact/contact';
import { ContactType } from '@model/contact/contact-type';
import type { ExportColumn } from '../table/export-table';

const PHONE_NAMES = ['Mobile', 'Home', 'Work', 'Other', 'Custom'];

/** The columns that both exports of contacts have, from "Title" to the last phone. */
export const NAME_AND_PHONE_COLUMNS: ExportColumn<Contact>[] = [
  ['Title', (contact) => contact.Title],
  ['Display name', (contact) => contact.DisplayName],
  ['First name', (contact) => contact.FirstName],
  ['Middle name', (contact) => contact.MiddleName],
  ['Last name', (contact) => contact.LastName],
  ...PHONE_NAMES.map((name): ExportColumn<Contact> => [name, (contact) => phoneCell(contact, name)]),
];

export const KIND_COLUMNS: ExportColumn<Contact>[] = [
  ['Searchable ID', (contact) => contact.SearchableId],
  ['Contact type', (contact) => ContactType[contact.ContactType ?? ContactType.Customer]],
  ['Contact group', (contact) => contact.GroupDisplayName],
];

/** Phones under names of their own stand in for a missing "Custom" one. */
export function phoneCell({ PhonesList }: Pick<Contact, 'PhonesList'>, name: string): string {
  const phone = PhonesList.find(({ Name }) => Name === name);
  if (phone || name !== 'Custom') return phone?.Number ?? '';
  const others = PhonesList.filter(({ Name }) => !PHONE_NAMES.includes(Name));
  return others.length ? JSON.stringify(others) : '';
}
