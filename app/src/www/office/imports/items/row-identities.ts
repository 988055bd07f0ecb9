import { newGuid } from '@core/utilities/guid';
import type { ItemRow } from './item-row';
import { isGuid, type KnownItems } from './known-items';

/** The ids of the file that may belong to another store of the company. */
export function unknownIds(rows: readonly ItemRow[], known: KnownItems): string[] {
  const ids = new Set(rows.flatMap(({ values }) => [values.ItemId ?? '', values.ParentItemId ?? '']));
  return [...ids].filter((id) => isGuid(id) && !known.inStore(id));
}

/** Settles which item each row is and whose variant. Gives the rows to be created, then those that update. */
export function identifyRows(rows: readonly ItemRow[], known: KnownItems): ItemRow[] {
  for (const { values } of rows) normalizeIds(values, known);
  warnOfRepeatedIds(rows, known);
  const replacements = replaceUnknownIds(rows, known);
  const idsInFile = new Set(rows.map(({ values }) => values.ItemId));

  for (const row of rows) {
    const { values } = row;
    if (values.ParentItemId) values.ParentItemId = replacements.get(values.ParentItemId) ?? values.ParentItemId;
    const parentId = values.ParentItemId;
    const isParentInFile = !!parentId && idsInFile.has(parentId);
    const hasKnownParent = isParentInFile || !!known.find(parentId);
    if (values.ItemId) identifyById(row, known, hasKnownParent);
    else if (hasKnownParent) values.ItemId = newGuid();
    else if (parentId) dropParent(row);

    const foreignParent = row.existing || isParentInFile ? undefined : known.elsewhere(parentId);
    if (foreignParent) {
      row.errors.push(
        `Its parent item "${foreignParent.Name}" belongs to another store of your company - include the parent item's row in this file to add variants to it.`,
      );
    }
  }

  const updates = rows.filter(({ existing }) => existing);
  updates.forEach(({ values }, index) => (values.Id = index + 1));
  const created = rows.filter(({ existing }) => !existing);
  return [...groupByName(created, known), ...updates];
}

function normalizeIds(values: ItemRow['values'], known: KnownItems): void {
  const spelled = (id: string) => known.find(id)?.ItemId ?? (isGuid(id) ? id.toLowerCase() : id);
  if (values.ItemId) values.ItemId = spelled(values.ItemId);
  if (values.ParentItemId) values.ParentItemId = spelled(values.ParentItemId);
  // Some programs export a family's head as its own parent.
  if (values.ParentItemId === values.ItemId) delete values.ParentItemId;
}

/** Who copies a row to add an item like it also copies the id, and would overwrite the first item. */
function warnOfRepeatedIds(rows: readonly ItemRow[], known: KnownItems): void {
  const firstRows = new Map<string, number>();
  for (const [index, row] of rows.entries()) {
    const id = known.find(row.values.ItemId)?.ItemId;
    if (!id) continue;
    const firstRow = firstRows.get(id);
    if (!firstRow) firstRows.set(id, index + 1);
    else
      row.warning = `Repeated in this import file (same item as row ${firstRow}). To add another item, leave its item id blank.`;
  }
}

/** The back-end takes neither an invalid id nor that of another company's item. Gives the GUID that took each one's place. */
function replaceUnknownIds(rows: readonly ItemRow[], known: KnownItems): Map<string, string> {
  const replacements = new Map<string, string>();
  for (const row of rows) {
    const id = row.values.ItemId;
    if (!id || known.find(id)) continue;
    row.values.ItemId = newGuid();
    if (!isGuid(id)) row.warning = 'Item id is not a valid id - the row will be imported as a NEW item.';
    if (!replacements.has(id)) replacements.set(id, row.values.ItemId);
  }
  return replacements;
}

function identifyById(row: ItemRow, known: KnownItems, hasKnownParent: boolean): void {
  const { ItemId } = row.values;
  row.existing = known.find(ItemId);
  if (known.elsewhere(ItemId)) {
    row.notes.push(
      'Exists in another store of your company - importing links it to this store with the values from this row.',
    );
  }
  if (row.existing || row.warning) return;
  if (hasKnownParent) row.notes.push('New variant.');
  else
    row.warning =
      'Item id not found in your company (exported from somewhere else?) - the row will be imported as a NEW item.';
}

function dropParent(row: ItemRow): void {
  row.warning = 'Parent item id not found - same-named rows will be imported as ONE new item with variants.';
  delete row.values.ParentItemId;
}

/** Rows without ids that share a name become one family, which stands where its first row stood. */
function groupByName(rows: ItemRow[], known: KnownItems): ItemRow[] {
  const groups = Map.groupBy(rows, (row) => (row.values.ItemId ? row : (row.values.Name ?? '').toLowerCase()));
  for (const [name, members] of groups) {
    if (typeof name !== 'string') continue;
    const namesake = known.named(name);
    members.forEach(({ values, attributes, notes }, index) => {
      values.ItemId = newGuid();
      if (!namesake && index > 0) values.ParentItemId = members[0].values.ItemId;
      if (!namesake || !attributes.size) return;
      values.ParentItemId = namesake.ItemId;
      notes.push(`New variant of your existing item "${namesake.Name}".`);
    });
  }
  return [...groups.values()].flat();
}
