import type { Sort } from '@angular/material/sort';
import type { ImportField, ImportRecord } from './definition/import-definition';
import { numberIn } from './definition/import-numbers';
import { damageIn } from './definition/spreadsheet-texts';

const collator = new Intl.Collator(undefined, { sensitivity: 'base', numeric: true });

/** The record as the preview first shows it: blank required cells flagged, and ticked unless something is amiss. */
export function forPreview(record: ImportRecord, mappedFields: readonly ImportField[]): ImportRecord {
  const blank = mappedFields.filter(({ key, requiredCell }) => requiredCell && !record.cells[key]?.trim());
  const labels = blank.map(({ label }) => label).join(', ');
  const blankReason = labels && `Blank required value${blank.length > 1 ? 's' : ''}: ${labels}`;
  const errorReason = [blankReason, record.errorReason].filter(Boolean).join('. ') || undefined;
  const texts = new Set(mappedFields.map(({ key, type }) => (type ? undefined : record.cells[key])));
  const duplicateReason = [record.duplicateReason, ...[...texts].map(damageIn)].filter(Boolean).join(' ') || undefined;
  return { ...record, errorReason, duplicateReason, selected: !errorReason && !duplicateReason };
}

/** What is told above the preview, with the number of rows that can be imported all the same. */
export function countCautions(records: readonly ImportRecord[]): [text: string, rows: number][] {
  const counts = new Map<string, number>();
  const texts = records.flatMap(({ errorReason, cautions = [] }) => (errorReason ? [] : cautions));
  for (const text of texts) counts.set(text, (counts.get(text) ?? 0) + 1);
  return [...counts];
}

export function sortRecords(records: readonly ImportRecord[], { active, direction }: Sort): readonly ImportRecord[] {
  if (!active || !direction) return records;
  const sign = direction === 'asc' ? 1 : -1;
  return [...records].sort((one, other) => sign * compareCells(one.cells[active], other.cells[active]));
}

/** The weightiest thing that there is to say about a row. Whoever ticks one with a warning needs its note too. */
export function remarkOn({ errorReason, duplicateReason, infoReason }: ImportRecord) {
  if (errorReason) return { kind: 'error', text: errorReason };
  const text = [duplicateReason, infoReason].filter(Boolean).join(' ');
  return text ? { kind: duplicateReason ? 'warning' : 'info', text } : undefined;
}

function compareCells(one = '', other = ''): number {
  const [a, b] = [numberIn(one), numberIn(other)];
  return a !== undefined && b !== undefined ? a - b : collator.compare(one, other);
}
