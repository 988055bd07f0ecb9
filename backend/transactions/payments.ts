/*
 * Turns payment keys into whole payments, each with its transaction, by loading the transaction
 * and searching its payments.
 */
import type { CompanyContext } from '../frame/context';
import type { Payment, StoredTransaction } from './transaction-schema';
import { findTransaction } from './transactions';

/** What finds a payment within its transaction: the key of its row in `payments`. */
export interface PaymentKey {
  id: number;
  transaction_id: string;
}

export interface PaymentWithTransaction {
  payment: Payment;
  transaction: StoredTransaction;
}

export function loadPayments(context: CompanyContext, keys: PaymentKey[]): PaymentWithTransaction[] {
  // A key whose transaction or payment is not found drops out, so the result can be shorter than
  // `keys`.
  return keys.flatMap(({ id, transaction_id }) => {
    const transaction = findTransaction(context, transaction_id);
    const payment = transaction?.Payments.find(({ Id }) => Id === id);
    return transaction && payment ? { payment, transaction } : [];
  });
}
