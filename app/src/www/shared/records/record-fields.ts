import { hasToJson } from '@core/utilities/json';
import { merge, saysTheSame, type Versions } from '@core/utilities/merge';
import { roundTo } from '@core/utilities/numbers';
import { Utilities } from '@core/utilities/utilities';
import type { Entity } from '@model/entity';
import { sameId } from './same-id';

export type Fields = Record<string, unknown>;

/** A save that got no reply: what the user had edited, and what was made of it and sent. */
export interface Attempt {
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

/** Goods are also weighed. */
const COUNT_DECIMALS = 10;
const BOOKKEEPING = ['Revision', 'SyncStatus'];

export function keyNameOf({ Controller }: Entity): string {
  return Controller === 'Jwt' ? 'UserId' : Utilities.getKeyName(Controller);
}

export function keyOf(record: Entity): string {
  return Reflect.get(record, keyNameOf(record)) as string;
}

export function isSameRecord(one: Entity, other: Entity): boolean {
  return sameId(keyOf(one), keyOf(other));
}

/** What a record says for itself: neither the parsed parts of its texts nor the records that it holds. */
export function fieldsOf(record: object): Fields {
  const fields = Object.entries(record).map(([name, value]: [string, unknown]) => {
    return [name, hasToJson(value) ? value.toJSON() : value] as const;
  });
  return Object.fromEntries(
    fields.filter(([name, value]) => !BOOKKEEPING.includes(name) && (value === null || typeof value !== 'object')),
  );
}

/** Its own fields, with what was edited in the parsed parts of its texts. */
export function writtenFieldsOf(record: Entity): Fields {
  record.writeTexts();
  return fieldsOf(record);
}

/**
 * For a page that leads on to a new record once it is stored. Called before the save, it gives what tells then whether the
 * user still waits: who has gone on to another record, or has typed into the one on show, stays there.
 */
export function waiting(shown: () => Entity | undefined): () => boolean {
  const copy = shown();
  const before = copy && writtenFieldsOf(copy);
  return () => shown() === copy && saysTheSame(copy && writtenFieldsOf(copy), before, copy);
}

/** Another copy, with changes to texts or to their parsed parts. */
export function withChanges<T extends Entity>(copy: T, changes: Partial<T>): T {
  return Object.assign(copy.remade({ ...writtenFieldsOf(copy), ...changes }), changes);
}

/** What was edited, over the stored record. What was not goes back as it came, and not as today's models write it. */
export function mergedFields(copy: Entity, { attempt, opened = attempt?.edited, edited, stored }: Edit): Fields {
  const own = fieldsOf(stored);
  const now = writtenFieldsOf(copy.remade(own));
  // A save without a reply may have arrived. Then a field was changed only if it differs from what was edited then.
  const hasArrived = (name: string) => saysTheSame(now[name], attempt?.sent[name], copy, name);
  const arrived = Object.entries(attempt?.edited ?? {}).filter(([name]) => hasArrived(name));
  const versions = { opened: { ...opened, ...Object.fromEntries(arrived) }, edited, stored: now };
  // Nor can anybody tell then what has moved a count.
  const merged = attempt ? merge<Fields>(versions, copy) : mergedToSend(versions, copy);
  const untouched = Object.entries(own).filter(([name]) => merged[name] === now[name]);
  return { ...merged, ...Object.fromEntries(untouched) };
}

/**
 * For what is sent, and nothing else: on top of a count that was typed goes what the tills have moved since, and a second merge
 * would add that again.
 */
export function mergedToSend(versions: Versions<Fields>, record: Entity): Fields {
  const merged = merge(versions, record);
  for (const name of record.counts) {
    const countIn = (fields: Fields) => Number(fields[name] ?? 0);
    const [opened, edited, stored] = [versions.opened, versions.edited, versions.stored].map(countIn);
    const isMovedByBoth = new Set([opened, edited, stored]).size === 3;
    if (isMovedByBoth) merged[name] = roundTo(edited + stored - opened, COUNT_DECIMALS);
  }
  return merged;
}
