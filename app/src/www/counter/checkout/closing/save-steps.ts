import type { StateProvider } from '@core/state/state-provider';
import type { Store } from '@model/store/store';
import { isBeingPlaced } from '@model/transaction/debts';
import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';

export function hasUnsavedStatus({ TransactionStatuses }: Transaction, code: Status): boolean {
  return TransactionStatuses.some((row) => row.Status === code && !row.TransactionStatusId);
}

/** A return has its own statuses, and saving an edit does not put the sale on account again. */
export function takesClosingStatus(sale: Transaction, code: Status): boolean {
  return !sale.isRefund && !(code === Status.ONACCOUNT && hasUnsavedStatus(sale, Status.EDITED));
}

/** The pay page only knows whether the sale is paid, on account or a layby. */
export function addClosingStatus(sale: Transaction, code: Status): void {
  if (code !== Status.PAID) {
    if (takesClosingStatus(sale, code)) sale.addStatus(code);
    return;
  }
  // Paid again after an edit, it would else still read "Edited".
  if (sale.unsavedPayments.length) sale.addStatus(Status.PAID);
  sale.addPaidOrCompletedStatusUponFullPayment();
}

/** Sent back by the store that was to do the work: the goods are here. */
function isBackFromOutsourcing({ OutsourcedStoreId, EditHistoryArray }: Transaction): boolean {
  return !OutsourcedStoreId && EditHistoryArray.some(({ Object: before }) => before.OutsourcedStoreId);
}

/** Signs what nobody has signed yet, and sends the work of a new order to the register's usual store. */
export function stampForSave(sale: Transaction, { currentStoreUser, currentRegister }: StateProvider): void {
  const userId = currentStoreUser?.UserId;
  for (const collection of sale.TransactionDetails.flatMap((line) => line.Collections)) collection.UserId ||= userId;
  for (const status of sale.TransactionStatuses) status.StatusBy ||= userId;
  if (!isBeingPlaced(sale) || isBackFromOutsourcing(sale)) return;
  // The cashier may have agreed a day with another one.
  sale.OutsourcedStoreId ||= currentRegister?.OutsourcingSettings.DefaultStoreId;
}

export function stockedLines({ TransactionDetails }: Transaction): TransactionDetail[] {
  return TransactionDetails.filter((line) => line.Item?.StockTracking);
}

/** The lines of a saved transaction know the latest stock of their items. */
export function takeOverStock(saved: Transaction, store: Store | undefined): void {
  for (const line of stockedLines(saved)) {
    const item = store?.getItem(line.ItemId);
    if (item) item.Stock = line.Item.Stock;
  }
}
