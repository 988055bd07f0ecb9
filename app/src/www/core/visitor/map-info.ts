/*
 * Turns the answer of one of three geolocation services into a VisitorInfo. Callers go through
 * mapInfo: it hands a MaxMind answer to fromCityAnswer, which reads nested objects, and looks up
 * the fields of the two flat answers in PLAIN_KEYS. The values are passed on as they came, without
 * conversion.
 */
import type { CityAnswer } from '@www/integrations/visitor-location/city-lookup';
import type { VisitorInfo } from './visitor-info';

export enum GeoIpProvider {
  MaxMind,
  FreeGeoIp,
  IpApi,
}

/** Where the two plain services keep each field: FreeGeoIp's key, then IpApi's. */
const PLAIN_KEYS = {
  IP: ['ip', 'query'],
  City: ['city', 'city'],
  CountryCode: ['country_code', 'countryCode'],
  CountryName: ['country_name', 'country'],
  Latitude: ['latitude', 'lat'],
  Longitude: ['longitude', 'lon'],
  TimeZone: ['time_zone', 'timezone'],
  ZipCode: ['zip_code', 'zip'],
  RegionCode: ['region_code', 'region'],
  RegionName: ['region_name', 'regionName'],
} satisfies Partial<Record<keyof VisitorInfo, [string, string]>>;

function fromCityAnswer({ traits, city, country, location, postal, subdivisions }: CityAnswer): VisitorInfo {
  // The first subdivision stands for the region; without the list both region fields are
  // undefined.
  const region = subdivisions?.[0];
  return {
    IP: traits?.ip_address,
    City: city?.names?.en,
    CountryCode: country?.iso_code,
    CountryName: country?.names?.en,
    Latitude: location?.latitude,
    Longitude: location?.longitude,
    TimeZone: location?.time_zone,
    ZipCode: postal?.code,
    RegionCode: region?.iso_code,
    RegionName: region?.names?.en,
  };
}

export function mapInfo(answer: object, provider: GeoIpProvider): VisitorInfo {
  if (provider === GeoIpProvider.MaxMind) return fromCityAnswer(answer);
  // Picks the position within each PLAIN_KEYS pair, so Latitude is read from latitude at 0 and
  // from lat at 1.
  const column = provider === GeoIpProvider.FreeGeoIp ? 0 : 1;
  const values = answer as Record<string, unknown>;
  return Object.fromEntries(Object.entries(PLAIN_KEYS).map(([field, keys]) => [field, values[keys[column]]]));
}
