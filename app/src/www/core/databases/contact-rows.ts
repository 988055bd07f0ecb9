import type { Contact } from '@model/contact/contact';
import type { Table } from 'dexie';
import type { Row } from '../storage/row';
import { isQueued } from '../storage/sync-status';
import { parseJson } from '../utilities/json';
import { shownFieldValue } from '../utilities/stored-days';
import { latinDigits } from '../utilities/typed-numbers';

export type ContactRow = Row<Contact>;
type Contacts = Table<ContactRow, string>;

const GROUP_CONTACT_TYPE = 10;
const SEARCHED_INDEXES = [
  'PhoneNums',
  'FirstName',
  'MiddleName',
  'LastName',
  'DisplayName',
  'Email',
  'ExtraDataValues',
  'Notes',
];

/** Adds the fields that the table indexes, worked out from the row's JSON texts. Throws when a text does not parse. */
export function addDerivedFields(row: { Phones?: string; ExtraData?: string }): void {
  const phones = parseJson<{ Number: string; EnableTextMessage?: boolean }[]>(row.Phones);
  const extraData = parseJson<{ Value: unknown }[]>(row.ExtraData);
  if (Array.isArray(phones)) {
    const PhoneNums = phones
      .toSorted((a, b) => Number(!a.EnableTextMessage) - Number(!b.EnableTextMessage))
      .map((phone) => phone.Number && latinDigits(phone.Number));
    const numbered = PhoneNums.map((number, index) => [`Phone${index + 1}`, number] as const);
    Object.assign(row, Object.fromEntries(numbered), { PhoneNums });
  }
  if (Array.isArray(extraData))
    Object.assign(row, { ExtraDataValues: extraData.map(({ Value }) => shownFieldValue(Value)) });
}

export function contactsEqualTo(
  contacts: Contacts,
  index: 'PhoneNums' | 'Email',
  term: string,
  limit: number,
): Promise<ContactRow[]> {
  return contacts.where(index).equalsIgnoreCase(term.trim()).distinct().filter(isSearchable).limit(limit).toArray();
}

/** One index range for each searched field, each cut off at the limit: the cost does not grow with the table. */
export async function contactsStartingWith(
  contacts: Contacts,
  term: string,
  limit: number,
  storeId: string,
): Promise<ContactRow[]> {
  const isWanted = (row: ContactRow) => isSearchable(row) && belongsTo(row, storeId);
  const matches = await Promise.all(
    SEARCHED_INDEXES.map((index) =>
      contacts.where(index).startsWithIgnoreCase(term).distinct().filter(isWanted).limit(limit).toArray(),
    ),
  );
  return [...new Map(matches.flat().map((row) => [row.ContactId, row])).values()].slice(0, limit);
}

export function contactGroups(contacts: Contacts, storeId?: string): Promise<ContactRow[]> {
  return contacts
    .where('ContactType')
    .equals(GROUP_CONTACT_TYPE)
    .filter((row) => belongsTo(row, storeId))
    .sortBy('DisplayName');
}

/** The group itself is one of them. */
export function groupMembers(contacts: Contacts, groupId: string, storeId?: string): Promise<ContactRow[]> {
  return contacts
    .where('ContactGroupId')
    .equals(groupId)
    .or('ContactId')
    .equals(groupId)
    .filter((row) => belongsTo(row, storeId))
    .toArray();
}

/** A queued contact is left out only while the back-end has never stored it. */
function isSearchable(row: ContactRow): boolean {
  return !(isQueued(row) && !row.Id) && !row.IsDeleted;
}

function belongsTo(row: ContactRow, storeId: string | undefined): boolean {
  return !storeId || row.StoreId === storeId;
}
