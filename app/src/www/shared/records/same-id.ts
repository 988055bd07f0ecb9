/** Ids arrive as numbers or as their text; a missing id matches nothing. */
export function sameId(one: unknown, other: unknown): boolean {
  const isId = (value: unknown) => typeof value === 'string' || typeof value === 'number';
  return isId(one) && isId(other) && String(one) === String(other);
}
