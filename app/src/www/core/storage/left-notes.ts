import { inject } from '@angular/core';
import type { LocalKey } from '../databases/local-key';
import { SESSION_DATABASE } from '../databases/schemas';
import { LogProvider } from '../log/log-provider';
import { StateProvider } from '../state/state-provider';
import { newGuid } from '../utilities/guid';
import { claim, hold, isHeldHere, release } from './window-claims';

export type Note<Value> = Value & { id: string; storeId?: string };

/**
 * Notes of what this window is doing, kept on the device. One that no living window answers for is found by the next:
 * its window has died, or its log-in has ended. Make it in a field.
 */
export class LeftNotes<Value extends object> {
  readonly #log = inject(LogProvider);
  readonly #state = inject(StateProvider);
  readonly #table = inject(SESSION_DATABASE).Local;

  constructor(private readonly key: LocalKey) {}

  /** It is on the disk when this settles. Trouble with the disk never stops the work. */
  async leave(value: Value): Promise<Note<Value>> {
    const note = { ...value, id: newGuid(), storeId: this.#state.Store?.StoreId };
    await hold(note.id);
    await this.#change((notes) => [...notes, note]);
    return note;
  }

  async update(old: Note<Value>, changes: Partial<Value>): Promise<Note<Value>> {
    const updated = { ...old, ...changes };
    await this.#change((notes) => notes.map((note) => (note.id === old.id ? updated : note)));
    return updated;
  }

  async drop({ id }: Note<Value>): Promise<void> {
    await this.#change((notes) => notes.filter((note) => note.id !== id));
    this.letGo({ id });
  }

  /** Leaves it to whoever looks next. */
  letGo({ id }: { id: string }): void {
    release(id);
  }

  /** Whether a living window, this or another, is doing what one of the store's notes says. */
  async isUnderWay(): Promise<boolean> {
    for (const { id, storeId } of await this.#read()) {
      if (storeId !== this.#state.Store?.StoreId) continue;
      if (!(await this.#take(id))) return true;
      this.letGo({ id });
    }
    return false;
  }

  /** The store's notes that were left, one after the other. Each is this window's until it is dropped or let go. */
  async *takeOver(): AsyncGenerator<Note<Value>> {
    for (const { id, storeId } of await this.#read()) {
      if (storeId !== this.#state.Store?.StoreId || !(await this.#take(id))) continue;
      // Its window may have finished in the meantime.
      const left = (await this.#read()).find((note) => note.id === id);
      if (left) yield left;
      else this.letGo({ id });
    }
  }

  /** False also for what this window answers for, whichever instance has left or taken over the note. */
  async #take(id: string): Promise<boolean> {
    return !isHeldHere(id) && claim(id);
  }

  async #read(): Promise<Note<Value>[]> {
    return ((await this.#table.get(this.key))?.Value as Note<Value>[] | undefined) ?? [];
  }

  async #change(edit: (notes: Note<Value>[]) => Note<Value>[]): Promise<void> {
    const write = async () => this.#table.put({ Key: this.key, Value: edit(await this.#read()) });
    await this.#table.db.transaction('rw', this.#table, write).catch((error: unknown) => this.#log.handleError(error));
  }
}
