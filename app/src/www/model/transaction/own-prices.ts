import { isNothing, numeric, withShare } from './line-amounts';
import { spreadOf } from './totals';
import type { Transaction } from './transaction';

/**
 * Puts what the whole sale was raised or lowered by into the prices of its lines, shared as everywhere else. Each line
 * then comes to the same, whatever leaves or joins the sale.
 */
export function giveLinesOwnPrices(sale: Transaction): void {
  const spread = spreadOf(sale);
  if (isNothing(spread.base)) return;
  for (const line of sale.TransactionDetails) {
    line.Price = withShare(numeric(line.Price), spread);
    line.SurchargeDiscountLabelId ??= sale.SurchargeDiscountLabelId;
  }
  Object.assign(sale, { SurchargeDiscountPercentage: 0, SurchargeDiscountAmount: 0, SurchargeDiscountLabelId: null });
}
