import type { SyncStatus } from './sync-status';

/** An entity's data as the back-end or a local table holds it. It has no methods until `updateFrom` rebuilds it. */
export type Row<T> = { [K in keyof T]: T[K] extends (...args: never[]) => unknown ? never : T[K] };

/** The fields that storage and sync read on every row. */
export interface StoredRow {
  Id?: number;
  Revision?: number;
  SyncStatus?: SyncStatus;
  /** By the back-end or, in the queue, by this device. It tells one queued version from the next. */
  LastModified?: string;
  /** In the queue, what a contact was like before it was changed. */
  unedited?: StoredRow;
}

/** Rows of one table, with the table's revision at the time they were read. */
export interface RowCollection<T = StoredRow> {
  Collection: T[];
  Revision: number;
}
