import { signal } from '@angular/core';
import { Entity } from '../entity';
import { entryError, type EntryFieldType } from './entry-rules';

/** One input field of the kiosk. */
export class EntryField extends Entity {
  declare type: EntryFieldType;
  /** The label, also used in messages. */
  declare placeholder: string;
  /** The customer field that receives the value. */
  declare matchingFieldName: string;
  required = false;
  /** 0 for no limit, as for `maxLength`. */
  minLength = 0;
  maxLength = 0;
  capitalizeFirst = false;
  /** What the store has stored for a known customer. It is not judged again. */
  known?: string;

  readonly #text = signal<string | undefined>(undefined);
  readonly #focused = signal(false);
  readonly #error = signal<string | undefined>(undefined);

  get text(): string | undefined {
    return this.#text();
  }

  set text(text: string | undefined) {
    this.#text.set(text);
  }

  get focused(): boolean {
    return this.#focused();
  }

  set focused(focused: boolean) {
    this.#focused.set(focused);
  }

  get error(): string | undefined {
    return this.#error();
  }

  set error(error: string | undefined) {
    this.#error.set(error);
  }

  /** The first error message, or empty text. */
  validate(): string {
    return entryError(this.text ?? '', this);
  }

  toJSON(): object {
    return { ...this, text: this.text, focused: this.focused, error: this.error };
  }
}
