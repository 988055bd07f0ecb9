/*
 * Keeps a table of search terms for contacts and answers lookups from it. A saved contact is
 * broken into folded terms, one row for each text that should find it, and its earlier rows go
 * first. Lookups fold what was typed in the same way, match it against those rows by prefix or as
 * a whole, and then fetch the stored contact bodies. Group lists read the contacts table directly
 * and need no terms.
 */
import { mailAddresses } from '@core/utilities/mail-addresses';
import { shownFieldValue } from '@core/utilities/stored-days';
import { digitsOf } from '@core/utilities/typed-numbers';
import { ContactType } from '@model/contact/contact-type';
import { z } from 'zod';
import type { CompanyContext } from '../frame/context';
import { localeOf } from '../lists/day-range';
import { parseList } from '../storage/fields';
import type { Contact } from './contacts';

/**
 * The kind of text a term came from. A prefix search leaves out searchableId, so such an id is
 * found only when given whole.
 */
type Field = 'text' | 'phone' | 'email' | 'searchableId';

interface Limits {
  /** Empty for all stores. */
  storeId?: string;
  limit: number;
}

/** However it is typed: tablets write "o’brien", and "İ" becomes two characters in small letters. */
const folded = (text: string) =>
  text
    .toLowerCase()
    .replace(/[’‘ʼʻ´`]/g, "'")
    .replace(/ı/g, 'i')
    .replace(/\u0307/g, '');
const LAST_CHARACTER = '\u{10FFFF}';

/**
 * Values of any type pass here; indexContact skips those that are neither text nor number.
 */
const phone = z.object({ Number: z.unknown().optional() });
const extraValue = z.object({ Value: z.unknown().optional() });

/** Lists the contact under each text that finds it. A deleted contact is listed under none. */
export function indexContact(context: CompanyContext, contact: Contact): void {
  // The old rows are deleted before the check for deletion and before the new ones are written.
  // Otherwise a changed name would still be found under its old spelling, and a deleted contact
  // would still turn up.
  const { db, companyId } = context;
  db.run(
    'DELETE FROM contact_terms INDEXED BY contact_terms_by_contact WHERE contact_id = ? AND company_id = ?',
    contact.ContactId,
    companyId,
  );
  if (contact.IsDeleted) return;

  const { FirstName, MiddleName, LastName, DisplayName, Notes, Email, SearchableId, Phones, ExtraData } = contact;
  // Days in the extra fields are indexed as the contact's own store shows them, so 2026-03-04 can
  // be found by typing 04/03/20.
  const locale = localeOf({ ...context, storeId: contact.StoreId });
  const terms: Record<Field, unknown[]> = {
    text: [
      FirstName,
      MiddleName,
      LastName,
      DisplayName,
      Notes,
      ...parseList(ExtraData, extraValue).map(({ Value }) => shownFieldValue(Value, locale)),
    ],
    phone: parseList(Phones, phone).flatMap(({ Number }) => [Number, typeof Number === 'string' && digitsOf(Number)]),
    email: [Email, ...(typeof Email === 'string' ? mailAddresses(Email) : [])],
    searchableId: [SearchableId],
  };
  for (const [field, values] of Object.entries(terms)) {
    for (const value of values) {
      // Drops empty values, and the false that stands in for the digits of a phone number that is
      // not a string.
      if (!value || (typeof value !== 'string' && typeof value !== 'number')) continue;
      const term = folded(String(value));
      db.put('contact_terms', {
        company_id: companyId,
        term,
        field,
        contact_id: contact.ContactId,
        store_id: contact.StoreId,
      });
    }
  }
}

export function contactsStartingWith(context: CompanyContext, text: string, limits: Limits): Contact[] {
  // A prefix is searched as a range: "mor" takes terms from "mor" up to "mor" followed by the
  // highest code point, so "morgan" falls inside. Unlike with LIKE, a typed % has no special
  // meaning.
  const startingWith = (prefix: string, fields: string) =>
    search(context, `term >= ? AND term < ? AND ${fields}`, [prefix, prefix + LAST_CHARACTER], limits);
  const found = startingWith(folded(text), `field <> 'searchableId'`);
  // Text without any letter may be a phone number typed with spaces or signs, so its digits are
  // tried against phones as well.
  const digits = /\p{L}/u.test(text) ? '' : digitsOf(text);
  if (digits) found.push(...startingWith(digits, `field = 'phone'`));
  // Both searches can find the same contact, and each may return up to the limit. With a limit of
  // 5 there may be 10 rows, which are reduced to one per contact and then cut to 5.
  return [...new Map(found.map((contact) => [contact.ContactId, contact])).values()].slice(0, limits.limit);
}

export function contactsWith(context: CompanyContext, field: Field, value: string, limits: Limits): Contact[] {
  const term = folded(value.trim());
  const digits = field === 'phone' ? digitsOf(value) : '';
  // Matches whole terms only. The term is given twice when there are no digits, because the
  // condition has two placeholders to fill.
  return search(context, 'term IN (?, ?) AND field = ?', [term, digits || term, field], limits);
}

export function contactGroups({ db, companyId }: CompanyContext, storeId: string): Contact[] {
  const sql = `SELECT body FROM contacts WHERE company_id = ? AND type = ? AND NOT deleted AND ? IN ('', store_id) ORDER BY display_name`;
  return db.bodies<Contact>(sql, companyId, ContactType.Group, storeId);
}

/** The members of a group, and the group itself. */
export function groupContacts({ db, companyId }: CompanyContext, groupId: string, storeId: string): Contact[] {
  // The second half leaves out the group's own id, so a contact that names itself as its group is
  // not listed twice.
  const sql = `SELECT body FROM (
                 SELECT * FROM contacts WHERE company_id = ?1 AND contact_id = ?2
                 UNION ALL SELECT * FROM contacts WHERE company_id = ?1 AND group_id = ?2 AND contact_id <> ?2
               ) WHERE NOT deleted AND ?3 IN ('', store_id) ORDER BY display_name`;
  return db.bodies<Contact>(sql, companyId, groupId, storeId);
}

function search(
  { db, companyId }: CompanyContext,
  condition: string,
  values: string[],
  { storeId = '', limit }: Limits,
): Contact[] {
  // The condition goes into the SQL as it stands, so it must be fixed text with its values bound
  // in the same order. The limit counts distinct contacts before any body is read, and CROSS JOIN
  // makes SQLite start from those few ids.
  const sql = `SELECT body FROM (
                 SELECT DISTINCT contact_id FROM contact_terms
                 WHERE company_id = ? AND ${condition} AND ? IN ('', store_id) ORDER BY term LIMIT ?
               ) AS found CROSS JOIN contacts ON contacts.company_id = ? AND contacts.contact_id = found.contact_id`;
  return db.bodies<Contact>(sql, companyId, ...values, storeId, limit, companyId);
}
