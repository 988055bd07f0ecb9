import type { Item } from '@model/catalogue/item';
import { insertionIndex, withoutLine } from '@model/transaction/line-groups';
import { sumOf } from '@model/transaction/line-amounts';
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
    // Each tap has made a line of its own.
    let more = quantity - sumOf(lines, (line) => line.Quantity);
    if (!more) continue;
    for (const line of lines.reverse()) {
      // Only a return has less than none.
      const changed = quantity < 0 ? line.Quantity + more : Math.max(line.Quantity + more, 0);
      more -= changed - line.Quantity;
      if (changed) line.Quantity = changed;
      else sale.TransactionDetails = withoutLine(sale.TransactionDetails, line);
    }
    if (lines.length) continue;

    const line = addOn.makeTransactionDetail(groupId, quantity);
    priceLine?.(line);
    sale.TransactionDetails.splice(insertionIndex(sale.TransactionDetails, line), 0, line);
  }
}
