import {
  CONST_PREFIX,
  type ImportCells,
  type ImportColumn,
  type ImportField,
  type ImportMapping,
  NOT_IMPORTED,
} from './definition/import-definition';

export interface FieldSection {
  group: string;
  fields: ImportField[];
  reorderable: boolean;
}

export function normalize(name: string): string {
  return name.toLowerCase().replace(/[^a-z0-9]/g, '');
}

export function columnsOf(rows: readonly string[][], hasHeader: boolean): ImportColumn[] {
  const length = rows.reduce((longest, row) => Math.max(longest, row.length), 0);
  const headers = hasHeader ? rows.at(0) : undefined;
  return Array.from({ length }, (_, index) => ({ index, header: headers?.at(index)?.trim() || `Column ${index + 1}` }));
}

/** Each field in turn takes the leftmost free column that bears one of its names. */
export function mapByHeader(fields: readonly ImportField[], columns: readonly ImportColumn[]): ImportMapping {
  const mapping: ImportMapping = {};
  const taken = new Set<number>();
  for (const { key, label, aliases = [] } of fields) {
    // Names in other scripts all normalise to nothing, which is no likeness.
    const names = [key, label, ...aliases].map(normalize).filter(Boolean);
    const column = columns.find(({ index, header }) => !taken.has(index) && names.includes(normalize(header)));
    if (column) taken.add(column.index);
    mapping[key] = column?.index ?? NOT_IMPORTED;
  }
  return mapping;
}

export function cellsOf(row: readonly string[], fields: readonly ImportField[], mapping: ImportMapping): ImportCells {
  const cells: ImportCells = {};
  for (const { key } of fields) {
    const source = mapping[key];
    const cell = typeof source === 'string' ? source.slice(CONST_PREFIX.length) : (row[source] ?? '');
    if (cell.trim()) cells[key] = cell.trim();
  }
  return cells;
}

export function sections(fields: readonly ImportField[], reorderableGroups: readonly string[] = []): FieldSection[] {
  const found: FieldSection[] = [];
  for (const field of fields) {
    const group = field.group ?? '';
    const last = found.at(-1);
    if (last?.group === group) last.fields.push(field);
    else found.push({ group, fields: [field], reorderable: !!group && reorderableGroups.includes(group) });
  }
  return found;
}
