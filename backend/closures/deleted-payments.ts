import { z } from 'zod';
import type { CompanyContext } from '../frame/context';
import { amount, listOf, parseList } from '../storage/fields';
import type { StoredTransaction } from '../transactions/transaction-schema';

// What a closure has counted and is deleted later comes off the next one. `closed_payments` then has it under its
// negative id, and under its own once more as soon as a closure has taken it off.

const share = z.looseObject({ Amount: amount });
const counted = share.extend({
  Id: z.number(),
  TransactionId: z.string(),
  PaymentMethodId: z.string(),
  PaymentTaxes: listOf(share),
  PaymentCategories: listOf(share),
  Transaction: z.unknown().optional(),
});
const methodCount = z.object({ paymentMethodId: z.string(), recorded: amount, actual: amount, cashFloat: amount });

/** Call it before the rows of the transaction's payments are written anew. */
export function noteDeletedPayments(
  { db, companyId }: CompanyContext,
  { TransactionId, Payments }: Pick<StoredTransaction, 'TransactionId' | 'Payments'>,
): void {
  db.run(
    `UPDATE OR REPLACE closed_payments SET payment_id = -payment_id WHERE company_id = ?1 AND payment_id IN (
       SELECT id FROM payments
       WHERE company_id = ?1 AND transaction_id = ?2 AND id NOT IN (SELECT value FROM json_each(?3))
     )`,
    companyId,
    TransactionId,
    JSON.stringify(Payments.map(({ Id }) => Id ?? 0)),
  );
}

/** The register's deleted payments that have yet to come off, with the amounts that take them off. */
export function deletedPayments({ db, companyId }: CompanyContext, registerId: string) {
  const closed = db.all<{ id: number; payments: string; counts: string }>(
    `SELECT -payment_id AS id, body ->> 'Payments' AS payments, body ->> 'PaymentGroups' AS counts
     FROM closed_payments deleted JOIN closures USING (company_id, closure_id)
     WHERE company_id = ? AND payment_id < 0 AND register_id = ? AND NOT EXISTS (
       SELECT 1 FROM closed_payments WHERE company_id = deleted.company_id AND payment_id = -deleted.payment_id
     ) ORDER BY id`,
    companyId,
    registerId,
  );
  const isStored = (transactionId: string) =>
    db.exists('SELECT 1 FROM transactions WHERE company_id = ? AND transaction_id = ?', companyId, transactionId);
  return closed.flatMap(({ id, payments, counts }) => {
    const payment = parseList(payments, counted).find(({ Id }) => Id === id);
    if (!payment) return [];
    // A new shop has tried the till: it counted the float alone, and then deleted its sales.
    const count = parseList(counts, methodCount).find((row) => row.paymentMethodId === payment.PaymentMethodId);
    const heldNothing = count?.cashFloat && count.recorded > 0 && count.actual === count.cashFloat;
    if (heldNothing && !isStored(payment.TransactionId)) return [];
    const { PaymentTaxes, PaymentCategories } = payment;
    return {
      ...takenOff(payment),
      PaymentTaxes: PaymentTaxes.map(takenOff),
      PaymentCategories: PaymentCategories.map(takenOff),
    };
  });
}

function takenOff<Row extends { Amount: number }>(row: Row): Row {
  return { ...row, Amount: -row.Amount };
}
