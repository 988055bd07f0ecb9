import { inject, Injectable } from '@angular/core';
import { LocalKey } from '@core/databases/local-key';
import { LocalStorageProvider } from '@core/databases/local-storage-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import type { Row } from '@core/storage/row';
import type { ClosurePaymentGroup } from '@model/register/closure-payment-group';
import type { Payment } from '@model/transaction/payment';
import type { Transaction } from '@model/transaction/transaction';
import { firstValueFrom, map, type Observable } from 'rxjs';

interface OpenPeriod {
  registerClosure: { ClosureDate: string } | null;
  payments: { Payment: Row<Payment>; Transaction: Row<Transaction> }[];
}

/** One that names no register belongs to whichever is open. */
type UnsavedCount = Partial<ClosurePaymentGroup> & { RegisterId?: string };

/** A register's open period, and the counts that this device has not saved yet. */
@Injectable()
export class CloseRegisterService {
  readonly #http = inject(HttpServiceProvider);
  readonly #local = inject(LocalStorageProvider);
  readonly #log = inject(LogProvider);
  #written = Promise.resolve();

  GetLastClosure(registerId: string): Observable<OpenPeriod | null> {
    return this.#http
      .send<OpenPeriod>({ method: 'GET', path: `RegisterClosures/${registerId}` })
      .pipe(map(({ kind, reply }) => (kind === 'answered' ? reply : null)));
  }

  saveState(RegisterId: string | undefined, rows: readonly ClosurePaymentGroup[]): void {
    if (RegisterId && rows.length > 0) this.#replaceState(RegisterId, rows);
  }

  async loadState(registerId: string): Promise<Partial<ClosurePaymentGroup>[]> {
    await this.#written;
    return (await this.#read()).flatMap(({ RegisterId = registerId, ...count }) =>
      RegisterId === registerId ? count : [],
    );
  }

  deleteState(registerId: string | undefined): void {
    if (registerId) this.#replaceState(registerId, []);
  }

  /** The counts of the device's other registers stay. */
  #replaceState(RegisterId: string, rows: readonly ClosurePaymentGroup[]): void {
    const own = rows.map((row) => ({ ...row, RegisterId }));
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
