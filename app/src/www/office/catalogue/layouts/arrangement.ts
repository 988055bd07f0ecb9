import { moveItemInArray } from '@angular/cdk/drag-drop';
import type { LayoutEntry } from '@model/catalogue/layout';
import { parseList } from '@model/json-twins';

/** One button of a layout. An item may have several, so entries are told apart by identity. */
export type Entry = Readonly<Required<LayoutEntry>>;
type Entries = readonly Entry[];

export function readEntries(items: string): Entry[] {
  return parseList<string | LayoutEntry>(items).map((stored) =>
    typeof stored === 'string'
      ? { ItemId: stored, GroupName: null }
      : { ItemId: stored.ItemId, GroupName: stored.GroupName || null },
  );
}

export function groupNames(entries: Entries): string[] {
  return [...new Set(entries.flatMap(({ GroupName }) => GroupName ?? []))];
}

export function without(entries: Entries, gone: Entries): Entry[] {
  const dropped = new Set(gone);
  return entries.filter((entry) => !dropped.has(entry));
}

/** The ticked entries, in their order, join the end of the group; a new group stands where the first of them stood. */
export function group(entries: Entries, ticked: Entries, name: string): Entry[] {
  const rest = without(entries, ticked);
  const lastMember = rest.findLastIndex(({ GroupName }) => GroupName === name);
  const place = lastMember < 0 ? entries.indexOf(ticked[0]) : lastMember + 1;
  return inserted(
    rest,
    place,
    ticked.map((entry) => inGroup(entry, name)),
  );
}

/** Each ticked entry in turn steps out behind what is left of its group. */
export function ungroup(entries: Entries, ticked: Entries): Entries {
  return ticked.reduce((list, entry) => {
    if (!entry.GroupName) return list;
    const members = membersOf(list, entry.GroupName);
    return inserted(without(list, [entry]), list.indexOf(members[0]) + members.length - 1, [inGroup(entry, null)]);
  }, entries);
}

/** Gives every member another group, or none. Nothing moves. */
export function regroup(entries: Entries, from: string, to: string | null): Entry[] {
  return entries.map((entry) => (entry.GroupName === from ? inGroup(entry, to) : entry));
}

/** Moves the group past one entry. At the end of the list it gives the same list back. */
export function shiftGroup(entries: Entries, name: string, direction: 1 | -1): Entries {
  const members = membersOf(entries, name);
  const rest = without(entries, members);
  const place = entries.indexOf(members[0]) + direction;
  return members.length && place >= 0 && place <= rest.length ? inserted(rest, place, members) : entries;
}

/** A moved entry takes the group of the one before it; at the top it keeps its own. */
export function moveEntry(entries: Entries, from: number, to: number): Entries {
  if (from === to) return entries;
  const moved = [...entries];
  moveItemInArray(moved, from, to);
  if (to > 0) moved[to] = inGroup(moved[to], moved[to - 1].GroupName);
  return moved;
}

function membersOf(entries: Entries, name: string): Entry[] {
  return entries.filter(({ GroupName }) => GroupName === name);
}

function inGroup({ ItemId }: Entry, GroupName: string | null): Entry {
  return { ItemId, GroupName };
}

function inserted(entries: Entries, place: number, added: Entries): Entry[] {
  return [...entries.slice(0, place), ...added, ...entries.slice(place)];
}
