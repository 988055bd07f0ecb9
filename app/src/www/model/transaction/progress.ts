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
  Collections?: readonly unknown[];
}

/** Nothing of it is left to do or to hand over. Measured goods come back by their amount. */
export function comesBack({ Quantity, Amount }: Pick<TrackedLine, 'Quantity' | 'Amount'>): boolean {
  return numeric(Quantity) < 0 || numeric(Amount) < 0;
}

/** The unit numbers of a line: 1 to its quantity. */
export function unitsOf(line: TrackedLine): number[] {
  return Array.from({ length: comesBack(line) ? 0 : numeric(line.Quantity) }, (_, index) => index + 1);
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

/** When an edit has taken units off the line, those that were worked on are still there, whatever their numbers. */
function workOnLine({ Quantity, Processes = [] }: TrackedLine): number {
  const units = [...Map.groupBy(Processes, ({ Id }) => Id).values()].map(percentageSum);
  const furthest = units.sort((a, b) => b - a).slice(0, numeric(Quantity));
  return sumOf(furthest, (percentage) => percentage);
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
