import { DIAL_CODES } from '@shared/country-code-picker/dial-codes';

export const SETUP_FAILED = 'Error setting up your company';

/** Travels as JSON text in `Data` of the visitor record. */
interface CompanySetupData {
  UserId: string;
  FullName: string;
  CompanyName: string;
  /** Without one, the first store takes the company's. */
  StoreName?: string;
  /** In local format, without the 0 in front. */
  MobileCell: string;
  /** The dialling code, without "+". */
  CountryCode: string;
  UrlId: string;
}

export interface CompanySetupReply {
  error?: string;
  result?: boolean;
  /** The first password of the log-in. */
  password?: string;
}

/** With the keys in the order that the back-end is used to. */
export function companySetupText(data: CompanySetupData): string {
  const { UserId, FullName, CompanyName, MobileCell, CountryCode, UrlId, StoreName } = data;
  return JSON.stringify({ UserId, FullName, CompanyName, MobileCell, CountryCode, UrlId, StoreName });
}

/**
 * The dialling code and the number as it is dialled within that country, without the 0 in front. A code that was typed
 * with the number counts, because nobody could be reached under two.
 */
export function phoneOf(typed: string, pickedCode: string): Pick<CompanySetupData, 'CountryCode' | 'MobileCell'> {
  const number = typed.replace(/[\s()-]+/g, ' ').trim();
  const international = /^(?:\+|00) ?(.+)/.exec(number)?.[1] ?? '';
  const CountryCode = [pickedCode, ...DIAL_CODES].find((code) => code && international.startsWith(code));
  const local = CountryCode ? international.slice(CountryCode.length) : number;
  return { CountryCode: CountryCode ?? pickedCode, MobileCell: local.trim().replace(/^0 ?/, '') };
}
