import { shownFieldValue } from '@core/utilities/stored-days';
import { ContactType } from '@model/contact/contact-type';
import { z } from 'zod';
import type { CompanyContext } from '../frame/context';
import { localeOf } from '../lists/day-range';
import { parseList } from '../storage/fields';
import type { Contact } from './contacts';

type Field = 'text' | 'phone' | 'email' | 'searchableId';

interface Limits {
  /** Empty for all stores. */
  storeId?: string;
  limit: number;
}

const LAST_CHARACTER = '\u{10FFFF}';

const phone = z.object({ Number: z.unknown().optional() });
const extraValue = z.object({ Value: z.unknown().optional() });

/** Lists the contact under each text that finds it. A deleted contact is listed under none. */
export function indexContact(context: CompanyContext, contact: Contact): void {
  const { db, companyId } = context;
  db.run(
    'DELETE FROM contact_terms INDEXED BY contact_terms_by_contact WHERE contact_id = ? AND company_id = ?',
    contact.ContactId,
    companyId,
  );
  if (contact.IsDeleted) return;

  const { FirstName, MiddleName, LastName, DisplayName, Notes, Email, SearchableId, Phones, ExtraData } = contact;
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
    phone: parseList(Phones, phone).map((entry) => entry.Number),
    email: [Email],
    searchableId: [SearchableId],
  };
  for (const [field, values] of Object.entries(terms)) {
    for (const value of values) {
      if (!value || (typeof value !== 'string' && typeof value !== 'number')) continue;
      const term = String(value).toLowerCase();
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
  const prefix = text.toLowerCase();
  return search(
    context,
    `term >= ? AND term < ? AND field <> 'searchableId'`,
    [prefix, prefix + LAST_CHARACTER],
    limits,
  );
}

export function contactsWith(context: CompanyContext, field: Field, value: string, limits: Limits): Contact[] {
  return search(context, 'term = ? AND field = ?', [value.trim().toLowerCase(), field], limits);
}

export function contactGroups({ db, companyId }: CompanyContext, storeId: string): Contact[] {
  const sql = `SELECT body FROM contacts WHERE company_id = ? AND type = ? AND NOT deleted AND ? IN ('', store_id) ORDER BY display_name`;
  return db.bodies<Contact>(sql, companyId, ContactType.Group, storeId);
}

/** The members of a group, and the group itself. */
export function groupContacts({ db, companyId }: CompanyContext, groupId: string, storeId: string): Contact[] {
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
  const sql = `SELECT body FROM (
                 SELECT DISTINCT contact_id FROM contact_terms
                 WHERE company_id = ? AND ${condition} AND ? IN ('', store_id) ORDER BY term LIMIT ?
               ) AS found CROSS JOIN contacts ON contacts.company_id = ? AND contacts.contact_id = found.contact_id`;
  return db.bodies<Contact>(sql, companyId, ...values, storeId, limit, companyId);
}
