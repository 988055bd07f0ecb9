/** Each row with the first candidate that stands for it, and then for no other. */
export function pairOff<Row, Twin = Row>(
  rows: readonly Row[],
  candidates: readonly Twin[],
  isSame: (row: Row, candidate: Twin) => boolean,
): [Row, Twin | undefined][] {
  const free = [...candidates];
  return rows.map((row) => {
    const index = free.findIndex((candidate) => isSame(row, candidate));
    return [row, index < 0 ? undefined : free.splice(index, 1)[0]];
  });
}
