export const NEWLINE = '\r\n';

/** One print line: the left text, then the right text ending at the width, on the last line. */
export function leftAlignRightAlign(left: string, right: string, width: number, truncate = false): string {
  const lastLine = left.slice(left.lastIndexOf('\n') + 1);
  // The printer wraps a long line, so only what spills into its last row takes up room.
  const usedColumns = lastLine ? ((lastLine.length - 1) % width) + 1 : 0;
  const line = left + right.padStart(width - usedColumns);
  return truncate ? line.slice(0, width) : line;
}

/** As `leftAlignRightAlign`, but an amount that does not fit has a row of its own. Paper would cut it in two. */
export function rowWithAmount(left: string, amount: string, width: number): string {
  const row = leftAlignRightAlign(left, amount, width);
  const fits = leftAlignRightAlign(left, '', width).length >= row.length;
  return fits ? row : left + NEWLINE + amount.padStart(width);
}

/** The text in lines of at most `width` characters, each followed by a line feed. */
export function wordWrap(text: string, width: number): string {
  let wrapped = '';
  let rest = text;
  while (width > 0 && rest.length > width) {
    const lastBlank = rest.slice(0, width).search(/\s\S*$/);
    wrapped += rest.slice(0, lastBlank < 0 ? width : lastBlank) + '\n';
    rest = rest.slice(lastBlank < 0 ? width : lastBlank + 1);
  }
  return wrapped + rest + '\n';
}
