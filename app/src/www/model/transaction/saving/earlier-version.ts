import { escapeHtml } from '@core/utilities/escape-html';
import { pairOff } from '@core/utilities/pair-off';
import { firstValueFrom } from 'rxjs';
import { filled } from '../../entity';
import type { ModelServices } from '../../model-services';
import { toCents } from '../line-amounts';
import { sequenceOf } from '../order-numbers';
import { SaleLedger } from '../payments/sale-ledger';
import type { SavedTransaction, Transaction } from '../transaction';
import { TransactionStatusCode as Status } from '../transaction-status';
import { isSameTender } from './twins';

// A save that seemed to fail may have arrived, with only its replies lost. The back-end then takes the next post for a
// repeat, and answers with what it has: without what the cashier has changed since.

/** How a save ends a sale. An earlier attempt may have ended it otherwise. */
const ENDINGS: unknown[] = [Status.PARKED, Status.ONACCOUNT, Status.LAYBY, Status.PAID, Status.COMPLETED];

/**
 * Gives the reply to a new sale's post, or, when that is an earlier version, saves the sale as the next one. The sale
 * itself stays new, so that a failure here is mended by the next attempt.
 */
export async function followEarlierVersion(
  reply: SavedTransaction,
  sale: Transaction,
  services: ModelServices,
): Promise<SavedTransaction | null> {
  if (sale.Id || !reply.Id) return reply;
  const stored = filled(services.modelFactory.createTransaction(), reply);
  if (essenceOf(stored) === essenceOf(sale)) return reply;
  // Its counter transaction has taken back exactly what is stored.
  if (stored.IsVoided) {
    tellVoided(sale, stored, services);
    return reply;
  }

  const next = filled(services.modelFactory.createTransaction(), sale);
  Object.assign(next, { Id: stored.Id, Revision: stored.Revision, TransactionDateTime: stored.TransactionDateTime });
  takeOverLines(next, stored);
  const wasPaidElsewhere = takeOverPayments(next, stored, services);
  const kept = stored.TransactionStatuses.filter(
    (row) =>
      wasPaidElsewhere ||
      !ENDINGS.includes(row.Status) ||
      next.TransactionStatuses.some((own) => own.Status === row.Status),
  );
  next.TransactionStatuses = [
    ...kept,
    ...next.TransactionStatuses.filter((own) => !kept.some((row) => row.Status === own.Status)),
  ];
  next.refreshCalculations();

  // The reply has taken the place of the sale's copy on the device, which may be the only record of a charge.
  await firstValueFrom(sale.persistChanges());
  const saved = await firstValueFrom(next.save());
  if (saved && wasPaidElsewhere && next.TotalDue < 0) tellOverpaid(next, services);
  return saved;
}

/** What a cashier can change between two attempts. */
function essenceOf(sale: Transaction): string {
  const dates = [sale.DueDateTime, sale.ExpirationDateTime, sale.PickupDateTime, sale.DeliveryDateTime];
  const texts = [sale.Customer?.ContactId ?? sale.CustomerId, sale.Notes, sale.Memo, sale.PickupBy, sale.DeliveryBy];
  return JSON.stringify([
    toCents(sale.TotalCalculatedIncludingTax),
    sale.TransactionType,
    dates.map((date) => date?.startOf('minute').valueOf()),
    [...texts, sale.PickupAddress, sale.DeliveryAddress].map((text) => text || ''),
    sale.ExtraDataArray.map(({ Value }) => Value || ''),
    sale.TransactionDetails.map((line) => [line.ItemId, line.Quantity, line.Price, line.Notes].join()).sort(),
    sale.Payments.map((payment) => [payment.PaymentMethodId, payment.Amount, payment.ProcessorRef].join()).sort(),
    ENDINGS.map((code) => sale.TransactionStatuses.some((row) => row.Status === code)),
  ]);
}

/** The lines keep the stored numbers, and the work that another till has recorded on them. */
function takeOverLines(next: Transaction, { TransactionDetails: stored }: Transaction): void {
  for (const [line, twin] of pairOff(next.TransactionDetails, stored, (a, b) => a.ItemId === b.ItemId)) {
    const numbered = stored.find((other) => sequenceOf(other) === sequenceOf(line));
    if (numbered) Object.assign(line, { Id: numbered.Id, OfflinePrefix: numbered.OfflinePrefix });
    if (!twin) continue;
    line.TransactionDetailId = twin.TransactionDetailId;
    if (twin.Processes.length) line.Processes = twin.Processes;
    if (twin.Collections.length) line.Collections = twin.Collections;
  }
}

/** Only a payment that the cashier deleted goes. Answers whether any of the others was taken elsewhere. */
function takeOverPayments(next: Transaction, stored: Transaction, services: ModelServices): boolean {
  const pairs = pairOff(next.Payments, stored.Payments, isSameTender);
  const added = pairs.flatMap(([own, twin]) => (twin ? [] : [own]));
  const unmatched = stored.Payments.filter((payment) => !pairs.some(([, twin]) => twin === payment));
  const removed = pairOff(next.removedPayments ?? [], unmatched, isSameTender).flatMap(([, twin]) => twin ?? []);

  Object.assign(next, new SaleLedger(stored, services).returnedRows(removed));
  const ledger = new SaleLedger(next, services);
  for (const { PaymentMethod: method, Amount } of added) if (method) ledger.addRowsFor(method, Amount);
  next.Payments = [...stored.Payments.filter((payment) => !removed.includes(payment)), ...added];
  next.updatePaymentCategoriesAndTaxes();
  return unmatched.length > removed.length;
}

function tellVoided(
  sale: Transaction,
  stored: Transaction,
  { dialogProvider, utilitiesProvider }: ModelServices,
): void {
  const unrecorded = pairOff(sale.Payments, stored.Payments, isSameTender).flatMap(([own, twin]) => (twin ? [] : own));
  const advice = unrecorded.map(({ Amount, PaymentMethod: method, ProcessorRef }) => {
    const reference = ProcessorRef ? ` (reference ${ProcessorRef})` : '';
    return `${utilitiesProvider.formatCurrency(Amount, true)} by ${method?.Name}${reference} was not recorded, and must be given back.`;
  });
  const text = ['An earlier save of this sale did arrive, and was voided on another device.', ...advice].join(' ');
  dialogProvider.showWarning('Transaction changed', escapeHtml(text));
}

function tellOverpaid({ TotalDue }: Transaction, { dialogProvider, utilitiesProvider }: ModelServices): void {
  const money = utilitiesProvider.formatCurrency(-TotalDue, true);
  const text = `An earlier save of this sale did arrive, and was paid on another device. It is now overpaid by ${money}, which must be given back.`;
  dialogProvider.showWarning('Transaction changed', text);
}
