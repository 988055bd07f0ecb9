import type { TransactionDetail } from '@model/transaction/transaction-detail';

/** An add-on, or an item that may have sub-items or add-ons. */
export function joinsGroups({ Item: item }: TransactionDetail): boolean {
  return !!(item.AllowAddSubitems || item.AllowAddOns || item.IsAddOn);
}

/** The other lines of a group show under its top line. */
export function standsAlone(line: TransactionDetail): boolean {
  return !joinsGroups(line) || !line.IsGrouped;
}

export function subRows(lines: readonly TransactionDetail[], { GroupId }: TransactionDetail): TransactionDetail[] {
  return lines.filter((line) => line.GroupId === GroupId && joinsGroups(line));
}

export function quantityText({ Item: item, Amount, Quantity }: TransactionDetail): string {
  return item.SoldBy ? `${Amount ?? 1}${item.UnitText}` : String(Quantity);
}

export function variantText({ Item: item }: TransactionDetail): string {
  const values = (item.ItemAttributes ?? []).map(({ Value }) => Value).filter(Boolean);
  return values.length ? `- ${values.join(' / ')}` : '';
}

export function isRepriced({ OriginalPrice, Price }: TransactionDetail): boolean {
  return !!OriginalPrice && OriginalPrice !== Price;
}

/** What stands before the price of a group's member that has no variant to name. An add-on names itself. */
export function priceLabel(member: TransactionDetail, head: TransactionDetail): string {
  if (member.Item.IsAddOn) return '';
  return member === head ? 'Each' : member.Item.Name;
}
