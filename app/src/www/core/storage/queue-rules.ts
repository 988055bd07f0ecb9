import type { Table } from 'dexie';
import { keyOf, mayReplace } from '../databases/local-tables';
import { holdsQueue } from '../databases/schemas';
import type { StoredRow } from './row';
import { isQueued, SyncStatus } from './sync-status';

// A row leaves the offline queue only when the back-end has accepted that very version of it, and a version gives way only
// to a newer one. Every write that could land on another goes through one of these rules, inside one database transaction.

type Rows = Table<StoredRow, string>;

/** A contact's balances belong to the back-end; the device only keeps them current for display. */
const BALANCES = ['TotalPoints', 'InStoreCredits', 'OutstandingBalance'];

/** What to keep when `copy` is written where `existing` stands. */
export function overExisting(table: Rows, existing: StoredRow, copy: StoredRow, mayQueue: boolean): StoredRow {
  if (!holdsQueue(table)) return copy;
  if (isQueued(copy)) {
    // An entity in memory still says `Sync` after its change was pushed; refreshing its copy must not send it again.
    return mayQueue || isQueued(existing) ? onTopOf(table, existing, copy) : withBalancesOf(table, copy, existing);
  }
  // Neither a refreshed copy nor an edit copy, which may yet be cancelled, takes the place of a queued change. What a screen
  // has shown for long may be older than what stands here.
  const stays = mayQueue ? isQueued(existing) : !mayReplace(existing, copy);
  return stays ? withBalancesOf(table, copy, existing) : copy;
}

/** A contact remembers what it was like, so that its push undoes no other device's change. */
function onTopOf(table: Rows, existing: StoredRow, copy: StoredRow): StoredRow {
  if (table.name !== 'Contacts') return copy;
  return { ...copy, unedited: isQueued(existing) ? existing.unedited : existing };
}

function withBalancesOf(table: Rows, source: StoredRow, kept: StoredRow): StoredRow {
  if (table.name !== 'Contacts') return kept;
  return { ...kept, ...Object.fromEntries(Object.entries(source).filter(([field]) => BALANCES.includes(field))) };
}

/** Keeps a row that came from the back-end, unless a newer one or a queued change other than `superseded` is in its place. */
export function keepBackendRow(table: Rows, row: StoredRow, superseded?: StoredRow): Promise<void> {
  return table.db.transaction('rw', table, async () => {
    const current = await table.get(keyOf(table, row));
    if (!holdsQueue(table) || mayReplace(current, row) || isSameVersion(current, superseded)) await table.put(row);
  });
}

/** Rows queued or changed while a push was under way were not sent, so they stay. */
export function settlePush(table: Rows, sent: StoredRow[], stored: StoredRow[]): Promise<void> {
  const sentKeys = sent.map((row) => keyOf(table, row));
  return table.db.transaction('rw', table, async () => {
    const now = await table.bulkGet(sentKeys);
    await table.bulkDelete(sentKeys.filter((_, index) => isSameVersion(now[index], sent[index])));

    const remaining = await table.bulkGet(stored.map((row) => keyOf(table, row)));
    await table.bulkPut(
      stored.map((row, index) => {
        const local = remaining[index];
        if (!local || mayReplace(local, row)) return { ...row, SyncStatus: SyncStatus.Synchronized };
        return isQueued(local) ? rebased(local, row) : local;
      }),
    );
  });
}

/** The newer change was made on top of the one just stored, so it must not conflict with it. */
function rebased(queued: StoredRow, stored: StoredRow): StoredRow {
  return { ...queued, Id: stored.Id, Revision: negated(stored.Revision ?? 0) };
}

export function negated(revision: number): number {
  return revision && -Math.abs(revision);
}

function isSameVersion(a: StoredRow | undefined, b: StoredRow | undefined): boolean {
  return JSON.stringify(a) === JSON.stringify(b);
}
