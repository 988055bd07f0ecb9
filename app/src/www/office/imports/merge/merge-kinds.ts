/*
 * Describes each tab of the merge tool as data, so that one service can run them all. MergeService
 * loads the records of both stores through the controller name, lets pair match them, and then
 * posts to mergePath with what query makes of a pair. A new kind needs an entry here and no branch
 * in the service.
 */
import { type MergeRecord, type Pair, pairItems, pairOnce } from './pairing';

/** What tells one tab of the merge tool from the others. */
export interface MergeKind {
  label: string;
  controller: string;
  mergePath: string;
  /** Finds the twins among the records of both stores. `report` is told of a record that cannot be read. */
  pair(records: MergeRecord[], storeIds: [string, string], report: (error: unknown) => void): Pair[];
  query(pair: Pair): Record<string, string | undefined>;
}

/**
 * Used in messages: the controller "Taxes" gives "taxes".
 */
export const pluralOf = ({ controller }: MergeKind) => controller.toLowerCase();

/**
 * Fixes the fields to compare and leaves a pair function. It takes no report, so unreadable
 * records are reported by pairItems alone, if at all.
 */
const alikeIn =
  (...fields: string[]): MergeKind['pair'] =>
  (records, storeIds) =>
    pairOnce(records, storeIds, fields);

export const MERGE_KINDS: MergeKind[] = [
  {
    label: '1- Merge attributes',
    controller: 'Attributes',
    mergePath: 'Attributes/MergeSelectedAttributes',
    pair: alikeIn('Name'),
    // The order within the pair counts: the second record supplies both attribute2Id and store2Id.
    query: ([one, two]) => ({ attribute1Id: one.AttributeId, attribute2Id: two.AttributeId, store2Id: two.StoreId }),
  },
  {
    label: '2- Merge categories',
    controller: 'Categories',
    mergePath: 'Categories/MergeSelectedCategories',
    pair: alikeIn('Name', 'Prefix', 'SeparateSequence'),
    query: ([one, two]) => ({ category1Id: one.CategoryId, category2Id: two.CategoryId, store2Id: two.StoreId }),
  },
  {
    label: '3- Merge taxes',
    controller: 'Taxes',
    mergePath: 'Taxes/MergeSelectedTaxes',
    pair: alikeIn('Name', 'Rate'),
    query: ([one, two]) => ({ tax1Id: one.TaxId, tax2Id: two.TaxId, store2Id: two.StoreId }),
  },
  {
    label: '4- Merge images',
    controller: 'Images',
    mergePath: 'Images/MergeSelectedImages',
    pair: alikeIn('ImageData'),
    query: ([one, two]) => ({ image1Id: one.ImageId, image2Id: two.ImageId, store2Id: two.StoreId }),
  },
  {
    label: 'Merge items',
    controller: 'Items',
    mergePath: 'Items/MergeSelectedItems',
    pair: pairItems,
    // Unlike the other kinds, items are sent without a store id.
    query: ([one, two]) => ({ item1Id: one.ItemId, item2Id: two.ItemId }),
  },
];
