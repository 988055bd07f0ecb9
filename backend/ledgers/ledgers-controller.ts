import { z } from 'zod';
import { findContact } from '../contacts/contacts';
import type { CompanyContext } from '../frame/context';
import { Refusal } from '../frame/errors';
import { route } from '../frame/route';
import { amount, optionalDateTime, optionalText } from '../storage/fields';
import { inStoreCredits, ledgerRowsOf, loyaltyPoints } from './ledger';

const credit = z.looseObject({
  InStoreCreditId: optionalText,
  ContactId: z.string(),
  Amount: amount,
  DateTimeAdded: optionalDateTime,
});
const adjustment = z.object({ ContactId: z.string(), Delta: z.int(), Notes: optionalText });

function requireContact(context: CompanyContext, contactId: string): void {
  if (!findContact(context, contactId)) throw new Refusal('The customer does not exist.');
}

export const ledgerRoutes = [
  route('POST InStoreCredits', { body: credit }, (context, { body }) => {
    requireContact(context, body.ContactId);
    return inStoreCredits.find(context, body.InStoreCreditId) ?? inStoreCredits.add(context, body);
  }),

  // The client takes any answer but an empty one for success.
  route('POST Contacts/AdjustLoyaltyPoints', { body: adjustment }, (context, { body: { ContactId, Delta, Notes } }) =>
    findContact(context, ContactId) ? loyaltyPoints.add(context, { ContactId, Points: Delta, Notes }) : null,
  ),

  route(
    'GET Transactions/GetLedgerRowsByTransactionId',
    { params: { transactionId: z.string() } },
    (context, { transactionId }) => ledgerRowsOf(context, transactionId),
  ),
];
