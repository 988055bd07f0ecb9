import { inject, Injectable } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { LocalKey } from '../databases/local-key';
import { SESSION_DATABASE } from '../databases/schemas';
import { LogProvider } from '../log/log-provider';
import { StateProvider } from '../state/state-provider';
import { claim, hold, release } from '../storage/window-claims';
import { escapeHtml } from '../utilities/escape-html';
import { newGuid } from '../utilities/guid';
import { DialogProvider } from './dialog-provider';

export interface Warning {
  title: string;
  text: string;
}

interface Note extends Warning {
  id: string;
  storeId?: string;
}

/** Work that moves money in several steps leaves a note on the device, which is found if the window dies, or is logged out, halfway. */
@Injectable({ providedIn: 'root' })
export class InterruptedWork {
  readonly #dialogs = inject(DialogProvider);
  readonly #log = inject(LogProvider);
  readonly #state = inject(StateProvider);
  readonly #table = inject(SESSION_DATABASE).Local;
  readonly #inHand = new Set<string>();

  /** The note is on the disk before the work begins. Trouble with the note never stops the work. */
  async during<T>(warning: Warning, work: () => Promise<T>): Promise<T> {
    const note = { ...warning, id: newGuid(), storeId: this.#state.Store?.StoreId };
    this.#inHand.add(note.id);
    await hold(note.id);
    await this.#change((notes) => [...notes, note]);
    try {
      return await work();
    } finally {
      // A log-in that ends closes the work's questions unanswered: whoever logs in again must know.
      if (this.#state.Store?.StoreId === note.storeId) await this.#drop(note);
      else this.#letGo(note);
    }
  }

  /** Shows the store's notes that no living window answers for. Each stays until its message has been acknowledged. */
  async tellLeftovers(): Promise<void> {
    for (const note of await this.#read()) {
      if (note.storeId !== this.#state.Store?.StoreId || !(await this.#take(note))) continue;
      // Its window may have finished in the meantime.
      const isLeft = (await this.#read()).some(({ id }) => id === note.id);
      const isUnread = isLeft && !(await firstValueFrom(this.#dialogs.showWarning(note.title, escapeHtml(note.text))));
      if (isUnread) return this.#letGo(note);
      await this.#drop(note);
    }
  }

  async #take({ id }: Note): Promise<boolean> {
    if (this.#inHand.has(id)) return false;
    this.#inHand.add(id);
    const isFree = await claim(id);
    if (!isFree) this.#inHand.delete(id);
    return isFree;
  }

  async #drop(note: Note): Promise<void> {
    await this.#change((notes) => notes.filter(({ id }) => id !== note.id));
    this.#letGo(note);
  }

  #letGo({ id }: Note): void {
    this.#inHand.delete(id);
    release(id);
  }

  async #read(): Promise<Note[]> {
    return ((await this.#table.get(LocalKey.InterruptedWork))?.Value as Note[] | undefined) ?? [];
  }

  async #change(edit: (notes: Note[]) => Note[]): Promise<void> {
    const write = async () => this.#table.put({ Key: LocalKey.InterruptedWork, Value: edit(await this.#read()) });
    await this.#table.db.transaction('rw', this.#table, write).catch((error: unknown) => this.#log.handleError(error));
  }
}
