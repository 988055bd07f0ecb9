import type { Mark } from './reply-scanner';

/** Parses JSON chunk by chunk, as `ReplyScanner` has marked it. */
export class ReplyReader {
  readonly #decoder = new TextDecoder();
  readonly #lists: unknown[][] = [];
  /** The reply without the rows. In their place, each list holds its number. */
  #frame = '';
  #text = '';

  read(chunk: Uint8Array, marks: readonly Mark[]): void {
    let start = 0;
    const readTo = (end: number) => {
      this.#text += this.#decoder.decode(chunk.subarray(start, end), { stream: true });
      start = end;
    };
    for (const [at, what] of marks) {
      readTo(at);
      if (what === 'begin') this.#beginList();
      else this.#parseRows();
      if (what === 'rows') start++;
    }
    readTo(chunk.length);
  }

  /** The whole reply; null for an empty one. */
  end(): unknown {
    const reply = JSON.parse(this.#frame + this.#text + this.#decoder.decode() || 'null') as unknown;
    const listAt = (place: unknown) => (Array.isArray(place) ? this.#lists[place[0] as number] : place);
    if (typeof reply !== 'object' || !reply || Array.isArray(reply)) return listAt(reply);
    return Object.fromEntries(Object.entries(reply).map(([key, value]) => [key, listAt(value)]));
  }

  #beginList(): void {
    this.#frame += `${this.#text}${this.#lists.length}`;
    this.#lists.push([]);
    this.#text = '';
  }

  #parseRows(): void {
    const list = this.#lists.at(-1);
    for (const row of JSON.parse(`[${this.#text}]`) as unknown[]) list?.push(row);
    this.#text = '';
  }
}
