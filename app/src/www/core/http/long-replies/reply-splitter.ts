const [QUOTE, BACKSLASH, COMMA] = [0x22, 0x5c, 0x2c];
const [LIST_OPENS, LIST_CLOSES, RECORD_OPENS, RECORD_CLOSES] = [0x5b, 0x5d, 0x7b, 0x7d];

/** Takes the text of whole rows, with commas between them, and the number of the list that they belong to. */
export type RowsSink = (list: number, rows: string) => void;

/** Cuts JSON into the rows of its outermost lists, while it arrives, and the frame around them. */
export class ReplySplitter {
  readonly #decoder = new TextDecoder();
  /** Where a list was, it holds the list's number. */
  #frame = '';
  #text = '';
  #lists = 0;
  #depth = 0;
  /** The depth of the rows, while in a list. */
  #rowDepth?: number;
  #isInString = false;
  #isEscaped = false;

  constructor(private readonly found: RowsSink) {}

  read(chunk: Uint8Array): void {
    let start = 0;
    let lastRowEnd = 0;
    const readTo = (end: number) => {
      this.#text += this.#decoder.decode(chunk.subarray(start, end), { stream: true });
      start = end;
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
        if (this.#depth === this.#rowDepth) lastRowEnd = at;
      } else if (byte === LIST_OPENS || byte === RECORD_OPENS) {
        const isOutermostList = byte === LIST_OPENS && this.#depth < 2 && !this.#rowDepth;
        this.#depth++;
        if (!isOutermostList) continue;
        readTo(at + 1);
        this.#frame += `${this.#text}${this.#lists++}`;
        this.#text = '';
        this.#rowDepth = this.#depth;
      } else if (byte === LIST_CLOSES || byte === RECORD_CLOSES) {
        if (this.#depth-- !== this.#rowDepth) continue;
        readTo(at);
        this.#passOn();
        this.#rowDepth = undefined;
      }
    }
    if (this.#rowDepth && lastRowEnd > start) {
      readTo(lastRowEnd);
      this.#passOn();
      start++;
    }
    readTo(chunk.length);
  }

  /** The frame; an empty text for an empty reply. */
  end(): string {
    return this.#frame + this.#text + this.#decoder.decode();
  }

  #passOn(): void {
    this.found(this.#lists - 1, this.#text);
    this.#text = '';
  }
}
