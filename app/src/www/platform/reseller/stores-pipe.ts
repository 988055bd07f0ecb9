import { Pipe, type PipeTransform } from '@angular/core';

interface StoreLike {
  StoreId: string;
}
type StoreOrCompany = StoreLike | { Stores: readonly StoreLike[] };

/** The allowed stores of a list, or the companies that have one. Without ids every store is allowed. */
export function withAllowedStores<T extends StoreOrCompany>(
  list: readonly T[] | null | undefined,
  allowedIds?: readonly string[] | null,
): T[] {
  const isAllowed = (entry: StoreOrCompany): boolean =>
    'StoreId' in entry ? !allowedIds?.length || allowedIds.includes(entry.StoreId) : entry.Stores.some(isAllowed);
  return list?.filter(isAllowed) ?? [];
}

@Pipe({ name: 'stores' })
export class StoresPipe implements PipeTransform {
  readonly transform = withAllowedStores;
}
