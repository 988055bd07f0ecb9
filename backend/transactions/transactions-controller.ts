/*
 * Receives transactions over HTTP, matches them by TransactionId with what is stored, and answers
 * with the enriched form that wholeTransaction builds. A plain post returns an already stored
 * transaction unchanged, an edit must find one, and a multi-row push sends each row through
 * saveOnce. That push saves all its rows before it enriches them, so each reply shows the stock
 * and balances left after the last row. The read routes share one loader and differ in how they
 * report a missing transaction.
 */
import { z } from 'zod';
import type { StoreContext } from '../frame/context';
import { Refusal } from '../frame/errors';
import { route } from '../frame/route';
import { invoiceNumberOf } from '../invoices/invoices';
import { EMPTY_GUID } from '../storage/fields';
import { isRepeat, rememberWrite } from '../storage/repeats';
import { postCreditInvoice } from '../vendor/credit-sales';
import { lastOrderNumber } from './order-numbers';
import { isStale, saveTransaction } from './save-transaction';
import { type SentTransaction, type StoredTransaction, transactionSchema } from './transaction-schema';
import { findTransaction, transactionsRevision, wholeTransaction } from './transactions';

const transactionId = z.string();

/**
 * Returns the stored transaction without writing when the same content arrives again. Both
 * conditions count: a remembered write whose transaction is no longer stored is saved anew.
 */
function saveOnce(context: StoreContext, sent: SentTransaction): StoredTransaction {
  const stored = findTransaction(context, sent.TransactionId);
  if (stored && isRepeat(context, sent)) return stored;
  rememberWrite(context, sent);
  return saveTransaction(context, sent);
}

function load(context: StoreContext, id: string) {
  const transaction = findTransaction(context, id);
  return transaction && wholeTransaction(context, transaction);
}

export const transactionRoutes = [
  route(
    'POST Transactions',
    { params: { backDate: z.stringbool().default(false), companyId: z.string().optional() }, body: transactionSchema },
    (context, { backDate, companyId, body }) => {
      // This branch replies with the bare invoice, without wholeTransaction, and ignores backDate.
      // A companyId equal to the caller's own falls through to an ordinary sale.
      if (companyId && companyId !== context.companyId) return postCreditInvoice(context, companyId, body);
      const sent = backDate ? body : { ...body, TransactionDateTime: context.now };
      // A known TransactionId wins over the body, so a retry after a lost reply cannot save the
      // sale a second time.
      return wholeTransaction(context, findTransaction(context, sent.TransactionId) ?? saveTransaction(context, sent));
    },
  ),

  route('PUT Transactions/:id', { body: transactionSchema }, (context, { body }) => {
    const stored = findTransaction(context, body.TransactionId);
    if (!stored) throw new Refusal('The transaction no longer exists.');
    // Revision 0 skips the staleness check. A repeat passes it too, and saveOnce then returns what
    // is stored.
    if (body.Revision && isStale(body, stored) && !isRepeat(context, body)) {
      return { Revision: 0, Collection: wholeTransaction(context, stored) };
    }
    return wholeTransaction(context, saveOnce(context, body));
  }),

  // The device forgets what it pushed, so every row is taken, whatever its revision, or none is.
  route('POST Transactions/UpdateMulti', { body: z.array(transactionSchema) }, (context, { body }) => ({
    Collection: body.map((sent) => saveOnce(context, sent)).map((saved) => wholeTransaction(context, saved)),
    Revision: transactionsRevision(context),
  })),

  route('POST Transactions/GetMaxTransactionIds', { body: z.array(z.string()).nullish() }, (context, { body }) =>
    [...new Set([EMPTY_GUID, ...(body ?? [])])].map((sequence) => ({
      Key: sequence,
      Value: lastOrderNumber(context, sequence),
    })),
  ),

  route('GET Transactions/:transactionId', { params: { transactionId: z.guid() } }, (context, params) =>
    load(context, params.transactionId),
  ),

  // The client reads an empty reply as a failed call, and a wrapper without a transaction as "not found".
  route('GET Transactions/GetByTransactionId', { params: { transactionId } }, (context, params) => {
    const transaction = load(context, params.transactionId);
    if (!transaction) return { warning: 'NotFound', transaction: null };
    const invoiceNumber = invoiceNumberOf(context, params.transactionId);
    return invoiceNumber ? { warning: `#InBulkInvoice:${invoiceNumber}#`, transaction } : transaction;
  }),

  route('POST Transactions/GetByTransactionIds', { body: z.array(transactionId) }, (context, { body }) =>
    body.flatMap((id) => load(context, id) ?? []),
  ),
];
