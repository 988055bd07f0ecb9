import { customRound } from '@core/utilities/numbers';

export interface PriceChange {
  /** Negative lowers a price. */
  percentage: number;
  /** 0 for none, 1 to one decimal, 2 to a whole amount. */
  rounding: number;
  /** Whether an exact half goes up. */
  direction: boolean;
}

export function changedPrice(price: number, { percentage, rounding, direction }: PriceChange): number {
  return customRound(price + (price * percentage) / 100, rounding, direction);
}
