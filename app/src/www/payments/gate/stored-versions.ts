import { inject, Injectable } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { type BackendCall, toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { StorageProvider } from '@core/storage/storage-provider';
import type { SavedTransaction } from '@model/transaction/transaction';
import { firstValueFrom, map, type Observable } from 'rxjs';

/** How the back-end wraps a transaction that is on a bulk invoice, or says that there is none. */
export interface Found {
  warning?: string;
  transaction?: SavedTransaction | null;
}

type Flags = Pick<BackendCall, 'retryOnFailure' | 'reportFailure' | 'untilOffline'>;

/** The number of the bulk invoice that the warning tells of. */
export function invoiceNumberIn(warning = ''): string | undefined {
  return /#InBulkInvoice:([^#]*)/.exec(warning)?.[1];
}

const UNSENT =
  'A change made on this device while offline has not reached the server yet. Please check your connection and try again.';
const UNSENT_TOAST_MS = 7000;

/** Reads transactions as the back-end has them now. Each read gives null when no answer comes. */
@Injectable({ providedIn: 'root' })
export class StoredVersions {
  readonly #http = inject(HttpServiceProvider);
  readonly #storage = inject(StorageProvider);
  readonly #toasts = inject(ToastProvider);

  /**
   * Comes before any read that is acted on: while a version waits in this device's queue, the back-end's is not the
   * latest. False when one could not be sent, which the user has been told.
   */
  async sendQueued(transactionIds: readonly string[]): Promise<boolean> {
    const isSent = await this.#storage.sendQueued('Transactions', transactionIds);
    if (!isSent) this.tellUnsent();
    return isSent;
  }

  tellUnsent(): 'unsent' {
    this.#toasts.toastError(UNSENT, '', UNSENT_TOAST_MS);
    return 'unsent';
  }

  /** What waits in this device's queue: offline, other windows may have changed it too. */
  async queued(transactionIds: readonly string[]): Promise<SavedTransaction[]> {
    const rows = await this.#storage.getUnsynced<SavedTransaction>('Transactions');
    return rows.filter(({ TransactionId }) => transactionIds.includes(TransactionId));
  }

  lookUp(transactionId: string, flags: Flags = {}): Observable<Found | null> {
    const path = `Transactions/GetByTransactionId?${toQuery({ transactionId })}`;
    return this.#http.send<Found>({ method: 'GET', path, isRepeatable: true, ...flags }).pipe(
      map((outcome) => (outcome.kind === 'answered' ? outcome.reply : null)),
      map((reply) => (!reply || reply.warning ? reply : { transaction: reply as SavedTransaction })),
    );
  }

  /** Those that still exist. */
  async lookUpAll(transactionIds: readonly string[], flags: Flags = {}): Promise<SavedTransaction[] | null> {
    const { reply } = await firstValueFrom(
      this.#http.send({
        method: 'POST',
        path: 'Transactions/GetByTransactionIds',
        body: transactionIds,
        isRepeatable: true,
        ...flags,
      }),
    );
    return Array.isArray(reply) ? (reply as SavedTransaction[]) : null;
  }

  /** For a payment under way, which does not wait through resends: the save has its own. */
  async glance(
    transactionIds: readonly string[],
    flags: Flags = { retryOnFailure: false },
  ): Promise<SavedTransaction[] | null> {
    if (transactionIds.length > 1) return this.lookUpAll(transactionIds, flags);
    const found = await firstValueFrom(this.lookUp(transactionIds[0], flags));
    return found && (found.transaction ? [found.transaction] : []);
  }
}
