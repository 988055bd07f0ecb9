const [QUOTE, BACKSLASH, COMMA] = [0x22, 0x5c, 0x2c];
const [LIST_OPENS, LIST_CLOSES, RECORD_OPENS, RECORD_CLOSES] = [0x5b, 0x5d, 0x7b, 0x7d];

/** Browsers take a hundred times as long to allocate texts of 128 kB and more. */
const PIECE_BYTES = 48 * 1024;

/** A place in a chunk: a list begins or ends there, or whole rows end there and a comma follows. */
export type Mark = [at: number, what: 'begin' | 'rows' | 'end'];

/** Finds the rows of the outermost lists of a JSON text, chunk by chunk. */
export class ReplyScanner {
  #depth = 0;
  /** The depth of the rows, while in a list. */
  #rowDepth?: number;
  #isInString = false;
  #isEscaped = false;
  #bytesSinceMark = 0;

  constructor(private readonly pieceBytes = PIECE_BYTES) {}

  scan(chunk: Uint8Array): Mark[] {
    const marks: Mark[] = [];
    let pieceStart = -this.#bytesSinceMark;
    const mark = (at: number, what: Mark[1]) => {
      marks.push([at, what]);
      pieceStart = at;
    };

    for (let at = 0; at < chunk.length; at++) {
      const byte = chunk[at];
      if (this.#isInString) {
        if (this.#isEscaped) this.#isEscaped = false;
        else if (byte === BACKSLASH) this.#isEscaped = true;
        else if (byte === QUOTE) this.#isInString = false;
      } else if (byte === QUOTE) {
        this.#isInString = true;
      } else if (byte === COMMA) {
        if (this.#depth === this.#rowDepth && at - pieceStart >= this.pieceBytes) mark(at, 'rows');
      } else if (byte === LIST_OPENS || byte === RECORD_OPENS) {
        const isOutermostList = byte === LIST_OPENS && this.#depth < 2 && !this.#rowDepth;
        this.#depth++;
        if (!isOutermostList) continue;
        this.#rowDepth = this.#depth;
        mark(at + 1, 'begin');
      } else if (byte === LIST_CLOSES || byte === RECORD_CLOSES) {
        if (this.#depth-- !== this.#rowDepth) continue;
        this.#rowDepth = undefined;
        mark(at, 'end');
      }
    }
    this.#bytesSinceMark = chunk.length - pieceStart;
    return marks;
  }
}
