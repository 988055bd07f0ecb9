/*
 * Turns the rows of a file into preview records, one per row, in the order that identifyRows gives
 * them. It settles ids first, then makes an item per row, and the checks add errors, warnings and
 * notes to these shared drafts. Nothing is stored here.
 */
import type { Item } from '@model/catalogue/item';
import type { ImportRecord } from '@shared/import-wizard/definition/import-definition';
import { takeParentValues } from './inheritance';
import { checkNewItem, checkOwnSettings, checkParentRow, checkPopups } from './item-checks';
import type { ItemRow } from './item-row';
import type { KnownItems } from './known-items';
import { identifyRows } from './row-identities';
import { type Draft, draftMaker, type ItemSource } from './row-items';
import { alignAttributes, type AttributeSource, checkIdenticalVariants } from './variant-attributes';

/** The items that the rows would store, each with what is wrong with it or worth knowing. The order of the steps matters. */
export function previewItems(
  rows: readonly ItemRow[],
  known: KnownItems,
  source: ItemSource & AttributeSource,
): ImportRecord<Item>[] {
  const drafts = identifyRows(rows, known).map(draftMaker(source));
  // Needs the settled ids. When two rows update the same item, the later one stays in the map.
  const draftsById = new Map(drafts.map((draft) => [draft.item.ItemId, draft]));
  const parentRowOf = ({ item }: Draft) => draftsById.get(item.ParentItemId ?? '');

  for (const draft of drafts) {
    checkPopups(draft);
    checkNewItem(draft, known);
    // A parent's row in the file wins over the stored parent, so variants take the values being
    // imported.
    takeParentValues(draft, parentRowOf(draft)?.item ?? known.find(draft.item.ParentItemId));
    checkOwnSettings(draft);
  }
  // A second pass, because a parent may stand below its variant.
  for (const draft of drafts) checkParentRow(draft, parentRowOf(draft));
  alignAttributes(drafts, known, source);
  // Compares the attributes that alignAttributes has just set.
  checkIdenticalVariants(drafts, known, source.attributeIds);

  return drafts.map(({ item, cells, errors, warning, notes, cautions }) => ({
    model: item,
    cells,
    errorReason: errors.join('. ') || undefined,
    duplicateReason: warning,
    infoReason: notes.join(' ') || undefined,
    cautions,
    selected: false,
  }));
}
