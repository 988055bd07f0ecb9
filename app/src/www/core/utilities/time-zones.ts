/*
 * Translates between the Windows zone names that stores keep and the IANA zones that `Intl`
 * understands. From a store, the name leads to a main town, then culture and currency narrow its
 * towns down to the store's country, and the device's zone decides between those that remain. From
 * a device, the way back looks for the same zone in the table and then for one with equal offsets
 * through the year. The table is fixed, while the offsets come from `offsetAt` and so follow the
 * platform's zone data.
 */
import { offsetAt } from './store-clock';
import { ZONE_TOWNS } from './zone-towns';

/** The offset that the form shows, the Windows name that a store keeps, and the zone that clocks go by. */
const ZONES = [
  ['-12:00', 'Dateline Standard Time', 'Etc/GMT+12'],
  ['-11:00', 'UTC-11', 'Etc/GMT+11'],
  ['-10:00', 'Hawaiian Standard Time', 'Pacific/Honolulu'],
  ['-09:00', 'Alaskan Standard Time', 'America/Anchorage'],
  ['-08:00', 'Pacific Standard Time', 'America/Los_Angeles'],
  ['-07:00', 'US Mountain Standard Time', 'America/Phoenix'],
  ['-07:00', 'Mountain Standard Time', 'America/Denver'],
  ['-06:00', 'Central America Standard Time', 'America/Guatemala'],
  ['-06:00', 'Central Standard Time', 'America/Chicago'],
  ['-06:00', 'Canada Central Standard Time', 'America/Regina'],
  ['-05:00', 'SA Pacific Standard Time', 'America/Bogota'],
  ['-05:00', 'Eastern Standard Time', 'America/New_York'],
  ['-05:00', 'US Eastern Standard Time', 'America/Indiana/Indianapolis'],
  ['-04:30', 'Venezuela Standard Time', 'America/Caracas'],
  ['-04:00', 'Paraguay Standard Time', 'America/Asuncion'],
  ['-04:00', 'Atlantic Standard Time', 'America/Halifax'],
  ['-04:00', 'Central Brazilian Standard Time', 'America/Cuiaba'],
  ['-04:00', 'SA Western Standard Time', 'America/La_Paz'],
  ['-04:00', 'Pacific SA Standard Time', 'America/Santiago'],
  ['-03:30', 'Newfoundland Standard Time', 'America/St_Johns'],
  ['-03:00', 'E. South America Standard Time', 'America/Sao_Paulo'],
  ['-03:00', 'Argentina Standard Time', 'America/Argentina/Buenos_Aires'],
  ['-03:00', 'SA Eastern Standard Time', 'America/Cayenne'],
  ['-03:00', 'Greenland Standard Time', 'America/Nuuk'],
  ['-03:00', 'Montevideo Standard Time', 'America/Montevideo'],
  ['-03:00', 'Bahia Standard Time', 'America/Bahia'],
  ['-02:00', 'UTC-02', 'Etc/GMT+2'],
  ['-02:00', 'Mid-Atlantic Standard Time', 'Atlantic/South_Georgia'],
  ['-01:00', 'Azores Standard Time', 'Atlantic/Azores'],
  ['-01:00', 'Cape Verde Standard Time', 'Atlantic/Cape_Verde'],
  ['00:00', 'Morocco Standard Time', 'Africa/Casablanca'],
  ['00:00', 'UTC', 'UTC'],
  ['00:00', 'GMT Standard Time', 'Europe/London'],
  ['00:00', 'Greenwich Standard Time', 'Atlantic/Reykjavik'],
  ['+01:00', 'W. Europe Standard Time', 'Europe/Berlin'],
  ['+01:00', 'Central Europe Standard Time', 'Europe/Budapest'],
  ['+01:00', 'Romance Standard Time', 'Europe/Paris'],
  ['+01:00', 'Central European Standard Time', 'Europe/Warsaw'],
  ['+01:00', 'W. Central Africa Standard Time', 'Africa/Lagos'],
  ['+01:00', 'Namibia Standard Time', 'Africa/Windhoek'],
  ['+02:00', 'Jordan Standard Time', 'Asia/Amman'],
  ['+02:00', 'GTB Standard Time', 'Europe/Bucharest'],
  ['+02:00', 'Middle East Standard Time', 'Asia/Beirut'],
  ['+02:00', 'Egypt Standard Time', 'Africa/Cairo'],
  ['+02:00', 'Syria Standard Time', 'Asia/Damascus'],
  ['+02:00', 'E. Europe Standard Time', 'Europe/Chisinau'],
  ['+02:00', 'South Africa Standard Time', 'Africa/Johannesburg'],
  ['+02:00', 'FLE Standard Time', 'Europe/Helsinki'],
  ['+02:00', 'Turkey Standard Time', 'Europe/Istanbul'],
  ['+02:00', 'Israel Standard Time', 'Asia/Jerusalem'],
  ['+03:00', 'Arabic Standard Time', 'Asia/Baghdad'],
  ['+03:00', 'Kaliningrad Standard Time', 'Europe/Kaliningrad'],
  ['+03:00', 'Arab Standard Time', 'Asia/Riyadh'],
  ['+03:00', 'E. Africa Standard Time', 'Africa/Nairobi'],
  ['+03:30', 'Iran Standard Time', 'Asia/Tehran'],
  ['+04:00', 'Arabian Standard Time', 'Asia/Dubai'],
  ['+04:00', 'Azerbaijan Standard Time', 'Asia/Baku'],
  ['+04:00', 'Russian Standard Time', 'Europe/Moscow'],
  ['+04:00', 'Mauritius Standard Time', 'Indian/Mauritius'],
  ['+04:00', 'Georgian Standard Time', 'Asia/Tbilisi'],
  ['+04:00', 'Caucasus Standard Time', 'Asia/Yerevan'],
  ['+04:30', 'Afghanistan Standard Time', 'Asia/Kabul'],
  ['+05:00', 'Pakistan Standard Time', 'Asia/Karachi'],
  ['+05:00', 'West Asia Standard Time', 'Asia/Tashkent'],
  ['+05:30', 'India Standard Time', 'Asia/Kolkata'],
  ['+05:30', 'Sri Lanka Standard Time', 'Asia/Colombo'],
  ['+05:45', 'Nepal Standard Time', 'Asia/Kathmandu'],
  ['+06:00', 'Central Asia Standard Time', 'Asia/Bishkek'],
  ['+06:00', 'Bangladesh Standard Time', 'Asia/Dhaka'],
  ['+06:00', 'Ekaterinburg Standard Time', 'Asia/Yekaterinburg'],
  ['+06:30', 'Myanmar Standard Time', 'Asia/Yangon'],
  ['+07:00', 'SE Asia Standard Time', 'Asia/Bangkok'],
  ['+07:00', 'N. Central Asia Standard Time', 'Asia/Novosibirsk'],
  ['+08:00', 'China Standard Time', 'Asia/Shanghai'],
  ['+08:00', 'North Asia Standard Time', 'Asia/Krasnoyarsk'],
  ['+08:00', 'Singapore Standard Time', 'Asia/Singapore'],
  ['+08:00', 'W. Australia Standard Time', 'Australia/Perth'],
  ['+08:00', 'Taipei Standard Time', 'Asia/Taipei'],
  ['+08:00', 'Ulaanbaatar Standard Time', 'Asia/Ulaanbaatar'],
  ['+09:00', 'North Asia East Standard Time', 'Asia/Irkutsk'],
  ['+09:00', 'Tokyo Standard Time', 'Asia/Tokyo'],
  ['+09:00', 'Korea Standard Time', 'Asia/Seoul'],
  ['+09:30', 'Cen. Australia Standard Time', 'Australia/Adelaide'],
  ['+09:30', 'AUS Central Standard Time', 'Australia/Darwin'],
  ['+10:00', 'E. Australia Standard Time', 'Australia/Brisbane'],
  ['+10:00', 'AUS Eastern Standard Time', 'Australia/Sydney'],
  ['+10:00', 'West Pacific Standard Time', 'Pacific/Port_Moresby'],
  ['+10:00', 'Tasmania Standard Time', 'Australia/Hobart'],
  ['+10:00', 'Yakutsk Standard Time', 'Asia/Yakutsk'],
  ['+11:00', 'Central Pacific Standard Time', 'Pacific/Guadalcanal'],
  ['+11:00', 'Vladivostok Standard Time', 'Asia/Vladivostok'],
  ['+12:00', 'New Zealand Standard Time', 'Pacific/Auckland'],
  ['+12:00', 'UTC+12', 'Etc/GMT-12'],
  ['+12:00', 'Fiji Standard Time', 'Pacific/Fiji'],
  ['+12:00', 'Magadan Standard Time', 'Asia/Magadan'],
  ['+12:00', 'Kamchatka Standard Time', 'Asia/Kamchatka'],
  ['+13:00', 'Tonga Standard Time', 'Pacific/Tongatapu'],
  ['+13:00', 'Samoa Standard Time', 'Pacific/Apia'],
] as const;

/**
 * The offset in the label, as in "(+10:00) AUS Eastern Standard Time", is fixed text to show.
 * Nothing here calculates with it; clocks go by the IANA zone.
 */
export const TIME_ZONES = ZONES.map(([offset, id]) => ({ id, label: `(${offset}) ${id}` }));

/**
 * From the Windows name to the zone of its main town.
 */
const CLOCK_ZONES = new Map<string, string>(ZONES.map(([, id, zone]) => [id, zone]));

/** What tells a store's clock. The store itself will do. */
export interface ClockPlace {
  /**
   * Without it `ianaZoneOf` finds no zone, whatever the other fields say.
   */
  TimeZoneId?: string | null;
  /**
   * The part after the last hyphen counts as the country: "AU" of "en-AU", and "AZ" of "Cy-az-AZ".
   */
  Culture?: string | null;
  /**
   * Its first two letters count as the country: "AU" of "AUD". The "EU" of "EUR" names none.
   */
  CurrencyCode?: string | null;
}

/**
 * The IANA zone of a store's `TimeZoneId`, which may already be one. None for a zone that does not exist. A Windows zone
 * has towns in several countries, which change their clocks as each sees fit.
 * @param deviceZone tells between the towns of the store's country, or all of them where the country has none
 */
export function ianaZoneOf(store: ClockPlace | null | undefined, deviceZone?: string): string | undefined {
  const { TimeZoneId } = store ?? {};
  if (!store || !TimeZoneId) return undefined;
  const mainTown = CLOCK_ZONES.get(TimeZoneId);
  // A name outside the table is passed on only if the platform knows it as a zone, because `Intl`
  // would throw on it later.
  if (!mainTown) return exists(TimeZoneId) ? TimeZoneId : undefined;

  // An entry is two letters for the country, a space, and its towns with spaces between: "AU
  // Australia/Sydney Australia/Hobart" would give "AU" two towns. A name without entries gives an
  // empty map.
  const towns = new Map(
    ZONE_TOWNS[TimeZoneId]?.split(', ').map((entry) => [entry.slice(0, 2), entry.slice(3).split(' ')]),
  );
  // The order of the countries carries over to the towns, and the first town is the fallback
  // below. Where culture and currency name the same country its towns come twice, which does not
  // change what is found.
  const own = countriesOf(store).flatMap((country) => towns.get(country) ?? []);
  // With no town in the store's country, the main town has to stay in front, so that it wins when
  // the device's zone is not among the rest.
  const possible = own.length ? own : [mainTown, ...[...towns.values()].flat()];
  // The device's zone only chooses among the candidates. A till set to a zone outside them does
  // not override the store's own setting.
  return possible.find((town) => town === deviceZone) ?? possible[0];
}

/** The currency names one too: "CAD" is Canada's. Shops elsewhere also use the dollar and the English of the US. */
function countriesOf({ Culture, CurrencyCode }: ClockPlace): string[] {
  // A missing or null field turns into undefined and is left out, so the list may be empty.
  const countries = [Culture?.split('-').at(-1), CurrencyCode?.slice(0, 2)].filter((country) => country !== undefined);
  // False sorts before true, which puts "US" last and otherwise keeps the culture before the
  // currency. "en-US" with "CAD" gives "CA", "US", so a Canadian town is preferred, yet a device
  // in a US town of the zone is still matched.
  return countries.toSorted((one, other) => Number(one === 'US') - Number(other === 'US'));
}

/** Minutes ahead of UTC outside summer time. */
export function standardMinutesOf(ianaZone: string): number {
  // Summer time adds to the offset, so the smallest is the standard one: Sydney has 660 and 600
  // and gives 600. The zone must exist, since nothing here catches the error that `Intl` throws.
  return Math.min(...seasonalOffsets(ianaZone));
}

/** The listed name for the zone of a device or a visitor: its own, or else the first that keeps the same time. */
export function listedZoneFor(ianaZone: string): string | undefined {
  // Has to come first: asking for the offsets of an unknown zone would throw.
  if (!exists(ianaZone)) return undefined;
  // Joined into one text because two arrays are never equal by `===`.
  const offsets = seasonalOffsets(ianaZone).join();
  // The exact zone goes first, or Hobart, which changes its clocks with Sydney, would get Sydney's
  // name from the earlier row. Melbourne is not in the table and does get "AUS Eastern Standard
  // Time" by its offsets.
  const entry =
    ZONES.find(([, , zone]) => zone === ianaZone) ??
    ZONES.find(([, , zone]) => seasonalOffsets(zone).join() === offsets);
  // Undefined too for a zone whose twelve offsets match no row.
  return entry?.[1];
}

function exists(timeZone: string): boolean {
  try {
    // The constructor throws a RangeError for a zone that it does not know, so getting an object
    // at all is the answer.
    return !!new Intl.DateTimeFormat('en', { timeZone });
  } catch {
    return false;
  }
}

/** In each month of this year: Morocco changes its clocks in others than Europe. */
function seasonalOffsets(timeZone: string): number[] {
  // January comes first, and each month is sampled on its 15th. New York's change in the second
  // week of March thus shows in March and Berlin's at the month's end only in April, which keeps
  // such patterns apart.
  return Array.from({ length: 12 }, (_, month) => offsetAt(timeZone, Date.UTC(new Date().getUTCFullYear(), month, 15)));
}
