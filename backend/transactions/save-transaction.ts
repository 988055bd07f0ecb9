import { DEVICE_FIELDS } from '@model/transaction/saving/device-fields';
import { claimCards } from '../cards/stored-cards';
import { announceContact, findContact, saveContact } from '../contacts/contacts';
import type { StoreContext } from '../frame/context';
import { KeyTaken } from '../frame/errors';
import { inStoreCredits, loyaltyPoints } from '../ledgers/ledger';
import { followMerges } from '../merges/merged-ids';
import { nextNumber } from '../storage/counters';
import { type Fields, keyOrNull, withoutClientFields } from '../storage/fields';
import { stores } from '../stores/store-records';
import { introduceSubscriber } from '../subscribers/subscribers';
import { withUnseenEdit } from './late-push';
import { stampChildren, withUnseenRows } from './child-rows';
import { moveStock } from './stock';
import type { SentTransaction, StoredTransaction } from './transaction-schema';
import { companyOfTransaction, findTransaction, writeTransaction } from './transactions';

/** Kept elsewhere, or meant for one screen only: echoed, these would return credit twice or show old change. */
const NOT_STORED = [
  ...DEVICE_FIELDS,
  'Customer',
  'Subscriber',
  'LoyaltyPoints',
  'InStoreCredits',
  'RemovedInStoreCredits',
  'removedPayments',
  'totalChangeDue',
  'ExtraDataArray',
  'EditHistoryArray',
  'TransactionIds',
  'isEditable',
  'selected',
];

/** Whether the sender's copy is older than the stored one. A queued copy carries its revision negated. */
export function isStale(sent: SentTransaction, stored: StoredTransaction): boolean {
  return Math.abs(sent.Revision ?? 0) < stored.Revision;
}

/** A sale that was queued as new after its post had arrived: unless others have changed it, its author knows it all. */
function replacesOwn(sent: SentTransaction, stored: StoredTransaction | undefined): boolean {
  return !sent['Id'] && stored?.['PreviousRevision'] === 0;
}

/** Stores a new transaction or the next version of one, and moves order numbers, stock, points and credit with it. */
export function saveTransaction(caller: StoreContext, received: SentTransaction): StoredTransaction {
  const given = followMerges(caller, received);
  const stored = findTransaction(caller, given.TransactionId);
  if (!stored && companyOfTransaction(caller, given.TransactionId)) throw new KeyTaken();
  const isOwn = replacesOwn(given, stored);
  const isLate = stored && !isOwn && isStale(given, stored);
  const sent = isLate ? withUnseenEdit(given, stored) : given;
  const storeId = stored?.StoreId ?? stores.find(caller, sent['StoreId'])?.StoreId ?? caller.storeId;
  const context = { ...caller, storeId };

  // The embedded customer is a copy with locally adjusted balances: it only ever introduces a new contact.
  if (sent.Customer && !findContact(context, sent.Customer.ContactId)) saveContact(context, sent.Customer);
  introduceSubscriber(context, sent['Subscriber']);

  const children = stampChildren({ ...context, workplaceId: caller.storeId }, sent, stored);
  const transaction = writeTransaction(context, {
    ...withoutClientFields(sent, NOT_STORED),
    ...(isLate ? withUnseenRows(children, stored) : children),
    Id: stored?.Id ?? nextNumber(context, 'Transactions'),
    Revision: stored && !isOwn ? stored.Revision : 0,
    CompanyId: context.companyId,
    StoreId: storeId,
    CustomerId: sent.Customer?.ContactId ?? keyOrNull(sent.CustomerId),
    InsertedBy: sent['InsertedBy'] ?? context.userId,
    TransactionDateTime: sent.TransactionDateTime ?? stored?.TransactionDateTime ?? context.now,
    Calc_TotalCalculatedIncludingTax: sent.Calc_TotalCalculatedIncludingTax ?? 0,
    Calc_TotalDue: 0,
  });

  moveStock(context, stored, transaction);
  claimCards(context, transaction);

  const origin = { transactionId: sent.TransactionId, basedOn: Math.abs(sent.Revision ?? 0) };
  const withContact = (row: Fields) => ({ ...row, ContactId: keyOrNull(row['ContactId']) ?? transaction.CustomerId });
  for (const [ledger, rows] of [
    [loyaltyPoints, sent.LoyaltyPoints],
    [inStoreCredits, sent.InStoreCredits],
  ] as const) {
    ledger.addUnsaved(context, rows.map(withContact), origin);
    if (isOwn) ledger.undoAllBut(context, rows.map(withContact), origin);
  }
  for (const id of new Set([stored?.CustomerId, transaction.CustomerId])) announceContact(context, id);
  return transaction;
}
