import { latinDigits } from '@core/utilities/typed-numbers';
import type { Category } from '@model/catalogue/category';
import type { Store } from '@model/store/store';

export interface ParsedTransactionNumber {
  /** Empty when the number carried no category's prefix. */
  CategoryId: string;
  Number: number;
  /** What stood before the last "." of a number given out offline. */
  OfflinePrefix: string;
  /** Empty for a number of this store. */
  StoreId: string;
}

type NumberingStore = Partial<Pick<Store, 'StoreId' | 'TransactionsPrefix'>>;
type NumberingCategory = Partial<Pick<Category, 'CategoryId' | 'StoreId' | 'Prefix'>>;

export interface Numbering {
  store: NumberingStore;
  stores: readonly NumberingStore[];
  categories: readonly NumberingCategory[];
}

/** Reads store prefix, category prefix, offline prefix and number, in that order. Nothing for any other text. */
export function parseTransactionNumber(text: string, numbering: Numbering): ParsedTransactionNumber | undefined {
  const origin = storeNamedBy(text, numbering);
  if (!origin) return undefined;
  const withoutStore = text.slice(origin.TransactionsPrefix?.length);
  const category = categoryNamedBy(withoutStore, numbering);
  const rest = withoutStore.slice(category?.Prefix?.length);

  const dot = rest.lastIndexOf('.');
  const number = Number.parseInt(latinDigits(rest.slice(dot + 1)), 10);
  if (!number) return undefined;
  return {
    CategoryId: category?.CategoryId ?? '',
    Number: number,
    OfflinePrefix: rest.slice(0, Math.max(dot, 0)).toUpperCase(),
    StoreId: origin === numbering.store ? '' : (origin.StoreId ?? ''),
  };
}

/** A store without a prefix takes every number for its own. */
function storeNamedBy(text: string, { store, stores }: Numbering): NumberingStore | undefined {
  if (!store.TransactionsPrefix) return store;
  return [store, ...stores].find(({ TransactionsPrefix }) => begins(text, TransactionsPrefix));
}

function categoryNamedBy(text: string, { store, categories }: Numbering): NumberingCategory | undefined {
  const longestFirst = categories
    .filter(({ Prefix }) => begins(text, Prefix))
    .sort((a, b) => (b.Prefix?.length ?? 0) - (a.Prefix?.length ?? 0));
  return longestFirst.find(({ StoreId }) => StoreId === store.StoreId) ?? longestFirst.at(0);
}

function begins(text: string, prefix: string | null | undefined): boolean {
  return !!prefix && text.toLowerCase().startsWith(prefix.toLowerCase());
}
