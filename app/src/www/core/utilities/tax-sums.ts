import type { TransactionFacts } from '@model/transaction/transaction-facts';
import { NameValue } from './name-value';

/** Unrounded sums by tax name, in the order in which the taxes are first met. */
export function getTransactionListTaxes(transactions: readonly TransactionFacts[]): NameValue[] {
  const sums = new Map<string, number>();
  for (const { name, amount } of transactions.flatMap(lineTaxes)) sums.set(name, (sums.get(name) ?? 0) + amount);
  return [...sums].map(([Name, NumberValue]) => new NameValue({ Name, NumberValue }));
}

export function getTransactionTaxes(transaction: TransactionFacts): NameValue[] {
  return getTransactionListTaxes([transaction]);
}

function lineTaxes(transaction: TransactionFacts): { name: string; amount: number }[] {
  return transaction.TransactionDetails.flatMap((line) =>
    line.TransactionDetailTaxes.map((lineTax) => ({
      // Another store's tax is not at hand, nor is one that was deleted.
      name: lineTax.Tax?.Name || 'Tax',
      amount: line.getCalculatedTax(
        lineTax,
        transaction.SurchargeDiscountPercentage,
        transaction.SurchargeDiscountAmount,
        transaction.TotalCalculatedIncludingTaxBeforeSurchargeDiscount,
      ),
    })),
  );
}
