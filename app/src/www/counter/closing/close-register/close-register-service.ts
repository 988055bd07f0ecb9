import { inject, Injectable } from '@angular/core';
import { LocalKey } from '@core/databases/local-key';
import { LocalStorageProvider } from '@core/databases/local-storage-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import type { Row } from '@core/storage/row';
import type { Payment } from '@model/transaction/payment';
import type { Transaction } from '@model/transaction/transaction';
import { firstValueFrom, map, type Observable, tap } from 'rxjs';
import type { Count } from '../closure-rows/closure-rows';

interface OpenPeriod {
  registerClosure: { ClosureDate: string } | null;
  payments: { Payment: Row<Payment>; Transaction: Row<Transaction> }[];
}

/** One that names no register belongs to whichever is open, and one that names no period to the open one. */
type UnsavedCount = Count & { RegisterId?: string; countedSince?: string };

/** A register's open period, and the counts that this device has not saved yet. */
@Injectable()
export class CloseRegisterService {
  readonly #http = inject(HttpServiceProvider);
  readonly #local = inject(LocalStorageProvider);
  readonly #log = inject(LogProvider);
  /** When each register was last closed, as far as is known: its open period. */
  readonly #openSince = new Map<string, string>();
  #written = Promise.resolve();

  GetLastClosure(registerId: string): Observable<OpenPeriod | null> {
    return this.#http.send<OpenPeriod>({ method: 'GET', path: `RegisterClosures/${registerId}` }).pipe(
      map(({ kind, reply }) => (kind === 'answered' ? reply : null)),
      tap((reply) => reply && this.#openSince.set(registerId, reply.registerClosure?.ClosureDate ?? '')),
    );
  }

  saveState(RegisterId: string | undefined, counts: readonly Count[]): void {
    if (RegisterId) this.#replaceState(RegisterId, counts);
  }

  /** The counts of a period that has been closed meanwhile, by another device or with the reply lost, are left out. */
  async loadState(registerId: string): Promise<Count[]> {
    await this.#written;
    const openSince = this.#openSince.get(registerId);
    return (await this.#read()).flatMap(({ RegisterId = registerId, countedSince = openSince, ...count }) =>
      RegisterId === registerId && countedSince === openSince ? count : [],
    );
  }

  deleteState(registerId: string | undefined): void {
    if (registerId) this.#replaceState(registerId, []);
  }

  /** The counts of the device's other registers stay. */
  #replaceState(RegisterId: string, counts: readonly Count[]): void {
    const own = counts.map((count) => ({ ...count, RegisterId, countedSince: this.#openSince.get(RegisterId) }));
    const write = async () => {
      const others = (await this.#read()).filter((row) => row.RegisterId && row.RegisterId !== RegisterId);
      const all = [...others, ...own];
      const key = LocalKey.UnsavedRegister;
      await firstValueFrom<unknown>(all.length ? this.#local.setItem(key, all) : this.#local.deleteItem(key));
    };
    this.#written = this.#written.then(write).catch((error: unknown) => this.#log.handleError(error));
  }

  async #read(): Promise<UnsavedCount[]> {
    return (await firstValueFrom(this.#local.getItem<UnsavedCount[]>(LocalKey.UnsavedRegister))) || [];
  }
}
