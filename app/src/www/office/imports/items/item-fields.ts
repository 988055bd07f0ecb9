/*
 * Defines the columns that an item file can fill, and converts between column keys and attribute
 * ids. The fixed columns are split in two so that itemFields can place one column per store
 * attribute between them, and it drops those that the brand's switches turn off. FIXED_FIELDS
 * holds the full set regardless of the switches, so labelOf can still name a dropped column in a
 * message.
 */
import type { StateProvider } from '@core/state/state-provider';
import type { Attribute } from '@model/catalogue/attribute';
import type { ImportField } from '@shared/import-wizard/definition/import-definition';

export type Switches = Pick<
  StateProvider,
  'enableProgressTracking' | 'enableCollectionTracking' | 'enableAddingSubItems'
>;

export const ATTRIBUTES_GROUP = 'Attributes';
/**
 * Put before the attribute id to form a column key, and cut off again by attributeIdsOf, so both
 * must use this constant.
 */
export const ATTRIBUTE_PREFIX = 'Attr:';
/**
 * The position in this list gives the number in the label: Tax1 is at index 0 and becomes "Tax 1
 * (name)".
 */
export const TAX_KEYS = ['Tax1', 'Tax2', 'Tax3', 'Tax4'];

const number = { type: 'number', requiredCell: true } as const;
const flag = { type: 'boolean', requiredCell: true, advanced: true } as const;
const identity = { advanced: true, group: 'Existing items & variants' };

const LEADING_FIELDS: ImportField[] = [
  { key: 'Name', label: 'Name', required: true, aliases: ['Item name', 'Product name', 'Service name'] },
  { key: 'Description', label: 'Description' },
  { key: 'Category', label: 'Category (name)', aliases: ['Category name'] },
  { key: 'Pieces', label: 'Pieces', ...number },
  { key: 'SKU', label: 'SKU', aliases: ['Barcode', 'Code'] },
  { key: 'SupplyPrice', label: 'Supply price', ...number, aliases: ['Cost', 'Cost price'] },
  { key: 'RetailPrice', label: 'Retail price', ...number, aliases: ['Price', 'Sell price'] },
  {
    key: 'TurnaroundTimeMinutes',
    label: 'Duration (minutes)',
    ...number,
    aliases: ['Duration', 'Turnaround', 'Turnaround time'],
  },
  {
    key: 'SoldBy',
    label: 'Sold by (Quantity/Weight/Size/Time)',
    requiredCell: true,
    advanced: true,
    aliases: ['Sold by'],
  },
  { key: 'UnitText', label: 'Unit text', advanced: true },
  { key: 'Stock', label: 'Stock', ...number, aliases: ['Quantity', 'Qty'] },
  { key: 'StockTracking', label: 'Stock tracking (1/0)', ...flag },
  { key: 'CollectionTracking', label: 'Collection tracking (1/0)', ...flag },
  { key: 'ProgressTracking', label: 'Progress tracking (1/0)', ...flag },
  { key: 'DueDateTimeTracking', label: 'Due date/time tracking (1/0)', ...flag },
  { key: 'IsAddOn', label: 'Is add-on (1/0)', ...flag },
  { key: 'AllowAddSubitems', label: 'Allow sub-items (1/0)', ...flag },
  { key: 'AllowAddOns', label: 'Allow add-ons (1/0)', ...flag },
  { key: 'AutoEditPopup', label: 'Auto edit popup (1/0)', ...flag },
  { key: 'AutoPopupAddOns', label: 'Auto popup add-ons (1/0)', ...flag },
  { key: 'Disable', label: 'Disabled (1/0)', ...flag },
  ...TAX_KEYS.map((key, index) => ({ key, label: `Tax ${index + 1} (name)`, advanced: true, group: 'Taxes' })),
];

const TRAILING_FIELDS: ImportField[] = [
  { key: 'ItemId', label: 'Item id (updates an existing item)', ...identity },
  { key: 'ParentItemId', label: 'Parent item id (variants)', ...identity },
  {
    key: 'OverrideDefaults',
    label: 'Override parent item settings (1/0)',
    type: 'boolean',
    ...identity,
    aliases: ['Override parent item settings', 'Override parent settings', 'Override defaults'],
  },
];

/** The fields that are not attributes, by key. */
export const FIXED_FIELDS = new Map([...LEADING_FIELDS, ...TRAILING_FIELDS].map((field) => [field.key, field]));

/**
 * A key outside the fixed fields, such as "Attr:size", comes back unchanged.
 */
export const labelOf = (key: string) => FIXED_FIELDS.get(key)?.label ?? key;

/** What an item holds in the fields that the brand does without. */
export function switchedOff({ enableProgressTracking, enableCollectionTracking, enableAddingSubItems }: Switches) {
  // Spreading false adds nothing, so a key is present only when its switch is off. itemFields
  // relies on that presence, not on the values: with progress tracking off, both ProgressTracking
  // and TurnaroundTimeMinutes disappear from the columns.
  return {
    ...(!enableProgressTracking && { ProgressTracking: false, TurnaroundTimeMinutes: 0 }),
    ...(!enableCollectionTracking && { CollectionTracking: false }),
    ...(!enableAddingSubItems && { AllowAddSubitems: false }),
  };
}

export function itemFields(attributes: readonly Attribute[], switches: Switches): ImportField[] {
  const unused = switchedOff(switches);
  // The key carries the id, so two attributes with the same name keep separate columns. The alias
  // goes by position: the first attribute is also recognised as "Attr1", the second as "Attr2", so
  // the order of the list passed in matters.
  const attributeFields = attributes.map(({ AttributeId, Name }, index) => ({
    key: ATTRIBUTE_PREFIX + AttributeId,
    label: Name,
    group: ATTRIBUTES_GROUP,
    aliases: [`Attr${index + 1}`],
  }));
  return [...LEADING_FIELDS.filter(({ key }) => !(key in unused)), ...attributeFields, ...TRAILING_FIELDS];
}

/** In the order into which the user has dragged them. */
export function attributeIdsOf(fields: readonly ImportField[]): string[] {
  // The group decides what is an attribute, and the empty array makes flatMap drop the other
  // fields. "Attr:size" yields "size".
  return fields.flatMap(({ key, group }) => (group === ATTRIBUTES_GROUP ? key.slice(ATTRIBUTE_PREFIX.length) : []));
}
