interface GroupedLine {
  GroupId: number;
}

interface NumberedSale {
  LastGroupId: number;
  TransactionDetails: readonly GroupedLine[];
}

/** New groups are numbered above this, so that no two groups of a sale share a number. */
export function highestGroupId(sale: NumberedSale, added: readonly GroupedLine[] = []): number {
  const lines = [...sale.TransactionDetails, ...added];
  return Math.max(sale.LastGroupId || 0, ...lines.map(({ GroupId }) => GroupId || 0));
}

/** Renumbers a bundle's groups, in order of appearance, above both `base` and their own numbers. */
export function remapGroupIds<Line extends GroupedLine>(lines: readonly Line[], base: number): Line[] {
  const stored = [...new Set(lines.map(({ GroupId }) => GroupId).filter((id) => id > 0))];
  const top = Math.max(base, ...stored);
  return lines.map((line) => (line.GroupId > 0 ? { ...line, GroupId: top + 1 + stored.indexOf(line.GroupId) } : line));
}
