/** Parses what `ReplySplitter` has cut up. */
export class ReplyJoiner {
  readonly #lists: unknown[][] = [];

  addRows(list: number, rows: string): void {
    const all = (this.#lists[list] ??= []);
    for (const row of JSON.parse(`[${rows}]`) as unknown[]) all.push(row);
  }

  /** The whole reply; null for an empty one. */
  end(frame: string): unknown {
    const reply = JSON.parse(frame || 'null') as unknown;
    const listAt = (place: unknown) => (Array.isArray(place) ? this.#lists[place[0] as number] : place);
    if (typeof reply !== 'object' || !reply || Array.isArray(reply)) return listAt(reply);
    return Object.fromEntries(Object.entries(reply).map(([key, value]) => [key, listAt(value)]));
  }
}
