/*
 * Builds the lists from which a store's time zone, culture, currency and currency display are
 * chosen, pairing the id with a label to show. Culture labels come from a table of exceptions or
 * else from the browser's own language and region names; currency labels are written out here. The
 * lists are made once, as the module loads, and the specs read them by position, so their order
 * matters. A value that a list lacks can be put in front of it when the list is used.
 */
import { TIME_ZONES } from '@core/utilities/time-zones';

interface Choice {
  /**
   * Compared exactly, including upper and lower case.
   */
  id: string;
  label: string;
}

/**
 * Splitting on runs of white space lets the text wrap and be indented freely. A blank at either
 * end of it would add an empty id. An id that is not a plain language and region, such as
 * Cy-az-AZ, also needs an entry in CULTURE_LABELS.
 */
const CULTURE_NAMES = `af-ZA sq-AL ar-DZ ar-BH ar-EG ar-IQ ar-JO ar-KW ar-LB ar-LY ar-MA ar-OM ar-QA ar-SA ar-SY ar-TN
  ar-AE ar-YE hy-AM Cy-az-AZ Lt-az-AZ eu-ES be-BY bg-BG ca-ES zh-CN zh-HK zh-MO zh-SG zh-TW zh-CHS
  zh-CHT hr-HR cs-CZ da-DK div-MV nl-BE nl-NL en-AU en-BZ en-CA en-CB en-IE en-JM en-NZ en-PH en-ZA
  en-TT en-GB en-US en-ZW et-EE fo-FO fa-IR fi-FI fr-BE fr-CA fr-FR fr-LU fr-MC fr-CH gl-ES ka-GE
  de-AT de-DE de-LI de-LU de-CH el-GR gu-IN he-IL hi-IN hu-HU is-IS id-ID it-IT it-CH ja-JP kn-IN
  kk-KZ kok-IN ko-KR ky-KZ lv-LV lt-LT mk-MK ms-BN ms-MY mr-IN mn-MN nb-NO nn-NO ha-Latn-NG yo-NG
  ig-NG pl-PL pt-BR pt-PT pa-IN ro-RO ru-RU sa-IN Cy-sr-SP Lt-sr-SP sk-SK sl-SI es-AR es-BO es-CL
  es-CO es-CR es-DO es-EC es-SV es-GT es-HN es-MX es-NI es-PA es-PY es-PE es-PR es-ES es-UY es-VE
  sw-KE sv-FI sv-SE syr-SY ta-IN tt-RU te-IN th-TH tr-TR uk-UA ur-PK Cy-uz-UZ Lt-uz-UZ vi-VN`.split(/\s+/);

/** The cultures whose names the browser cannot work out. */
const CULTURE_LABELS: Partial<Record<string, string>> = {
  'Cy-az-AZ': 'Azeri (Cyrillic) - Azerbaijan',
  'Lt-az-AZ': 'Azeri (Latin) - Azerbaijan',
  'zh-CHS': 'Chinese (Simplified)',
  'zh-CHT': 'Chinese (Traditional)',
  'div-MV': 'Dhivehi - Maldives',
  'en-CB': 'English - Caribbean',
  'ky-KZ': 'Kyrgyz - Kazakhstan',
  'mk-MK': 'Macedonian (FYROM)',
  'ha-Latn-NG': 'Hausa - Nigeria',
  'Cy-sr-SP': 'Serbian (Cyrillic) - Serbia',
  'Lt-sr-SP': 'Serbian (Latin) - Serbia',
  'syr-SY': 'Syriac - Syria',
  'Cy-uz-UZ': 'Uzbek (Cyrillic) - Uzbekistan',
  'Lt-uz-UZ': 'Uzbek (Latin) - Uzbekistan',
};

/**
 * The keys become the ids, and the order here is the order of the choices, so USD, EUR and GBP
 * come first. Labels must differ from one another, which is why the two Israeli entries include
 * their codes.
 */
const CURRENCY_NAMES = {
  USD: 'United States Dollars',
  EUR: 'Euro',
  GBP: 'United Kingdom Pounds',
  DZD: 'Algeria Dinars',
  BHD: 'Bahrain Dinars',
  ARP: 'Argentina Pesos',
  AUD: 'Australia Dollars',
  ATS: 'Austria Schillings',
  BSD: 'Bahamas Dollars',
  BBD: 'Barbados Dollars',
  BEF: 'Belgium Francs',
  BMD: 'Bermuda Dollars',
  BRR: 'Brazil Real',
  BGL: 'Bulgaria Lev',
  CAD: 'Canada Dollars',
  CLP: 'Chile Pesos',
  CNY: 'China Yuan Renminbi',
  CYP: 'Cyprus Pounds',
  CSK: 'Czech Republic Koruna',
  CRC: 'Costa Rica Colones',
  DKK: 'Denmark Kroner',
  NLG: 'Dutch Guilders',
  XCD: 'Eastern Caribbean Dollars',
  EGP: 'Egypt Pounds',
  FJD: 'Fiji Dollars',
  FIM: 'Finland Markka',
  FRF: 'France Francs',
  DEM: 'Germany Deutsche Marks',
  XAU: 'Gold Ounces',
  GRD: 'Greece Drachmas',
  HKD: 'Hong Kong Dollars',
  HUF: 'Hungary Forint',
  ISK: 'Iceland Krona',
  INR: 'India Rupees',
  IDR: 'Indonesia Rupiah',
  IEP: 'Ireland Punt',
  ILS: 'Israel New Shekels (ILS)',
  NIS: 'Israel New Shekels (NIS)',
  ITL: 'Italy Lira',
  JMD: 'Jamaica Dollars',
  JPY: 'Japan Yen',
  JOD: 'Jordan Dinars',
  KES: 'Kenya Shillings',
  KRW: 'Korea (South) Won',
  KWD: 'Kuwait Dinars',
  LBP: 'Lebanon Pounds',
  LUF: 'Luxembourg Francs',
  MYR: 'Malaysia Ringgit',
  MVR: 'Maldives Rufiyaa',
  MXN: 'Mexico Pesos',
  NZD: 'New Zealand Dollars',
  NGN: 'Nigeria Naira',
  NOK: 'Norway Kroner',
  PKR: 'Pakistan Rupees',
  XPD: 'Palladium Ounces',
  PHP: 'Philippines Pesos',
  XPT: 'Platinum Ounces',
  PLZ: 'Poland Zloty',
  PTE: 'Portugal Escudos',
  QAR: 'Qatar Riyals',
  ROL: 'Romania Leu',
  RUR: 'Russia Rubles',
  SAR: 'Saudi Arabia Riyals',
  XAG: 'Silver Ounces',
  SGD: 'Singapore Dollars',
  SKK: 'Slovakia Koruna',
  ZAR: 'South Africa Rand',
  ESP: 'Spain Pesetas',
  XDR: 'Special Drawing Right (IMF)',
  SDD: 'Sudan Dinars',
  SEK: 'Sweden Krona',
  CHF: 'Switzerland Francs',
  TWD: 'Taiwan Dollars',
  THB: 'Thailand Baht',
  TTD: 'Trinidad and Tobago Dollars',
  TRL: 'Turkey Lira',
  AED: 'United Arab Emirates Dirhams',
  UGX: 'Uganda Shillings',
  VEB: 'Venezuela Bolivar',
  ZMK: 'Zambia Kwacha',
  OMR: 'Oman Rials',
};

/**
 * Fixed to English, so the labels do not depend on the browser's language. Both constants must
 * stay above REGIONAL_FIELDS: its culture labels are worked out while the module loads, and using
 * a constant before its declaration throws.
 */
const languages = new Intl.DisplayNames('en', { type: 'language' });
const regions = new Intl.DisplayNames('en', { type: 'region' });

function cultureChoice(id: string): Choice {
  const [language, region] = id.split('-');
  // The table goes first, and the browser is asked only when it has no entry: fr-CA splits into fr
  // and CA and becomes "French - Canada". Without its entry, Cy-az-AZ would be read as Welsh in
  // Azerbaijan, and zh-CHS would throw, because CHS is not a valid region code, and the module
  // would fail to load.
  return { id, label: CULTURE_LABELS[id] ?? `${languages.of(language)} - ${regions.of(region)}` };
}

/** The store's fields that are chosen from a list, with the keys of their labels. */
export const REGIONAL_FIELDS = [
  { name: 'TimeZoneId', label: 'TIMEZONE', choices: TIME_ZONES },
  { name: 'Culture', label: 'CULTURE', choices: CULTURE_NAMES.map(cultureChoice) },
  {
    name: 'CurrencyCode',
    label: 'CURRENCYCODE',
    choices: Object.entries(CURRENCY_NAMES).map(([id, label]) => ({ id, label })),
  },
  {
    name: 'CurrencyDisplay',
    label: 'CURRENCYDISPLAY',
    choices: [
      { id: 'code', label: 'Code (CAD)' },
      { id: 'symbol', label: 'Symbol (CA)' },
      { id: 'symbol-narrow', label: 'Symbol narrow ($)' },
    ],
  },
] as const;

/** A store may hold a value from elsewhere, which would otherwise show as an empty field. */
export function including(value: string | undefined, choices: readonly Choice[]): readonly Choice[] {
  // With no value, or one already listed, the caller gets the same array back. Otherwise a new
  // array starts with the value, which serves as its own label, and the shared list stays as it
  // was: a culture xx-YY would make 140 choices out of 139.
  return !value || choices.some(({ id }) => id === value) ? choices : [{ id: value, label: value }, ...choices];
}
