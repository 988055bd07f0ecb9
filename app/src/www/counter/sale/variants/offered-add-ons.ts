import type { Item } from '@model/catalogue/item';
import type { Register } from '@model/register/register';
import type { Store } from '@model/store/store';
import type { Transaction } from '@model/transaction/transaction';

/** The register's own list of add-ons or, when it has none, all of the store's. */
export function offeredAddOns(store: Store | undefined, register: Register | undefined): Item[] {
  const listed = register?.RegisterAddOns ?? [];
  const addOns = listed.length
    ? listed.flatMap((id) => store?.getItem(id) ?? [])
    : (store?.Items.filter(({ IsAddOn }) => IsAddOn) ?? []);
  return addOns.filter(({ Disable }) => !Disable);
}

/** Sets each item's `addOnQuantity` to what the group holds of it. */
export function readAddOnQuantities(store: Store, sale: Transaction, groupId: number): void {
  for (const item of store.Items) item.addOnQuantity = 0;
  for (const line of sale.TransactionDetails) {
    const addOn = line.GroupId === groupId && line.Item.IsAddOn && store.getItem(line.ItemId);
    if (addOn) addOn.addOnQuantity += line.Quantity;
  }
}
