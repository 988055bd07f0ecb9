import type { TransactionDetail } from '@model/transaction/transaction-detail';

/** "2", or "1.5kg" for an item sold by measure. */
export function quantityText({ Item, Quantity, Amount }: TransactionDetail): string {
  return Item.SoldBy ? `${Amount ?? ''}${Item.UnitText ?? ''}` : `${Quantity}`;
}

export function attributesText({ Item }: TransactionDetail): string {
  return (Item.ItemAttributes ?? [])
    .map(({ Value }) => Value)
    .filter(Boolean)
    .join('\u00a0/\u00a0');
}

/** Whether the item can head a group or be added to one. */
export function isGroupable({ Item }: TransactionDetail): boolean {
  return [Item.AllowAddSubitems, Item.AllowAddOns, Item.IsAddOn].some(Boolean);
}

export function isRepriced(line: TransactionDetail): boolean {
  return !!line.OriginalPrice && line.OriginalPriceXQuantityXAmount !== line.PriceXQuantityXAmount;
}
