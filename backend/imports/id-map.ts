import { z } from 'zod';
import { type Fields, GUIDS, isKey, parseList } from '../storage/fields';

/** Texts that are followed where they can be, and otherwise kept: a template may show any picture by its address. */
const KEPT_WHOLE = ['Template', 'Bundle', 'Name', 'Description', 'SKU', 'ImageData'];

/** What each id of a source store stands for in the store that copies it. */
export class IdMap extends Map<unknown, string> {
  /** Whether the value names nothing that was left behind. */
  covers(value: unknown): boolean {
    return (JSON.stringify(value).match(GUIDS) ?? []).every((id) => !isKey(id) || this.has(id));
  }

  /** The record with the new ids. A list loses the entries that name something left behind; any other such field is cleared. */
  translate(record: Fields): Fields {
    return Object.fromEntries(
      Object.entries(record).map(([field, value]) => {
        if (typeof value !== 'string') return [field, value];
        const kept = KEPT_WHOLE.includes(field) || this.covers(value) ? value : this.#coveredPart(value);
        return [field, kept?.replace(GUIDS, (id) => this.get(id) ?? id) ?? null];
      }),
    );
  }

  #coveredPart(text: string): string | undefined {
    if (!text.startsWith('[')) return undefined;
    return JSON.stringify(parseList(text, z.unknown()).filter((entry) => this.covers(entry)));
  }
}
