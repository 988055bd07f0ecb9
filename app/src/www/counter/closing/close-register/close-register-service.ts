import { inject, Injectable } from '@angular/core';
import { LocalKey } from '@core/databases/local-key';
import { LocalStorageProvider } from '@core/databases/local-storage-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import type { Row } from '@core/storage/row';
import type { ClosurePaymentGroup } from '@model/register/closure-payment-group';
import type { Payment } from '@model/transaction/payment';
import type { Transaction } from '@model/transaction/transaction';
import { firstValueFrom, map, type Observable } from 'rxjs';

interface OpenPeriod {
  registerClosure: { ClosureDate: string } | null;
  payments: { Payment: Row<Payment>; Transaction: Row<Transaction> }[];
}

/** A register's open period, and the counts that this device has not saved yet. */
@Injectable()
export class CloseRegisterService {
  readonly #http = inject(HttpServiceProvider);
  readonly #local = inject(LocalStorageProvider);

  GetLastClosure(registerId: string): Observable<OpenPeriod | null> {
    return this.#http
      .send<OpenPeriod>({ method: 'GET', path: `RegisterClosures/${registerId}` })
      .pipe(map(({ kind, reply }) => (kind === 'answered' ? reply : null)));
  }

  saveState(rows: readonly ClosurePaymentGroup[]): void {
    if (rows.length > 0) this.#local.setItem(LocalKey.UnsavedRegister, rows).subscribe();
  }

  async loadState(): Promise<ClosurePaymentGroup[]> {
    return (await firstValueFrom(this.#local.getItem<ClosurePaymentGroup[]>(LocalKey.UnsavedRegister))) || [];
  }

  deleteState(): void {
    this.#local.deleteItem(LocalKey.UnsavedRegister).subscribe();
  }
}
