import { Readable } from 'node:stream';

/** Texts of 128 kB and more take a hundred times as long to allocate. */
const PIECE_LENGTH = 60_000;

/** A list whose records are JSON texts. They are read while they are sent, since together they may be tens of megabytes. */
export class JsonRows {
  /** With a `field`, the list is that one of a record, before the `others`. */
  constructor(
    private readonly rows: Iterable<string>,
    private readonly record?: { field: string; others: Record<string, unknown> },
  ) {}

  stream(): Readable {
    return Readable.from(this.#pieces(), { objectMode: false, highWaterMark: 10 * PIECE_LENGTH });
  }

  *#pieces(): Generator<string> {
    const { field, others } = this.record ?? {};
    let piece = field ? `{${JSON.stringify(field)}:[` : '[';
    let separator = '';
    for (const row of this.rows) {
      piece += separator + row;
      separator = ',';
      if (piece.length < PIECE_LENGTH) continue;
      yield piece;
      piece = '';
    }
    yield `${piece}]`;
    for (const [name, value] of Object.entries(others ?? {})) yield `,${JSON.stringify(name)}:${JSON.stringify(value)}`;
    if (field) yield '}';
  }
}
