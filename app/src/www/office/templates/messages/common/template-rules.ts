/** The template types that list a transaction's lines, and so have prices, attributes and categories. */
export const TYPES_WITH_LINES: readonly number[] = [0, 1, 5, 6, 7, 9, 10];

/** Every type but the roster. */
export const TYPES_WITH_AMOUNTS: readonly number[] = [...TYPES_WITH_LINES, 2, 3, 4];

export function firstRepeated(ids: readonly string[]): string | undefined {
  return ids.find((id, position) => ids.includes(id, position + 1));
}
