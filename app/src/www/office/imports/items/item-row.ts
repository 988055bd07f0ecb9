import type { Item } from '@model/catalogue/item';
import { MeasureUnit } from '@model/catalogue/measure-unit';
import type { ImportCells, ImportField } from '@shared/import-wizard/definition/import-definition';
import { notANumber, numberIn } from '@shared/import-wizard/definition/import-numbers';
import { ATTRIBUTE_PREFIX, FIXED_FIELDS, TAX_KEYS } from './item-fields';

const UNIT_NAMES = ['Quantity', 'Weight', 'Size', 'Time'] as const;
const UNITS = new Map(
  UNIT_NAMES.flatMap((name) =>
    [name.toLowerCase(), String(MeasureUnit[name])].map((text) => [text, MeasureUnit[name]]),
  ),
);
const FLAGS = new Map(Object.entries({ 1: true, true: true, yes: true, 0: false, false: false, no: false }));

/** Cells that name another record, and are no field of the item. */
const REFERENCES = ['Category', ...TAX_KEYS];

/** One row of the file on its way to the preview. */
export interface ItemRow {
  cells: ImportCells;
  /** What the row sets on its item. The ids in here are settled by `identifyRows`. */
  values: Partial<Item>;
  /** By `AttributeId`. */
  attributes: Map<string, string>;
  /** The item that the row updates. */
  existing?: Item;
  errors: string[];
  warning?: string;
  notes: string[];
  /** Costly enough to be told above all rows. */
  cautions: string[];
}

export function readRow(cells: ImportCells): ItemRow {
  const row: ItemRow = { cells, values: {}, attributes: new Map(), errors: [], notes: [], cautions: [] };
  for (const [key, text = ''] of Object.entries(cells)) {
    const field = FIXED_FIELDS.get(key);
    if (!field) row.attributes.set(key.slice(ATTRIBUTE_PREFIX.length), text);
    else if (!REFERENCES.includes(key)) readCell(row, field, text);
  }
  return row;
}

function readCell({ values, errors }: ItemRow, { key, label, type }: ImportField, text: string): void {
  const take = (value: unknown, error: () => string) =>
    value === undefined ? errors.push(error()) : Reflect.set(values, key, value);
  const notOneOf = (choices: string) => `"${text}" is not a valid value for ${label} (use ${choices})`;

  if (type === 'number') take(numberIn(text), () => notANumber(text, label));
  else if (type === 'boolean') take(FLAGS.get(text.toLowerCase()), () => notOneOf('1 or 0'));
  else if (key === 'SoldBy') take(UNITS.get(text.toLowerCase()), () => notOneOf(UNIT_NAMES.join(', ')));
  else Reflect.set(values, key, text);
}
