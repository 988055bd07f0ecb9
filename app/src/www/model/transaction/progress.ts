import { numeric, sumOf } from './line-amounts';

interface UnitProcess {
  /** The unit's number, from 1. */
  Id?: number;
  PercentageProcessed?: number;
}

/** A symbol, so that it is stored nowhere: every reader has it from the order's note, and older tills do not know it. */
export const FROM_SHOP = Symbol('from the shop');

export interface TrackedLine {
  Quantity?: number;
  Amount?: number | null;
  TurnaroundTimeMinutes?: number | null;
  Item?: { ProgressTracking?: boolean; CollectionTracking?: boolean } | null;
  /** It goes with the head of its group. */
  IsGrouped?: boolean;
  Processes?: readonly UnitProcess[];
  Collections?: readonly { Id?: number }[];
  /** How many units a return has brought back. The quantity stays what was sold: the reports subtract the refund. */
  WentBack?: number;
  /** How many of those had not been handed over. */
  [FROM_SHOP]?: number;
}

/** More than any work. */
const COLLECTED = 1000;

/** Nothing of it is left to do or to hand over. Measured goods come back by their amount. */
export function comesBack({ Quantity, Amount }: Pick<TrackedLine, 'Quantity' | 'Amount'>): boolean {
  return numeric(Quantity) < 0 || numeric(Amount) < 0;
}

/** What an order still has of a line: to do, to hand over, or to keep an appointment for. */
export function unitsLeft(line: TrackedLine): number {
  return comesBack(line) ? 0 : Math.max(0, numeric(line.Quantity) - numeric(line.WentBack));
}

/**
 * The numbers of the units that are left of a line: 1 to its quantity. Once an edit has taken units off, or some have come back
 * that were never handed over, those that were handed over or worked on are still there, under the numbers on their labels.
 * Otherwise a return brings back what the customer had at home first, and then the least worked on, so that nothing that may
 * hang in the shop is forgotten.
 */
export function unitsOf(line: TrackedLine): number[] {
  const { Processes = [], Collections = [] } = line;
  const sold = comesBack(line) ? 0 : numeric(line.Quantity);
  const last = Math.max(sold, ...[...Processes, ...Collections].map(({ Id = 0 }) => Id));
  const isCollected = (unit: number) => Collections.some(({ Id }) => Id === unit);
  const work = (unit: number) => unitProcessed(line, unit);

  const units = Array.from({ length: last }, (_, index) => index + 1);
  const remaining = sold - numeric(line[FROM_SHOP]);
  const kept = foremost(units, remaining, (unit) => work(unit) + (isCollected(unit) ? COLLECTED : 0));
  return foremost(kept, unitsLeft(line), (unit) => work(unit) - (isCollected(unit) ? COLLECTED : 0));
}

function foremost(units: number[], count: number, rank: (unit: number) => number): number[] {
  if (units.length <= count) return units;
  const ranked = units.toSorted((a, b) => rank(b) - rank(a));
  return ranked.slice(0, count).sort((a, b) => a - b);
}

export function turnaroundMinutes(line: TrackedLine): number {
  return numeric(line.TurnaroundTimeMinutes) * (numeric(line.Quantity) || 1);
}

/** The time that a line takes of somebody's day. */
export function minutesLeft(line: TrackedLine): number {
  return turnaroundMinutes(line) - numeric(line.TurnaroundTimeMinutes) * numeric(line.WentBack);
}

/** Not something that is only sold. */
export function isWork(line: TrackedLine): boolean {
  return !!line.Item?.ProgressTracking || minutesLeft(line) > 0;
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
  const units = unitsLeft(line);
  return units ? workOnLine(line) / units : 0;
}

/** The percentage of a sale's work that is done; a line weighs as much as its turnaround time. */
export function averageProcessed(allLines: readonly TrackedLine[]): number {
  const lines = allLines.filter(unitsLeft);
  const totalMinutes = sumOf(lines, minutesLeft);
  const weight = (line: TrackedLine) => (totalMinutes && minutesLeft(line) ? minutesLeft(line) / totalMinutes : 1);

  const tracked = lines.filter((line) => line.Item?.ProgressTracking);
  const work = sumOf(tracked, (line) => weight(line) * unitsLeft(line) * 100);
  const done = sumOf(tracked, (line) => weight(line) * workOnLine(line));
  const ratio = work ? done / work : 0;
  return Math.round((ratio + Number.EPSILON) * 100 * 100) / 100;
}

/** Units that were handed over and are no longer on the order do not stand for others. */
export function unitsCollected(line: TrackedLine): number {
  const collected = new Set(line.Collections?.map(({ Id }) => Id));
  return collected.size && unitsOf(line).filter((unit) => collected.has(unit)).length;
}

/** The lines whose units have to be handed over one by one. Those of the others do not stand for them. */
function collectable(lines: readonly TrackedLine[]): TrackedLine[] {
  return lines.filter(({ Item, IsGrouped }) => Item?.CollectionTracking && !IsGrouped);
}

export function collectedCount(lines: readonly TrackedLine[]): number {
  return sumOf(collectable(lines), unitsCollected);
}

export function unitsToCollect(lines: readonly TrackedLine[]): number {
  return sumOf(collectable(lines), unitsLeft);
}
