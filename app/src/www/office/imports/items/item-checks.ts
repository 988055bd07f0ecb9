/*
 * Judges a draft row by its item, the cells it gave and the items already known, and records the
 * outcome on the draft itself. Errors, notes and the warning gather there, and most checks stand
 * back once an error is present, so the order in which they are called decides which remark the
 * user sees.
 */
import { MeasureUnit } from '@model/catalogue/measure-unit';
import { labelOf } from './item-fields';
import type { KnownItems } from './known-items';
import type { Draft } from './row-items';

export function checkPopups({ item, errors }: Draft): void {
  if (!errors.length && item.AutoEditPopup && item.AutoPopupAddOns)
    errors.push(`Only one of ${labelOf('AutoEditPopup')} and ${labelOf('AutoPopupAddOns')} can be 1.`);
}

/** Holds a row that creates an item against what the store has. */
export function checkNewItem(draft: Draft, known: KnownItems): void {
  const { item, attributes, errors } = draft;
  if (draft.existing) return;
  // The till could not show it.
  if (!item.Name && !item.ParentItemId) errors.push(`Blank required value: ${labelOf('Name')}`);
  if (errors.length || draft.warning) return;
  const parent = known.inStore(item.ParentItemId);
  // A parent in the store makes the lack of attributes an error. If the parent is only another
  // row, the same lack is a warning.
  if (parent && !attributes.size) errors.push(`A variant of "${parent.Name}" must have at least one attribute value.`);
  else if (item.ParentItemId && !attributes.size)
    draft.warning =
      "Another row has the same name, and without an attribute value this variant of it can never be sold. Give the row a name of its own, or a value for one of your store's attributes.";

  // A variant shares its parent's name, so only items without a parent are compared. The SKU is
  // tried when no item has the name.
  const twin = item.ParentItemId ? undefined : (known.named(item.Name) ?? known.withSku(item.SKU));
  if (twin)
    draft.warning = `Already one of your items (same name or SKU): ${twin.Name}. Importing will create a second item.`;
}

/** For the items whose unit and pop-ups are their own. */
export function checkOwnSettings({ item, values, existing, errors, notes }: Draft): void {
  if (errors.length || (item.ParentItemId && !item.OverrideDefaults)) return;
  // An existing item is held to the unit rule only if its row touches one of these cells, so a
  // plain price update is not refused over a unit it never mentions.
  const setsUnit = !existing || ['SoldBy', 'UnitText', 'OverrideDefaults'].some((field) => field in values);
  const isCountedVariant = !!item.ParentItemId && item.StockTracking;
  if (setsUnit && !isCountedVariant && item.SoldBy !== MeasureUnit.Quantity && !item.UnitText?.trim()) {
    errors.push(`${labelOf('UnitText')} is required when ${labelOf('SoldBy')} is not Quantity.`);
  } else if (values.AutoPopupAddOns && (!item.AllowAddOns || item.IsAddOn)) {
    const notAnAddOn = item.IsAddOn ? ` and ${labelOf('IsAddOn')} is 0` : '';
    notes.push(`${labelOf('AutoPopupAddOns')} has no effect unless ${labelOf('AllowAddOns')} is 1${notAnAddOn}.`);
  }
}

export function checkParentRow({ errors }: Draft, parent: Draft | undefined): void {
  // A parent that exists already is still there when its row fails, so only a new parent takes its
  // variants down with it.
  const isLost = parent && !parent.existing && !parent.item.ParentItemId && parent.errors.length;
  if (isLost && !errors.length) errors.push('Its parent item row has an error and will not be imported.');
}
