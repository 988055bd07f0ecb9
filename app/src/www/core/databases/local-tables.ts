import { inject } from '@angular/core';
import type { Collection, Table } from 'dexie';
import { defer, from, mergeMap, type Observable, reduce } from 'rxjs';
import { LogProvider } from '../log/log-provider';
import type { StoredRow } from '../storage/row';
import { isQueued, spellingsOf, SyncStatus } from '../storage/sync-status';
import { getObjectCopy } from '../utilities/json';
import { inSlices } from '../utilities/slices';
import { addDerivedFields, type ContactRow } from './contact-rows';
import { LocalKey } from './local-key';
import {
  type CompanyDatabase,
  defineCompanyDatabase,
  defineStoreDatabase,
  holdsQueue,
  INITIAL_REVISION,
  type RevisionRecord,
  SESSION_DATABASE,
  type StoreDatabase,
  type ThemeRow,
} from './schemas';

const COMPANY_TABLES = ['contacts', 'stores', 'themes', 'companies'];
const PAGE_SIZE = 500;
/** The page copies the next rows while the browser still writes the last ones. */
const PAGES_AT_ONCE = 2;

/** The session, company and store databases: opening them, finding a table, writing rows and counting revisions. */
export abstract class LocalTables {
  protected readonly logProvider = inject(LogProvider);

  readonly localDb = inject(SESSION_DATABASE);
  #companyDb?: CompanyDatabase;
  #storeDb?: StoreDatabase;

  /** Throws until `loadGlobalDataBase` has been called. */
  get companyDB(): CompanyDatabase {
    if (!this.#companyDb) throw new Error('The company database is not open');
    return this.#companyDb;
  }

  /** Throws until `loadStoreDataBase` has been called. */
  get storeDb(): StoreDatabase {
    if (!this.#storeDb) throw new Error('The store database is not open');
    return this.#storeDb;
  }

  get isStoreDbOpen(): boolean {
    return this.#storeDb?.isOpen() ?? false;
  }

  async loadGlobalDataBase(companyId: string): Promise<void> {
    if (this.#companyDb?.name !== companyId) this.#companyDb = defineCompanyDatabase(companyId);
    await this.#companyDb.open();
  }

  async loadStoreDataBase(storeId: string): Promise<void> {
    this.logProvider.log('Creating / Initializing store databases');
    if (this.#storeDb?.name !== storeId) this.#storeDb = defineStoreDatabase(storeId);
    await this.#storeDb.open();
  }

  async clearDatabases(): Promise<void> {
    await Promise.all([this.#companyDb?.delete(), this.#storeDb?.delete()]);
  }

  /** Most controllers have no local table. */
  findTable<T = StoredRow>(tableName: string): Table<T, string> | undefined {
    const name = tableName.toLowerCase();
    const entityDatabase = COMPANY_TABLES.includes(name) ? this.#companyDb : this.#storeDb;
    const database = name === 'local' ? this.localDb : entityDatabase;
    return database?.tables.find((table) => table.name.toLowerCase() === name) as Table<T, string> | undefined;
  }

  table<T = StoredRow>(tableName: string): Table<T, string> {
    const table = this.findTable<T>(tableName);
    if (!table) throw new Error(`There is no local table ${tableName}`);
    return table;
  }

  /** Writes the back-end's rows as `Synchronized`, except over a queued or a newer row. */
  async bulkPut(tableName: string, rows: readonly object[]): Promise<string> {
    this.logProvider.log(`Saving collection... Items count: ${rows.length}`);
    this.logProvider.log(`bulk put items into table ${tableName} start at: ${new Date().toString()}`);
    for (const row of rows) this.#markSynchronized(tableName, row);
    this.logProvider.log(`Import started at: ${new Date().toString()}`);
    const table = this.table<object>(tableName);
    return table.db.transaction('rw', table, async () => {
      const kept = holdsQueue(table) ? await rowsInPlaceOf(table, rows) : [];
      return table.bulkPut(rows.filter((row, index) => !isSame(kept[index], row) && mayReplace(kept[index], row)));
    });
  }

  /** Writes page by page and reports the percentage written; unsubscribing stops it after the running pages. */
  bulkPutRecursive(
    tableName: string,
    rows: readonly object[],
    progress?: { next(percentage: number): void },
  ): Observable<true> {
    const pageStarts = Array.from({ length: Math.ceil(rows.length / PAGE_SIZE) }, (_, page) => page * PAGE_SIZE);
    return from(pageStarts).pipe(
      mergeMap(async (start) => {
        const end = Math.min(start + PAGE_SIZE, rows.length);
        await this.bulkPut(tableName, rows.slice(start, end));
        progress?.next((end / rows.length) * 100);
      }, PAGES_AT_ONCE),
      reduce(() => true as const, true as const),
    );
  }

  processCollection(tableName: string, rows: readonly object[]): void {
    this.logProvider.log(`processing collection for table ${tableName}`);
    for (const row of rows) this.processObject(tableName, row);
  }

  processObject(tableName: string, row: object): void {
    if (!isContacts(tableName)) return;
    try {
      addDerivedFields(row);
    } catch (error) {
      this.logProvider.log(error);
    }
  }

  /** The row as a table keeps it: a service-free copy, with a contact's derived fields. */
  toStoredRow<T extends object>(tableName: string, row: T): T {
    this.logProvider.log(`Add or updating data for IDB table: ${tableName}`);
    this.processObject(tableName, row);
    return getObjectCopy(row);
  }

  async insertIntoOrUpdateDB(tableName: string, row: object): Promise<string> {
    return this.table<object>(tableName).put(this.toStoredRow(tableName, row));
  }

  async getObjectsToSync<T = StoredRow>(tableName: string): Promise<T[]> {
    return rowsIn(this.table<T>(tableName), SyncStatus.Sync).toArray();
  }

  async removeSynced(tableName: string): Promise<number> {
    this.logProvider.log(`Removing unsynced items from table: ${tableName}`);
    return this.#removeRowsIn(tableName, SyncStatus.Sync);
  }

  async removeModified(tableName: string, keep?: (row: StoredRow) => boolean): Promise<void> {
    this.logProvider.log(`Removing modified items from table: ${tableName}`);
    await this.#removeRowsIn(tableName, SyncStatus.Modified, keep);
  }

  /** Empties the table, but for the rows that exist only here: those that are queued or being edited. */
  async clearCache(tableName: string): Promise<void> {
    const table = this.table(tableName);
    await table.db.transaction('rw', table.db.tables, async () => {
      const unsent = [SyncStatus.Sync, SyncStatus.Modified].flatMap(spellingsOf);
      const kept = await table.where('SyncStatus').anyOf(unsent).toArray();
      await table.clear();
      await table.bulkAdd(kept);
      if (isContacts(tableName)) await this.restartContactsRevision();
    });
  }

  /** The next load fetches every contact. Set back, not deleted: a table without a revision is not pushed. */
  async restartContactsRevision(): Promise<void> {
    await this.companyDB.Locals.put({ Key: LocalKey.ContactsRevision, Value: INITIAL_REVISION });
  }

  /**
   * Removes the rows that differ from the back-end's, given all of those, but for unsent ones. It makes way for writing
   * them anew, as emptying the table would; but the browser takes longer to clear away a large table than to fill it.
   */
  async removeOutdated(tableName: string, rows: readonly object[]): Promise<void> {
    const table = this.table<object>(tableName);
    const current = new Map<string, object>();
    for await (const slice of inSlices(rows, PAGE_SIZE)) {
      for (const row of slice) {
        this.#markSynchronized(tableName, row);
        current.set(keyOf(table, row), row);
      }
    }
    const isOutdated = (row: StoredRow) => !isUnsent(row) && !isSame(row, current.get(keyOf(table, row)));
    await changeInPages(table, (page) => table.bulkDelete(page.filter(isOutdated).map((row) => keyOf(table, row))));
  }

  /** The contacts that an earlier version has stored are then found by the digits of their phone numbers. */
  async addMissingDigits(): Promise<void> {
    const { Locals } = this.companyDB;
    if (!(await Locals.get(LocalKey.ContactsWithoutDigits))) return;
    const contacts = this.table<ContactRow>('Contacts');
    await changeInPages(contacts, (page) => {
      const known = page.map(({ PhoneNums }) => String(PhoneNums));
      this.processCollection('Contacts', page);
      // One that waits in the queue has its digits once it is stored.
      return contacts.bulkPut(page.filter((row, index) => !isUnsent(row) && String(row.PhoneNums) !== known[index]));
    });
    await Locals.delete(LocalKey.ContactsWithoutDigits);
  }

  /** Those that were changed in this store. An order that another store has handed over keeps its owner's `StoreId`. */
  async getModified<T = StoredRow>(tableName: string, storeId: string): Promise<T[]> {
    return this.storeDb.name === storeId ? rowsIn(this.table<T>(tableName), SyncStatus.Modified).toArray() : [];
  }

  async getRevision(tableName: string): Promise<RevisionRecord | undefined> {
    if (!isContacts(tableName)) return this.storeDb.Revisions.get(tableName);
    const row = await this.#companyDb?.Locals.get(LocalKey.ContactsRevision).catch(() => undefined);
    return row && { Controller: 'Contacts', Revision: Number(row.Value) };
  }

  /** Never lowers a revision, and never creates its record: `Revision.init` does. */
  async updateRevision(tableName: string, revision: number | undefined): Promise<RevisionRecord | undefined> {
    this.logProvider.log(`Updating revision for table ${tableName} to ${revision}`);
    const record = { Controller: tableName, Revision: Number(revision) };
    try {
      const table: Table = isContacts(tableName) ? this.companyDB.Locals : this.storeDb.Revisions;
      return await table.db.transaction('rw', table, async () => {
        const stored = await this.getRevision(tableName);
        if (!stored || !(record.Revision >= stored.Revision)) return undefined;
        await table.put(isContacts(tableName) ? { Key: LocalKey.ContactsRevision, Value: record.Revision } : record);
        this.logProvider.log(`Revision updated successfuly for table ${tableName}`);
        return record;
      });
    } catch (error) {
      if (isContacts(tableName)) {
        this.logProvider.log('error while updating Revision for company db contact transactions');
        return undefined;
      }
      this.logProvider.log(`error while updating Revision for table ${tableName}`);
      this.logProvider.handleError(error);
      throw error;
    }
  }

  /**
   * For a revision that came with single rows, not with a load. The next load of contacts starts at the stored revision, so
   * that must not leap over changes made elsewhere.
   */
  async advanceRevision(tableName: string, revision: number | undefined, rows: StoredRow[]): Promise<void> {
    const stored = isContacts(tableName) ? await this.getRevision(tableName) : undefined;
    const isNew = ({ Revision = 0 }: StoredRow) => !!stored && Revision > stored.Revision;
    if (stored && Number(revision) > stored.Revision + rows.filter(isNew).length) return;
    await this.updateRevision(tableName, revision);
  }

  getCurrentTheme(storeId: string): Observable<ThemeRow | null | undefined> {
    return defer(async () => (this.#companyDb?.isOpen() ? this.#companyDb.Themes.get(storeId) : null));
  }

  #markSynchronized(tableName: string, row: object): void {
    this.processObject(tableName, row);
    Object.assign(row, { SyncStatus: SyncStatus.Synchronized });
  }

  /** One transaction, or a row that is queued between finding and deleting would go too. */
  #removeRowsIn(tableName: string, status: SyncStatus, keep?: (row: StoredRow) => boolean): Promise<number> {
    const table = this.table(tableName);
    const rows = () => rowsIn(table, status).filter((row) => !keep?.(row));
    return table.db.transaction('rw', table, () => rows().delete());
  }
}

/** The rows with the same keys. Where none stands among them, as on a new device, one question answers for the page. */
async function rowsInPlaceOf(table: Table<object, string>, rows: readonly object[]): Promise<(object | undefined)[]> {
  const keys = rows.map((row) => keyOf(table, row));
  const inOrder = keys.toSorted();
  const standing = await table
    .where(':id')
    .between(inOrder[0], inOrder[keys.length - 1], true, true)
    .limit(1)
    .primaryKeys();
  return standing.length ? table.bulkGet(keys) : [];
}

/** A row may have been saved or queued on this device while the load was on its way. */
export function mayReplace(kept: StoredRow | undefined, loaded: StoredRow): boolean {
  return !isQueued(kept) && (kept?.Revision ?? 0) <= (loaded.Revision ?? Infinity);
}

/** A page in one transaction, so that the till can use the table in between. */
async function changeInPages<T extends object>(
  table: Table<T, string>,
  change: (page: T[]) => Promise<unknown>,
): Promise<void> {
  let last: string | undefined = '';
  while (last !== undefined) {
    const start: string = last;
    last = await table.db.transaction('rw', table, async () => {
      const page = await table.where(':id').above(start).limit(PAGE_SIZE).toArray();
      await change(page);
      return page.length ? keyOf(table, page[page.length - 1]) : undefined;
    });
  }
}

function isSame(kept: object | undefined, loaded: object | undefined): boolean {
  return !!kept && !!loaded && JSON.stringify(kept) === JSON.stringify(loaded);
}

function isUnsent({ SyncStatus: status }: StoredRow): boolean {
  return status === SyncStatus.Sync || status === SyncStatus.Modified;
}

export function isContacts(tableName: string): boolean {
  return tableName.toLowerCase() === 'contacts';
}

export function keyOf<T extends object>(table: Table<T, string>, row: T): string {
  return (row as Record<string, string>)[table.schema.primKey.name];
}

export function rowsIn<T>(table: Table<T, string>, status: SyncStatus): Collection<T, string> {
  return table.where('SyncStatus').anyOf(spellingsOf(status));
}
