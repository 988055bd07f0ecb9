/** Adds a bundle's lines, each of its groups in one block at the end of the sale. A group of one line is no group. */
export function addBundle<Line extends { GroupId: number }>(lines: readonly Line[], add: (line: Line) => void): void {
  for (const line of lines) {
    if (lines.filter(({ GroupId }) => GroupId === line.GroupId).length === 1) line.GroupId = 0;
  }
  lines.forEach(add);
}
