/** The chosen entry, or else the first, is renewed and comes first. The others stay. */
export function renewFirst<T>(
  list: readonly T[],
  isChosen: (entry: T) => boolean,
  renew: (entry: T | undefined) => T,
): T[] {
  const place = Math.max(list.findIndex(isChosen), 0);
  return [renew(list.at(place)), ...list.filter((_, index) => index !== place)];
}

/** The values without repeats, in the order first met. 1 and "1" count as one value. */
export function getUnique<T extends string | number | boolean | null | undefined>(values: Iterable<T>): T[] {
  const byText = new Map<string, T>();
  for (const value of values) {
    if (!byText.has(String(value))) byText.set(String(value), value);
  }
  return [...byText.values()];
}
