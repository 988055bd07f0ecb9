/*
 * Serves reading, saving and syncing of contacts. Writes pass through saveOnce, except a PUT
 * without a revision, which is saved directly. Devices fetch what changed after the revision they
 * know and are told the latest one along with it.
 */
import { z } from 'zod';
import type { StoreContext } from '../frame/context';
import { JsonRows } from '../frame/json-rows';
import { route } from '../frame/route';
import { isRepeat, rememberWrite } from '../storage/repeats';
import { customerSummary } from '../transactions/customer-summary';
import {
  type Contact,
  contactsChangedSince,
  contactSchema,
  contactsRevision,
  findContact,
  saveContact,
  type SentContact,
} from './contacts';
import { mergeContactsRoute } from './merge-contacts';

/**
 * SQLite takes a negative LIMIT as no limit.
 */
const ALL_ROWS = -1;

const wholeNumber = z.coerce.number().int();
const contactId = z.string();

/** A repeat is answered with the stored contact, and undoes nothing that was changed since. */
function saveOnce(context: StoreContext, sent: SentContact): Contact {
  // The repeat check needs a stored contact and comes before the write is remembered. A repeat
  // therefore takes no new revision.
  const stored = findContact(context, sent.ContactId);
  if (stored && isRepeat(context, sent)) return stored;
  rememberWrite(context, sent);
  return saveContact(context, sent);
}

export const contactRoutes = [
  route('POST Contacts', { body: contactSchema }, (context, { body }) => saveOnce(context, body)),

  route('PUT Contacts/:id', { body: contactSchema }, (context, { body }) => {
    // With no revision, or 0, there is nothing to compare, so the body is written without a check
    // for staleness or repeats.
    if (!body.Revision) return saveContact(context, body);
    const stored = findContact(context, body.ContactId);
    // The sign of the sent revision is ignored: -9 against a stored 12 is stale, -12 is not. A
    // repeat of an earlier edit is let through, and saveOnce answers it with the stored row.
    const isStale = stored && Math.abs(body.Revision) < stored.Revision && !isRepeat(context, body);
    return isStale ? { Revision: 0, Collection: stored } : saveOnce(context, body);
  }),

  // The device forgets what it pushed, so an edit made offline is taken even when the contact has changed since.
  route('POST Contacts/UpdateMulti', { body: z.array(contactSchema) }, (context, { body }) => ({
    Collection: body.map((sent) => saveOnce(context, sent)),
    Revision: contactsRevision(context),
  })),

  route(
    'GET Contacts/GetAll',
    {
      params: {
        revision: wholeNumber.catch(-1),
        pageSize: wholeNumber.default(ALL_ROWS),
        skip: wholeNumber.default(0),
      },
    },
    (context, { revision, pageSize, skip }) =>
      new JsonRows(contactsChangedSince(context, revision, { size: pageSize, skip }), {
        field: 'Collection',
        others: { Revision: contactsRevision(context) },
      }),
  ),

  mergeContactsRoute,

  route('GET Contacts/:contactId', { params: { contactId: z.guid() } }, (context, params) =>
    findContact(context, params.contactId),
  ),

  route('GET Contacts/GetContactDetailsById/:contactId', { params: { contactId } }, (context, params) => {
    const contact = findContact(context, params.contactId);
    // An unknown id yields no summary, just the missing contact.
    return contact && { Contact: contact, ...customerSummary(context, contact.ContactId) };
  }),
];
