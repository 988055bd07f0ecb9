import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { Busy } from '@core/state/busy';
import { errorMessage } from '@core/utilities/error-message';
import { newGuid } from '@core/utilities/guid';
import { Utilities } from '@core/utilities/utilities';
import { type Entity, filled } from '@model/entity';
import { firstValueFrom, type Observable } from 'rxjs';
import { changedValues } from './later-edits';
import { sameId } from './same-id';
import { othersChanges, StoredCompany } from './stored-company';

export const NOT_SAVED = 'Could not save. Please check the connection and try again.';
export const NOT_DELETED = 'Could not delete. Please check the connection and try again.';

/** These do not come with the store, and a change of them is announced to the other tills. */
const LOADED_APART = ['Items', 'Images'];

export interface SaveOptions<T> {
  /** The list that holds records of this kind, such as `Store.Taxes`. It is changed in place. */
  list: T[];
  /** Makes an empty record of this kind. */
  create: () => T;
  /** What would be sent had nothing been edited, where that differs from the list's entry. */
  unedited?: T;
}

export interface Saved<T> {
  /** The list's entry. */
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
 * Saves and deletes records that live only on the back-end. A list changes only once the back-end
 * has agreed, and every failure is shown here, so a caller handles nothing but success.
 */
@Injectable({ providedIn: 'root' })
export class RecordWriter {
  readonly #busy = inject(Busy);
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #dialogs = inject(DialogProvider);
  readonly #stored = inject(StoredCompany);
  readonly #toasts = inject(ToastProvider);
  /** What was sent and got no reply, but may have been stored, by the records' keys. */
  readonly #unconfirmed = new Map<string, Entity>();
  /** The last save of each record. One that began before it ended would take our own change for another device's. */
  readonly #underWay = new Map<string, Promise<unknown>>();

  /** Sends `draft`, a copy that is not in the list, and puts the stored record into the list. */
  async save<T extends Entity>(draft: T, options: SaveOptions<T>): Promise<Saved<T> | undefined> {
    giveKey(draft);
    const key = keyOf(draft);
    const earlier = this.#underWay.get(key) ?? Promise.resolve();
    const save = earlier.catch(() => undefined).then(() => this.#save(draft, options));
    this.#underWay.set(key, save);
    return save.finally(() => this.#underWay.get(key) === save && this.#underWay.delete(key));
  }

  async #save<T extends Entity>(draft: T, { list, create, unedited }: SaveOptions<T>): Promise<Saved<T> | undefined> {
    // The `Id` makes the call a POST or a PUT; a PUT finds its row by the key in the body.
    const known = list.find((entry) => sameId(keyOf(entry), keyOf(draft)));
    const isNew = !known;
    if (known && !LOADED_APART.includes(draft.Controller)) {
      const stored = (await this.#stored.versionOf(draft)) ?? {};
      const sent = this.#unconfirmed.get(keyOf(draft));
      const versions = { known, unedited: unedited ?? known, edited: draft };
      const changes = othersChanges(sent ? changedValues(stored, sent) : stored, versions);
      draft.copyFrom({ ...changes, Id: draft.Id });
    }
    draft.Id = isNew ? 0 : draft.Id || 1;
    const key = keyOf(draft);
    let reply = await this.send(() => draft.save(true));
    if (reply && isNew && this.#unconfirmed.has(key)) {
      // The reply may be to an earlier try, and the user has had time to change it.
      draft.Id = reply.Id || 1;
      reply = await this.send(() => draft.save(true));
    }
    if (!reply) {
      this.#unconfirmed.set(key, filled(create(), draft));
      return undefined;
    }
    this.#unconfirmed.delete(key);

    // Built afresh, because a record that already holds parsed lists keeps them over a reply's texts.
    const stored = filled(create(), reply);
    const position = indexIn(list, stored);
    if (position < 0) list.push(stored);
    return { record: position < 0 ? stored : Object.assign(list[position], stored), isNew };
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
    const position = indexIn(list, record);
    if (position >= 0) list.splice(position, 1);
    return true;
  }

  /** Runs the save of a record that has no list of its own. Null when it failed, which the user has then been told. */
  async send<Reply>(save: () => Observable<Reply | null>): Promise<Reply | null> {
    try {
      // Offline, a save would be queued, and nothing ever pushes these tables.
      const reply = this.#connection.IsOnline ? await this.#busy.during(save()) : null;
      if (!reply) this.#toasts.toastError(NOT_SAVED);
      return reply;
    } catch (refusal) {
      this.#toasts.toastError(errorMessage(refusal));
      return null;
    }
  }

  confirm({ title, text, yes, no = 'Cancel' }: NonNullable<DeleteOptions['confirm']>): Promise<boolean | undefined> {
    return firstValueFrom(this.#dialogs.showYesNo(title, text, yes, no));
  }
}

/** By its key the back-end knows a new record that is sent again after a lost reply. */
export function giveKey(record: Entity): void {
  if (!keyOf(record)) Reflect.set(record, Utilities.getKeyName(record.Controller), newGuid());
}

function keyOf(record: Entity): string {
  return Reflect.get(record, Utilities.getKeyName(record.Controller)) as string;
}

function indexIn(list: readonly Entity[], record: Entity): number {
  const key = keyOf(record);
  return list.findIndex((entry) => sameId(keyOf(entry), key));
}
