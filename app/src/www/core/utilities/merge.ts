/** The same piece of plain data: as the user opened it, as the user has left it, and as it is stored now. */
export interface Versions<T = unknown> {
  opened: T;
  edited: T;
  stored: T;
}

/** What a kind of record says of its fields, also of those within its JSON texts. Every entity says it of itself. */
export interface MergeRules {
  /** Fields that make sense only together. When two devices have changed them, one edit holds whole. */
  readonly inseparable?: readonly (readonly string[])[];
  /**
   * By the name of a list, the field that tells its entries apart. Others go by what they hold and where they stand. Where two
   * devices have changed different fields of one of those, each keeps its own: the other may have put something else there.
   */
  readonly listKeys?: Readonly<Partial<Record<string, string>>>;
  /** Texts that a person writes. They are no JSON, even where they look like it. */
  readonly ownTexts?: readonly string[];
}

type Fields = Record<string, unknown>;
/** An entry that was there before goes by its old place, and a new one by its label. */
type Key = number | string;

/**
 * What the user changed holds; everything else is as it is stored. It goes into records, into JSON texts by what they
 * hold, and into lists, where an entry that either side has removed stays removed.
 * @param name of the field whose versions these are
 */
export function merge<T>(versions: Versions<T>, rules?: MergeRules, name?: string): T;
export function merge({ opened, edited, stored }: Versions, rules: MergeRules = {}, name = ''): unknown {
  if (saysTheSame(opened, edited, rules, name)) return stored;
  if (saysTheSame(opened, stored, rules, name) || rules.ownTexts?.includes(name)) return edited;
  const [before, ours, theirs] = [opened, edited, stored].map(parsed);
  if (typeof edited === 'string' && ours !== edited && theirs !== stored)
    return JSON.stringify(merge({ opened: before, edited: ours, stored: theirs }, rules, name));
  if (Array.isArray(ours) && Array.isArray(theirs)) {
    const versions: Versions<unknown[]> = { opened: Array.isArray(before) ? before : [], edited: ours, stored: theirs };
    const key = rules.listKeys?.[name] ?? '';
    const isKnown = ({ opened }: Versions) => isRecord(opened) && !!opened[key];
    const mergeEntry = (entry: Versions) => {
      const merged = merge(entry, rules);
      const sides = [entry.edited, entry.stored];
      const isMixed = !sides.some((side) => saysTheSame(merged, side, rules));
      return isMixed && !isKnown(entry) ? sides : [merged];
    };
    return mergedList(versions, { key, mergeEntry });
  }
  if (isRecord(ours) && isRecord(theirs))
    return mergedRecord({ opened: isRecord(before) ? before : {}, edited: ours, stored: theirs }, rules);
  return edited;
}

/** However it is written: a form leaves an empty text where nothing was, and a number may arrive as its text. */
export function saysTheSame(one: unknown, other: unknown, rules: MergeRules = {}, name = ''): boolean {
  if (one === other) return true;
  const [first, second] = rules.ownTexts?.includes(name) ? [one, other] : [parsed(one), parsed(other)];
  if (Array.isArray(first) && Array.isArray(second))
    return first.length === second.length && first.every((entry, place) => saysTheSame(entry, second[place], rules));
  if (isRecord(first) && isRecord(second))
    return namesIn(first, second).every((field) => saysTheSame(first[field], second[field], rules, field));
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

function mergedRecord({ opened, edited, stored }: Versions<Fields>, rules: MergeRules): Fields {
  const isEdited = (name: string) => !saysTheSame(opened[name], edited[name], rules, name);
  const chosen = new Set(rules.inseparable?.filter((names) => names.some(isEdited)).flat());
  const fields = namesIn(edited, stored).map((name) => {
    const versions = { opened: opened[name], edited: edited[name], stored: stored[name] };
    return [name, chosen.has(name) ? versions.edited : merge(versions, rules, name)] as const;
  });
  return Object.fromEntries(fields.filter(([, value]) => value !== undefined));
}

interface ListRules<T> {
  /** The field that tells the entries apart. */
  key?: string;
  /** What becomes of an entry that both sides have kept. */
  mergeEntry: (versions: Versions<T>) => T[];
}

export function mergedList<T>(
  { opened, edited, stored }: Versions<T[]>,
  { key: keyName = '', mergeEntry }: ListRules<T>,
): T[] {
  const [ours, theirs] = [edited, stored].map((list) => identified(list, opened, keyName));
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
    .flatMap((key) => {
      const versions = { opened: opened[Number(key)], edited: ours.get(key), stored: theirs.get(key) } as Versions<T>;
      // What one side has left blank in a new entry, the other may have filled in.
      return isNew(key) ? [merge(versions)] : mergeEntry(versions);
    });
}

/** One without a key of its own is known by what it holds or else, once edited, by its place. */
function identified<T>(list: T[], opened: T[], keyName: string): Map<Key, T> {
  const labelOf = labels(keyName, list, opened);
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

/** A text or a number is its own id. One that a list repeats, such as that of an item with two buttons, names nothing. */
function labels(keyName: string, ...lists: unknown[][]): (entry: unknown) => string {
  const idOf = (entry: unknown) => (isRecord(entry) ? entry[keyName] || undefined : (entry ?? undefined));
  const repeated = new Set(
    lists.flatMap((list) => [...Map.groupBy(list, idOf)].filter(([, entries]) => entries.length > 1).map(([id]) => id)),
  );
  return (entry) => {
    const id = idOf(entry);
    return id === undefined || repeated.has(id) ? JSON.stringify(entry) : `#${JSON.stringify(id)}`;
  };
}
