/*
 * Imports a batch of contacts with their opening balances, and replies with the contacts and the
 * current revision. A contact that is already known is returned as it is stored, without new
 * ledger rows, so a batch can be sent again.
 */
import { roundToCents } from '@model/transaction/line-amounts';
import { z } from 'zod';
import { type Contact, contactSchema, contactsRevision, findContact, openContact } from '../contacts/contacts';
import type { StoreContext } from '../frame/context';
import { route } from '../frame/route';
import { inStoreCredits, loyaltyPoints } from '../ledgers/ledger';
import { publish } from '../realtime/publish';
import { amount, dateTime } from '../storage/fields';

/**
 * Rounding happens during validation, so the contact and its ledgers receive the same figures:
 * 40.4 points become 40 in both.
 */
const imported = contactSchema.extend({
  TotalPoints: amount.default(0).transform(Math.round),
  InStoreCredits: amount.default(0).transform(roundToCents),
  InsertDateTime: dateTime.optional(),
});

/**
 * The contact carries both balances and the opening rows repeat them, so they must be written
 * together.
 */
function importContact(context: StoreContext, sent: z.infer<typeof imported>): Contact {
  const { ContactId, TotalPoints, InStoreCredits } = sent;
  const contact = openContact(context, sent, { TotalPoints, InStoreCredits });
  loyaltyPoints.addOpeningRow(context, ContactId, TotalPoints);
  inStoreCredits.addOpeningRow(context, ContactId, InStoreCredits);
  return contact;
}

export const contactImportRoute = route('POST Contacts/Import', { body: z.array(imported) }, (context, { body }) => {
  const Collection = body.map((sent) => findContact(context, sent.ContactId) ?? importContact(context, sent));
  // One notice will do: a device that hears it sees the gap in the revisions, and fetches the rest.
  if (Collection.length) publish(context, 'updateContact', Collection.at(-1));
  return { Collection, Revision: contactsRevision(context) };
});
