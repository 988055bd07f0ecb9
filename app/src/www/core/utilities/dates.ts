import dayjs, { type Dayjs } from 'dayjs';
import 'dayjs/locale/en-au';
import 'dayjs/locale/en-ca';
import 'dayjs/locale/en-gb';
import 'dayjs/locale/en-ie';
import 'dayjs/locale/en-il';
import 'dayjs/locale/en-in';
import 'dayjs/locale/en-nz';
import 'dayjs/locale/en-sg';
import 'dayjs/locale/en-tt';
import customParseFormat from 'dayjs/plugin/customParseFormat';
import localeData from 'dayjs/plugin/localeData';
import localizedFormat from 'dayjs/plugin/localizedFormat';
import utc from 'dayjs/plugin/utc';
import { localeOfCulture } from './culture-locale';
import { storeClock } from './store-clock';

dayjs.extend(customParseFormat);
dayjs.extend(localeData);
dayjs.extend(localizedFormat);
dayjs.extend(utc);
dayjs.extend(storeClock);

export { dayjs, type Dayjs };

/** The store's time, with the offset that tells the back-end which day is meant. */
export const ISO_WITH_OFFSET = 'YYYY-MM-DDTHH:mm:ss.SSSZ';

/** What the date library may call a culture's locale: by the culture, and else by its language. */
export function localeNamesOf(culture: string | null | undefined): [culture: string, language: string] {
  // A few cultures begin with their script: "Cy-az-AZ" is Azeri in Cyrillic.
  const name = culture?.replace(/^(Cy|Lt)-(?=\w+-)/, '').toLowerCase() ?? 'en';
  return [name, name.split('-')[0]];
}

/**
 * Makes a store's culture, such as "en-AU", the locale of all dates created from now on. A culture
 * that the date library does not know falls back to its language, and then to English.
 */
export async function useCulture(culture: string | null | undefined): Promise<void> {
  const [name, language] = localeNamesOf(culture);
  // English and its regions are built in, and English also serves when the others cannot be fetched.
  const locales = language === 'en' ? undefined : await import('./date-locales').catch(() => undefined);
  const locale = locales?.findLocale(name) ?? locales?.findLocale(language) ?? dayjs.Ls[name] ?? dayjs.Ls['en'];
  dayjs.locale(localeOfCulture(locale, name));
}
