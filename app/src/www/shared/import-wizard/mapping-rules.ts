/*
 * Turns rows into columns, a first mapping and the cells of each field, without keeping any state.
 * A mapping holds, by field key, a column index, a prefixed text for a constant, or the mark for a
 * field that is not imported. Separately, fields are grouped into sections.
 */
import { unambiguous } from '@core/utilities/typed-numbers';
import {
  CONST_PREFIX,
  type ImportCells,
  type ImportColumn,
  type ImportField,
  type ImportMapping,
  NOT_IMPORTED,
} from './definition/import-definition';
import type { FileCell } from './file-rows';

export interface FieldSection {
  group: string;
  fields: ImportField[];
  reorderable: boolean;
}

/**
 * Keeps letters, marks and numbers of any script, so E-Mail and email are equal, and a name of
 * signs alone becomes empty.
 */
export function normalize(name: string): string {
  return name.toLowerCase().replace(/[^\p{L}\p{M}\p{N}]/gu, '');
}

export function columnsOf(rows: readonly FileCell[][], hasHeader: boolean): ImportColumn[] {
  // The longest row decides, so a short header row hides no column.
  const length = rows.reduce((longest, row) => Math.max(longest, row.length), 0);
  const headers = hasHeader ? rows.at(0) : [];
  return Array.from({ length }, (_, index) => ({ index, header: textAt(headers, index) || `Column ${index + 1}` }));
}

/** Each field in turn takes the leftmost free column that bears one of its names. */
export function mapByHeader(fields: readonly ImportField[], columns: readonly ImportColumn[]): ImportMapping {
  const mapping: ImportMapping = {};
  const taken = new Set<number>();
  for (const { key, label, aliases = [] } of fields) {
    // Empty names must go, or they would match a header made of signs alone.
    const names = [key, label, ...aliases].map(normalize).filter(Boolean);
    const column = columns.find(({ index, header }) => !taken.has(index) && names.includes(normalize(header)));
    if (column) taken.add(column.index);
    mapping[key] = column?.index ?? NOT_IMPORTED;
  }
  return mapping;
}

/** The trimmed text of a row's cell. */
export function textAt(row: readonly FileCell[] = [], column: number): string {
  return String(row[column] ?? '').trim();
}

export function cellsOf(row: readonly FileCell[], fields: readonly ImportField[], mapping: ImportMapping): ImportCells {
  const cells: ImportCells = {};
  for (const { key, type, tellsBlanks } of fields) {
    const source = mapping[key];
    const isNumber = type === 'number' && typeof source === 'number' && typeof row[source] === 'number';
    const cell = typeof source === 'string' ? source.slice(CONST_PREFIX.length).trim() : textAt(row, source);
    // A blank cell leaves its key out, unless the field has tellsBlanks. Only true numbers of a
    // workbook are rewritten; typed text stays as it is.
    if (cell || tellsBlanks) cells[key] = isNumber ? unambiguous(cell) : cell;
  }
  return cells;
}

export function sections(fields: readonly ImportField[], reorderableGroups: readonly string[] = []): FieldSection[] {
  const found: FieldSection[] = [];
  for (const field of fields) {
    const group = field.group ?? '';
    // Only neighbours are joined: the groups A, B, A give three sections.
    const last = found.at(-1);
    if (last?.group === group) last.fields.push(field);
    else found.push({ group, fields: [field], reorderable: !!group && reorderableGroups.includes(group) });
  }
  return found;
}
