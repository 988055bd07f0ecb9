import { EmptyGuid } from '@core/utilities/guid';

export interface NumberedLine {
  /** The order number, which all lines of one sequence in a sale share. */
  Id?: number;
  OfflinePrefix?: string | null;
  CategoryId?: string | null;
  SeparateSequence?: boolean;
}

/** The last number given in a sequence. */
export interface Counter {
  CategoryId: string;
  MaxId: number;
}

/** The key of the line's numbering sequence: its category's own, or the shared one. */
export function sequenceOf(line: NumberedLine): string {
  return line.SeparateSequence && line.CategoryId ? line.CategoryId : EmptyGuid;
}

/** Numbers the new lines. One that is added to a numbered order takes that order's number. */
export function numberOffline(lines: readonly NumberedLine[], counters: readonly Counter[], prefix: string): void {
  for (const line of lines.filter(({ Id }) => !Id)) {
    const sequence = sequenceOf(line);
    const numbered = lines.find((other) => other.Id && sequenceOf(other) === sequence);
    const last = counters.find((counter) => counter.CategoryId === sequence)?.MaxId ?? 0;
    line.Id = numbered?.Id ?? last + 1;
    line.OfflinePrefix = numbered ? numbered.OfflinePrefix : prefix;
  }
}

/** The counters of the lines' sequences. They only rise: saving an old order must not wind them back. */
export function raisedCounters(lines: readonly NumberedLine[], counters: readonly Counter[]): Counter[] {
  const stored = new Map(counters.map((counter) => [counter.CategoryId, counter.MaxId]));
  const raised = new Map<string, number>();
  for (const line of lines) {
    const sequence = sequenceOf(line);
    if (line.Id) raised.set(sequence, Math.max(line.Id, raised.get(sequence) ?? stored.get(sequence) ?? 0));
  }
  return [...raised].map(([CategoryId, MaxId]) => ({ CategoryId, MaxId }));
}

/** Such as "WA3.2K7.12": store W, category A, given offline at store 3 and register 2 by device K7, number 12. */
export function displayId(line: NumberedLine, storePrefix?: string | null, categoryPrefix?: string | null): string {
  if (!line.Id) return '';
  return [storePrefix, categoryPrefix, line.OfflinePrefix && `${line.OfflinePrefix}.`, line.Id].join('');
}

/** The order number that people see: the lines' distinct display ids. */
export function joinDisplayIds(lines: readonly { TransactionDetailDisplayId?: string }[]): string {
  return [...new Set(lines.map((line) => line.TransactionDetailDisplayId).filter(Boolean))].join(', ');
}
