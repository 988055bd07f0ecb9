import { InjectionToken } from '@angular/core';
import Dexie, { type Table } from 'dexie';
import type { StoredRow } from '../storage/row';
import { readSyncStatus } from '../storage/sync-status';
import { LocalKey } from './local-key';

export interface KeyRow {
  Key: LocalKey;
  Value: unknown;
}

/** The highest change counter of a table that this device has seen. */
export interface RevisionRecord {
  Controller: string;
  Revision: number;
}

/** Below every stored row's. */
export const INITIAL_REVISION = -1;

export interface ThemeRow {
  StoreId: string;
  Theme: string;
  ThemeType?: string;
}

export type SessionDatabase = Dexie & { Local: Table<KeyRow, LocalKey> };

export type CompanyDatabase = Dexie & {
  Locals: Table<KeyRow, LocalKey>;
  Stores: Table<{ StoreId: string; CompanyId: string }, string>;
  Companies: Table<{ CompanyId: string }, string>;
  Themes: Table<ThemeRow, string>;
};

export type StoreDatabase = Dexie & { Revisions: Table<RevisionRecord, string> };

/** By version, the tables that it adds or changes. Devices hold every one of these versions: only ever add to a ladder. */
type Ladder = Record<number, Record<string, string>>;

const KEY_VALUE = 'Key, Value';
const CONTACTS_BASE =
  'ContactId, Id, FirstName, MiddleName, LastName, DisplayName, *PhoneNums, Email, SyncStatus, Revision, ContactType, ContactGroupId';

const COMPANY_LADDER: Ladder = {
  5: {
    Contacts: `${CONTACTS_BASE}, CompanyId`,
    Local: KEY_VALUE,
    Companies: 'CompanyId, Name, MinBreakPerDay, PrePaidTextMessageBalance',
    Stores: 'StoreId, CompanyId, Name',
  },
  6: { Contacts: `${CONTACTS_BASE}, CompanyId, SearchableId` },
  7: { Contacts: `${CONTACTS_BASE}, SearchableId` },
  8: { Themes: 'StoreId, Theme' },
  9: { Contacts: `${CONTACTS_BASE}, SearchableId, *ExtraDataValues, Notes` },
  10: { Contacts: `${CONTACTS_BASE}, SearchableId, *ExtraDataValues, Notes, IsDeleted` },
  11: { Locals: KEY_VALUE },
};

const STORE_LADDER: Ladder = {
  5: {
    Revisions: 'Controller, Revision',
    Transactions: 'TransactionId, Id, StoreId, SyncStatus, Revision, TransactionDateTime',
    Categories: 'CategoryId, MaxId',
  },
  6: { InStoreCredits: 'InStoreCreditId, ContactId, SyncStatus' },
};

export const SESSION_DATABASE = new InjectionToken<SessionDatabase>('LocalDb', {
  factory: () => define('LocalDb', { 5: { Local: KEY_VALUE } }) as SessionDatabase,
});

export function defineCompanyDatabase(companyId: string): CompanyDatabase {
  const database = define(companyId, COMPANY_LADDER) as CompanyDatabase;
  // Done here, it would keep the till waiting: `addMissingDigits` goes through the contacts while it is in use.
  database
    .version(12)
    .upgrade((transaction) => transaction.table('Locals').put({ Key: LocalKey.ContactsWithoutDigits, Value: true }));
  return database;
}

export function defineStoreDatabase(storeId: string): StoreDatabase {
  return define(storeId, STORE_LADDER) as StoreDatabase;
}

/** The tables whose rows can wait in the offline queue. */
export function holdsQueue(table: Pick<Table, 'schema'>): boolean {
  return table.schema.indexes.some((index) => index.name === 'SyncStatus');
}

function define(name: string, ladder: Ladder): Dexie {
  // Strict: a write counts as done only once it is on the disk, so a queued sale survives a power cut.
  const database = new Dexie(name, { chromeTransactionDurability: 'strict' });
  for (const [version, tables] of Object.entries(ladder)) database.version(Number(version)).stores(tables);
  for (const table of database.tables.filter(holdsQueue)) table.hook('reading', withCurrentSpelling);
  return database;
}

function withCurrentSpelling(row: StoredRow | undefined): StoredRow | undefined {
  if (row?.SyncStatus) row.SyncStatus = readSyncStatus(row.SyncStatus);
  return row;
}
