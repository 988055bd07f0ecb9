import { type AttributeValue, inParentOrder } from '@model/catalogue/item-attribute';
import { parseList } from '@model/json-twins';

/** A record of any of the five kinds, as the back-end sends it. */
export interface MergeRecord extends Record<string, unknown> {
  StoreId: string;
  Name: string;
  AttributeId?: string;
  CategoryId?: string;
  TaxId?: string;
  ImageId?: string;
  ImageData?: string;
  ItemId?: string;
  ParentItemId?: string | null;
  Attributes?: string;
  RetailPrice?: number;
}

/** The record of store 1, and its twin in store 2. */
export type Pair = [MergeRecord, MergeRecord];

const ofStore = (records: MergeRecord[], storeId: string) => records.filter(({ StoreId }) => StoreId === storeId);

/** Each record of the first store takes the first equal one of the second that is still free. */
export function pairOnce(records: MergeRecord[], [store1Id, store2Id]: [string, string], compared: string[]): Pair[] {
  const keyOf = (record: MergeRecord) => JSON.stringify(compared.map((field) => record[field]));
  const free = Map.groupBy(ofStore(records, store2Id), keyOf);
  return ofStore(records, store1Id).flatMap((first): Pair[] => {
    const second = free.get(keyOf(first))?.shift();
    return second ? [[first, second]] : [];
  });
}

/** Items pair by their names with their attribute values, and one of the second store may serve several. */
export function pairItems(
  records: MergeRecord[],
  [store1Id, store2Id]: [string, string],
  report: (error: unknown) => void,
): Pair[] {
  const byId = new Map<unknown, MergeRecord>(records.map((item) => [item.ItemId, item]));
  const named = records.map((item) => ({
    ...item,
    Name: getItemNameAndAttr(item, byId.get(item.ParentItemId), report),
  }));
  const twins = Map.groupBy(ofStore(named, store2Id), ({ Name }) => Name);
  return ofStore(named, store1Id).flatMap((first): Pair[] => {
    const second = twins.get(first.Name)?.find(({ ItemId }) => ItemId !== first.ItemId);
    return second ? [[first, second]] : [];
  });
}

/** A variant goes by its parent's name and its parent's order of attributes. */
function getItemNameAndAttr(item: MergeRecord, parent: MergeRecord | undefined, report: (error: unknown) => void) {
  const attributesOf = ({ Attributes }: MergeRecord) => {
    try {
      return parseList<AttributeValue>(Attributes).filter(({ AttributeId }) => AttributeId);
    } catch (error) {
      report(error);
      return [];
    }
  };
  const values = parent ? inParentOrder(attributesOf(item), attributesOf(parent)) : attributesOf(item);
  return [(parent ?? item).Name, ...values.flatMap(({ Value }) => Value || [])].join(' - ');
}
