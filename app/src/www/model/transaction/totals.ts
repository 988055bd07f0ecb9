/*
 * Adds up a sale's lines and payments into its totals, its taxes by `TaxId` and its amounts by
 * category. All three first work out the sale's own surcharge or discount as a spread, then hand
 * it to the line functions, so that it is counted in their amounts. Nothing is kept between calls,
 * so a changed line or payment needs a new call.
 */
import {
  isInclusive,
  lineTax,
  lineTotalExcludingTax,
  lineTotalIncludingTax,
  lineTotalTax,
  lineValue,
  numeric,
  originalLineValue,
  type PricedLine,
  type RecordedTax,
  roundToCents,
  type Spread,
  sumOf,
  unitsSold,
} from './line-amounts';
import { comesBack, type TrackedLine, turnaroundMinutes } from './progress';

export interface SaleLine extends PricedLine, TrackedLine {
  CategoryId?: string | null;
  IsGrouped?: boolean;
  Item?: { SupplyPrice?: number; Pieces?: number; ProgressTracking?: boolean } | null;
}

export interface Sale {
  TransactionDetails: readonly SaleLine[];
  Payments?: readonly { Amount?: number }[];
  SurchargeDiscountPercentage?: number | null;
  SurchargeDiscountAmount?: number | null;
}

export interface TaxTotal {
  TaxId?: string;
  Rate: number;
  IsInclusive: boolean;
  Amount: number;
}

export interface CategoryTotal {
  CategoryId: string;
  Amount: number;
}

/**
 * The base has to be summed without a spread, because it is itself part of the spread that other
 * line amounts are worked out with.
 */
export function spreadOf(sale: Sale): Spread {
  return {
    percentage: numeric(sale.SurchargeDiscountPercentage),
    amount: numeric(sale.SurchargeDiscountAmount),
    base: sumOf(sale.TransactionDetails, (line) => lineTotalIncludingTax(line)),
  };
}

/** Money stays unrounded, but for payments, the surcharge or discount and the amount due. */
export function calculateTotals(sale: Sale) {
  const lines = sale.TransactionDetails;
  // Only the item and piece counts leave out grouped lines; the money sums take every line.
  const ungrouped = lines.filter((line) => !line.IsGrouped);
  const spread = spreadOf(sale);
  // A base of 200 at -10 percent with an amount of 5 gives -20 + 5 = -15, so the total is 185.
  const surcharge = (spread.base * spread.percentage) / 100 + spread.amount;
  const total = spread.base + surcharge;
  // Rounded one by one, so two payments of 10.004 come to 20.00, not 20.01.
  const paid = sumOf(sale.Payments ?? [], (payment) => roundToCents(payment.Amount));

  return {
    Calc_TotalCalculatedIncludingTaxBeforeSurchargeDiscount: spread.base,
    Calc_TotalPriceXQuantityXAmount: sumOf(lines, lineValue),
    Calc_TotalOriginalPriceXQuantityXAmount: sumOf(lines, originalLineValue),
    Calc_TotalCalculatedExcludingTax: sumOf(lines, (line) => lineTotalExcludingTax(line, spread)),
    Calc_TotalCalculatedTax: sumOf(lines, (line) => lineTotalTax(line, spread)),
    Calc_TotalItemQuantity: sumOf(ungrouped, countOf),
    Calc_SubItemQuantity: sumOf(lines, countOf),
    Calc_TotalSupplyPrice: sumOf(lines, (line) => numeric(line.Item?.SupplyPrice) * unitsSold(line)),
    Calc_TotalPiecesQuantity: sumOf(ungrouped, (line) => numeric(line.Item?.Pieces) * countOf(line)),
    Calc_TotalTurnaroundMinutes: sumOf(lines, turnaroundMinutes),
    Calc_TotalPaid: paid,
    Calc_TransactionSurchargeDiscount: roundToCents(surcharge),
    Calc_TotalCalculatedIncludingTax: total,
    Calc_TotalDue: roundToCents(roundToCents(total) - paid),
  };
}

/** A bag of washing is one, whatever it weighs, and one less when it comes back. */
function countOf(line: SaleLine): number {
  // The sign is forced, so a line that comes back counts as -2 whether its quantity is 2 or -2.
  return comesBack(line) ? -Math.abs(numeric(line.Quantity)) : numeric(line.Quantity);
}

/** The taxes of all lines, summed by a key, in the order in which the keys are first met. */
function sumTaxes<Key>(sales: readonly Sale[], keyOf: (tax: RecordedTax) => Key) {
  const sums = new Map<Key, { first: RecordedTax; amount: number }>();
  for (const sale of sales) {
    // Percentage, amount and base belong to one sale, so each sale needs its own spread.
    const spread = spreadOf(sale);
    for (const line of sale.TransactionDetails) {
      for (const tax of line.TransactionDetailTaxes ?? []) {
        // The first tax met under a key stays with the sum, so its rate describes the whole row
        // even if a later one differs.
        const sum = sums.get(keyOf(tax)) ?? { first: tax, amount: 0 };
        sum.amount += lineTax(line, tax, spread);
        sums.set(keyOf(tax), sum);
      }
    }
  }
  return [...sums.values()];
}

export function taxTotals(sale: Sale): TaxTotal[] {
  // Taxes without a `TaxId` share the key undefined and end up in one row.
  return sumTaxes([sale], (tax) => tax.TaxId).map(({ first, amount }) => ({
    TaxId: first.TaxId,
    Rate: numeric(first.Rate),
    IsInclusive: isInclusive(first),
    Amount: amount,
  }));
}

/** What each category's lines come to including tax; lines without a category are in none. */
export function categoryTotals(sale: Sale): CategoryTotal[] {
  const spread = spreadOf(sale);
  const sums = new Map<string, number>();
  for (const line of sale.TransactionDetails) {
    if (!line.CategoryId) continue;
    const sum = sums.get(line.CategoryId) ?? 0;
    // Grouped lines count here too, and the spread brings in the sale's own surcharge or discount.
    sums.set(line.CategoryId, sum + lineTotalIncludingTax(line, spread));
  }
  return [...sums].map(([CategoryId, Amount]) => ({ CategoryId, Amount }));
}
