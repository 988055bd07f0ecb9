import type { Transaction } from '@model/transaction/transaction';
import { NameValue } from './name-value';

/** Unrounded sums by tax name, in the order in which the taxes are first met. */
export function getTransactionListTaxes(transactions: readonly Transaction[]): NameValue[] {
  const sums = new Map<string, number>();
  for (const { name, amount } of transactions.flatMap(lineTaxes)) sums.set(name, (sums.get(name) ?? 0) + amount);
  return [...sums].map(([Name, NumberValue]) => new NameValue({ Name, NumberValue }));
}

export function getTransactionTaxes(transaction: Transaction): NameValue[] {
  return getTransactionListTaxes([transaction]);
}

function lineTaxes(transaction: Transaction): { name: string; amount: number }[] {
  return transaction.TransactionDetails.flatMap((line) =>
    line.TransactionDetailTaxes.map((lineTax) => ({
      name: lineTax.Tax?.Name ?? '',
      amount: line.getCalculatedTax(
        lineTax,
        transaction.SurchargeDiscountPercentage,
        transaction.SurchargeDiscountAmount,
        transaction.TotalCalculatedIncludingTaxBeforeSurchargeDiscount,
      ),
    })),
  );
}
