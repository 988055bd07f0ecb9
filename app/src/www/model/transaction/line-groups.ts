import { numeric, sumOf } from './line-amounts';

interface GroupedLine {
  /** 0 for a line of no group. */
  GroupId: number;
  CategoryId?: string | null;
  Quantity?: number;
  Item?: { IsAddOn?: boolean; Pieces?: number } | null;
}

/** The lines of the line's group in the sale's order, or the line alone when it has no group. */
export function groupOf<Line extends GroupedLine>(lines: readonly Line[], line: Line): Line[] {
  return line.GroupId ? lines.filter((other) => other.GroupId === line.GroupId) : [line];
}

/** A new line goes behind the lines of its group, or else at the end. */
export function insertionIndex(lines: readonly GroupedLine[], { GroupId }: GroupedLine): number {
  const first = GroupId ? lines.findIndex((line) => line.GroupId === GroupId) : -1;
  if (first < 0) return lines.length;
  const next = lines.findIndex((line, index) => index > first && line.GroupId !== GroupId);
  return next < 0 ? lines.length : next;
}

/** Add-ons cannot stand alone, so they leave with the last item of their group. */
export function withoutLine<Line extends GroupedLine>(lines: readonly Line[], line: Line): Line[] {
  const rest = lines.filter((other) => other !== line);
  const group = line.GroupId ? groupOf(rest, line) : [];
  const onlyAddOns = group.every((member) => member.Item?.IsAddOn);
  return onlyAddOns ? rest.filter((other) => !group.includes(other)) : rest;
}

/** Whether the line is an add-on or comes after the head of its group. */
export function followsHead(lines: readonly GroupedLine[], line: GroupedLine): boolean {
  return !!line.Item?.IsAddOn || groupOf(lines, line).find((other) => !other.Item?.IsAddOn) !== line;
}

/** The items of those categories (none: of all), each group counted once by its first such line. */
function countedLines(lines: readonly GroupedLine[], categoryIds: readonly string[]) {
  const items = lines.filter(
    (line) => !line.Item?.IsAddOn && (!categoryIds.length || categoryIds.includes(line.CategoryId ?? '')),
  );
  return items.filter((line) => groupOf(items, line)[0] === line);
}

export function categoryPieces(lines: readonly GroupedLine[], categoryIds: readonly string[]) {
  return sumOf(countedLines(lines, categoryIds), (line) => numeric(line.Quantity) * (line.Item?.Pieces ?? 1));
}

export function categoryQuantity(lines: readonly GroupedLine[], categoryIds: readonly string[]) {
  return sumOf(countedLines(lines, categoryIds), (line) => line.Quantity);
}
