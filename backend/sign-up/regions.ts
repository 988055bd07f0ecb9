import { type CountryCode, getCountryCallingCode, parsePhoneNumberFromString } from 'libphonenumber-js';
import type { Fields } from '../storage/fields';

/** Each with its currency and, unless its dates are written in English, its language. */
const COUNTRIES = `US USD, PR USD, GB GBP, AU AUD, CA CAD, NZ NZD, IE EUR, SG SGD, IN INR, TT TTD, IL ILS,
  AT EUR de, BE EUR nl, CH CHF de, CZ CZK cs, DE EUR de, DK DKK da, EE EUR et, ES EUR es, FI EUR fi, FR EUR fr,
  GR EUR el, HR EUR hr, HU HUF hu, IS ISK is, IT EUR it, LT EUR lt, LU EUR fr, LV EUR lv, NL EUR nl, NO NOK nb,
  PL PLN pl, PT EUR pt, RO RON ro, SE SEK sv, SI EUR sl, SK EUR sk, TR TRY tr,
  AR ARS es, BR BRL pt, CL CLP es, CO COP es, MX MXN es, PE PEN es, UY UYU es`;
const WEEK_STARTS_ON_SUNDAY = ['BR', 'CA', 'CO', 'IL', 'IN', 'MX', 'PE', 'PR', 'SG', 'TT', 'US'];
const [SUNDAY, MONDAY] = [0, 1];

const REGIONS = new Map(
  COUNTRIES.split(',').map((country) => {
    const [region, CurrencyCode, language = 'en'] = country.trim().split(' ');
    return [region as CountryCode, { Culture: `${language}-${region}`, CurrencyCode }];
  }),
);

/** How a store begins in the country of its owner's phone. Its owner can change it. */
export function regionOf(dialCode: string, phone: string): Fields {
  // Some countries share a code, and only the rest of the number tells them apart.
  const ofNumber = parsePhoneNumberFromString(phone)?.country;
  const ofCode = [...REGIONS.keys()].find((region) => getCountryCallingCode(region) === dialCode);
  const country = ofNumber && REGIONS.has(ofNumber) ? ofNumber : (ofCode ?? ofNumber);
  if (!country) return {};
  // Most of the countries that are not listed write the day first.
  return {
    Culture: 'en-GB',
    FirstDayOfWeek: WEEK_STARTS_ON_SUNDAY.includes(country) ? SUNDAY : MONDAY,
    ...REGIONS.get(country),
  };
}
