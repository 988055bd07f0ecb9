/** The library's own type leaves out the words for AM and PM. */
interface Locale extends ILocale {
  meridiem?: (hour: number, minute: number, isLowercase: boolean) => string;
}

const DAY_FIRST = 'DD/MM/YYYY';
/** Where the date library puts day and month the other way round, or knows only the culture's language. */
const SHORT_DATES: Partial<Record<string, string>> = {
  'af-za': 'YYYY-MM-DD',
  'en-bz': DAY_FIRST,
  'en-jm': DAY_FIRST,
  'en-za': 'YYYY/MM/DD',
  'en-zw': DAY_FIRST,
  'es-pa': 'MM/DD/YYYY',
  'fa-ir': 'YYYY/MM/DD',
  'ha-latn-ng': 'YYYY-MM-DD',
  'ig-ng': DAY_FIRST,
  'kok-in': 'DD-MM-YYYY',
  'sa-in': DAY_FIRST,
  'syr-sy': 'DD-MM-YYYY',
  'tt-ru': 'DD.MM.YYYY',
  'zh-hk': DAY_FIRST,
  'zh-mo': DAY_FIRST,
};

/** The date library's locale, with its mistakes about a culture mended. It bears the culture's name. */
export function localeOfCulture(locale: Locale, name: string): ILocale {
  const shortDate = SHORT_DATES[name];
  const formats: Partial<Record<string, string>> = {
    ...locale.formats,
    ...(shortDate && { L: shortDate, l: undefined }),
  };
  // No receipt printer has the marks that steer the direction of a text.
  const printable = Object.entries(formats).map(([key, format]) => [key, format?.replace(/\p{Cf}/gu, '')] as const);
  return { ...locale, name, formats: Object.fromEntries(printable), ...halvesOf(locale) };
}

/** In the Arabic locales the afternoon begins at 1 PM. */
function halvesOf({ meridiem }: Locale): Pick<Locale, 'meridiem'> {
  if (!meridiem || meridiem(12, 0, false) !== meridiem(0, 0, false)) return {};
  return { meridiem: (hour, minute, isLowercase) => meridiem(hour < 12 ? 1 : 13, minute, isLowercase) };
}
