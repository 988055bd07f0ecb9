/*
 * Decides what a settlement may do to a transaction and makes the changes that follow from its
 * exit: collection rows and statuses. The functions keep no state of their own. Those that change
 * something do so on the transaction they are given and leave the saving to the caller.
 */
import type { ModelFactory } from '@model/model-factory';
import type { Payment } from '@model/transaction/payment';
import type { Transaction } from '@model/transaction/transaction';
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';
import { isUnsavedCharge } from '@www/payments/gate/payment-verdict';
import { hasUnsavedStatus, takesClosingStatus } from '../closing/save-steps';
import type { SettlementData, UnitsToCollect } from './settlement-request';

export type Exit = 'paid' | 'onAccount' | 'layby' | 'collected';

export const LONG_TOAST_MS = 7000;
const NO_NOTES = 'N/A';

export function negativeBalanceText({ TransactionIds }: Transaction): string {
  return `${TransactionIds} has a negative balance. Use Edit and then Pay to give money back.`;
}

/**
 * With a list of units, the answer turns false once all of them have a collection row, so asking
 * again after `applyCollection` does not collect them twice.
 */
export function hasCollection({ mode, transaction, unitsToCollect }: SettlementData): boolean {
  if (mode !== 'collect') return false;
  return unitsToCollect ? uncollected(transaction, unitsToCollect).length > 0 : !transaction.IsCollectedByCustomer;
}

/** Money that has gone through a processor, or into the books, only comes back as a refund. */
export function isRemovable(payment: Payment): boolean {
  return !payment.Id && !payment.PaymentId && !isUnsavedCharge(payment);
}

export function applyCollection(
  { transaction, unitsToCollect }: SettlementData,
  notes: string,
  factory: ModelFactory,
): void {
  if (!unitsToCollect) return transaction.markCollected(notes || NO_NOTES);

  // The placeholder is meant for a whole collection; a row for a single unit carries no notes
  // instead.
  const Notes = notes && notes !== NO_NOTES ? notes : undefined;
  // The list is complete before the first push, so the new rows do not affect it.
  for (const { line, unit } of uncollected(transaction, unitsToCollect)) {
    line.Collections.push(
      Object.assign(factory.createCollection(), { Id: unit, UserId: transaction.actingUserId, Notes }),
    );
  }
  // The rows were pushed directly onto the lines, so the total has to be brought up to date.
  transaction.refreshTotalCollected();
  // With no unit left to take, this only adds the statuses.
  if (transaction.hasNoUnitLeft) transaction.markCollected(Notes);
}

export function addStatusesFor(exit: Exit | undefined, transaction: Transaction): void {
  if (!exit || exit === 'collected') return;
  transaction.addInitialStatus();
  if (exit !== 'paid') addExitStatus(transaction, exit === 'layby' ? Status.LAYBY : Status.ONACCOUNT);
  else transaction.addPaidOrCompletedStatusUponFullPayment();
}

/** A saved status of the same code does not count: each instalment has its own row. */
function addExitStatus(transaction: Transaction, code: Status): void {
  // An unsaved status of this code is left over from an earlier pass over the same settlement, and
  // a second one would be a duplicate.
  if (takesClosingStatus(transaction, code) && !hasUnsavedStatus(transaction, code)) transaction.addStatus(code);
}

/**
 * Entries for the same line are merged. If 1, 2 and 2, 3 are asked for and 2 has been collected,
 * units 1 and 3 are left. An entry that matches no line is ignored.
 */
function uncollected({ TransactionDetails: lines }: Transaction, units: readonly UnitsToCollect[]) {
  return lines.flatMap((line) => {
    const asked = units.flatMap((entry) =>
      entry.transactionDetailId === line.TransactionDetailId ? entry.unitIds : [],
    );
    return [...new Set(asked)]
      .filter((unit) => !line.Collections.some(({ Id }) => Id === unit))
      .map((unit) => ({ line, unit }));
  });
}
