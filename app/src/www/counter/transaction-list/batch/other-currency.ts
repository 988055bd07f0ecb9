import type { StateProvider } from '@core/state/state-provider';

/** One payment and one bill are in one currency, which is that of the till's store. */
export function isInOtherCurrency(
  { StoreId }: { StoreId?: string | null },
  { Company, Store }: Pick<StateProvider, 'Company' | 'Store'>,
): boolean {
  const theirs = Company?.Stores.find((store) => store.StoreId === StoreId)?.CurrencyCode;
  return !!theirs && !!Store?.CurrencyCode && theirs !== Store.CurrencyCode;
}
