/** The same piece of plain data: as the user opened it, as the user has left it, and as it is stored now. */
export interface Versions<T = unknown> {
  opened: T;
  edited: T;
  stored: T;
}

type Fields = Record<string, unknown>;
/** An entry that was there before goes by its old place, and a new one by its label. */
type Key = number | string;

/**
 * What the user changed holds; everything else is as it is stored. It goes into records, into JSON texts by what they
 * hold, and into lists, where an entry that either side has removed stays removed.
 */
export function merge<T>({ opened, edited, stored }: Versions<T>): T;
export function merge({ opened, edited, stored }: Versions): unknown {
  if (isSame(opened, edited)) return stored;
  if (isSame(opened, stored)) return edited;
  const [before, ours, theirs] = [opened, edited, stored].map(parsed);
  if (typeof edited === 'string' && ours !== edited && theirs !== stored)
    return JSON.stringify(merge({ opened: before, edited: ours, stored: theirs }));
  if (Array.isArray(ours) && Array.isArray(theirs))
    return mergedList<unknown>({ opened: Array.isArray(before) ? before : [], edited: ours, stored: theirs });
  if (isRecord(ours) && isRecord(theirs))
    return mergedRecord({ opened: isRecord(before) ? before : {}, edited: ours, stored: theirs });
  return edited;
}

/** A form writes an empty text where nothing was, and a number may arrive as its text. */
export function isSame(one: unknown, other: unknown): boolean {
  if (one === other) return true;
  const [first, second] = [parsed(one), parsed(other)];
  if (Array.isArray(first) && Array.isArray(second))
    return first.length === second.length && first.every((entry, place) => isSame(entry, second[place]));
  if (isRecord(first) && isRecord(second))
    return namesIn(first, second).every((name) => isSame(first[name], second[name]));
  return plainText(first) === plainText(second);
}

function plainText(value: unknown): unknown {
  if (value === undefined || value === null || value === false) return '';
  return typeof value === 'number' || value === true ? String(value) : value;
}

function parsed(value: unknown): unknown {
  if (typeof value !== 'string' || !/^\s*[[{]/.test(value)) return value;
  try {
    return JSON.parse(value);
  } catch {
    return value;
  }
}

function isRecord(value: unknown): value is Fields {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

function namesIn(...records: Fields[]): string[] {
  return [...new Set(records.flatMap((record) => Object.keys(record)))];
}

function mergedRecord({ opened, edited, stored }: Versions<Fields>): Fields {
  const fields = namesIn(edited, stored).map((name) => {
    const value = merge({ opened: opened[name], edited: edited[name], stored: stored[name] });
    return [name, value] as const;
  });
  return Object.fromEntries(fields.filter(([, value]) => value !== undefined));
}

/** `mergeEntry` joins an entry that both sides have kept. */
export function mergedList<T>(
  { opened, edited, stored }: Versions<T[]>,
  mergeEntry: (versions: Versions<T>) => T = merge,
): T[] {
  if (isMadeAnew(edited, opened)) return edited;
  const [ours, theirs] = [edited, stored].map((list) => identified(list, opened));
  const isNew = (key: Key) => typeof key === 'string';
  const oldPlaces = [...ours.keys()].filter((key) => !isNew(key));
  const isReordered = oldPlaces.some((place, index) => index > 0 && place < oldPlaces[index - 1]);
  const [frame, other] = isReordered ? [ours, theirs] : [theirs, ours];
  // What only the other side has follows the entry that it follows there.
  let last: Key | undefined;
  const together = Map.groupBy(other.keys(), (key) => (last = frame.has(key) ? key : last));
  return [undefined, ...frame.keys()]
    .flatMap((key) => together.get(key) ?? key ?? [])
    .filter((key) => isNew(key) || (ours.has(key) && theirs.has(key)))
    .map((key) => {
      const versions = { opened: opened[Number(key)], edited: ours.get(key), stored: theirs.get(key) } as Versions<T>;
      return isNew(key) ? merge(versions) : mergeEntry(versions);
    });
}

/** The corners of an area that was drawn again belong together. */
function isMadeAnew(list: unknown[], opened: unknown[]): boolean {
  const before = new Set(opened.map((entry) => JSON.stringify(entry)));
  const hasIds = [...opened, ...list].some((entry) => idOf(entry) !== undefined);
  return before.size > 1 && !hasIds && !list.some((entry) => before.has(JSON.stringify(entry)));
}

/** Tells the entries apart by their ids. One without an id is known by what it holds or else, once edited, by its place. */
function identified<T>(list: T[], opened: T[]): Map<Key, T> {
  const labelOf = labels(list, opened);
  const places = Map.groupBy(opened.keys(), (place) => labelOf(opened[place]));
  const keys = list.map((entry): Key | undefined => places.get(labelOf(entry))?.shift());
  const free = new Set([...places.values()].flat().filter((place) => !isNamed(labelOf(opened[place]))));

  const entries = new Map<Key, T>();
  let next = 0;
  for (const [index, entry] of list.entries()) {
    const label = labelOf(entry);
    let key = keys[index] ?? (!isNamed(label) && free.delete(next) ? next : label);
    while (entries.has(key)) key += '+';
    entries.set(key, entry);
    if (typeof key === 'number') next = key + 1;
  }
  return entries;
}

const isNamed = (label: string) => label.startsWith('#');

/** An id that a list repeats, such as that of an item with two buttons, names nothing. */
function labels(...lists: unknown[][]): (entry: unknown) => string {
  const repeated = new Set(
    lists.flatMap((list) => [...Map.groupBy(list, idOf)].filter(([, entries]) => entries.length > 1).map(([id]) => id)),
  );
  return (entry) => {
    const id = idOf(entry);
    return id === undefined || repeated.has(id) ? JSON.stringify(entry) : `#${JSON.stringify(id)}`;
  };
}

/** A text or a number is its own id. A role's permissions go by their types, and pairs by their keys. */
function idOf(entry: unknown): unknown {
  if (!isRecord(entry)) return entry ?? undefined;
  return Object.entries(entry).find(
    ([name, id]) => id && (name.endsWith('Id') || name === 'type' || name === 'Key'),
  )?.[1];
}
