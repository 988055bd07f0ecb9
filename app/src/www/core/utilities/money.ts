import { roundTo } from './numbers';

/** A store's, or that of whatever else has a currency. */
export interface Currency {
  CurrencyCode?: string | null;
  /** "code", "symbol", "symbol-narrow", or a text that stands for the currency itself. */
  CurrencyDisplay?: string | null;
}

/** Amounts look alike in every store: a template or a file that was made for one is read in another. */
const LOCALE = 'en-US';
const SYMBOLS: Partial<Record<string, 'symbol' | 'narrowSymbol'>> = {
  symbol: 'symbol',
  'symbol-narrow': 'narrowSymbol',
};

const formats = new Map<string, Intl.NumberFormat>();

/** To make one is slow, and a list shows hundreds of amounts. */
function formatOf(options: Intl.NumberFormatOptions, locale = LOCALE): Intl.NumberFormat {
  const key = locale + JSON.stringify(options);
  const format = formats.get(key) ?? new Intl.NumberFormat(locale, options);
  formats.set(key, format);
  return format;
}

/** The platform's own format, which knows a currency's signs and decimals. None for a code that it would refuse. */
function formatOfCurrency(
  { CurrencyCode }: Currency,
  currencyDisplay?: 'symbol' | 'narrowSymbol',
  locale?: string,
): Intl.NumberFormat | undefined {
  const currency = CurrencyCode || 'USD';
  return /^[a-z]{3}$/i.test(currency) ? formatOf({ style: 'currency', currency, currencyDisplay }, locale) : undefined;
}

/** "A$", "$" or "AUD", as `CurrencyDisplay` wants it. */
export function currencySign(currency: Currency, locale?: string): string {
  const { CurrencyCode, CurrencyDisplay } = currency;
  const code = CurrencyCode || 'USD';
  const symbol = SYMBOLS[CurrencyDisplay ?? 'symbol'];
  if (!symbol) return CurrencyDisplay === 'code' ? code : (CurrencyDisplay ?? '');
  const parts = formatOfCurrency(currency, symbol, locale)?.formatToParts(0);
  return parts?.find(({ type }) => type === 'currency')?.value ?? code;
}

/** Rounded as the amount due is, or 3 × 1.115 would be shown as 3.34 and charged as 3.35. No sign without a currency. */
export function formatMoney(amount: number | null | undefined, currency?: Currency, decimals = 2): string {
  const value = roundTo(Number(amount), decimals);
  const figures = formatOf({ minimumFractionDigits: decimals, maximumFractionDigits: decimals }).format(
    Math.abs(value),
  );
  return `${value < 0 ? '-' : ''}${currency ? currencySign(currency) : ''}${figures}`;
}

/** None for the yen, and three for the Kuwaiti dinar. */
export function currencyDecimals(currency: Currency): number {
  return formatOfCurrency(currency)?.resolvedOptions().maximumFractionDigits ?? 2;
}

export function formatInCurrency(amount: number, currency: Currency): string {
  return formatMoney(amount, currency, currencyDecimals(currency));
}

/** 5 gives "05%". */
export function formatPercent(percentage: number): string {
  return formatOf({ style: 'percent', minimumIntegerDigits: 2 }).format(percentage / 100);
}
