/**
 * Adds a bundle's lines so that each of its groups lands in one block at the end of the sale. A head goes in without
 * its group number and gets it back with its first member, so a group of one line ends up as no group.
 */
export function addBundle<Line extends { GroupId: number }>(lines: readonly Line[], add: (line: Line) => void): void {
  let group: { id: number; head: Line } | undefined;
  for (const line of lines) {
    if (line.GroupId === group?.id) {
      group.head.GroupId = group.id;
    } else if (line.GroupId) {
      group = { id: line.GroupId, head: line };
      line.GroupId = 0;
    }
    add(line);
  }
}
