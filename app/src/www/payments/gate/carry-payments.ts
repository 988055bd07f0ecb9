import { pairOff } from '@core/utilities/pair-off';
import { isUnsavedRow } from '@model/transaction/ledger';
import { autoAddedIds } from '@model/payment-method/payment-method';
import { groupOf } from '@model/transaction/line-groups';
import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { openedAs, wasFirstSent } from '@model/transaction/saving/essence';
import { isSamePayment, lineMatcher } from '@model/transaction/saving/twins';
import { type TransactionStatus, TransactionStatusCode as Status } from '@model/transaction/transaction-status';

/**
 * Turns `sale` into `newer`, keeping what it has added: its unsaved payments, which come last, their ledger rows and
 * its new lines, such as a card fee. What a save whose reply was lost has stored already is not added again.
 */
export function carryPayments(
  sale: Transaction,
  newer: Transaction,
  { withStatuses }: { withStatuses: boolean },
): void {
  const payments = pairOff(sale.unsavedPayments, unseen(newer.Payments, sale.Payments, 'Id'), isSamePayment);
  const carried = payments.map(([own, twin]) => twin ?? own);
  for (const [own, twin] of payments) if (twin) sale.removePayment(own);

  const statuses = pairOff(
    sale.TransactionStatuses.filter((row) => !row.TransactionStatusId),
    newer.TransactionStatuses,
    isSameStatus,
  );
  const hasArrived = [...payments, ...statuses].some(([, twin]) => twin);
  // Another till may have added the same goods. An edit has a status, which tells whether it has arrived. What waits in the
  // queue may have been pushed before.
  const mayBeStored = !withStatuses || (statuses.length ? hasArrived : !!sale.wasSent);
  const lines = joinedLines(sale, newer, mayBeStored);
  const ownStatuses = withStatuses ? withoutTwin(statuses) : [];
  // A parked sale that is being continued stays out of parking.
  const storedStatuses = newer.TransactionStatuses.filter(
    (row) => row.Status !== Status.PARKED || sale.hasStatus(Status.PARKED),
  );

  const { isExisting, SyncStatus, totalChangeDue } = sale;
  const wasLocked = sale.TransactionDetails.some((line) => !line.isEditable);
  // A customer and their group stay together. A stored row can lack the group, which would then leave the one from here.
  const { Customer, CustomerGroupContactId, linkedGroupId } = newer.Customer || !sale.Customer ? newer : sale;
  sale.updateFrom({
    ...newer,
    isExisting,
    SyncStatus,
    totalChangeDue,
    Customer,
    CustomerGroupContactId: CustomerGroupContactId ?? null,
    linkedGroupId: linkedGroupId ?? null,
    // Nobody takes that back.
    Confirmed: sale.Confirmed || newer.Confirmed,
    // An edit can change the type, too, unless another till has.
    TransactionType:
      ownStatuses.length && newer.TransactionType === openedAs(sale) ? sale.TransactionType : newer.TransactionType,
    ...(withStatuses && conversionOf(sale, newer)),
    TransactionDetails: lines,
    TransactionStatuses: [...storedStatuses, ...ownStatuses],
    Payments: [...newer.Payments.filter((payment) => !carried.includes(payment)), ...carried],
    // A queued version brings the rows of its own payments.
    InStoreCredits: [...newer.InStoreCredits, ...sale.InStoreCredits].filter(isUnsavedRow),
    // A saved payment that was taken off or corrected is back as it was, so its points and its credit stay.
    LoyaltyPoints: [
      ...newer.LoyaltyPoints.filter(isUnsavedRow),
      ...sale.unsavedPayments.flatMap(({ PaymentMethod: method, Amount }) =>
        method ? sale.loyaltyRowsFor(method, Amount) : [],
      ),
    ],
    RemovedInStoreCredits: hasArrived ? unseen(sale.RemovedInStoreCredits, newer.Payments, 'Id') : [],
  });
  sale.updatePaymentCategoriesAndTaxes();
  // Taken off by an edit, what has been returned would be given back again.
  if (wasLocked || (withStatuses && newer.wasTakenBack))
    for (const line of sale.TransactionDetails) line.isEditable = false;
}

/** What is being converted is due at its delivery, or as it was. Where another till was first, the day that was agreed there holds. */
export function conversionOf(
  { TransactionType: type, DueDateTime, TransactionStatuses }: Transaction,
  newer: Transaction,
): Partial<Transaction> {
  const isConverted = TransactionStatuses.some((row) => row.Status === Status.CONVERTED && !row.TransactionStatusId);
  if (!isConverted || newer.isWithdrawn || newer.TransactionType === type) return {};
  return { TransactionType: type, DueDateTime: newer.DeliveryDateTime ?? newer.DueDateTime ?? DueDateTime };
}

/** The stored lines and, behind them, the new ones. These stay with their garment, and new groups get numbers of their own. */
function joinedLines(sale: Transaction, newer: Transaction, mayBeStored: boolean): TransactionDetail[] {
  const stored = newer.TransactionDetails.map((line) => line.remade(line));
  const isSameLine = lineMatcher(sale.TransactionDetails, !sale.Id);
  // A fixed fee is charged once, whoever is paid.
  const fees = newer.Payments.flatMap(({ PaymentMethod: method }) => autoAddedIds(method));
  const isTwin = (own: TransactionDetail, other: TransactionDetail) => {
    if (!isSameLine(own, other)) return false;
    if (own.TransactionDetailId || !sale.Id) return true;
    if (own.Item.IsAddOn && garmentOf(sale, own) !== garmentOf(newer, other)) return false;
    return mayBeStored || fees.includes(own.ItemId ?? '');
  };
  const pairs = pairOff(sale.TransactionDetails, stored, isTwin);
  const added = withoutTwin(pairs).filter((line) => !line.TransactionDetailId && !wasFirstSent(sale, line));
  for (const line of added) followMove(line, pairs);

  let last = Math.max(0, ...stored.map(({ GroupId }) => GroupId));
  for (const [ownId, members] of Map.groupBy(added, ({ GroupId }) => GroupId)) {
    if (!ownId) continue;
    const garments = pairs.flatMap(([own, twin]) => (own.GroupId === ownId && !own.Item.IsAddOn && twin) || []);
    const GroupId = garments.find((line) => line.GroupId)?.GroupId ?? ++last;
    for (const line of [...garments, ...members]) line.GroupId = GroupId;
  }
  return [...stored, ...added];
}

/** Another till may have moved what an added service comes after, or given that to a colleague. */
function followMove(line: TransactionDetail, pairs: [TransactionDetail, TransactionDetail | undefined][]): void {
  for (const [own, stored] of pairs.toReversed()) {
    const [from, to] = [own.BookingDateTime, stored?.BookingDateTime];
    if (!from || !to || !line.BookingDateTime?.isAfter(from)) continue;
    line.BookingDateTime = line.BookingDateTime.add(to.diff(from), 'ms');
    if (line.BookingWith === own.BookingWith) line.BookingWith = stored?.BookingWith;
    return;
  }
}

function garmentOf({ TransactionDetails: lines }: Transaction, addOn: TransactionDetail): string | undefined {
  return groupOf(lines, addOn).find(({ Item }) => !Item.IsAddOn)?.ItemId;
}

function unseen<Row>(rows: Row[], known: Row[], key: keyof Row): Row[] {
  return rows.filter((row) => !row[key] || !known.some((other) => other[key] === row[key]));
}

function withoutTwin<Row>(pairs: [Row, Row | undefined][]): Row[] {
  return pairs.flatMap(([own, twin]) => (twin ? [] : [own]));
}

function isSameStatus(a: TransactionStatus, b: TransactionStatus): boolean {
  return a.Status === b.Status && a.StatusDateTime.isSame(b.StatusDateTime);
}
