import { isUnsavedRow, LedgerNotes } from '@model/transaction/ledger';
import type { Payment } from '@model/transaction/payment';
import type { Transaction } from '@model/transaction/transaction';
import { hasLockedLine } from '@www/counter/sale/current-sale';

/**
 * Turns `sale` into `newer`, keeping what it has added: its unsaved payments, which come last, their ledger rows and
 * its new lines, such as a card fee. What a save whose reply was lost has stored already is not added again.
 */
export function carryPayments(
  sale: Transaction,
  newer: Transaction,
  { withStatuses }: { withStatuses: boolean },
): void {
  const own = sale.unsavedPayments;
  const unseen = newer.Payments.filter((stored) => !sale.Payments.some(({ Id }) => Id === stored.Id));
  const carried = own.map((payment) => {
    const twin = unseen.findIndex((stored) => isSamePayment(stored, payment));
    return twin < 0 ? payment : unseen.splice(twin, 1)[0];
  });
  const arrived = own.filter((payment) => !carried.includes(payment));
  for (const payment of arrived) takeOff(sale, payment);

  const { isExisting, SyncStatus, totalChangeDue } = sale;
  const wasLocked = hasLockedLine(sale);
  sale.updateFrom({
    ...newer,
    ...(arrived.length ? { RemovedInStoreCredits: sale.RemovedInStoreCredits } : additions(sale, newer, withStatuses)),
    ...{ isExisting, SyncStatus, totalChangeDue },
    Payments: [...newer.Payments.filter((payment) => !carried.includes(payment)), ...carried],
    InStoreCredits: sale.InStoreCredits.filter(isUnsavedRow),
    // A saved payment that was taken off is back, so its points are not returned.
    LoyaltyPoints: sale.LoyaltyPoints.filter((row) => isUnsavedRow(row) && row.Notes !== LedgerNotes.RETURNED_PAYMENT),
  });
  sale.updatePaymentCategoriesAndTaxes();
  if (wasLocked) for (const line of sale.TransactionDetails) line.isEditable = false;
}

function additions(sale: Transaction, newer: Transaction, withStatuses: boolean): Partial<Transaction> {
  const lines = sale.TransactionDetails.filter((line) => !line.TransactionDetailId);
  const statuses = withStatuses ? sale.TransactionStatuses.filter((row) => !row.TransactionStatusId) : [];
  return {
    Customer: newer.Customer ?? sale.Customer,
    // A quote or a booking that is being converted stays so.
    TransactionType: statuses.length ? sale.TransactionType : newer.TransactionType,
    TransactionDetails: [...newer.TransactionDetails, ...lines],
    TransactionStatuses: [...newer.TransactionStatuses, ...statuses],
    RemovedInStoreCredits: [],
  };
}

function takeOff(sale: Transaction, payment: Payment): void {
  sale.removeInStoreCreditFor(payment);
  sale.removeLoyaltyPointsFor(payment);
  sale.Payments = sale.Payments.filter((other) => other !== payment);
}

function isSamePayment(a: Payment, b: Payment): boolean {
  return (
    a.PaymentMethodId === b.PaymentMethodId &&
    a.Amount === b.Amount &&
    (a.ProcessorRef ?? '') === (b.ProcessorRef ?? '') &&
    a.PaymentDateTime.isSame(b.PaymentDateTime, 'second')
  );
}
