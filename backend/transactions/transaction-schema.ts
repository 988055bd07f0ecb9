/*
 * Defines a transaction in two shapes: as a client sends it, checked at run time by
 * transactionSchema, and as it is kept, a plain type without a check. Both use the same types for
 * lines, statuses and payments. Fields that a sender may leave out, such as Revision and the
 * total, are required in the kept shape, and saveTransaction fills them in.
 */
import type { TransactionType } from '@core/state/transaction-type';
import type { TransactionStatusCode } from '@model/transaction/status-code';
import { z } from 'zod';
import { contactSchema } from '../contacts/contacts';
import { amount, listOf, optionalDateTime, optionalNumber, optionalText } from '../storage/fields';

// Only what the back-end works with is named; every other field is carried along.

const row = z.looseObject({});

/**
 * `Id` is the order number, which several lines can share; the key of the line is
 * TransactionDetailId. A line sent without a Quantity counts as 1.
 */
const line = z.looseObject({
  TransactionDetailId: optionalText,
  Id: optionalNumber,
  OfflinePrefix: optionalText,
  ItemId: optionalText,
  Item: row.nullish(),
  CategoryId: optionalText,
  SeparateSequence: z.boolean().nullish(),
  Quantity: amount.default(1),
  Amount: amount.nullish(),
  TransactionDetailTaxes: listOf(row),
  Processes: listOf(row),
  Collections: listOf(row),
});

/**
 * The check accepts a number outside the enum too; the annotation only gives the result its type.
 */
const statusCode: z.ZodType<TransactionStatusCode> = z.number();
const status = z.looseObject({
  TransactionStatusId: optionalText,
  Status: statusCode,
  StatusDateTime: optionalDateTime,
});

/**
 * `Id` is empty until the payment is first saved. Until then TenderId, or else method, amount and
 * time, lets isSamePayment recognize one that is sent again.
 */
const payment = z.looseObject({
  Id: optionalNumber,
  TenderId: optionalText,
  PaymentMethodId: z.string(),
  Amount: amount,
  PaymentDateTime: optionalDateTime,
  PaymentTaxes: listOf(row),
  PaymentCategories: listOf(row),
});

/**
 * The sender chooses TransactionId, also for a new transaction, so it must be there and not be
 * empty.
 */
export const transactionSchema = z.looseObject({
  TransactionId: z.string().min(1),
  Revision: optionalNumber,
  TransactionType: z.number().default(0),
  TransactionDateTime: optionalDateTime,
  DueDateTime: optionalDateTime,
  Customer: contactSchema.nullish(),
  CustomerId: optionalText,
  linkedGroupId: optionalText,
  Calc_TotalCalculatedIncludingTax: optionalNumber,
  TransactionDetails: listOf(line),
  TransactionStatuses: listOf(status),
  Payments: listOf(payment),
  LoyaltyPoints: listOf(z.looseObject({ ContactId: optionalText, Points: amount })),
  InStoreCredits: listOf(z.looseObject({ ContactId: optionalText, Amount: amount })),
});

export type SentTransaction = z.infer<typeof transactionSchema>;
export type Line = z.infer<typeof line>;
export type Status = z.infer<typeof status>;
export type Payment = z.infer<typeof payment>;

/** A transaction as it is kept. Its customer and its ledger rows are joined to it when it is read. */
export interface StoredTransaction extends Record<string, unknown> {
  TransactionId: string;
  /**
   * Drawn from a counter at the first save and kept by later versions, unlike TransactionId, which
   * comes from the sender.
   */
  Id: number;
  Revision: number;
  StoreId: string;
  TransactionType: TransactionType;
  TransactionDateTime: string;
  DueDateTime?: string | null;
  CustomerId: string | null;
  Calc_TotalCalculatedIncludingTax: number;
  Calc_TotalDue: number;
  TransactionDetails: Line[];
  TransactionStatuses: Status[];
  Payments: Payment[];
}
