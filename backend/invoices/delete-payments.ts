/*
 * Undoes the payments of a stored transaction in three steps: rewrite the transaction, let the
 * ledgers take back what it moved, then announce the customer. The order matters, as the
 * announcement should follow the corrected balances.
 */
import { randomUUID } from 'node:crypto';
import { LedgerNotes } from '@model/transaction/ledger';
import { TransactionStatusCode } from '@model/transaction/status-code';
import { announceContact } from '../contacts/contacts';
import type { StoreContext } from '../frame/context';
import { inStoreCredits, loyaltyPoints } from '../ledgers/ledger';
import { nextNumber } from '../storage/counters';
import type { StoredTransaction } from '../transactions/transaction-schema';
import { writeTransaction } from '../transactions/transactions';

const OF_PAYMENT = [TransactionStatusCode.PAID, TransactionStatusCode.COMPLETED];

/**
 * Puts a transaction back on account, and takes back the credit and points that its payments moved. No card is
 * refunded.
 */
export function deletePayments(context: StoreContext, transaction: StoredTransaction): void {
  if (transaction.Payments.length === 0) return;

  // On account, paid and completed leaves just on account, which is then not added again. A sale
  // that was only paid ends up with one fresh on-account status.
  const statuses = transaction.TransactionStatuses.filter(({ Status }) => !OF_PAYMENT.includes(Status));
  // Without it, a sale that was parked first would count as parked again.
  if (!statuses.some(({ Status }) => Status === TransactionStatusCode.ONACCOUNT))
    statuses.push({ ...onAccount(context), TransactionId: transaction.TransactionId });
  writeTransaction(context, { ...transaction, Payments: [], TransactionStatuses: statuses });

  // The write above received a new object, so this is still the revision from before the payments
  // were removed.
  const origin = { transactionId: transaction.TransactionId, basedOn: transaction.Revision };
  for (const ledger of [loyaltyPoints, inStoreCredits]) ledger.takeBack(context, origin, LedgerNotes.RETURNED_PAYMENT);
  announceContact(context, transaction.CustomerId);
}

/**
 * Builds a complete status row with its own id and number, stamped with the time and user of the
 * request; the caller adds the transaction's id.
 */
function onAccount(context: StoreContext) {
  return {
    TransactionStatusId: randomUUID(),
    Id: nextNumber(context, 'TransactionStatuses'),
    Status: TransactionStatusCode.ONACCOUNT,
    StatusDateTime: context.now,
    StatusBy: context.userId,
    Notes: '',
  };
}
