import { pairOff } from '@core/utilities/pair-off';
import type { ModelServices } from '../../model-services';
import { isUnsavedRow } from '../ledger';
import { sumOf } from '../line-amounts';
import { sequenceOf } from '../order-numbers';
import type { Payment } from '../payment';
import { SaleLedger } from '../payments/sale-ledger';
import type { Process } from '../process';
import type { Transaction } from '../transaction';
import type { TransactionDetail } from '../transaction-detail';
import { ENDINGS } from './essence';
import { hasSameKey, isSamePayment, isSameTender, lineMatcher } from './twins';

/**
 * The sale as the version that follows `stored`: its own goods and payments, with the keys of those that are stored
 * already, and with the payments and the work that others have recorded.
 */
export function nextVersion(sale: Transaction, stored: Transaction, services: ModelServices): Transaction {
  const next = sale.remade(sale);
  Object.assign(next, {
    Id: stored.Id,
    Revision: stored.Revision,
    LastModified: stored.LastModified,
    told: stored.told,
    Confirmed: sale.Confirmed || stored.Confirmed,
  });
  if (!sale.Id) next.TransactionDateTime = stored.TransactionDateTime;
  takeOverLines(next, stored, !sale.Id);
  const wasPaidElsewhere = takeOverPayments(next, stored, services, !sale.Id);

  // An earlier attempt of its own can have ended the sale in a way that the cashier has given up since.
  const mayEndOtherwise = (!sale.Id || !!sale.wasSent) && !wasPaidElsewhere;
  const kept = stored.TransactionStatuses.filter(
    (row) =>
      !mayEndOtherwise ||
      !ENDINGS.includes(row.Status) ||
      next.TransactionStatuses.some((own) => own.Status === row.Status),
  );
  next.TransactionStatuses = [
    ...kept,
    ...next.TransactionStatuses.filter((own) => !kept.some((row) => row.Status === own.Status)),
  ];
  next.refreshCalculations();
  return next;
}

/** The work recorded on both versions of a line: a unit is handed back once, and done to 100 percent at most. */
export function joinedWork(
  stored: TransactionDetail,
  own: TransactionDetail,
): Pick<TransactionDetail, 'Processes' | 'Collections'> {
  const Processes = [...stored.Processes];
  for (const [process, twin] of pairOff(own.Processes, stored.Processes, isSameWork)) {
    const ofUnit = Processes.filter(({ Id }) => Id === process.Id);
    const left = 100 - sumOf(ofUnit, ({ PercentageProcessed }) => PercentageProcessed);
    if (twin || process.ProcessId || left <= 0) continue;
    process.PercentageProcessed = Math.min(left, process.PercentageProcessed);
    Processes.push(process);
  }
  const handedBack = own.Collections.filter(
    (row) => !row.CollectionId && !stored.Collections.some(({ Id }) => Id === row.Id),
  );
  return { Processes, Collections: [...stored.Collections, ...handedBack] };
}

function isSameWork(a: Process, b: Process): boolean {
  return a.ProcessId
    ? a.ProcessId === b.ProcessId
    : (['Id', 'PercentageProcessed', 'ProcessLabelId', 'ProcessedByUserId'] as const).every(
        (field) => (a[field] ?? '') === (b[field] ?? ''),
      );
}

/** The lines of a sequence share one number. */
export function takeNumber(line: TransactionDetail, others: readonly TransactionDetail[]): void {
  const numbered = others.find((other) => other.Id && sequenceOf(other) === sequenceOf(line));
  if (numbered) Object.assign(line, { Id: numbered.Id, OfflinePrefix: numbered.OfflinePrefix });
}

/** The lines keep the stored numbers, and the work that another till has recorded on them. */
function takeOverLines(next: Transaction, { TransactionDetails: stored }: Transaction, isNew: boolean): void {
  const lines = next.TransactionDetails;
  for (const [line, twin] of pairOff(lines, stored, lineMatcher(lines, isNew))) {
    // The number that was given offline is on the customer's ticket.
    if (!isNew || !line.OfflinePrefix) takeNumber(line, stored);
    if (twin) Object.assign(line, { TransactionDetailId: twin.TransactionDetailId, ...joinedWork(twin, line) });
  }
}

/**
 * The payments stand as they are stored, also when the office has corrected or deleted one. Only what this cashier has
 * deleted or corrected goes. Answers whether any of the others was taken elsewhere.
 */
function takeOverPayments(next: Transaction, stored: Transaction, services: ModelServices, isNew: boolean): boolean {
  const pairs = pairOff(next.Payments, stored.Payments, isNew ? isSameTender : isSamePayment);
  const unmatched = stored.Payments.filter((payment) => !pairs.some(([, twin]) => twin === payment));
  const gone = pairOff(next.removedPayments ?? [], unmatched, isSameTender).flatMap(([own, twin]) =>
    twin ? [{ twin, wasSaved: !!own.Id }] : [],
  );
  const removed = gone.map(({ twin }) => twin);
  const isAmong = (own: Payment, payments: Payment[]) => payments.some((payment) => hasSameKey(own, payment));
  const added = pairs.flatMap(([own, twin]) => {
    const isStored = !!own.Id || isAmong(own, stored.Payments);
    return !twin && (!isStored || isAmong(own, removed)) ? [own] : [];
  });
  const taken = unmatched.filter(
    (payment) => !removed.includes(payment) && !next.Payments.some((own) => hasSameKey(own, payment)),
  );

  const returns = new SaleLedger(stored, services);
  // A queued version brings the rows of its own payments.
  const unsent = {
    points: stored.LoyaltyPoints.filter(isUnsavedRow),
    credit: stored.InStoreCredits.filter(isUnsavedRow),
  };
  next.LoyaltyPoints = [...unsent.points, ...returns.returnedRows(removed).LoyaltyPoints];
  // The credit of a payment that was saved when it was deleted goes back by itself, once the sale is stored.
  const unsaved = gone.flatMap(({ twin, wasSaved }) => (wasSaved ? [] : [twin]));
  next.InStoreCredits = [...unsent.credit, ...returns.returnedRows(unsaved).InStoreCredits];
  const ledger = new SaleLedger(next, services);
  for (const { PaymentMethod: method, Amount } of added) if (method) ledger.addRowsFor(method, Amount);
  const kept = stored.Payments.filter((payment) => !removed.includes(payment));
  ledger.movePoints(kept, stored);
  next.Payments = [...kept, ...added];
  next.updatePaymentCategoriesAndTaxes();
  return taken.length > 0;
}
