import { roundTo } from '@core/utilities/numbers';

/** A tax as recorded on a line, whatever the store's tax says today. */
export interface RecordedTax {
  TaxId?: string;
  Rate?: number;
  IsInclusive?: boolean;
  Tax?: { Name?: string; IsInclusive?: boolean };
}

export interface PricedLine {
  Price?: number;
  OriginalPrice?: number;
  Quantity?: number;
  /** The measured amount of an item sold by unit; 0 or none counts as 1. */
  Amount?: number | null;
  TransactionDetailTaxes?: readonly RecordedTax[];
}

/** The surcharge (negative: discount) on a whole sale, which each line carries a part of. */
export interface Spread {
  percentage: number;
  amount: number;
  /** The sale's total including tax before the surcharge or discount. */
  base: number;
}

const NO_SPREAD: Spread = { percentage: 0, amount: 0, base: 0 };

/** Lines that cancel out can leave a remainder this small, which must not become a divisor. */
const FLOAT_DUST = 1e-9;

/** Input fields hand over null or text for a number that was cleared or typed. */
export function numeric(value: number | string | null | undefined): number {
  return Number(value) || 0;
}

export function sumOf<T>(rows: readonly T[], value: (row: T) => number | null | undefined): number {
  return rows.reduce((sum, row) => sum + numeric(value(row)), 0);
}

export function roundToCents(amount: number | null | undefined): number {
  return roundTo(numeric(amount), 2);
}

export function isInclusive(tax: RecordedTax): boolean {
  return tax.IsInclusive ?? tax.Tax?.IsInclusive ?? false;
}

/** The tax that an amount contains (inclusive) or that comes on top of it (exclusive). */
export function taxOn(amount: number, tax: RecordedTax): number {
  const rate = numeric(tax.Rate);
  return isInclusive(tax) ? (amount * rate) / (100 + rate) : (rate * amount) / 100;
}

/** Pieces, or as many metres as were measured. The stock and the reports go by this. */
export function unitsSold({ Quantity, Amount }: PricedLine): number {
  return numeric(Quantity) * (numeric(Amount) || 1);
}

/** What is measured leaves fractions. */
export function stockLess(stock: number | null | undefined, units: number): number {
  return roundTo(numeric(stock) - units, 3);
}

function valueAt(price: number | undefined, line: PricedLine): number {
  return numeric(price) * unitsSold(line);
}

export function lineValue(line: PricedLine): number {
  return valueAt(line.Price, line);
}

export function originalLineValue(line: PricedLine): number {
  return valueAt(line.OriginalPrice, line);
}

/** The base includes exclusive taxes, so the sale's amount is spread as one that includes them too. */
export function withShare(value: number, { percentage, amount, base }: Spread): number {
  return value * (1 + percentage / 100) + (value / (isNothing(base) ? 1 : base)) * amount;
}

/** Lines that cancel out leave nothing that an amount could be spread over. */
export function isNothing(base: number): boolean {
  return Math.abs(base) <= FLOAT_DUST;
}

export function withExclusiveTaxes(amount: number, line: PricedLine): number {
  const exclusive = (line.TransactionDetailTaxes ?? []).filter((tax) => !isInclusive(tax));
  return amount + sumOf(exclusive, (tax) => taxOn(amount, tax));
}

export function lineTax(line: PricedLine, tax: RecordedTax, spread = NO_SPREAD): number {
  return taxOn(withShare(lineValue(line), spread), tax);
}

export function lineTotalTax(line: PricedLine, spread = NO_SPREAD): number {
  return sumOf(line.TransactionDetailTaxes ?? [], (tax) => lineTax(line, tax, spread));
}

export function lineTotalIncludingTax(line: PricedLine, spread = NO_SPREAD): number {
  return withExclusiveTaxes(withShare(lineValue(line), spread), line);
}

export function lineTotalExcludingTax(line: PricedLine, spread = NO_SPREAD): number {
  return lineTotalIncludingTax(line, spread) - lineTotalTax(line, spread);
}

/** How far the line's price lies above (negative: below) its original price, in percent. */
export function linePercentage(line: PricedLine): number {
  const original = numeric(line.OriginalPrice);
  if (!original) return 0;
  const percentage = (100 * numeric(line.Price)) / original - 100;
  return numeric(Math.round((percentage + 0.00001) * 100) / 100);
}

export function priceAtPercentage(line: PricedLine, percentage: number): number {
  const original = numeric(line.OriginalPrice);
  return roundToCents(original + (original * numeric(percentage)) / 100);
}
