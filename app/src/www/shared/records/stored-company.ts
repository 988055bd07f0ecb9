import { inject, Injectable } from '@angular/core';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { Busy } from '@core/state/busy';
import { isJson } from '@core/utilities/json';
import { Utilities } from '@core/utilities/utilities';
import type { Company } from '@model/company/company';
import type { Entity } from '@model/entity';
import type { Store } from '@model/store/store';
import { changedValues } from './later-edits';
import { sameId } from './same-id';

interface Stored {
  Company?: Company;
  Store?: Store;
}

/**
 * The company, its stores, its staff and their settings travel as whole records, and a till's copies are as old as its
 * start. A save therefore begins with the stored record, or it would undo what was changed on another device.
 */
@Injectable({ providedIn: 'root' })
export class StoredCompany {
  readonly #busy = inject(Busy);
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #http = inject(HttpServiceProvider);

  /** As plain data. Nothing when the back-end is not reached, which the save that follows will tell. */
  async read(): Promise<Company | undefined> {
    return (await this.#load())?.Company;
  }

  /** The stored version of a record that the signed-in store or the company lists. */
  async versionOf<T extends Entity>(record: T): Promise<T | undefined> {
    const key = Utilities.getKeyName(record.Controller);
    const reply = await this.#load();
    const lists = { ...reply?.Company, ...reply?.Store } as Record<string, T[] | undefined>;
    return lists[record.Controller]?.find((row) => sameId(Reflect.get(row, key), Reflect.get(record, key)));
  }

  async #load(): Promise<Stored | null | undefined> {
    if (!this.#connection.IsOnline) return undefined;
    const call = { method: 'GET', path: 'Stores', retryWithoutConnection: false, reportFailure: false } as const;
    return (await this.#busy.during(this.#http.send<Stored>(call)))?.reply;
  }
}

/** The stored values of the fields that `edited` has left as they were in `known`. Lists and parsed twins stay out. */
export function uneditedFields<T extends object>(stored: Partial<T> | undefined, known: T, edited: T): Partial<T> {
  const isUnedited = (name: string) => (Reflect.get(edited, name) ?? '') === (Reflect.get(known, name) ?? '');
  const fields = Object.entries(stored ?? {});
  return Object.fromEntries(
    fields.filter(([name, value]) => (value === null || typeof value !== 'object') && isUnedited(name)),
  ) as Partial<T>;
}

/**
 * What `edited` has to take over so that its save undoes nothing that another device has changed in the record since it
 * was `known`. `unedited` is what would be sent had nothing been edited here. In JSON lists the entries are told apart by
 * their ids, and one that was edited here stays.
 */
export function othersChanges<T extends object>(
  stored: Partial<T>,
  { known, unedited, edited }: Record<'known' | 'unedited' | 'edited', T>,
): Partial<T> {
  const lists = Object.keys(stored).flatMap((name) => {
    const [theirs, before, ours] = [stored, unedited, edited].map((record) => entriesById(Reflect.get(record, name)));
    return theirs && before && ours ? [[name, mergedList(theirs, before, ours)]] : [];
  });
  const changed = changedValues<Partial<T>>(stored, known);
  return { ...(Object.fromEntries(lists) as Partial<T>), ...uneditedFields(changed, unedited, edited) };
}

type Entries = Map<unknown, string>;

function mergedList(theirs: Entries, before: Entries, ours: Entries): string {
  const kept = [...ours].flatMap(([id, entry]) => (entry === before.get(id) ? (theirs.get(id) ?? []) : entry));
  const added = [...theirs].flatMap(([id, entry]) => (before.has(id) || ours.has(id) ? [] : entry));
  return `[${[...kept, ...added].join()}]`;
}

/** The entries as JSON texts. Nothing for any other text, and for a list that repeats an id. */
function entriesById(text: unknown): Entries | undefined {
  const list: unknown = typeof text === 'string' && text.startsWith('[') && isJson(text) ? JSON.parse(text) : undefined;
  if (!Array.isArray(list)) return undefined;
  const entries = new Map(list.map((entry: unknown) => [idOf(entry), JSON.stringify(entry)]));
  return entries.size === list.length && !entries.has(undefined) ? entries : undefined;
}

/** A role's permissions go by their types. */
function idOf(entry: unknown): unknown {
  if (typeof entry !== 'object' || !entry) return entry ?? undefined;
  return Object.entries(entry).find(([name]) => name.endsWith('Id') || name === 'type')?.[1];
}
