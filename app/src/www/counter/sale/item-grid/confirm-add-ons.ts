import type { Item } from '@model/catalogue/item';
import { keepInTurn } from '@model/transaction/appointment';
import { withoutLine } from '@model/transaction/line-groups';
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
    if (quantity === sumOf(lines, (line) => line.Quantity)) continue;
    // Each tap has made a line of its own, and the last of them takes the difference. A return has less than none.
    // What is sold by length needs a line for each, or the amount of one would count for all.
    let left = quantity;
    keepInTurn(sale, () => {
      for (const line of lines) {
        const [least, most] = [Math.min(left, 0), Math.max(left, 0)];
        const own = line === lines.at(-1) && !addOn.SoldBy ? left : Math.min(Math.max(line.Quantity, least), most);
        left -= own;
        if (own) line.Quantity = own;
        else sale.TransactionDetails = withoutLine(sale.TransactionDetails, line);
      }
    });
    if (!left) continue;
    for (const count of addOn.SoldBy ? Array.from({ length: left }, () => 1) : [left]) {
      const line = addOn.makeTransactionDetail(groupId, count);
      priceLine?.(line);
      sale.addTransactionDetail(line, { persist: false });
    }
  }
}
