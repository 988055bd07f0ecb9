import type { LedgerSource } from '@model/transaction/payments/sale-ledger';
import type { Transaction } from '@model/transaction/transaction';
import { TransactionStatusCode } from '@model/transaction/transaction-status';
import type { Refund } from './void-refund';

/** The negated copy that takes back a voided sale's totals, payments, credit and points. */
export function counterTransactionOf(voided: Transaction, ledgerRows: LedgerSource, refund?: Refund): Transaction {
  const counter = voided.getRefundReturn(TransactionStatusCode.VOIDED, ledgerRows);
  if (refund?.reference) recordRefund(counter, refund);
  counter.refreshCalculations();
  return counter;
}

function recordRefund(counter: Transaction, { payments, reference, receipt }: Refund): void {
  const refunded = new Set(payments.map(({ ProcessorRef }) => ProcessorRef));
  for (const payment of counter.Payments.filter(({ ProcessorRef }) => refunded.has(ProcessorRef))) {
    payment.ProcessorRef = reference;
    if (receipt) payment.ProcessorReceipt = receipt;
  }
  if (receipt) counter.ProcessorReceipt = receipt;
}

/** The stock of each tracked item, by `ItemId`, once the counter transaction has put it back. */
export function stockAfter({ TransactionDetails }: Transaction): Map<string, number> {
  const stock = new Map<string, number>();
  for (const { Item, Quantity, Amount } of TransactionDetails) {
    if (!Item.StockTracking) continue;
    // A line sold by measure is reversed in its amount, and keeps its quantity.
    const returned = (Amount ?? 0) < 0 ? Quantity : -Quantity;
    stock.set(Item.ItemId, (stock.get(Item.ItemId) ?? Item.Stock ?? 0) + returned);
  }
  return stock;
}
