import type { StateProvider } from '@core/state/state-provider';

/** The store whose customers the user may find; empty text for all of them. */
export function searchableStoreId({ currentStoreUser, Store }: StateProvider): string {
  return currentStoreUser?.Role?.canAccessCustomersFromOtherStores ? '' : (Store?.StoreId ?? '');
}
