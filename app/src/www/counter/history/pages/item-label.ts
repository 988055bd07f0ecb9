/** What the barcode of an item label says: "A12-2/0KX" is the second unit of the first line of A12, whose mark is KX. */
export interface ItemLabelBarcode {
  displayId: string;
  /** From 1. */
  unit: number;
  /** Among the lines that are not grouped, from 0. */
  position: number;
  /** Empty on the label of an order's only line. */
  mark: string;
}

export function isItemLabel(text: string): boolean {
  return text.includes('-');
}

export function parseItemLabel(text: string): ItemLabelBarcode {
  const [displayId, ...rest] = text.split('-');
  const [unit, position = NaN] = rest
    .join('-')
    .split('/')
    .map((part) => Number.parseInt(part, 10));
  return { displayId, unit, position, mark: /[A-Z]*$/.exec(text.toUpperCase())?.[0] ?? '' };
}
