import { pairOff } from '@core/utilities/pair-off';
import { roundToCents, sumOf } from '@model/transaction/line-amounts';
import { TransactionStatusCode } from '@model/transaction/status-code';
import { isSamePayment } from './child-rows';
import type { SentTransaction, Status, StoredTransaction } from './transaction-schema';
import { uncollectedUnits, workOf } from './transaction-state';

/**
 * A device that was offline sends the whole transaction, even when it has only taken a payment or recorded work. That
 * must not undo an edit made meanwhile, so its rows are put on the edited version. Of two edits the later push holds.
 */
export function withUnseenEdit(sent: SentTransaction, stored: StoredTransaction): SentTransaction {
  const [ownEdits, storedEdits] = [sent, stored].map(({ TransactionStatuses }) => TransactionStatuses.filter(isEdit));
  const hasOwnEdit =
    ownEdits.some((row) => !row.TransactionStatusId) ||
    sent.TransactionDetails.some((line) => !line.TransactionDetailId);
  if (hasOwnEdit || ownEdits.length >= storedEdits.length) return sent;

  // A saved payment that the edit took off stays off.
  const taken = pairOff(sent.Payments, stored.Payments, isSamePayment).flatMap(([own, twin]) =>
    own.Id || twin ? [] : own,
  );
  const Payments = [...stored.Payments, ...taken];
  const isOwing = roundToCents(stored.Calc_TotalCalculatedIncludingTax - sumOf(Payments, ({ Amount }) => Amount)) > 0;
  const TransactionDetails = stored.TransactionDetails.map((line) => {
    const own = sent.TransactionDetails.find((other) => other.TransactionDetailId === line.TransactionDetailId);
    return own ? { ...line, Processes: own.Processes, Collections: own.Collections } : line;
  });
  const next = { ...stored, TransactionDetails };
  const isContradicted = ({ Status: code, TransactionStatusId: id }: Status) =>
    (code === TransactionStatusCode.PAID && !id && isOwing) ||
    (code === TransactionStatusCode.COMPLETED && (isOwing || workOf(next) === 'open')) ||
    (code === TransactionStatusCode.COLLECTEDBYCUSTOMER && uncollectedUnits(next) > 0);
  return {
    ...next,
    Revision: sent.Revision,
    Payments,
    LoyaltyPoints: sent.LoyaltyPoints,
    InStoreCredits: sent.InStoreCredits,
    TransactionStatuses: sent.TransactionStatuses.filter((row) => !isContradicted(row)),
  };
}

function isEdit(row: Status): boolean {
  return row.Status === TransactionStatusCode.EDITED;
}
