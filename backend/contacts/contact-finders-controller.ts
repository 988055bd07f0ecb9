/*
 * Finds contacts for a caller by the start of a term, by phone, email, searchable id or contact
 * id, and lists contact groups with their members. The routes settle the parameters and leave the
 * searching to the imported functions.
 */
import { z } from 'zod';
import { route } from '../frame/route';
import { contactGroups, contactsStartingWith, contactsWith, groupContacts } from './contact-search';
import { findContact } from './contacts';

const text = z.string();
/**
 * Falls back to 5 instead of refusing the request: a missing limit, 0, 2.5 and "abc" all give 5.
 */
const limit = z.coerce.number().int().positive().catch(5);
/**
 * A missing or malformed store id becomes an empty string, so the request still goes through.
 */
const storeId = z.guid().catch('');

/**
 * FindContactByIdArray looks up a repeated id once and leaves out ids without a contact, so its
 * answer can be shorter than the list sent.
 */
export const contactFinderRoutes = [
  route('GET Contacts/FindContacts', { params: { searchTerm: text, limit, storeId } }, (context, query) =>
    contactsStartingWith(context, query.searchTerm, query),
  ),

  route('GET Contacts/FindContactsByPhone', { params: { phone: text, limit } }, (context, query) =>
    contactsWith(context, 'phone', query.phone, query),
  ),

  route('GET Contacts/FindContactsByEmail', { params: { email: text, limit } }, (context, query) =>
    contactsWith(context, 'email', query.email, query),
  ),

  route('GET Contacts/FindContactsBySearchableId', { params: { searchableId: text, storeId } }, (context, query) =>
    contactsWith(context, 'searchableId', query.searchableId, { storeId: query.storeId, limit: 1 }).at(0),
  ),

  route('GET Contacts/FindContactsById', { params: { contactId: text } }, (context, { contactId }) =>
    findContact(context, contactId),
  ),

  route('POST Contacts/FindContactByIdArray', { body: z.array(text.nullable()) }, (context, { body }) =>
    [...new Set(body)].flatMap((contactId) => findContact(context, contactId) ?? []),
  ),

  route('GET Contacts/GetAllContactGroups', { params: { storeId } }, (context, query) =>
    contactGroups(context, query.storeId),
  ),

  route('GET Contacts/GetContactGroupContacts', { params: { contactId: text, storeId } }, (context, query) =>
    groupContacts(context, query.contactId, query.storeId),
  ),
];
