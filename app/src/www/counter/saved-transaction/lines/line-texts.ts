import type { TransactionDetail } from '@model/transaction/transaction-detail';

/** "2", or "1.5kg" for an item sold by measure, which counts as 1 without an amount. */
export function quantityText({ Item, Quantity, Amount }: TransactionDetail): string {
  return Item.SoldBy ? `${Amount || 1}${Item.UnitText ?? ''}` : `${Quantity}`;
}

const valuesOf = ({ Item }: TransactionDetail) => (Item.ItemAttributes ?? []).flatMap(({ Value }) => Value || []);

export function attributesText(line: TransactionDetail): string {
  return valuesOf(line).join('\u00a0/\u00a0');
}

/** "- 3 piece / Dry clean", or nothing for an item without variants. */
export function variantText(line: TransactionDetail): string {
  const values = valuesOf(line);
  return values.length ? `- ${values.join(' / ')}` : '';
}

/** What stands before the price of a group's member. An add-on has named itself. */
export function memberText(member: TransactionDetail, head: TransactionDetail): string {
  return variantText(member) || (member.Item.IsAddOn ? '' : member === head ? 'Each' : member.Item.Name);
}

/** Whether the item can head a group or be added to one. */
export function isGroupable({ Item }: TransactionDetail): boolean {
  return [Item.AllowAddSubitems, Item.AllowAddOns, Item.IsAddOn].some(Boolean);
}

/** The base price is then shown too, struck through. */
export function isRepriced(line: TransactionDetail): boolean {
  return !!line.OriginalPrice && line.OriginalPriceXQuantityXAmount !== line.PriceXQuantityXAmount;
}
