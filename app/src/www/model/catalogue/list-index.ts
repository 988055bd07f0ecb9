/**
 * Finds rows by id in lists that screens change in place. Positions are remembered for each list and checked on
 * every use, so the answer is never stale; only an id that is missing, new or moved costs a pass over the list.
 */
function indexBy<Key extends string>(key: Key) {
  const indexes = new WeakMap<object, Map<string, number>>();

  return <Row extends Record<Key, string>>(rows: readonly Row[] | undefined, id: string | null | undefined) => {
    if (!rows || !id) return undefined;
    const known: Row | undefined = rows[indexes.get(rows)?.get(id) ?? -1];
    if (known?.[key] === id) return known;

    const found = rows.find((row) => row[key] === id);
    if (found) indexes.set(rows, new Map(rows.map((row, position) => [row[key], position])));
    return found;
  };
}

export const findItem = indexBy('ItemId');
export const findImage = indexBy('ImageId');
