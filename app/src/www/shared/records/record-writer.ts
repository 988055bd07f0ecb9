import { inject, Injectable, isSignal, type WritableSignal } from '@angular/core';
import { DialogProvider, type Question } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import type { Row } from '@core/storage/row';
import { errorMessage } from '@core/utilities/error-message';
import { newGuid } from '@core/utilities/guid';
import { merge, saysTheSame } from '@core/utilities/merge';
import type { Entity } from '@model/entity';
import type { Observable } from 'rxjs';
import {
  type Attempt,
  type Fields,
  fieldsOf,
  isSameRecord,
  keyNameOf,
  keyOf,
  mergedFields,
  withChanges,
  writtenFieldsOf,
} from './record-fields';
import { StoredRecords } from './stored-records';

export const NOT_SAVED = 'Could not save. Please check the connection and try again.';
export const NOT_DELETED = 'Could not delete. Please check the connection and try again.';
const GONE = 'This was deleted on another device, and cannot be saved.';

interface UnderWay {
  edited: Fields;
  done: Promise<unknown>;
}

export interface SaveOptions<T> {
  /** Saved with what was edited. The edited copy has them only once they are stored. */
  changes?: Partial<T>;
  /** Shown when there is no answer. */
  failed?: string;
  /** For a record that does not travel by its own `save`. */
  send?: (record: T) => Observable<Row<T> | null>;
  /** For a record that is no entry of the store's or the company's lists: renews the state's copies, and gives one. */
  keep?: (row: Row<T>) => T;
}

export interface Saved<T> {
  /** The state's own record. */
  record: T;
  isNew: boolean;
}

export interface DeleteOptions {
  /** Asked first. */
  confirm?: Question;
  /** Shown when the back-end answers false, which it does for a record in use. */
  refused?: string;
  /** Shown when it gives no answer. */
  failed?: string;
}

/**
 * The one way to change a record that is not a sale or a contact. Every device holds copies, so a save sends what was
 * edited since `open`, laid over the record as it is stored now. The state changes only once the back-end has agreed, and
 * every failure is shown here, so a caller handles nothing but success.
 */
@Injectable({ providedIn: 'root' })
export class RecordWriter {
  readonly #busy = inject(Busy);
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #dialogs = inject(DialogProvider);
  readonly #state = inject(StateProvider);
  readonly #stored = inject(StoredRecords);
  readonly #toasts = inject(ToastProvider);
  /** What each copy was like when it was opened, or when it was last saved. */
  readonly #opened = new WeakMap<Entity, Fields>();
  /** What may have been stored although there was no reply, by the records' keys. */
  readonly #unconfirmed = new Map<string, Attempt>();
  /** The last save of each record. One that began before it ended would take our own change for another device's. */
  readonly #underWay = new Map<string, UnderWay>();

  /**
   * A copy to edit and to save. A record that was never opened is saved as a new one. Once the record has changed, `shown` is
   * the copy that the user has edited since: it stays when it shows just that, so that nobody loses the cursor, and when it
   * is of another record.
   */
  open<T extends Entity>(record: T, shown?: T): T {
    if (shown && !isSameRecord(shown, record)) return shown;
    const copy = record.remade(fieldsOf(record));
    const stored = writtenFieldsOf(copy);
    const next = shown ? this.#joined(shown, stored) : copy;
    this.#opened.set(next, stored);
    return next;
  }

  /** The same edit with these changes, as another copy, which a signal can publish. With another key it is a new record. */
  edit<T extends Entity>(copy: T, changes: Partial<T>): T {
    const next = withChanges(copy, changes);
    const opened = this.#opened.get(copy);
    if (opened && keyOf(next) === keyOf(copy)) this.#opened.set(next, opened);
    return next;
  }

  /** Shows a field of an open copy as it is stored now, unless it has been edited. Tells whether the back-end has answered. */
  async catchUp<T extends Entity>(copy: T, field: keyof T & string): Promise<boolean> {
    const opened = this.#opened.get(copy);
    const stored = opened && (await this.#stored.find(copy));
    // A save that has begun meanwhile brings its own.
    const isCurrent = this.#opened.get(copy) === opened && !this.#underWay.has(keyOf(copy));
    if (stored && isCurrent && saysTheSame(copy[field], opened[field], copy, field)) {
      copy[field] = stored[field] as T[typeof field];
      this.#opened.set(copy, { ...opened, [field]: stored[field] });
      // A page renews its copy from the state's record, and what is typed next is counted from the number there.
      const held = this.#listOf(copy).find((record) => isSameRecord(record, copy));
      if (held) held[field] = copy[field];
    }
    return stored !== null;
  }

  #joined<T extends Entity>(shown: T, stored: Fields): T {
    const edited = writtenFieldsOf(shown);
    const merged = merge({ opened: this.#opened.get(shown) ?? edited, edited, stored }, shown);
    return saysTheSame(merged, edited, shown) ? shown : shown.remade(merged);
  }

  /**
   * Nothing when it was not saved, which the user has then been told. Given the signal of the copy that a page shows, the
   * page goes on with that as it is stored then, and as it was edited during the save.
   */
  async save<T extends Entity>(
    shown: T | WritableSignal<T | undefined>,
    options: SaveOptions<T> = {},
  ): Promise<Saved<T> | undefined> {
    if (!isSignal(shown)) return this.#saveInTurn(shown, options);
    const copy = shown();
    const saved = copy && (await this.#saveInTurn(copy, options));
    if (saved) shown.update((now) => now && this.open(saved.record, now));
    return saved;
  }

  async #saveInTurn<T extends Entity>(copy: T, options: SaveOptions<T>): Promise<Saved<T> | undefined> {
    // By its key the back-end knows a new record that is sent again after a lost reply.
    if (!keyOf(copy)) Reflect.set(copy, keyNameOf(copy), newGuid());
    const key = keyOf(copy);
    const typed = writtenFieldsOf(copy);
    const edited = options.changes ? writtenFieldsOf(withChanges(copy, options.changes)) : typed;
    const earlier = this.#underWay.get(key);
    // The second tap of a double tap saves nothing, but what was edited since the first does not get lost.
    if (earlier && saysTheSame(earlier.edited, edited, copy)) return undefined;

    const save = async () => {
      await earlier?.done.catch(() => undefined);
      return this.#saveMerged(copy, typed, edited, options);
    };
    const done = this.#busy.during(save());
    this.#underWay.set(key, { edited, done });
    return done.finally(() => this.#underWay.get(key)?.done === done && this.#underWay.delete(key));
  }

  async #saveMerged<T extends Entity>(
    copy: T,
    typed: Fields,
    edited: Fields,
    { failed = NOT_SAVED, send, keep }: SaveOptions<T>,
  ): Promise<Saved<T> | undefined> {
    const list = this.#listOf(copy);
    const opened = this.#opened.get(copy);
    const attempt = this.#unconfirmed.get(keyOf(copy));
    const stored = opened || attempt ? await this.#stored.find(copy) : undefined;
    if (stored === null) return this.#fail(failed);
    if (!stored && opened) {
      removeFrom(list, copy);
      return this.#fail(GONE);
    }

    const { Revision } = stored ?? copy;
    const merged = stored ? mergedFields(copy, { opened, attempt, edited, stored }) : edited;
    const draft = copy.remade({ ...merged, Revision });
    // It makes the call a POST or a PUT; a PUT finds its row by the key in the body.
    draft.Id = stored ? draft.Id || 1 : 0;
    const reply = await this.#send(send ? send(draft) : draft.save(true), failed);
    if (!reply) {
      this.#unconfirmed.set(keyOf(copy), { edited, sent: fieldsOf(draft) });
      return undefined;
    }
    this.#unconfirmed.delete(keyOf(copy));
    this.#opened.set(copy, typed);
    return { record: keep ? keep(reply) : putInto(list, draft.remade(reply)), isNew: !opened };
  }

  /** Captured when a save begins: the user may have switched store by the time of the reply. */
  #listOf<T extends Entity>({ Controller }: T): T[] {
    const lists = { ...this.#state.Store, ...this.#state.Company } as unknown as Partial<Record<string, T[]>>;
    return lists[Controller] ?? [];
  }

  /** Tells whether the record is gone, from the back-end and from the list. */
  async delete(record: Entity, options: DeleteOptions = {}): Promise<boolean> {
    const { confirm, failed = NOT_DELETED, refused = 'This is in use and cannot be deleted.' } = options;
    if (confirm && !(await this.#dialogs.confirm(confirm))) return false;
    const list = this.#listOf(record);

    const reply = await this.#busy.during(record.delete(keyOf(record)));
    if (!reply) {
      const unanswered = this.#connection.IsOnline ? failed : NOT_DELETED;
      this.#toasts.toastError(reply === false ? refused : unanswered);
      return false;
    }
    removeFrom(list, record);
    return true;
  }

  async #send<Reply>(save: Observable<Reply | null>, failed: string): Promise<Reply | null> {
    try {
      const reply = await this.#busy.during(save);
      if (!reply) this.#toasts.toastError(failed);
      return reply;
    } catch (refusal) {
      this.#toasts.toastError(errorMessage(refusal));
      return null;
    }
  }

  #fail(message: string): undefined {
    this.#toasts.toastError(message);
  }
}

function indexIn(list: readonly Entity[], record: Entity): number {
  return list.findIndex((entry) => isSameRecord(entry, record));
}

function removeFrom(list: Entity[], record: Entity): void {
  const position = indexIn(list, record);
  if (position >= 0) list.splice(position, 1);
}

/** Changed in place, because others hold the list and its entries. */
function putInto<T extends Entity>(list: T[], stored: T): T {
  const position = indexIn(list, stored);
  if (position < 0) list.push(stored);
  return position < 0 ? stored : Object.assign(list[position], stored);
}
