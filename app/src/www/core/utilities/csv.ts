/** The rows of a CSV text. Line breaks may be CR LF, LF or CR, also mixed within one file. */
export function parseCsv(text: string, delimiter = ','): string[][] {
  const separator = delimiter.replace(/[\\^$.*+?()[\]{}|-]/g, '\\$&');
  const cells = new RegExp(`(?:"([^"]*(?:""[^"]*)*)")?([^${separator}\\r\\n]*)(${separator}|\\r\\n|\\n|\\r|$)`, 'g');

  const rows: string[][] = [];
  let row: string[] = [];
  for (const [, quoted = '', bare = '', ending] of text.matchAll(cells)) {
    row.push(quoted.replaceAll('""', '"') + bare);
    if (ending === delimiter) continue;
    // A final line break closes the last row; it does not start another.
    const isAfterLastRow = !ending && rows.length > 0 && row.length === 1 && row[0] === '';
    if (!isAfterLastRow) rows.push(row);
    if (!ending) break;
    row = [];
  }
  return rows;
}

/** The records of a CSV text with a heading row, as JSON with one record on each line. */
export function csvToJson(text: string): string {
  const [headings = [], ...rows] = parseCsv(text);
  const records = rows.map((cells) =>
    Object.fromEntries(headings.slice(0, cells.length).map((name, index) => [name, cells[index]])),
  );
  return `[${records.map((record) => JSON.stringify(record)).join(',\r\n')}]`;
}
