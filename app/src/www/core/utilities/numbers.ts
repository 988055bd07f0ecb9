/** Halves go away from zero. */
export function roundTo(value: number | null | undefined, digits = 0): number {
  if (!value) return 0;
  const scale = 10 ** digits;
  const rounded = Math.round(withoutBinaryNoise(Math.abs(value) * scale)) / scale;
  return rounded && Math.sign(value) * rounded;
}

export function roundCurrency(value?: number | null): string {
  return roundTo(value, 2).toFixed(2);
}

const SCALE_BY_ROUNDING: Partial<Record<number, number>> = { 1: 10, 2: 1 };

/** `rounding` 1 gives one decimal and 2 a whole number; anything else leaves the value alone. */
export function customRound(value: number, rounding: number, tiesUp: boolean): number {
  const scale = SCALE_BY_ROUNDING[rounding];
  if (!scale) return value;
  const scaled = withoutBinaryNoise(value * scale);
  return (tiesUp ? Math.floor(scaled + 0.5) : Math.ceil(scaled - 0.5)) / scale || 0;
}

export function isNumber(text: string | number | null | undefined): boolean {
  const trimmed = String(text ?? '').trim();
  return trimmed !== '' && !Number.isNaN(Number(trimmed));
}

/** 1.005 × 100 is 100.49999999999999 in binary, and would round down. */
function withoutBinaryNoise(value: number): number {
  return Number(value.toFixed(11));
}

/** A store's culture as `Intl` accepts it. It throws on some of the listed ones, such as "zh-CHS" and "Cy-az-AZ". */
export function intlLocaleOf(culture: string | null | undefined): string | undefined {
  const [language, region] = culture?.replace(/^(Cy|Lt)-(?=\w+-)/, '').split('-') ?? [];
  if (!/^[a-z]{2,3}$/i.test(language ?? '')) return undefined;
  return /^[a-z]{2}$/i.test(region ?? '') ? `${language}-${region}` : language;
}

export function formatCount(count: number, culture: string | null | undefined): string {
  return new Intl.NumberFormat(intlLocaleOf(culture), { maximumFractionDigits: 0 }).format(count);
}
