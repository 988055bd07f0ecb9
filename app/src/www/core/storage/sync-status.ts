/** Where a locally kept row stands against the back-end. */
export enum SyncStatus {
  /** Changed while offline and queued for upload. */
  Sync = 'Sync',
  /** A local edit copy that has not been saved. */
  Modified = 'Modified',
  Synchronized = 'Synchronized',
}

/** Rows on devices hold a status in either of these spellings. */
export function spellingsOf(status: SyncStatus): string[] {
  return [status, status.toUpperCase()];
}

export function readSyncStatus(text: string | undefined): SyncStatus | undefined {
  return Object.values(SyncStatus).find((status) => text && spellingsOf(status).includes(text));
}

export function isQueued(row: { SyncStatus?: string } | undefined): boolean {
  return readSyncStatus(row?.SyncStatus) === SyncStatus.Sync;
}
