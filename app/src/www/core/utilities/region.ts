import { useCulture } from './dates';
import { goByClockOf } from './store-clock';
import { ianaZoneOf } from './time-zones';

interface Region {
  Culture?: string | null;
  TimeZoneId?: string | null;
}

/** From now on dates are read and written as in this store: by its clock and in its culture. */
export async function useRegionOf(store: Region | null | undefined): Promise<void> {
  goByClockOf(ianaZoneOf(store?.TimeZoneId));
  await useCulture(store?.Culture);
}
