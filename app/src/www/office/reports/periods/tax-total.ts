import { roundTo } from '@core/utilities/numbers';
import { sumOf } from '@model/transaction/line-amounts';

/** Anything finer is the dust of adding them up. */
const TAX_DIGITS = 4;

/**
 * The tax of some payments. It comes in fractions of cents, and is rounded to cents only where it is shown: so all reports
 * of the same payments agree, by day, week or month.
 */
export function taxTotal(takings: readonly { TotalTax?: number }[]): number {
  return withoutDust(sumOf(takings, ({ TotalTax }) => Number(TotalTax ?? 0)));
}

export const withoutDust = (amount: number) => roundTo(amount, TAX_DIGITS);
