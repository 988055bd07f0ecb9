import type { Contact } from '@model/contact/contact';
import type { Table } from 'dexie';
import type { Row } from '../storage/row';
import { isQueued } from '../storage/sync-status';
import { parseJson } from '../utilities/json';
import { isSameNumber, waysToBegin, waysToWrite } from '../utilities/international-number';
import { mailAddresses } from '../utilities/mail-addresses';
import { shownFieldValue } from '../utilities/stored-days';
import { digitsOf, latinDigits } from '../utilities/typed-numbers';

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

/** The lists in a contact's JSON texts, with the field that tells their entries apart. */
export const CONTACT_LIST_KEYS = { ExtraData: 'Key', Preferences: 'StoreId' };

/** Adds the fields that the table indexes, worked out from the row's JSON texts. Throws when a text does not parse. */
export function addDerivedFields(row: { Phones?: string; ExtraData?: string }): void {
  const phones = parseJson<{ Number: string; EnableTextMessage?: boolean }[]>(row.Phones);
  const extraData = parseJson<{ Value: unknown }[]>(row.ExtraData);
  if (Array.isArray(phones)) {
    const numbers = phones
      .toSorted((a, b) => Number(!a.EnableTextMessage) - Number(!b.EnableTextMessage))
      .map((phone) => phone.Number && latinDigits(phone.Number));
    const numbered = numbers.map((number, index) => [`Phone${index + 1}`, number] as const);
    // The digits alone find a number however it is typed.
    const PhoneNums = [...new Set([...numbers, ...numbers.map(digitsOf).filter(Boolean)])];
    Object.assign(row, Object.fromEntries(numbered), { PhoneNums });
  }
  if (Array.isArray(extraData))
    Object.assign(row, { ExtraDataValues: extraData.map(({ Value }) => shownFieldValue(Value)) });
}

export function contactsWithPhone(
  contacts: Contacts,
  phone: string,
  limit: number,
  countryCode?: string,
): Promise<ContactRow[]> {
  const isTheirs = ({ PhoneNums }: ContactRow) => PhoneNums.some((own) => isSameNumber(own, phone, countryCode));
  return contacts
    .where('PhoneNums')
    .anyOf(waysToWrite(phone, countryCode))
    .distinct()
    .filter((row) => isSearchable(row) && isTheirs(row))
    .limit(limit)
    .toArray();
}

/** The index knows the first of several addresses. Only when nobody has it there is the index read through for the others. */
export async function contactsWithAddress(contacts: Contacts, term: string, limit: number): Promise<ContactRow[]> {
  const wanted = term.trim().toLowerCase();
  const isAmong = (emails: string | undefined) => mailAddresses(emails?.toLowerCase()).includes(wanted);
  const matches = (row: ContactRow) => isSearchable(row) && isAmong(row.Email);
  const first = await contacts.where('Email').startsWithIgnoreCase(wanted).filter(matches).limit(limit).toArray();
  return first.length ? first : contactsWithFurtherAddress(contacts, isAmong, isSearchable, limit);
}

async function contactsWithFurtherAddress(
  contacts: Contacts,
  isAmong: (emails: string) => boolean,
  isWanted: (row: ContactRow) => boolean,
  limit: number,
): Promise<ContactRow[]> {
  const ids: string[] = [];
  await contacts.orderBy('Email').eachKey((emails, { primaryKey }) => {
    if (typeof emails === 'string' && /[,;]/.test(emails) && isAmong(emails)) ids.push(primaryKey);
  });
  return contacts.where('ContactId').anyOf(ids).filter(isWanted).limit(limit).toArray();
}

/** One index range for each searched field, each cut off at the limit: the cost does not grow with the table. */
export async function contactsStartingWith(
  contacts: Contacts,
  term: string,
  limit: number,
  storeId: string,
  countryCode?: string,
): Promise<ContactRow[]> {
  const isWanted = (row: ContactRow) => isSearchable(row) && belongsTo(row, storeId);
  const { inAnyCase, asTyped } = prefixesOf(term);
  const digits = digitsIn(term, countryCode);
  const ranges = SEARCHED_INDEXES.flatMap((index) => [
    contacts.where(index).startsWithAnyOfIgnoreCase([...inAnyCase, ...(index === 'PhoneNums' ? digits : [])]),
    ...(asTyped.length ? [contacts.where(index).startsWithAnyOf(asTyped)] : []),
  ]);
  const matches = await Promise.all(ranges.map((range) => range.distinct().filter(isWanted).limit(limit).toArray()));
  const found = distinctContacts(matches.flat()).slice(0, limit);
  if (found.length || !term.includes('@')) return found;
  const typed = term.toLowerCase();
  const beginsSo = (emails: string) => mailAddresses(emails.toLowerCase()).some((address) => address.startsWith(typed));
  return contactsWithFurtherAddress(contacts, beginsSo, isWanted, limit);
}

/** Who was found in several ways is one customer. */
export function distinctContacts(rows: ContactRow[]): ContactRow[] {
  return [...new Map(rows.map((row) => [row.ContactId, row])).values()];
}

/** None in a name. */
function digitsIn(term: string, countryCode?: string): string[] {
  return /\p{L}/u.test(term) ? [] : waysToBegin(term, countryCode);
}

/** As the keyboards of the world write them, the plain one first. */
const APOSTROPHES = ["'", '’', '‘', 'ʼ', 'ʻ', '´', '`'];
const ANY_APOSTROPHE = new RegExp(`[${APOSTROPHES.join('')}]`, 'g');

/** As most are stored: a phone number's digits alone, each way of writing it, or the name with a plain apostrophe. */
export function plainTerms(term: string, countryCode?: string): string[] {
  const digits = digitsIn(term, countryCode);
  return digits.length ? digits : [term.replace(ANY_APOSTROPHE, "'")];
}

const withCapital = (text: string) => text.charAt(0).toUpperCase() + text.slice(1);

/** The texts that a stored one may begin with. The database can ignore the case only where capitals come before small letters. */
function prefixesOf(term: string) {
  const typed = [...new Set(APOSTROPHES.map((mark) => term.replace(ANY_APOSTROPHE, mark)))];
  const plain = typed.map((text) => text.replace(/^ı|İ/g, 'i'));
  const isOrdered = (text: string) => Array.from(text).every((letter) => letter.toUpperCase() <= letter.toLowerCase());
  // Nothing else turns "i" into "İ".
  const dotted = plain.flatMap((text) => {
    const rest = text.slice(1);
    const spellings = [rest, rest.toLowerCase(), rest.toLocaleUpperCase('tr')];
    return /^i/i.test(text) ? spellings.map((spelling) => `İ${spelling}`) : [];
  });
  // Georgian names were once stored with a first letter from the script's all-capitals.
  const asTyped = typed.filter((text) => !isOrdered(text)).flatMap((text) => [text, withCapital(text)]);
  return { inAnyCase: plain.filter(isOrdered), asTyped: [...asTyped, ...dotted] };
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
