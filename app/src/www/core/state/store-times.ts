import { dayjs, type Dayjs } from '../utilities/dates';
import { offsetAt } from '../utilities/store-clock';
import { ianaZoneOf } from '../utilities/time-zones';
import type { StateProvider } from './state-provider';

// All dates go by the clock of the store at work. Another store of the company may lie in another time zone, and what
// happens there belongs to its own day.

type Places = Pick<StateProvider, 'Store' | 'Company'>;

const MINUTE_MS = 60_000;

/** When the clock of that store shows what this one's does at `reading`. */
export function momentIn(places: Places, storeId: string | undefined, reading: Dayjs): Dayjs {
  const zone = foreignZoneOf(places, storeId);
  if (!zone) return reading;
  const shown = reading.valueOf() + reading.utcOffset() * MINUTE_MS;
  // Its clocks may change between the two moments.
  const near = shown - offsetAt(zone, shown) * MINUTE_MS;
  return dayjs(shown - offsetAt(zone, near) * MINUTE_MS);
}

/** What the clock of that store shows at the moment, as a time of this one's. */
export function readingIn(places: Places, storeId: string | undefined, moment: Dayjs): Dayjs {
  const zone = foreignZoneOf(places, storeId);
  return zone ? moment.add(offsetAt(zone, moment.valueOf()) - moment.utcOffset(), 'minute') : moment;
}

function foreignZoneOf({ Store: own, Company }: Places, storeId: string | undefined): string | undefined {
  if (!storeId || storeId === own?.StoreId) return undefined;
  const store = Company?.Stores.find((one) => one.StoreId === storeId);
  return store?.TimeZoneId === own?.TimeZoneId ? undefined : ianaZoneOf(store);
}
