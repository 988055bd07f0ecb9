import type { Item } from '@model/catalogue/item';
import { insertionIndex, withoutLine } from '@model/transaction/line-groups';
import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';

export type PriceLine = (line: TransactionDetail) => void;

/** Brings a group's add-on lines to the quantities that the variant picker left on the items. */
export function confirmAddOns(
  sale: Transaction,
  groupId: number,
  addOns: readonly Item[],
  priceLine?: PriceLine,
): void {
  for (const addOn of addOns) {
    const quantity = addOn.addOnQuantity;
    const lines = sale.TransactionDetails.filter((line) => line.GroupId === groupId && line.ItemId === addOn.ItemId);
    for (const line of lines) {
      if (quantity) line.Quantity = quantity;
      else sale.TransactionDetails = withoutLine(sale.TransactionDetails, line);
    }
    if (lines.length || !quantity) continue;

    const line = addOn.makeTransactionDetail(groupId, quantity);
    priceLine?.(line);
    sale.TransactionDetails.splice(insertionIndex(sale.TransactionDetails, line), 0, line);
  }
}
