/*
 * Applies batches of new rows, such as payments, statuses and work done, to the transactions that
 * they belong to. applyOnce finds the transactions concerned, adds the rows to each stored copy,
 * validates the result and saves it through saveTransaction, as one save for each transaction. A
 * batch that was taken before is not applied again, and its answer is the transactions as they
 * stand now.
 */
import { z } from 'zod';
import type { StoreContext } from '../frame/context';
import { Refusal } from '../frame/errors';
import { route } from '../frame/route';
import { markInvoicePaid } from '../invoices/invoices';
import { listOf } from '../storage/fields';
import { isRepeat, rememberWrite } from '../storage/repeats';
import { withMoreWork } from '../transactions/child-rows';
import { saveTransaction } from '../transactions/save-transaction';
import { type Line, transactionSchema } from '../transactions/transaction-schema';
import { findTransaction, wholeTransaction } from '../transactions/transactions';

const ofTransaction = listOf(z.looseObject({ TransactionId: z.string() }));
/**
 * These rows name a line, not its transaction, so transactionIdsOf has to look up the owner.
 */
const ofLine = listOf(z.looseObject({ TransactionDetailId: z.string() }));

/** Only rows that are new. Each of the three calls fills some of these lists. */
const batchSchema = z.object({
  Statuses: ofTransaction,
  Payments: ofTransaction,
  LoyaltyPoints: ofTransaction,
  InStoreCredits: ofTransaction,
  Processes: ofLine,
  Collections: ofLine,
  TransactionAveragePercentages: listOf(z.object({ Key: z.string(), Value: z.number() })),
});

type Batch = z.output<typeof batchSchema>;

export const batchRoutes = [
  route(
    'POST batch/MarkPaid',
    { params: { invoiceId: z.string().default('') }, body: batchSchema },
    (context, { invoiceId, body }) => {
      const transactions = applyOnce(context, body);
      // Comes after the batch, so a refusal there leaves the invoice unmarked.
      markInvoicePaid(context, invoiceId);
      return transactions;
    },
  ),
  route('POST batch/MarkCollected', { body: batchSchema }, (context, { body }) => applyOnce(context, body)),
  route('POST batch/MarkDone', { body: batchSchema }, (context, { body }) => applyOnce(context, body)),
];

function applyOnce(context: StoreContext, batch: Batch) {
  // Must be read before rememberWrite, or the batch would be taken for a repeat of itself.
  const wasApplied = isRepeat(context, batch);
  rememberWrite(context, batch);
  return transactionIdsOf(context, batch).map((id) => {
    const stored = findTransaction(context, id);
    if (!stored) throw new Refusal('A transaction of this batch no longer exists.');
    // Past this point rows are added, so a repeat has to leave here or its payments would count
    // twice.
    if (wasApplied) return wholeTransaction(context, stored);

    const own = (rows: Batch['Statuses']) => rows.filter(({ TransactionId }) => TransactionId === id);
    const progress = batch.TransactionAveragePercentages.find(({ Key }) => Key === id);
    // Statuses and payments are added to the stored ones, because the transaction is saved with
    // its full lists. Points and credits are the new rows alone, since the ledgers keep the
    // earlier ones. The percentage is replaced only if the batch brings one for this transaction.
    const sent = transactionSchema.safeParse({
      ...stored,
      ...(progress && { Calc_AveragePercentProcessed: progress.Value }),
      TransactionDetails: stored.TransactionDetails.map((line) => withNewRows(line, batch)),
      TransactionStatuses: [...stored.TransactionStatuses, ...own(batch.Statuses)],
      Payments: [...stored.Payments, ...own(batch.Payments)],
      LoyaltyPoints: own(batch.LoyaltyPoints),
      InStoreCredits: own(batch.InStoreCredits),
    });
    if (!sent.success) throw new Refusal(z.prettifyError(sent.error));
    return wholeTransaction(context, saveTransaction(context, sent.data));
  });
}

/** A unit that another till has finished or handed back meanwhile is not so twice. */
function withNewRows(line: Line, { Processes, Collections }: Batch): Line {
  const own = (rows: Batch['Processes']) => rows.filter((row) => row.TransactionDetailId === line.TransactionDetailId);
  // Collections are compared by Id: with 1 and 2 stored, sending 2 and 3 adds only 3. Processes
  // are left to withMoreWork instead.
  const uncollected = own(Collections).filter((row) => !line.Collections.some((stored) => stored['Id'] === row['Id']));
  return {
    ...line,
    Processes: withMoreWork(line.Processes, own(Processes)),
    Collections: [...line.Collections, ...uncollected],
  };
}

function transactionIdsOf({ db, companyId }: StoreContext, batch: Batch): string[] {
  const ownerOf = ({ TransactionDetailId: lineId }: Batch['Processes'][number]) => {
    // A line that is not found gives an empty id, which applyOnce then looks up like the others.
    const sql = 'SELECT transaction_id AS id FROM transaction_lines WHERE line_id = ? AND company_id = ?';
    return db.first<{ id: string }>(sql, lineId, companyId)?.id ?? '';
  };
  const { Payments, Statuses, LoyaltyPoints, InStoreCredits, Processes, Collections } = batch;
  const ids = [
    ...[...Payments, ...Statuses, ...LoyaltyPoints, ...InStoreCredits].map(({ TransactionId }) => TransactionId),
    ...[...Processes, ...Collections].map(ownerOf),
    ...batch.TransactionAveragePercentages.map(({ Key }) => Key),
  ];
  // A transaction may appear in several lists, such as Payments and Statuses. Naming it once means
  // that it is saved once, with all its rows together.
  return [...new Set(ids)];
}
