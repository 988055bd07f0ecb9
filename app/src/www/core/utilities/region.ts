import { useCulture } from './dates';
import { goByClockOf } from './store-clock';
import { type ClockPlace, ianaZoneOf } from './time-zones';

/** From now on dates are read and written as in this store: by its clock and in its culture. */
export async function useRegionOf(store: ClockPlace | null | undefined): Promise<void> {
  goByClockOf(ianaZoneOf(store, Intl.DateTimeFormat().resolvedOptions().timeZone));
  await useCulture(store?.Culture);
}
