import { inject, Injectable } from '@angular/core';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { Busy } from '@core/state/busy';
import type { Company } from '@model/company/company';

/**
 * The company, its stores and its staff travel as whole records, and a till's copies are as old as its start. A save
 * therefore begins with the stored record, or it would undo what was changed on another device.
 */
@Injectable({ providedIn: 'root' })
export class StoredCompany {
  readonly #busy = inject(Busy);
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #http = inject(HttpServiceProvider);

  /** As plain data. Nothing when the back-end is not reached, which the save that follows will tell. */
  async read(): Promise<Company | undefined> {
    if (!this.#connection.IsOnline) return undefined;
    const call = { method: 'GET', path: 'Stores', retryWithoutConnection: false, reportFailure: false } as const;
    const outcome = await this.#busy.during(this.#http.send<{ Company?: Company }>(call));
    return outcome?.reply?.Company;
  }
}

/** The stored values of the fields that `edited` has left as they were in `known`. Lists and parsed twins stay out. */
export function uneditedFields<T extends object>(stored: T | undefined, known: T, edited: T): Partial<T> {
  const isUnedited = (name: string) => (Reflect.get(edited, name) ?? '') === (Reflect.get(known, name) ?? '');
  const fields = Object.entries(stored ?? {});
  return Object.fromEntries(
    fields.filter(([name, value]) => (value === null || typeof value !== 'object') && isUnedited(name)),
  ) as Partial<T>;
}
