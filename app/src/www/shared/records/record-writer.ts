import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import type { Row } from '@core/storage/row';
import { errorMessage } from '@core/utilities/error-message';
import { newGuid } from '@core/utilities/guid';
import { isSame, merge } from '@core/utilities/merge';
import type { Entity } from '@model/entity';
import { firstValueFrom, type Observable } from 'rxjs';
import { sameId } from './same-id';
import { type Fields, fieldsOf, keyNameOf, keyOf, StoredRecords } from './stored-records';

export const NOT_SAVED = 'Could not save. Please check the connection and try again.';
export const NOT_DELETED = 'Could not delete. Please check the connection and try again.';
const GONE = 'This was deleted on another device, and cannot be saved.';

/** A save that got no reply: what the user had edited, and what was made of it and sent. */
interface Attempt {
  edited: Fields;
  sent: Fields;
}

/** The versions of a record that a save joins. */
interface Edit {
  /** None for a new record. */
  opened?: Fields;
  attempt?: Attempt;
  edited: Fields;
  stored: Fields;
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
  /** Asked first. `text` is HTML: pass names through `escapeHtml`. */
  confirm?: { title: string; text: string; yes: string; no?: string };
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
  readonly #underWay = new Map<string, Promise<unknown>>();

  /** A copy to edit and to save. A record that was never opened is saved as a new one. */
  open<T extends Entity>(record: T): T {
    const copy = record.remade(fieldsOf(record));
    this.#opened.set(copy, writtenFieldsOf(copy));
    return copy;
  }

  /** The same edit with these changes, as another copy, which a signal can publish. With another key it is a new record. */
  edit<T extends Entity>(copy: T, changes: Partial<T>): T {
    const next = withChanges(copy, changes);
    const opened = this.#opened.get(copy);
    if (opened && keyOf(next) === keyOf(copy)) this.#opened.set(next, opened);
    return next;
  }

  /**
   * The copy to go on with once the record has changed: as it is now, with what has been edited in the old copy since.
   * The old copy stays when it shows just that, so that nobody loses the cursor.
   */
  reopen<T extends Entity>(copy: T, record: T): T {
    const stored = writtenFieldsOf(record.remade(fieldsOf(record)));
    const edited = writtenFieldsOf(copy);
    const merged = merge({ opened: this.#opened.get(copy) ?? edited, edited, stored });
    const next = isSame(merged, edited) ? copy : copy.remade(merged);
    this.#opened.set(next, stored);
    return next;
  }

  /** As `reopen`, for a form that holds on to the copy. */
  refresh<T extends Entity>(copy: T, record: T): void {
    const next = this.reopen(copy, record);
    const stored = this.#opened.get(next);
    if (stored) this.#opened.set(Object.assign(copy, next), stored);
  }

  /** Nothing when it was not saved, which the user has then been told. */
  async save<T extends Entity>(edited: T, options: SaveOptions<T> = {}): Promise<Saved<T> | undefined> {
    giveKey(edited);
    const key = keyOf(edited);
    const earlier = this.#underWay.get(key) ?? Promise.resolve();
    const save = this.#busy.during(earlier.catch(() => undefined).then(() => this.#save(edited, options)));
    this.#underWay.set(key, save);
    return save.finally(() => this.#underWay.get(key) === save && this.#underWay.delete(key));
  }

  async #save<T extends Entity>(copy: T, options: SaveOptions<T>): Promise<Saved<T> | undefined> {
    const { changes, failed = NOT_SAVED, send, keep } = options;
    const list = this.#listOf(copy);
    const typed = writtenFieldsOf(copy);
    const edited = changes ? writtenFieldsOf(withChanges(copy, changes)) : typed;
    const opened = this.#opened.get(copy);
    const attempt = this.#unconfirmed.get(keyOf(copy));
    const stored = opened || attempt ? await this.#stored.find(copy) : undefined;
    if (stored === null) return this.#fail(failed);
    if (!stored && opened) {
      removeFrom(list, copy);
      return this.#fail(GONE);
    }

    const { Revision } = stored ?? copy;
    const merged = stored ? this.#merged(copy, { opened, attempt, edited, stored }) : edited;
    const draft = copy.remade({ ...merged, Revision });
    // It makes the call a POST or a PUT; a PUT finds its row by the key in the body.
    draft.Id = stored ? draft.Id || 1 : 0;
    const reply = await this.send(() => (send ? send(draft) : draft.save(true)), failed);
    if (!reply) {
      this.#unconfirmed.set(keyOf(copy), { edited, sent: fieldsOf(draft) });
      return undefined;
    }
    this.#unconfirmed.delete(keyOf(copy));
    this.#opened.set(copy, typed);
    return { record: keep ? keep(reply) : putInto(list, draft.remade(reply)), isNew: !opened };
  }

  /** What was edited, over the stored record. What was not goes back as it came, and not as today's models write it. */
  #merged(copy: Entity, { attempt, opened = attempt?.edited, edited, stored }: Edit): Fields {
    const own = fieldsOf(stored);
    const now = writtenFieldsOf(copy.remade(own));
    // A save without a reply may have arrived. Then a field was changed only if it differs from what was edited then.
    const arrived = Object.entries(attempt?.edited ?? {}).filter(([name]) => isSame(now[name], attempt?.sent[name]));
    const before: Fields = { ...opened, ...Object.fromEntries(arrived) };
    const merged = { ...merge<Fields>({ opened: before, edited, stored: now }) };
    const isEdited = (name: string) => !isSame(before[name], edited[name]);
    const chosen = copy.inseparable.filter((names) => names.some(isEdited)).flat();
    for (const name of chosen) merged[name] = edited[name];
    const untouched = Object.entries(own).filter(([name]) => merged[name] === now[name]);
    return { ...merged, ...Object.fromEntries(untouched) };
  }

  /** Captured when a save begins: the user may have switched store by the time of the reply. */
  #listOf<T extends Entity>({ Controller }: T): T[] {
    const lists = { ...this.#state.Store, ...this.#state.Company } as unknown as Partial<Record<string, T[]>>;
    return lists[Controller] ?? [];
  }

  /** Tells whether the record is gone, from the back-end and from the list. */
  async delete<T extends Entity>(record: T, list: T[], options: DeleteOptions = {}): Promise<boolean> {
    const { confirm, failed = NOT_DELETED, refused = 'This is in use and cannot be deleted.' } = options;
    if (confirm && !(await this.confirm(confirm))) return false;

    const reply = await this.#busy.during(record.delete(keyOf(record)));
    if (!reply) {
      const unanswered = this.#connection.IsOnline ? failed : NOT_DELETED;
      this.#toasts.toastError(reply === false ? refused : unanswered);
      return false;
    }
    removeFrom(list, record);
    return true;
  }

  /** Runs a call that changes something. Null when it failed, which the user has then been told. */
  async send<Reply>(save: () => Observable<Reply | null>, failed = NOT_SAVED): Promise<Reply | null> {
    try {
      // Offline, a save would be queued, and nothing ever pushes these tables.
      const reply = this.#connection.IsOnline ? await this.#busy.during(save()) : null;
      if (!reply) this.#toasts.toastError(failed);
      return reply;
    } catch (refusal) {
      this.#toasts.toastError(errorMessage(refusal));
      return null;
    }
  }

  confirm({ title, text, yes, no = 'Cancel' }: NonNullable<DeleteOptions['confirm']>): Promise<boolean | undefined> {
    return firstValueFrom(this.#dialogs.showYesNo(title, text, yes, no));
  }

  #fail(message: string): undefined {
    this.#toasts.toastError(message);
  }
}

/** By its key the back-end knows a new record that is sent again after a lost reply. */
export function giveKey(record: Entity): void {
  if (!keyOf(record)) Reflect.set(record, keyNameOf(record), newGuid());
}

function indexIn(list: readonly Entity[], record: Entity): number {
  const key = keyOf(record);
  return list.findIndex((entry) => sameId(keyOf(entry), key));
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

/** A change may be to a text or to its parsed part. */
function withChanges<T extends Entity>(copy: T, changes: Partial<T>): T {
  return Object.assign(copy.remade({ ...writtenFieldsOf(copy), ...changes }), changes);
}

/** Its own fields, with what was edited in the parsed parts of its texts. */
export function writtenFieldsOf(record: Entity): Fields {
  record.writeTexts();
  return fieldsOf(record);
}
