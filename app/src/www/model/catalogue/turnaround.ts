import { roundTo } from '@core/utilities/numbers';
import { MeasureUnit } from './measure-unit';

export interface TimedItem {
  ProgressTracking: boolean;
  TurnaroundTimeMinutes: number;
  SoldBy: MeasureUnit;
  UnitText?: string;
}

interface Work {
  price: number;
  /** In the item's unit; counts only for an item sold by time. 0 or none is charged as 1, and takes as long. */
  quantity: number;
  /** The money value of the work that the store does in an hour. */
  productionPerHour?: number;
}

/** Cleans up first, or 4.1 hours (245.99999999999997 minutes) would lose a minute. */
const wholeMinutes = (minutes: number) => Math.floor(roundTo(minutes, 6));

function toMinutes(quantity: number, unitText: string | undefined): number {
  const unit = unitText?.trim().toLowerCase() ?? '';
  if (['s', 'sec', 'secs', 'second', 'seconds'].includes(unit)) return quantity / 60;
  if (['h', 'hr', 'hrs', 'hour', 'hours'].includes(unit)) return quantity * 60;
  if (['d', 'day', 'days'].includes(unit)) return quantity * 1440;
  return quantity;
}

/** Whether the item itself says how long the work takes. */
export function isTimed({ ProgressTracking, SoldBy }: Pick<TimedItem, 'ProgressTracking' | 'SoldBy'>): boolean {
  return ProgressTracking || SoldBy === MeasureUnit.Time;
}

export function turnaroundMinutes(item: TimedItem, { price, quantity, productionPerHour }: Work): number {
  if (item.SoldBy === MeasureUnit.Time) return wholeMinutes(toMinutes(quantity || 1, item.UnitText));
  if (!item.ProgressTracking) return 0;
  if (item.TurnaroundTimeMinutes) return item.TurnaroundTimeMinutes;
  return productionPerHour ? wholeMinutes((60 * price) / productionPerHour) : 0;
}
