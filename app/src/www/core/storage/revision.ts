/*
 * Gives contacts, in the company database, and transactions, in the store database, their first
 * revision record.
 */
import { inject, Injectable } from '@angular/core';
import type { Table } from 'dexie';
import { IndexedDbProvider } from '../databases/indexed-db-provider';
import { LocalKey } from '../databases/local-key';
import { INITIAL_REVISION } from '../databases/schemas';

/** Creates the revision records. A table without one is neither pushed nor counted. */
@Injectable({ providedIn: 'root' })
export class Revision {
  readonly #db = inject(IndexedDbProvider);

  async init(): Promise<void> {
    const { companyDB, storeDb } = this.#db;
    await Promise.all([
      addIfAbsent(companyDB.Locals, LocalKey.ContactsRevision, {
        Key: LocalKey.ContactsRevision,
        Value: INITIAL_REVISION,
      }),
      addIfAbsent(storeDb.Revisions, 'Transactions', { Controller: 'Transactions', Revision: INITIAL_REVISION }),
    ]);
  }
}

function addIfAbsent<T, TKey>(table: Table<T, TKey>, key: TKey, row: T): Promise<void> {
  // Looking and adding share one transaction, so two windows starting together cannot both find
  // nothing and add the same key.
  return table.db.transaction('rw', table as Table, async () => {
    // An existing record stays untouched, so a repeated `init` does not set its revision back.
    if (!(await table.get(key))) await table.add(row);
  });
}
