import type { TransactionDetail } from '@model/transaction/transaction-detail';

/** "2", or "1.25kg" for an item sold by measure. */
export function quantityOf({ Item, Amount, Quantity }: TransactionDetail): string {
  return Item.SoldBy ? `${Amount || 1}${Item.UnitText ?? ''}` : String(Quantity);
}

/** "- 3 piece / Dry clean", or nothing for an item without variants. */
export function attributesOf({ Item }: TransactionDetail): string {
  const values = Item.ItemAttributes.flatMap(({ Value }) => Value || []);
  return values.length ? `- ${values.join(' / ')}` : '';
}

/** The base price is then shown too, struck through. */
export function isRepriced(line: TransactionDetail): boolean {
  return !!line.OriginalPrice && line.OriginalPriceXQuantityXAmount !== line.PriceXQuantityXAmount;
}
