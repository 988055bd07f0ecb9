import type { TransactionDetail } from '@model/transaction/transaction-detail';

interface RepricedItem {
  transactionDetail: TransactionDetail;
  previousPrice: number;
  previousOriginalPrice: number;
}

/** What one attempt to pay did to the sale's lines, so that it can be undone. The paying screen keeps it. */
export class PaymentAttempt {
  addedItems: TransactionDetail[] = [];
  repricedItems: RepricedItem[] = [];
}
