import { z } from 'zod';
import type { CompanyContext, StoreContext } from '../frame/context';
import { type Fields, parseList } from '../storage/fields';
import { Collection } from '../storage/records';

/** Bulk invoices. `Id` is the invoice's number, and `TransactionIds` the JSON text of the billed transactions' GUIDs. */
export const invoices = new Collection<{ InvoiceId: string; TransactionIds: string }>({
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

  db.run('DELETE FROM invoiced_transactions WHERE company_id = ? AND invoice_id = ?', companyId, invoice.InvoiceId);
  for (const id of parseList(invoice.TransactionIds, z.string())) {
    db.put('invoiced_transactions', { company_id: companyId, invoice_id: invoice.InvoiceId, transaction_id: id });
  }
  return invoice;
}

export function markInvoicePaid(context: CompanyContext, invoiceId: string): void {
  const invoice = invoices.find(context, invoiceId);
  if (invoice) invoices.update(context, invoice, { IsPaid: true });
}

/** The number of an invoice that bills the transaction. */
export function invoiceNumberOf(context: CompanyContext, transactionId: string): number | undefined {
  const sql = 'SELECT invoice_id AS id FROM invoiced_transactions WHERE company_id = ? AND transaction_id = ?';
  const links = context.db.all<{ id: string }>(sql, context.companyId, transactionId);
  return links.flatMap(({ id }) => invoices.find(context, id) ?? []).at(0)?.Id;
}
