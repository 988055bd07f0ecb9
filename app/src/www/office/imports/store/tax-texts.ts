/*
 * Words a tax for display: 12.34567 becomes '12.3457%', and a missing isInclusive counts as added.
 */
import { roundTo } from '@core/utilities/numbers';

export const rateText = (rate: number | null | undefined) => `${roundTo(rate, 4)}%`;

export const inclusionText = (isInclusive?: boolean) =>
  isInclusive ? 'Included in the prices' : 'Added to the prices';
