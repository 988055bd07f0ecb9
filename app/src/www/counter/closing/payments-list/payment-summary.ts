/*
 * Adds up payments by tax and by category for the list and its export. Shares are grouped by id
 * first and then named from the store. Whatever the known categories do not cover is gathered in
 * one extra entry, so that category amounts account for the total.
 */
import { NameValue } from '@core/utilities/name-value';
import { UNKNOWN_METHOD } from '@model/pipes/payment-method-id-to-name-pipe';
import type { Store } from '@model/store/store';
import { sumOf } from '@model/transaction/line-amounts';
import type { Payment } from '@model/transaction/payment';

/**
 * Key of the made-up entry for the rest; the export recognises it by this and computes its column
 * differently.
 */
export const NO_CATEGORY = '-1';
/** Less than this is what splitting a payment into shares leaves over. */
const LEAST_UNCATEGORISED = 0.01;

export interface PaymentSummary {
  taxes: NameValue[];
  categories: NameValue[];
  totalPayments: number;
  totalTax: number;
}

export function taxOf(payment: Payment): number {
  return sumOf(payment.PaymentTaxes, ({ Amount }) => Amount);
}

export function summarise(payments: readonly Payment[], store: Store | undefined): PaymentSummary {
  const totalPayments = sumOf(payments, ({ Amount }) => Amount);
  const taxes = sumsBy(
    payments.flatMap((payment) => payment.PaymentTaxes),
    (share) => share.TaxId,
  ).map(
    ([Key, NumberValue]) =>
      new NameValue({ Key, NumberValue, Name: store?.Taxes.find(({ TaxId }) => TaxId === Key)?.Name ?? '' }),
  );
  const categories = sumsBy(
    payments.flatMap((payment) => payment.PaymentCategories),
    (share) => share.CategoryId,
  ).flatMap(([Key, NumberValue]) => {
    // A category that the store no longer has is dropped here, and its amount ends up in the rest:
    // of 100 with 60 known and 30 deleted, 40 is left.
    const category = store?.Categories.find(({ CategoryId }) => CategoryId === Key);
    return category ? new NameValue({ Key, NumberValue, Name: category.Name }) : [];
  });

  const rest = totalPayments - sumOf(categories, ({ NumberValue }) => NumberValue);
  // Put first, so it also becomes the first share column of the export. A rest of 0.005 is
  // ignored, and so is a negative one.
  if (rest > LEAST_UNCATEGORISED) categories.unshift(createNoCategory(rest));
  return { taxes, categories, totalPayments, totalTax: sumOf(payments, taxOf) };
}

/** The payment methods that occur, all selected. */
export function methodChoices(payments: readonly Payment[]): NameValue[] {
  // A method used by several payments appears once, at the place of its first payment and with the
  // name from its last.
  const methods = new Map(payments.map((payment) => [payment.PaymentMethodId, payment.PaymentMethod]));
  return Array.from(
    methods,
    ([Key, method]) => new NameValue({ Key, Name: method?.Name ?? UNKNOWN_METHOD, Selected: true }),
  );
}

function createNoCategory(NumberValue: number): NameValue {
  return new NameValue({ Key: NO_CATEGORY, Name: 'No category', NumberValue });
}

function sumsBy<Share extends { Amount: number }>(shares: Share[], keyOf: (share: Share) => string | undefined) {
  const sums = new Map<string | undefined, number>();
  // Shares without an id are summed under undefined, as a group of their own.
  for (const share of shares) sums.set(keyOf(share), (sums.get(keyOf(share)) ?? 0) + share.Amount);
  return [...sums];
}
