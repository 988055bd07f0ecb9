import { ianaZoneOf, standardMinutesOf } from '@core/utilities/time-zones';
import type { CompanyContext } from '../frame/context';
import { Refusal } from '../frame/errors';
import type { Fields } from '../storage/fields';
import { stores } from './store-records';

/** The IANA zone that the store's days go by. Never hand `TimeZoneId` itself to a date library: it is a Windows name. */
export function zoneOfStore(context: CompanyContext & { storeId: string }): string {
  return ianaZoneOf(stores.find(context, context.storeId)) ?? 'UTC';
}

/** A store's fields with the `STDMinutes` of their time zone. A zone that does not exist is refused. */
export function withCheckedZone(fields: Fields): Fields {
  const { TimeZoneId } = fields;
  if (TimeZoneId === undefined) return fields;
  const zone = typeof TimeZoneId === 'string' && ianaZoneOf({ ...fields, TimeZoneId });
  if (!zone) throw new Refusal('This time zone does not exist.');
  return { ...fields, STDMinutes: standardMinutesOf(zone) };
}
