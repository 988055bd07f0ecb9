import { z } from 'zod';
import type { CompanyContext, StoreContext } from '../frame/context';
import { merges } from '../merges/merged-ids';
import { publish } from '../realtime/publish';
import { lastNumber, nextNumber } from '../storage/counters';
import {
  type Fields,
  keyOrNull,
  optionalDateTime,
  optionalNumber,
  optionalText,
  withoutClientFields,
} from '../storage/fields';
import { stores } from '../stores/store-records';
import { indexContact } from './contact-search';

export const contactSchema = z.looseObject({
  ContactId: z.string().min(1),
  Revision: optionalNumber,
  ContactType: optionalNumber,
  ContactGroupId: optionalText,
  DisplayName: optionalText,
  IsDeleted: z.boolean().nullish(),
});
export type SentContact = z.infer<typeof contactSchema>;

export interface Contact extends SentContact {
  Id: number;
  Revision: number;
  StoreId: string;
  ContactType: number;
  TotalPoints: number;
  InStoreCredits: number;
}

const REVISION_COUNTER = 'Contacts.Revision';

/** What a body may not set: our own numbers and balances, parsed twins, and figures worked out for one screen. */
const IGNORED = [
  'Id',
  'CompanyId',
  'TotalPoints',
  'InStoreCredits',
  'PhonesList',
  'PhoneNums',
  'ExtraDataArray',
  'ExtraDataValues',
  'ContactPreferences',
  'address',
  'PaymentTokensDic',
  'CreditCards',
  'GroupDisplayName',
  'StoreName',
  'verificationCode',
  'queueNumber',
  'TransactionsCount',
  'TotalIncludingTax',
  'OutstandingBalance',
  'UnpaidCount',
  'UncollectedItems',
  'TotalExcludingTax',
  'TotalTax',
  'TotalPaid',
  'TotalItemQuantity',
  'TransactionsQuantity',
  'TotalItemCollected',
  'TotalSurchargeDiscount',
];

export function findContact({ db, companyId }: CompanyContext, contactId: unknown): Contact | undefined {
  const sql = 'SELECT body FROM contacts WHERE company_id = ? AND contact_id = ?';
  return db.bodies<Contact>(sql, companyId, keyOrNull(contactId))[0];
}

export function contactsRevision(context: CompanyContext): number {
  return lastNumber(context, REVISION_COUNTER);
}

/** As JSON texts, since they may be thousands. Deleted ones are included: that is how a device learns of the deletion. */
export function contactsChangedSince(
  { db, companyId }: CompanyContext,
  revision: number,
  page: { size: number; skip: number },
): string[] {
  const sql = `SELECT body FROM contacts WHERE rowid IN (
                 SELECT rowid FROM contacts WHERE company_id = ? AND revision > ? ORDER BY id LIMIT ? OFFSET ?
               ) ORDER BY id`;
  return db.all<{ body: string }>(sql, companyId, revision, page.size, page.skip).map(({ body }) => body);
}

/** Creates the contact, or writes what was sent over the stored one. */
export function saveContact(context: StoreContext, sent: SentContact): Contact {
  const stored = findContact(context, sent.ContactId) ?? newContact(context, sent);
  const contact = changeContact(context, stored, changesIn(context, sent, stored));
  // Who was merged into somebody and is then restored buys for themselves again.
  if (!contact.IsDeleted) merges.remove(context, contact.ContactId);
  return contact;
}

/** Creates a contact that brings its balances along, in one revision. The caller books their rows and tells the devices. */
export function openContact(
  context: StoreContext,
  sent: SentContact,
  balances: Pick<Contact, 'TotalPoints' | 'InStoreCredits'>,
): Contact {
  const blank = newContact(context, sent);
  return writeContact(context, blank, { ...changesIn(context, sent, blank), ...balances });
}

export function changeContact(context: CompanyContext, stored: Contact, changes: Fields): Contact {
  const contact = writeContact(context, stored, changes);
  publish(context, 'updateContact', contact);
  return contact;
}

/** What they owe has changed, and nothing of the record itself. */
export function announceContact(context: CompanyContext, contactId: unknown): void {
  const contact = findContact(context, contactId);
  if (contact) publish(context, 'updateContact', contact);
}

function changesIn(context: StoreContext, sent: SentContact, stored: Contact): Fields {
  const numberedPhones = Object.keys(sent).filter((name) => /^Phone\d+$/.test(name));
  return {
    ...withoutClientFields(sent, [...IGNORED, ...numberedPhones]),
    StoreId: stores.find(context, sent['StoreId'])?.StoreId ?? stored.StoreId,
    ContactType: sent.ContactType ?? stored.ContactType,
  };
}

/** Every change takes the company's next revision, so that a device can tell when it has missed one. */
function writeContact(context: CompanyContext, stored: Contact, changes: Fields): Contact {
  const contact: Contact = {
    ...stored,
    ...changes,
    Revision: nextNumber(context, REVISION_COUNTER),
    LastModified: context.now,
  };
  context.db.put('contacts', {
    company_id: context.companyId,
    contact_id: contact.ContactId,
    id: contact.Id,
    revision: contact.Revision,
    store_id: contact.StoreId,
    type: contact.ContactType,
    group_id: keyOrNull(contact['ContactGroupId']),
    display_name: contact.DisplayName ?? '',
    deleted: Number(contact.IsDeleted === true),
    joined_at: optionalDateTime.safeParse(contact['InsertDateTime']).data ?? null,
    body: JSON.stringify(contact),
  });
  indexContact(context, contact);
  return contact;
}

function newContact(context: StoreContext, { ContactId }: SentContact): Contact {
  return {
    ContactId,
    Id: nextNumber(context, 'Contacts'),
    Revision: 0,
    CompanyId: context.companyId,
    StoreId: context.storeId,
    ContactType: 0,
    TotalPoints: 0,
    InStoreCredits: 0,
    IsDeleted: false,
    InsertDateTime: context.now,
    InsertedByUserId: context.userId,
  };
}
