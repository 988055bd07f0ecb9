/*
 * Serves the loyalty points and store credits of contacts and takes new rows for both. Reading
 * goes from a contact's rows to one page of them, with details of the transaction added to each
 * row. Writing hands the row to its ledger, which stores it and moves the contact's balance, so no
 * handler here changes a balance itself.
 */
import { TransactionStatusCode } from '@model/transaction/status-code';
import { z } from 'zod';
import { findContact } from '../contacts/contacts';
import { contactPageParams, newestPage } from '../contacts/newest-page';
import type { CompanyContext } from '../frame/context';
import { Refusal } from '../frame/errors';
import { route } from '../frame/route';
import { followMerges } from '../merges/merged-ids';
import { amount, type Fields, keyOrNull, optionalDateTime, optionalText } from '../storage/fields';
import { transactionNumber } from '../transactions/transaction-number';
import { hasStatus } from '../transactions/transaction-state';
import { findTransaction } from '../transactions/transactions';
import { inStoreCredits, ledgerRowsOf, loyaltyPoints } from './ledger';

const credit = z.looseObject({
  InStoreCreditId: optionalText,
  ContactId: z.string(),
  Amount: amount,
  DateTimeAdded: optionalDateTime,
});
/**
 * Delta may be negative but must be whole. Unlike the credit above, unlisted fields are dropped.
 */
const adjustment = z.object({ ContactId: z.string(), Delta: z.int(), Notes: optionalText });

function requireContact(context: CompanyContext, contactId: string): void {
  if (!findContact(context, contactId)) throw new Refusal('The customer does not exist.');
}

function withTransaction(context: CompanyContext, row: Fields): Fields {
  const transaction = findTransaction(context, keyOrNull(row['TransactionId']) ?? '');
  // A row made by hand, or one whose transaction is not found, is returned without the two extra
  // fields.
  if (!transaction) return row;
  const TransactionVoided = hasStatus(transaction, TransactionStatusCode.VOIDED);
  return { ...row, TransactionNumber: transactionNumber(context, transaction), TransactionVoided };
}

/**
 * Both ledgers share this handler; pendingName is the response field that carries the sum not yet
 * applied.
 */
function pageRoute(name: string, ledger: typeof loyaltyPoints, pendingName: string) {
  return route(`GET Contacts/${name}`, { params: contactPageParams }, (context, params) => {
    // The count and the pending sum cover all of the contact's rows, whatever page is asked for.
    // Transactions are looked up only for the rows on the page.
    const rows = ledger.ofContact(context, params.contactId);
    return {
      TotalCount: rows.length,
      [pendingName]: ledger.pendingOf(rows),
      Rows: newestPage(rows, params).map((row) => withTransaction(context, row)),
    };
  });
}

export const ledgerRoutes = [
  pageRoute('GetLoyaltyPoints', loyaltyPoints, 'PendingPoints'),
  pageRoute('GetInStoreCredits', inStoreCredits, 'PendingAmount'),

  route('POST InStoreCredits', { body: credit }, (context, { body }) => {
    requireContact(context, body.ContactId);
    // The client's own key makes a resend harmless: a credit of 20 sent twice finds the first row
    // and moves the balance by 20, not 40. Without a key that is already stored, a new row is
    // added.
    const stored = inStoreCredits.find(context, body.InStoreCreditId);
    return stored ?? inStoreCredits.add(context, followMerges(context, body));
  }),

  // The client takes any answer but an empty one for success.
  route('POST Contacts/AdjustLoyaltyPoints', { body: adjustment }, (context, { body }) => {
    // Merges are followed before the contact is looked up, so an adjustment for a merged contact
    // reaches the one that remains. No key is passed on, so each call adds a row.
    const { ContactId, Delta, Notes } = followMerges(context, body);
    return findContact(context, ContactId) ? loyaltyPoints.add(context, { ContactId, Points: Delta, Notes }) : null;
  }),

  route(
    'GET Transactions/GetLedgerRowsByTransactionId',
    { params: { transactionId: z.string() } },
    (context, { transactionId }) => ledgerRowsOf(context, transactionId),
  ),
];
