import type { LedgerSource } from '@model/transaction/payments/sale-ledger';
import { sumOf, toCents } from '@model/transaction/line-amounts';
import type { Payment } from '@model/transaction/payment';
import type { Transaction } from '@model/transaction/transaction';
import { TransactionStatusCode } from '@model/transaction/transaction-status';
import { spendsBalance } from '@www/payments/gate/payment-verdict';
import type { Refund } from './void-refund';

/** The negated copy that takes back a voided sale's totals, payments, credit and points. */
export function counterTransactionOf(voided: Transaction, ledgerRows: LedgerSource, refund?: Refund): Transaction {
  const counter = voided.getRefundReturn(TransactionStatusCode.VOIDED, ledgerRows);
  if (refund?.reference) recordRefund(counter, refund);
  counter.refreshCalculations();
  return counter;
}

function recordRefund(counter: Transaction, { payments, total, reference, receipt }: Refund): void {
  const refunded = new Set(payments.map(({ ProcessorRef }) => ProcessorRef));
  const onCard = counter.Payments.filter(({ ProcessorRef }) => refunded.has(ProcessorRef));
  for (const payment of onCard) {
    payment.ProcessorRef = reference;
    if (receipt) payment.ProcessorReceipt = receipt;
  }
  if (receipt) counter.ProcessorReceipt = receipt;

  // What an edit had given back before, the card was not refunded, and the customer does not return.
  const before = toCents(sumOf(payments, ({ Amount }) => Amount) - total);
  if (!before) return;
  takeOff(onCard, before);
  takeOff(
    counter.Payments.filter(({ Amount, PaymentMethod: method }) => Amount > 0 && !spendsBalance(method)),
    before,
  );
  counter.Payments = counter.Payments.filter(({ Amount }) => Amount);
  counter.updatePaymentCategoriesAndTaxes();
}

/** Brings the payments nearer to nothing by this much in all. */
function takeOff(payments: Payment[], amount: number): void {
  for (const payment of payments) {
    const part = Math.min(Math.abs(payment.Amount), amount);
    payment.Amount = toCents(payment.Amount - Math.sign(payment.Amount) * part);
    amount = toCents(amount - part);
  }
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
