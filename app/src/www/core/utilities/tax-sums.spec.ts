/*
 * Runs three sales through the tax summary: GST is 1.00 on the 11 plus 2.00 on the 44 at half
 * price, and the tax with an unknown id falls under the general name "Tax".
 */
import { GST, line, openShop, STATE_TAX } from '@model/transaction/testing/shop';
import { expect, it } from 'vitest';
import { getTransactionListTaxes } from './tax-sums';

it("sums each tax by name, after each transaction's own discount", () => {
  const { sale } = openShop();
  const taxed = (price: number, tax: object) => line(price, { TransactionDetailTaxes: [tax] });
  const sales = [
    sale([taxed(20, STATE_TAX), taxed(11, GST)]),
    sale([taxed(44, GST)], { SurchargeDiscountPercentage: -50 }),
    sale([taxed(11, { ...GST, TaxId: 'of another store' })]),
  ];

  // The sums come unrounded, so they are compared at two decimals.
  const sums = getTransactionListTaxes(sales).map(({ Name, NumberValue }) => `${Name} ${NumberValue.toFixed(2)}`);
  expect(sums).toEqual(['State 2.00', 'GST 3.00', 'Tax 1.00']);
});
