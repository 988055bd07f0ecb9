/*
 * Builds the address of the sample CSV file for a domain and kind.
 */
import type { StateProvider } from '@core/state/state-provider';

export function sampleUrlOf(
  { host, domain }: Pick<StateProvider, 'host' | 'domain'>,
  kind: 'Customer' | 'Item' | 'PriceBook',
): string {
  return `${host}/assets/csvsamples/${domain}/Sample${kind}Import.csv`;
}
