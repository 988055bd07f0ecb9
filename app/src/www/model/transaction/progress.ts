import { numeric, sumOf } from './line-amounts';

interface UnitProcess {
  /** The unit's number, from 1. */
  Id?: number;
  PercentageProcessed?: number;
}

export interface TrackedLine {
  Quantity?: number;
  Amount?: number | null;
  TurnaroundTimeMinutes?: number | null;
  Item?: { ProgressTracking?: boolean } | null;
  Processes?: readonly UnitProcess[];
  Collections?: readonly { Id?: number }[];
}

/** More than any work. */
const COLLECTED = 1000;

/** Nothing of it is left to do or to hand over. Measured goods come back by their amount. */
export function comesBack({ Quantity, Amount }: Pick<TrackedLine, 'Quantity' | 'Amount'>): boolean {
  return numeric(Quantity) < 0 || numeric(Amount) < 0;
}

/**
 * The numbers of a line's units: 1 to its quantity. Once an edit has taken units off, those that were handed over or worked
 * on are still there, under the numbers on their labels.
 */
export function unitsOf(line: TrackedLine): number[] {
  const { Processes = [], Collections = [] } = line;
  const count = comesBack(line) ? 0 : numeric(line.Quantity);
  const last = Math.max(count, ...[...Processes, ...Collections].map(({ Id = 0 }) => Id));
  const units = Array.from({ length: last }, (_, index) => index + 1);
  if (last === count) return units;

  const isCollected = (unit: number) => Collections.some(({ Id }) => Id === unit);
  const progress = (unit: number) => unitProcessed(line, unit) + (isCollected(unit) ? COLLECTED : 0);
  const kept = units.sort((a, b) => progress(b) - progress(a)).slice(0, count);
  return kept.sort((a, b) => a - b);
}

export function turnaroundMinutes(line: TrackedLine): number {
  return numeric(line.TurnaroundTimeMinutes) * (numeric(line.Quantity) || 1);
}

function percentageSum(processes: readonly UnitProcess[] = []): number {
  return sumOf(processes, (process) => process.PercentageProcessed);
}

export function unitProcessed(line: TrackedLine, unit: number): number {
  return percentageSum(line.Processes?.filter((process) => process.Id === unit));
}

function workOnLine(line: TrackedLine): number {
  if (!line.Processes?.length) return 0;
  const units = new Set(unitsOf(line));
  return percentageSum(line.Processes.filter(({ Id = 0 }) => units.has(Id)));
}

export function lineAverageProcessed(line: TrackedLine): number {
  return line.Quantity ? numeric(workOnLine(line) / line.Quantity) : 0;
}

/** The percentage of a sale's work that is done; a line weighs as much as its turnaround time. */
export function averageProcessed(allLines: readonly TrackedLine[]): number {
  const lines = allLines.filter((line) => !comesBack(line));
  const totalMinutes = sumOf(lines, turnaroundMinutes);
  const weight = (line: TrackedLine) =>
    totalMinutes && turnaroundMinutes(line) ? turnaroundMinutes(line) / totalMinutes : 1;

  const tracked = lines.filter((line) => line.Item?.ProgressTracking);
  const work = sumOf(tracked, (line) => weight(line) * numeric(line.Quantity) * 100);
  const done = sumOf(tracked, (line) => weight(line) * workOnLine(line));
  const ratio = work ? done / work : 0;
  return Math.round((ratio + Number.EPSILON) * 100 * 100) / 100;
}

/** Units that were handed over and later taken off by an edit do not stand for those of other lines. */
export function collectedCount(lines: readonly Pick<TrackedLine, 'Quantity' | 'Collections'>[]): number {
  return sumOf(
    lines,
    ({ Quantity, Collections = [] }) => Collections.length && Math.min(Collections.length, numeric(Quantity)),
  );
}
