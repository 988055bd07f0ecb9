import type { Table } from 'dexie';

const lastInLine = new Map<string, Promise<unknown>>();

/** Lets one piece of work at a time send a table's queued rows, across all the windows that share its database. */
export function withPushLock<T>(table: Pick<Table, 'db' | 'name'>, work: () => Promise<T>): Promise<T> {
  const name = `push/${table.db.name}/${table.name}`;
  if (navigator.locks) return navigator.locks.request(name, work);

  // A page served over plain HTTP has no Web Locks, and can only hold back its own pushes.
  const turn = (lastInLine.get(name) ?? Promise.resolve()).then(work, work);
  lastInLine.set(name, turn);
  return turn;
}
