import type { Table } from 'dexie';
import { inTurn } from '../utilities/in-turn';

/** Lets one piece of work at a time send a table's queued rows, across all the windows that share its database. */
export function withPushLock<T>(table: Pick<Table, 'db' | 'name'>, work: () => Promise<T>): Promise<T> {
  return inTurn(`push/${table.db.name}/${table.name}`, work);
}
