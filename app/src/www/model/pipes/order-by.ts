/** A comparison, or keys such as "-Name" (descending) and "Customer.DisplayName" (a path). */
export type Order<T> = ((a: T, b: T) => number) | string | readonly string[] | null;

/** A sorted copy; elements that are equal on every key keep their order. */
export function orderBy<T>(list: readonly T[], order?: Order<T>): T[] {
  if (typeof order === 'function') return list.toSorted(order);
  if (!order?.length) return list.toSorted(compareValues);
  const comparisons = [order].flat().map(comparisonByKey);
  return list.toSorted((a, b) => comparisons.reduce((result, compare) => result || compare(a, b), 0));
}

function comparisonByKey(key: string): (a: unknown, b: unknown) => number {
  const direction = key.startsWith('-') ? -1 : 1;
  const path = key.replace(/^[-+]/, '').split('.');
  const read = (element: unknown) =>
    path.reduce((value, field) => (value as Record<string, unknown> | null | undefined)?.[field], element);
  return (a, b) => direction * compareValues(read(a), read(b));
}

/** Missing values come first. */
function compareValues(a: unknown, b: unknown): number {
  if (a == null || b == null) return Number(a != null) - Number(b != null);
  if (typeof a === 'string' && typeof b === 'string') return a.localeCompare(b);
  return Number(a > b) - Number(a < b);
}
