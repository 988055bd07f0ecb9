/*
 * Copies shared settings from a parent item onto its variant and notes each cell of the row that
 * the parent overrules. Which fields are copied depends on the variant's OverrideDefaults, so that
 * flag must be settled before takeParentValues runs. The differences are collected before inherit
 * overwrites the item.
 */
import type { Item } from '@model/catalogue/item';
import { labelOf } from './item-fields';
import { applyPopupRule, type Draft } from './row-items';

const ALWAYS_INHERITED_FIELDS = [
  'Name',
  'CollectionTracking',
  'ProgressTracking',
  'StockTracking',
  'DueDateTimeTracking',
  'IsAddOn',
  'AllowAddSubitems',
  'AllowAddOns',
] as const;
const OVERRIDABLE_FIELDS = ['SoldBy', 'UnitText', 'Pieces', 'AutoEditPopup', 'AutoPopupAddOns'] as const;
const ALL_FIELDS = [...ALWAYS_INHERITED_FIELDS, ...OVERRIDABLE_FIELDS];

const inheritedFields = (variant: Item): Readonly<typeof ALL_FIELDS> =>
  variant.OverrideDefaults ? ALWAYS_INHERITED_FIELDS : ALL_FIELDS;

export function inherit(variant: Item, parent: Item, fields = inheritedFields(variant)): void {
  for (const field of fields) Reflect.set(variant, field, parent[field]);
}

/** Gives a variant what it shares with its parent, and notes where its row says otherwise. */
export function takeParentValues({ item, values, existing, notes }: Draft, parent: Item | undefined): void {
  if (!item.ParentItemId) {
    if (values.OverrideDefaults)
      notes.push(`${labelOf('OverrideDefaults')} applies to variants only - ignored on this row.`);
    item.OverrideDefaults = false;
    return;
  }
  if (!parent) return;

  // Only a field that the row really gives can be overruled, hence the test with "in". Pieces 2
  // under a parent with 1 is noted, while a row without Pieces takes the 1 silently.
  const overruled = inheritedFields(item).filter((field) => field in values && !isSame(values[field], parent[field]));
  if (overruled.length) {
    const remedy = OVERRIDABLE_FIELDS.some((field) => overruled.includes(field))
      ? ` - set ${labelOf('OverrideDefaults')} to 1 to use this row's own Sold by, Unit text, Pieces and popup.`
      : '.';
    notes.push(`Uses the parent item's ${overruled.map(labelOf).join(', ')}${remedy}`);
  }
  inherit(item, parent);

  // A new overriding variant has no values of its own yet, so the fields its row leaves out start
  // from the parent's.
  if (existing || !item.OverrideDefaults) return;
  const unsaid = OVERRIDABLE_FIELDS.filter((field) => !(field in values));
  inherit(item, parent, unsaid);
  applyPopupRule(item, values);
}

function isSame(given: unknown, parents: unknown): boolean {
  // A flag that the parent has not set counts as false, so a given 0 raises no note.
  return typeof given === 'boolean' ? given === !!parents : given === parents;
}
