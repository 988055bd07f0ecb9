export const SETUP_FAILED = 'Error setting up your company';

/** Travels as JSON text in `Data` of the visitor record. */
interface CompanySetupData {
  UserId: string;
  FullName: string;
  CompanyName: string;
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
  const { UserId, FullName, CompanyName, MobileCell, CountryCode, UrlId } = data;
  return JSON.stringify({ UserId, FullName, CompanyName, MobileCell, CountryCode, UrlId });
}

/** The number as it is dialled within its country, without the 0 in front, also when it was typed with the country's code. */
export function localNumber(typed: string, countryCode: string): string {
  const number = typed.trim();
  const international = /^(?:\+|00)\s*(.+)/.exec(number)?.[1] ?? '';
  const isCodeTwice = !!countryCode && international.startsWith(countryCode);
  return (isCodeTwice ? international.slice(countryCode.length).trim() : number).replace(/^\(?0\)?\s*/, '');
}
