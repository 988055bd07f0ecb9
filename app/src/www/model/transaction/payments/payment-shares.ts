import { roundToCents } from '../line-amounts';
import { calculateTotals, categoryTotals, type Sale, taxTotals } from '../totals';

/** Splits what was handed over into the payment and the change. A part refund gives no change. */
export function applyTender(amount: number, due: number): { paid: number; change: number } {
  const isRefund = amount < 0 && due < 0;
  const change = isRefund ? 0 : Math.max(0, roundToCents(amount - due));
  return { paid: roundToCents(amount - change), change };
}

/** How much of a payment falls to each category and each tax of the sale. Shares are not rounded. */
export function paymentShares(sale: Sale, paid: number) {
  const total = calculateTotals(sale).Calc_TotalCalculatedIncludingTax;
  const hasTotal = roundToCents(total) !== 0;
  const categories = categoryTotals(sale);

  return {
    categories: categories.map(({ CategoryId, Amount }) => ({
      CategoryId,
      Amount: paid * (hasTotal ? Amount / total : 1 / categories.length),
    })),
    taxes: taxTotals(sale).map(({ TaxId, Rate, Amount }) => ({
      TaxId,
      Rate,
      Amount: hasTotal ? paid * (Amount / total) : (paid * Rate) / (100 + Rate),
    })),
  };
}
