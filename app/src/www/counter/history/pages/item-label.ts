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

/** An order's number can have a "-", too: "S1-190". */
const UNIT = /-(\d+)\/(\d+)([A-Z]*)\s*$/i;

export function isItemLabel(text: string): boolean {
  return UNIT.test(text);
}

export function parseItemLabel(text: string): ItemLabelBarcode {
  const [displayId, unit, position, mark] = text.split(UNIT);
  return { displayId, unit: Number(unit), position: Number(position), mark: mark.toUpperCase() };
}
