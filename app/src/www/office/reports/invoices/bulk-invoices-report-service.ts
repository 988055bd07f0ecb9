/*
 * Fetches the invoices report and makes the back-end calls that read, mail or clear the payments
 * of one invoice. Before transactions are fetched, the invoice is refreshed in place, so their ids
 * come from the stored record and not from the screen. Callers must keep null (could not be read)
 * apart from undefined (gone), since both are falsy.
 */
import { inject, Injectable } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { type BackendCall, toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { StateProvider } from '@core/state/state-provider';
import { listOrNull, ReportReader } from '@core/storage/report-reader';
import { Utilities } from '@core/utilities/utilities';
import { fillAll } from '@model/entity';
import type { Invoice } from '@model/invoice/invoice';
import { ModelFactory } from '@model/model-factory';
import type { Transaction } from '@model/transaction/transaction';
import { StoredRecords } from '@shared/records/stored-records';
import { firstValueFrom, map, type Observable } from 'rxjs';
import type { InvoiceWithTotals } from './invoice-rows';

const GONE = 'This invoice was deleted on another device.';

@Injectable()
export class BulkInvoicesReportService {
  readonly #factory = inject(ModelFactory);
  readonly #http = inject(HttpServiceProvider);
  readonly #reader = inject(ReportReader);
  readonly #state = inject(StateProvider);
  readonly #stored = inject(StoredRecords);
  readonly #toasts = inject(ToastProvider);

  getInvoicesWithTotals(fromDateString: string, toDateString: string) {
    return this.#reader.list<InvoiceWithTotals>('InvoicesReport', 'InvoicesWithTotals', {
      fromDateString,
      toDateString,
    });
  }

  /** As they are stored now, which another device may have changed. The answers without any are those of `refresh`. */
  async getInvoiceTransactions(invoice: Invoice): Promise<Transaction[] | null | undefined> {
    // Has to come first: it overwrites the TransactionIds read two steps below. Null and undefined
    // are handed on as they are, so the caller can still tell them apart.
    const stored = await this.refresh(invoice);
    if (!stored) return stored;
    // The Set asks for a repeated id once, and an invoice without a list of ids sends an empty
    // one.
    const ids = new Set(Utilities.parseJson<string[]>(invoice.TransactionIds) ?? []);
    const call = this.#http.postObject<{ Id?: number }[]>('Transactions/GetByTransactionIds', [...ids]);
    // Records without an Id are dropped. A failed read stays null here and doesn't turn into an
    // empty list, which would look like an invoice without sales.
    const records = listOrNull(await firstValueFrom(call))?.filter(({ Id }) => Id);
    return records ? fillAll(this.#factory.createTransaction, records) : null;
  }

  /** Takes over the stored invoice. Null when it cannot be read; undefined when it is gone, which the user has been told. */
  async refresh(invoice: Invoice): Promise<object | null | undefined> {
    const stored = await this.#stored.find(invoice);
    if (stored === undefined) this.#toasts.toastError(GONE);
    invoice.updateFrom(stored);
    return stored;
  }

  /** Sent once: the back-end could not tell a repeat from a second mail. */
  sendBulkInvoiceEmail({ InvoiceId: invoiceId }: Invoice, templateId: string): Observable<boolean> {
    const query = toQuery({ templateId, invoiceId, registerId: this.#state.currentRegister?.RegisterId });
    return this.#isDone({
      method: 'POST',
      path: `CustomersReport/SendBulkInvoiceEmail?${query}`,
      retryOnFailure: false,
    });
  }

  deleteInvoicePayments(invoiceId: string | undefined): Observable<boolean> {
    return this.#isDone({ method: 'GET', path: `invoices/DeletePayments?${toQuery({ invoiceId })}` });
  }

  #isDone(call: BackendCall): Observable<boolean> {
    // An answer alone isn't enough: a call that was answered with false or with nothing also
    // counts as not done.
    return this.#http.send(call).pipe(map(({ kind, reply }) => kind === 'answered' && !!reply));
  }
}
