import { PaymentMethodUse, spendsBalance } from '@model/payment-method/payment-method';
import type { LedgerSource } from '@model/transaction/payments/sale-ledger';
import { roundToCents, stockLess, sumOf, unitsSold } from '@model/transaction/line-amounts';
import { unfinishedVoidOf } from '@model/transaction/statuses/till-notes';
import type { Transaction } from '@model/transaction/transaction';
import { TransactionStatusCode } from '@model/transaction/transaction-status';
import { isHandedOver } from '@www/payments/gate/payment-verdict';
import { heldByMethod } from './refund-offer';

/** The negated copy that takes back a voided sale's totals, payments, credit and points. */
export function counterTransactionOf(voided: Transaction, ledgerRows: LedgerSource, receipt = ''): Transaction {
  const counter = voided.getRefundReturn(TransactionStatusCode.VOIDED, ledgerRows);
  const { counterTransactionId, registerId, refundReference } = unfinishedVoidOf(voided) ?? {};
  // Whoever saves it again must not store a second one.
  if (counterTransactionId)
    for (const row of [counter, ...counter.TransactionStatuses]) row.TransactionId = counterTransactionId;

  const voiding = voided.TransactionStatuses.findLast(({ Status }) => Status === TransactionStatusCode.VOIDED);
  for (const payment of counter.Payments) {
    // Whoever looks for missing cash must find who gave it back, and when.
    if (voiding)
      Object.assign(payment, { ReceivedByUserId: voiding.StatusBy, PaymentDateTime: voiding.StatusDateTime });
    // One refund undoes all that went through a processor.
    const isRefunded = refundReference && payment.ProcessorRef;
    // The money leaves the drawer, or the terminal, of the till that gives it back.
    if (isRefunded || (payment.PaymentMethod && isHandedOver(payment.PaymentMethod))) payment.RegisterId = registerId;
    if (isRefunded) payment.ProcessorRef = refundReference;
    if (isRefunded && receipt) payment.ProcessorReceipt = receipt;
  }
  if (refundReference && receipt) counter.ProcessorReceipt = receipt;
  takeBackOnlyWhatIsHeld(counter, heldByMethod(voided));
  counter.refreshCalculations();
  return counter;
}

/** What an edit had given back before in another way, the void does not give back, and the customer does not return. */
function takeBackOnlyWhatIsHeld(counter: Transaction, held: ReturnType<typeof heldByMethod>): void {
  const excesses = held.flatMap(({ methodId, method, amount }) => {
    const payments = counter.Payments.filter(({ PaymentMethodId }) => PaymentMethodId === methodId);
    const excess = roundToCents(sumOf(payments, ({ Amount }) => Amount) + amount);
    return excess ? [{ method, payments, excess }] : [];
  });
  if (!excesses.length) return;

  for (const { method, payments, excess } of excesses) {
    takeOff(payments, excess);
    if (!method || !spendsBalance(method)) continue;
    // The ledger would give the whole balance back.
    if (method.UsedFor === PaymentMethodUse.StoreCredit) takeOff(counter.InStoreCredits, -excess);
    else counter.LoyaltyPoints.push(...counter.loyaltyRowsFor(method, -excess));
  }
  counter.Payments = counter.Payments.filter(({ Amount }) => Amount);
  counter.InStoreCredits = counter.InStoreCredits.filter(({ Amount }) => Amount);
  counter.updatePaymentCategoriesAndTaxes();
}

/** Brings the rows nearer to nothing by this much in all. */
function takeOff(rows: { Amount: number }[], excess: number): void {
  for (const row of rows.filter(({ Amount }) => Amount * excess > 0)) {
    const part = Math.sign(excess) * Math.min(Math.abs(row.Amount), Math.abs(excess));
    row.Amount = roundToCents(row.Amount - part);
    excess = roundToCents(excess - part);
  }
}

/** The stock of each tracked item, by `ItemId`, once the counter transaction has put it back. */
export function stockAfter({ TransactionDetails }: Transaction): Map<string, number> {
  const stock = new Map<string, number>();
  for (const line of TransactionDetails) {
    const { ItemId, Stock, StockTracking } = line.Item;
    if (StockTracking) stock.set(ItemId, stockLess(stock.get(ItemId) ?? Stock, unitsSold(line)));
  }
  return stock;
}
