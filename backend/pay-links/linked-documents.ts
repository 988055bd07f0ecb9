/*
 * Finds the order or bulk invoice that a link's id points to, together with a `seller` context for
 * reading the rest of that store's records. The company comes from the transaction or from the
 * invoice's store and replaces the caller's, since the id alone has to lead there. Ids are put in
 * lower case before the lookup, and an id that leads nowhere gives undefined.
 */
import type { Context, StoreContext } from '../frame/context';
import { billedTransactions, invoices } from '../invoices/invoices';
import { type Fields, keyOrNull } from '../storage/fields';
import { stores } from '../stores/store-records';
import type { StoredTransaction } from '../transactions/transaction-schema';
import { stateOf } from '../transactions/transaction-state';
import { companyOfTransaction, findTransaction } from '../transactions/transactions';

/** An order or a bulk invoice, as a link finds it: its GUID is the only key. */
export interface LinkedDocument {
  /** The document's store, with nobody at its counter. */
  seller: StoreContext;
  /**
   * Null when the document names no customer, so readers have to cope without a contact.
   */
  customerId: string | null;
  /**
   * Exactly one sale for an order, but whatever the invoice bills for an invoice.
   */
  transactions: StoredTransaction[];
  invoice?: Fields & { InvoiceId: string };
}

export function linkedTransaction(context: Context, id: string): LinkedDocument | undefined {
  const transactionId = id.toLowerCase();
  const companyId = companyOfTransaction(context, transactionId);
  const sale = companyId && findTransaction({ ...context, companyId }, transactionId);
  if (!sale || stateOf(sale) === 'deleted') return undefined;
  const seller = { ...context, companyId, storeId: sale.StoreId, userId: '' };
  return { seller, customerId: sale.CustomerId, transactions: [sale] };
}

/**
 * Stricter than `linkedTransaction`, which still finds a voided order so that its page can be
 * shown. Such an order cannot be paid, so it gives undefined here.
 */
export function payableTransaction(context: Context, id: string): LinkedDocument | undefined {
  const document = linkedTransaction(context, id);
  return document?.transactions.every(stillCounts) ? document : undefined;
}

export function linkedInvoice(context: Context, id: string): LinkedDocument | undefined {
  const invoice = invoices.findPublic(context, id.toLowerCase());
  const store = invoice && stores.findPublic(context, String(invoice['StoreId']));
  if (!store) return undefined;
  const seller = { ...context, companyId: store.CompanyId, storeId: store.StoreId, userId: '' };
  const transactions = billedTransactions(seller, invoice);
  return { seller, customerId: keyOrNull(invoice['ContactId']), transactions, invoice };
}

function stillCounts(sale: StoredTransaction): boolean {
  return !['voided', 'deleted'].includes(stateOf(sale));
}
