import { type Observable, of } from 'rxjs';
import type { CallOutcome } from '../http/call-outcome';
import type { LogProvider } from '../log/log-provider';
import { Utilities } from '../utilities/utilities';
import { assignCopy } from './assign-copy';
import type { Row } from './row';
import type { StorageProvider } from './storage-provider';
import type { SyncStatus } from './sync-status';

export interface StorageServices {
  storageProvider: StorageProvider;
  logProvider: LogProvider;
}

/** The base of every stored entity. */
export abstract class ModelBase {
  /** The back-end controller, and the name of the local table. Entities that travel inside another have none. */
  declare Controller: string;
  /** Given by the back-end; 0 or absent until the first save. */
  declare Id?: number;
  /** 0 or absent for a new row, negative while a change is queued. */
  declare Revision?: number;
  declare SyncStatus?: SyncStatus;
  declare LastModified?: string;

  readonly #services: StorageServices;

  constructor(services: StorageServices, controller?: string) {
    this.#services = services;
    if (controller) this.Controller = controller;
  }

  protected get storageProvider(): StorageProvider {
    return this.#services.storageProvider;
  }

  protected get logProvider(): LogProvider {
    return this.#services.logProvider;
  }

  save(cloudOnly = false, urlSuffix = ''): Observable<Row<this> | null> {
    return this.#start(() => this.storageProvider.save<Row<this>>(this.Controller, this, cloudOnly, urlSuffix));
  }

  /** As `save`, for a caller that must know why nothing was saved. */
  saveWithOutcome(options?: { cloudOnly?: boolean; urlSuffix?: string }): Promise<CallOutcome<Row<this>>> {
    return this.storageProvider.saveWithOutcome<Row<this>>(this.Controller, this, options);
  }

  delete<T = unknown>(id: string | number): Observable<T | null> {
    return this.storageProvider.delete<T>(this.Controller, id);
  }

  merge<T = unknown>(destinationId: string, ids: readonly string[]): Observable<T | null> {
    return this.storageProvider.merge<T>(this.Controller, destinationId, ids);
  }

  saveOfflineToSync(): Observable<Row<this>> {
    return this.storageProvider.saveOfflineToSync<Row<this>>(this.Controller, this);
  }

  updateLocalDb(): Observable<Row<this>> {
    return this.storageProvider.updateLocalDb<Row<this>>(this.Controller, this);
  }

  getUnsyncedData(): Promise<Row<this>[]> {
    return this.storageProvider.getUnsynced<Row<this>>(this.Controller);
  }

  syncFromClient(): Observable<boolean | Row<this>[]> {
    return this.storageProvider.syncTableFromClient<Row<this>>(this.Controller);
  }

  loadByIdDB(id: string | number, query = ''): Observable<Row<this> | null | undefined> {
    return this.#start(() => this.storageProvider.getById<Row<this>>(this.Controller, id, query));
  }

  /** Takes over a copy of every data field, known or not. Name as `except` the parts that are rebuilt anyway. */
  copyFrom(source: object | null | undefined, except?: readonly string[]): void {
    assignCopy(this, source, except);
  }

  equals(other: unknown): boolean {
    return Utilities.stringify(this) === Utilities.stringify(other);
  }

  #start<T>(operation: () => Observable<T>): Observable<T | null> {
    try {
      return operation();
    } catch (error) {
      this.logProvider.handleError(error);
      return of(null);
    }
  }
}
