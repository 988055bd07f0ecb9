/*
 * Adds a payment for the whole amount due to a sale and saves the result as its next version. The
 * amount is first split over categories and taxes, then the statuses that full payment earns and
 * the loyalty entries are added. The new rows carry no keys of their own: saveTransaction gives
 * them those, and moves the ledgers too.
 */
import { loyaltyEntries, type LoyaltyParties, type LoyaltyTerms } from '@model/transaction/payments/loyalty';
import { paymentShares } from '@model/transaction/payments/payment-shares';
import { TransactionStatusCode } from '@model/transaction/status-code';
import { earnedWhenPaid } from '@model/transaction/statuses/earned-when-paid';
import { z } from 'zod';
import type { Charge } from '../cards/charges';
import { findContact } from '../contacts/contacts';
import type { StoreContext } from '../frame/context';
import { paymentMethods } from '../settings/settings-records';
import { type Fields, keyOrNull, parseList } from '../storage/fields';
import { saveTransaction } from './save-transaction';
import { type StoredTransaction, transactionSchema } from './transaction-schema';
import { hasStatus, workOf } from './transaction-state';

const USED_FOR_LOYALTY = 10;

/** Pays what is due on a transaction with an approved charge that no till took, as a till would have booked it. */
export function bookCharge(context: StoreContext, sale: StoredTransaction, charge: Charge): StoredTransaction {
  // When the method is not found, the empty object leaves the register undefined and yields no
  // loyalty entries, but the payment is still booked.
  const method: Fields = paymentMethods.find(context, charge.PaymentMethodId) ?? {};
  // Read from the sale as passed in, so the caller must hand over a version whose due amount is
  // current.
  const Amount = sale.Calc_TotalDue;
  const { categories, taxes } = paymentShares(sale, Amount);
  const payment = {
    Amount,
    PaymentMethodId: charge.PaymentMethodId,
    RegisterId: method['EcommerceRegisterId'],
    PaymentTaxes: taxes,
    PaymentCategories: categories,
    ...(charge.Channel === 'checkout' && { ProcessorRef: charge.ChargeId }),
  };
  // LoyaltyPoints replaces whatever entries the sale carried, so only those of this payment go on
  // to the ledger.
  const paid = transactionSchema.parse({
    ...sale,
    Payments: [...sale.Payments, payment],
    TransactionStatuses: [...sale.TransactionStatuses, ...statusesOfFullPayment(sale)],
    LoyaltyPoints: pointsFor(context, sale, method, Amount),
  });
  return saveTransaction(context, paid);
}

function statusesOfFullPayment(sale: StoredTransaction): Fields[] {
  const earned = earnedWhenPaid({ ...sale, work: workOf(sale) }, { isPaidAtCounter: false });
  // The earned status can be PAID itself, and the Set then keeps one. A status the sale already
  // has is not added again, and the new ones get their time when they are stamped.
  return [...new Set([TransactionStatusCode.PAID, earned])]
    .filter((Status) => !hasStatus(sale, Status))
    .map((Status) => ({ Status }));
}

function pointsFor(context: StoreContext, sale: StoredTransaction, method: Fields, amount: number): Fields[] {
  if (method['UsedFor'] !== USED_FOR_LOYALTY) return [];
  const parties: LoyaltyParties = {
    Customer: findContact(context, sale.CustomerId),
    ReferrerContactId: keyOrNull(sale['ReferrerContactId']),
  };
  // The method's own fields serve as the terms; only its contact types must first be parsed into a
  // list of numbers.
  const terms: LoyaltyTerms = {
    ...method,
    LoyaltyContactTypesList: parseList(method['LoyaltyContactTypes'], z.number()),
  };
  return loyaltyEntries(parties, terms, amount);
}
