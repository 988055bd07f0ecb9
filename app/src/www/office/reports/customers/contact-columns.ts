/*
 * Defines export columns for contacts as pairs of a header and a function that reads the cell. The
 * phone columns are generated from one list of names, and `phoneCell` decides which phone goes
 * where.
 */
import type { Contact } from '@model/contact/contact';
import { ContactType } from '@model/contact/contact-type';
import type { ExportColumn } from '../table/export-table';

/**
 * The order here is the order of the columns. A name added here gets its own column, and its first
 * phone leaves "Custom".
 */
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

/**
 * Indexing the enum by its value gives the member's name. A contact without a type is exported as
 * a customer.
 */
export const KIND_COLUMNS: ExportColumn<Contact>[] = [
  ['Searchable ID', (contact) => contact.SearchableId],
  ['Contact type', (contact) => ContactType[contact.ContactType ?? ContactType.Customer]],
  ['Contact group', (contact) => contact.GroupDisplayName],
];

/** "Custom" holds the phones that no other column shows. */
export function phoneCell({ PhonesList }: Pick<Contact, 'PhonesList'>, name: string): string {
  const firstOf = (type: string) => PhonesList.find(({ Name }) => Name === type);
  if (name !== 'Custom') return firstOf(name)?.Number ?? '';
  const shown = PHONE_NAMES.filter((type) => type !== name).map(firstOf);
  // Compares the phone objects themselves, so a second "Mobile" still lands here. Phones without a
  // number are dropped.
  const others = PhonesList.filter((phone) => phone.Number && !shown.includes(phone));
  // Only a single phone that is really named "Custom" is written as a bare number; otherwise JSON
  // keeps the names.
  const isPlain = others.length === 1 && others[0].Name === name;
  return isPlain ? others[0].Number : others.length ? JSON.stringify(others) : '';
}
