/*
 * Stores a bulk invoice, and for a new one first asks about whatever may make it wrong. The
 * questions come in a fixed order and the first refusal ends the save: voided or returned sales,
 * sales of other customers, then sales that an earlier invoice has billed. An invoice with an Id
 * skips all three. Whatever passes goes to #persistInvoice, which writes the record, copies the
 * stored values into the same object and sets off the follow-up actions of a new invoice.
 */
import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { Busy } from '@core/state/busy';
import { filled } from '@model/entity';
import type { Invoice } from '@model/invoice/invoice';
import type { Transaction } from '@model/transaction/transaction';
import { RecordWriter } from '@shared/records/record-writer';
import { ActionsProvider } from '@www/messaging/actions/actions-provider';
import { isOfAnother } from '../batch/selection-customer';
import { EarlierInvoices } from './earlier-invoices';
import { flaggedQuestion, flaggedTransactions, otherCustomersQuestion, type StatusesOf } from './flagged-transactions';

const ACTIONS_DELAY_MS = 1000;
const CREATE = 'Yes, create invoice';

@Injectable({ providedIn: 'root' })
export class InvoiceSaver {
  readonly #http = inject(HttpServiceProvider);
  readonly #actions = inject(ActionsProvider);
  readonly #dialogs = inject(DialogProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #busy = inject(Busy);
  readonly #earlier = inject(EarlierInvoices);
  readonly #writer = inject(RecordWriter);

  /** Answers whether it was saved; the invoice then holds the stored values. */
  async save(invoice: Invoice): Promise<boolean> {
    if (!Array.isArray(invoice.Transactions)) {
      this.#toasts.toastError('Invoice transactions are not loaded. Please close and try again.');
      return false;
    }
    if (invoice.Id) return this.#persistInvoice(invoice);
    if (!(await this.#acceptsFlagged(invoice.Transactions))) return false;
    if (!(await this.#acceptsOtherCustomers(invoice))) return false;
    // The invoice's own id goes along so that a copy stored by an earlier try does not make its
    // sales look billed already.
    const billed = await this.#earlier.choose(invoice.Transactions, [invoice.InvoiceId]);
    // Nothing to bill means that the user cancelled, that the earlier invoices could not be read,
    // or that there were no sales at all.
    if (!billed.length) return false;
    // This must come before the write, which derives TransactionIds from the list: of four sales
    // with one left out, three ids are stored.
    invoice.Transactions = billed;
    return this.#persistInvoice(invoice);
  }

  async #acceptsFlagged(sales: Transaction[]): Promise<boolean> {
    const flagged = flaggedTransactions(sales, await this.#fetchMissingStatuses(sales));
    if (flagged.length === 0) return true;
    const text = flaggedQuestion(flagged, sales.length);
    return this.#dialogs.confirm({ title: 'Voided/returned transactions included', text, yes: CREATE });
  }

  async #acceptsOtherCustomers({ Transactions: sales, Customer: payer }: Invoice): Promise<boolean> {
    const others = sales.filter((sale) => isOfAnother(sale, payer));
    if (others.length === 0) return true;
    const text = otherCustomersQuestion(others, payer?.DisplayName ?? '');
    return this.#dialogs.confirm({ title: 'Orders of other customers', text, yes: CREATE });
  }

  async #fetchMissingStatuses(sales: Transaction[]): Promise<StatusesOf[]> {
    // Sales that came with statuses are not asked for again; if all did, no request is made.
    const ids = sales.filter((sale) => sale.TransactionStatuses.length === 0).map((sale) => sale.TransactionId);
    if (ids.length === 0) return [];
    const rows = await this.#busy.during(this.#http.postObject<StatusesOf[]>('Transactions/GetByTransactionIds', ids));
    return Array.isArray(rows) ? rows : [];
  }

  async #persistInvoice(invoice: Invoice): Promise<boolean> {
    // Has to be read before the write, since the stored values, with the new Id among them, are
    // then copied into this invoice and it would no longer look new.
    const isNew = !invoice.Id;
    invoice.TransactionIds = JSON.stringify(invoice.Transactions.map((sale) => sale.TransactionId));
    invoice.ContactId = invoice.Customer?.ContactId;
    const { Transactions, Customer } = invoice;
    const saved = await this.#writer.save(invoice, {
      failed: 'The invoice could not be saved.',
      send: (draft) => Object.assign(draft, { Transactions, Customer }).save(true),
      keep: (row) => filled(invoice, row),
    });
    if (!saved) return false;
    // Nobody waits for these actions: save answers true about a second before they start. An
    // edited invoice starts none.
    if (isNew) setTimeout(() => this.#actions.processNewBulkInvoiceActions(invoice), ACTIONS_DELAY_MS);
    this.#toasts.toast('Invoice saved successfully');
    return true;
  }
}
