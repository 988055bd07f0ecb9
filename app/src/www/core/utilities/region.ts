import { useCulture } from './dates';
import { goByClockOf } from './store-clock';
import { type ClockPlace, ianaZoneOf } from './time-zones';

/**
 * From now on dates are read and written as in this store: by its clock and in its culture. A till stands in the store, so
 * its own zone can tell between several; a customer may be anywhere.
 */
export async function useRegionOf(store: ClockPlace | null | undefined, { isTill = false } = {}): Promise<void> {
  goByClockOf(ianaZoneOf(store, isTill ? Intl.DateTimeFormat().resolvedOptions().timeZone : undefined));
  await useCulture(store?.Culture);
}
