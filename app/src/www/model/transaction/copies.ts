import { newGuid } from '@core/utilities/guid';
import { filled } from '../entity';
import type { ModelServices } from '../model-services';
import { numeric } from './line-amounts';
import type { Payment } from './payment';
import { type LedgerSource, SaleLedger } from './payments/sale-ledger';
import { StatusHistory } from './statuses/status-history';
import type { Transaction } from './transaction';
import type { TransactionDetail } from './transaction-detail';
import { TransactionStatusCode } from './transaction-status';

/** An unsaved copy without ledger rows. The lines keep their order numbers. */
export function copyAsNew(sale: Transaction, { modelFactory }: ModelServices): Transaction {
  const copy = filled(modelFactory.createTransaction(), sale);
  copy.Id = 0;
  copy.TransactionId = newGuid();
  copy.LoyaltyPoints = [];
  copy.InStoreCredits = [];
  copy.wasSent = copy.cartOf = copy.sentSchedule = copy.knownGoods = copy.removedPayments = undefined;
  copy.knownRefund = copy.told = copy.paidWhenCompleted = copy.InsertedBy = undefined;
  for (const line of copy.TransactionDetails) {
    line.TransactionDetailId = undefined;
    for (const tax of line.TransactionDetailTaxes) tax.TransactionDetailTaxId = newGuid();
  }
  return copy;
}

/** Makes a copy an order of its own, with which nothing has been done yet. */
export function startOver(copy: Transaction): Transaction {
  for (const line of copy.TransactionDetails) {
    Object.assign(line, { Id: 0, OfflinePrefix: null, Processes: [], Collections: [], isEditable: true });
    for (const tax of line.TransactionDetailTaxes) tax.Id = 0;
  }
  return Object.assign(copy, {
    TransactionStatuses: [],
    Payments: [],
    ProcessorRef: undefined,
    ProcessorReceipt: undefined,
    EditHistory: '',
    EditHistoryArray: [],
    InvoiceId: null,
    Calc_TotalItemCollected: 0,
    Calc_AveragePercentProcessed: 0,
  } satisfies Partial<Transaction>);
}

/** The transaction that cancels a sale. Only a void also takes back its payments, points and credit. */
export function reversalOf(
  sale: Transaction,
  services: ModelServices,
  status: TransactionStatusCode,
  ledgerSource?: LedgerSource | null,
): Transaction {
  const isVoid = status === TransactionStatusCode.VOIDED;
  const reversal = copyAsNew(sale, services);
  // What it takes back comes off the figures of whoever sold it.
  reversal.InsertedBy = sale.InsertedByUser ?? undefined;
  reversal.TransactionDetails.forEach((line, index) => {
    line.soldOn = sale.TransactionDetails[index].TransactionDetailId;
    reverseLine(line);
  });
  // What is taken in exchange has yet to be handed over.
  reversal.Calc_TotalItemCollected = 0;
  reversal.SurchargeDiscountAmount = negated(reversal.SurchargeDiscountAmount);

  if (isVoid) reversal.Payments.forEach(reversePayment);
  else reversal.Payments = [];
  if (isVoid && ledgerSource) Object.assign(reversal, new SaleLedger(sale, services).voidCompensation(ledgerSource));

  reversal.TransactionStatuses = [];
  new StatusHistory(reversal, services).add(status);
  return reversal;
}

/** No more of a line comes back than was sold on it, whoever has changed its quantity, or that of the goods that it goes with. */
export function keepToSold(reversal: Transaction, original: Transaction | undefined): void {
  for (const line of reversal.TransactionDetails) {
    const sold = line.soldOn && original?.TransactionDetails.find((row) => row.TransactionDetailId === line.soldOn);
    if (!sold) continue;
    const [most, mostMeasured] = [Math.abs(sold.Quantity), Math.abs(numeric(sold.Amount) || 1)];
    if (!line.Item.SoldBy) line.Quantity = Math.max(line.Quantity, -most);
    else if (numeric(line.Amount) < -mostMeasured) line.measure(-mostMeasured);
  }
}

/** A parked sale has moved nothing yet, so it is voided in place. */
export function voidParked(sale: Transaction, services: ModelServices): Transaction {
  new StatusHistory(sale, services).add(TransactionStatusCode.VOIDED);
  sale.Payments = [];
  sale.LoyaltyPoints = [];
  sale.InStoreCredits = [];
  sale.EditHistory = '';
  sale.EditHistoryArray = [];
  return sale;
}

function negated(value: number): number {
  return numeric(-value);
}

function reverseLine(line: TransactionDetail): void {
  if (line.Item.SoldBy) {
    // A measured amount of 0 or none was charged as 1.
    line.Amount = -(numeric(line.Amount) || 1);
    line.TurnaroundTimeMinutes = negated(numeric(line.TurnaroundTimeMinutes));
  } else {
    line.Quantity = negated(line.Quantity);
  }
  line.Processes = [];
  line.Collections = [];
  for (const tax of line.TransactionDetailTaxes) tax.TransactionDetailTaxId = undefined;
}

function reversePayment(payment: Payment): void {
  for (const row of [payment, ...payment.PaymentTaxes, ...payment.PaymentCategories]) {
    row.PaymentId = undefined;
    row.Amount = negated(row.Amount);
  }
  for (const tax of payment.PaymentTaxes) tax.PaymentTaxId = undefined;
  for (const category of payment.PaymentCategories) category.PaymentCategoryId = undefined;
}
