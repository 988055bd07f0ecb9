/*
 * Stores invoices and keeps a table of links from each one to its transactions. The list in
 * TransactionIds is the source, and saveInvoice rewrites the links from it at each save. Reading
 * the billed transactions goes by the list, to keep its order, while the totals and the search for
 * a transaction's invoice use the links in SQL. Code that changes TransactionIds must therefore go
 * through saveInvoice, or the two drift apart.
 */
import { countsAsOwed } from '@model/transaction/debts';
import { z } from 'zod';
import type { CompanyContext, StoreContext } from '../frame/context';
import { type Fields, parseList } from '../storage/fields';
import { Collection, type StoredRecord } from '../storage/records';
import type { StoredTransaction } from '../transactions/transaction-schema';
import { findTransaction } from '../transactions/transactions';

export type StoredInvoice = StoredRecord & { InvoiceId: string; TransactionIds: string };

/** Bulk invoices. `Id` is the invoice's number, and `TransactionIds` the JSON text of the billed transactions' GUIDs. */
export const invoices = new Collection<StoredInvoice>({
  controller: 'Invoices',
  key: 'InvoiceId',
  owner: 'store',
  parent: 'ContactId',
  twins: ['Transactions', 'Customer'],
  defaults: { IsPaid: false },
});

export function saveInvoice(context: StoreContext, sent: Fields) {
  const { db, companyId } = context;
  const stored = invoices.find(context, sent['InvoiceId']);
  const invoice = stored ? invoices.update(context, stored, sent) : invoices.create(context, sent);

  // Old links go first, so that a transaction taken off the list does not stay linked.
  unlink(context, invoice.InvoiceId);
  for (const id of parseList(invoice.TransactionIds, z.string())) {
    db.put('invoiced_transactions', { company_id: companyId, invoice_id: invoice.InvoiceId, transaction_id: id });
  }
  return invoice;
}

/** Its transactions stay. */
export function removeInvoice(context: CompanyContext, invoiceId: string): void {
  unlink(context, invoiceId);
  invoices.remove(context, invoiceId);
}

function unlink({ db, companyId }: CompanyContext, invoiceId: string): void {
  db.run('DELETE FROM invoiced_transactions WHERE company_id = ? AND invoice_id = ?', companyId, invoiceId);
}

/** In the invoice's order, and only those that count as owed. */
export function billedTransactions(context: CompanyContext, invoice: StoredInvoice): StoredTransaction[] {
  // A Set keeps the first place of each id, so A, B, A becomes A, B. An id whose transaction is
  // not found is dropped without an error.
  return [...new Set(parseList(invoice.TransactionIds, z.string()))]
    .flatMap((id) => findTransaction(context, id) ?? [])
    .filter(countsAsOwed);
}

/** What its sales come to now: one that was voided since counts no longer. */
export function invoiceTotals({ db, companyId }: CompanyContext, { InvoiceId }: StoredInvoice) {
  // The columns hold cents. In SQLite total() returns a float, so dividing by 100 keeps the
  // fraction, and it gives 0 instead of null for an invoice with no rows left. Two sales of 1200
  // with 1200 paid on one give a TotalIncTax of 24 and a TotalDue of 12. CROSS JOIN makes SQLite
  // start from the invoice's few links.
  const totals = db.first<Record<string, number>>(
    `SELECT total(s.total - s.tax) / 100 AS TotalExTax, total(s.tax) / 100 AS TotalTax, total(s.total) / 100 AS TotalIncTax,
            total(s.total - s.paid) / 100 AS TotalDue,
            total(EXISTS (SELECT 1 FROM payments WHERE company_id = ?1 AND transaction_id = s.transaction_id)) AS HasPayments
     FROM invoiced_transactions i CROSS JOIN sales s USING (company_id, transaction_id)
     WHERE company_id = ?1 AND i.invoice_id = ?2 AND s.is_debt`,
    companyId,
    InvoiceId,
  );
  // The query counts the sales that have a payment, and callers get a boolean.
  return { ...totals, HasPayments: !!totals?.['HasPayments'] };
}

export function markInvoicePaid(context: CompanyContext, invoiceId: string): void {
  const invoice = invoices.find(context, invoiceId);
  // An id that matches no invoice is ignored.
  if (invoice) invoices.update(context, invoice, { IsPaid: true });
}

/** The number of an invoice that bills the transaction. */
export function invoiceNumberOf(context: CompanyContext, transactionId: string): number | undefined {
  const sql = 'SELECT invoice_id AS id FROM invoiced_transactions WHERE company_id = ? AND transaction_id = ?';
  const links = context.db.all<{ id: string }>(sql, context.companyId, transactionId);
  // Links whose invoice is not found are skipped. If several invoices bill the transaction, the
  // first link read decides, and the query sets no order.
  return links.flatMap(({ id }) => invoices.find(context, id) ?? []).at(0)?.Id;
}
