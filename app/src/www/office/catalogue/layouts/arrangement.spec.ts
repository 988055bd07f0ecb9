/*
 * Checks the arrangement functions by writing layouts as short texts. Each case turns its text
 * into entries, applies one change and compares the result as text again, so order and groups are
 * checked together.
 */
import { describe, expect, it } from 'vitest';
import { type Entry, group, moveEntry, regroup, shiftGroup, ungroup } from './arrangement';

type Change = (entries: Entry[], pick: (ids: string) => Entry[]) => readonly Entry[];

/** "a bX" is item a outside any group, then item b in group X. */
function arranged(layout: string, change: Change): string {
  // The word "bX" gives item b in group X, while "a" leaves an empty rest, which becomes null for
  // no group.
  const entries = layout.split(' ').map((word) => ({ ItemId: word[0], GroupName: word.slice(1) || null }));
  // Picks the very objects of the list, since the functions compare entries by identity. The order
  // of the letters is the order of ticking: "da" gives d before a.
  const pick = (ids: string) => ids.split('').flatMap((id) => entries.filter(({ ItemId }) => ItemId === id));
  return change(entries, pick)
    .map(({ ItemId, GroupName }) => ItemId + (GroupName ?? ''))
    .join(' ');
}

describe('arranging a layout', () => {
  // Ungrouping a, b and c from "d aX bX cX e" shows why the order turns round. First a steps
  // behind c, giving "d bX cX a e", then b behind c, giving "d cX b a e", and c stays in place as
  // the last member.
  it.each<[string, string, Change, string]>([
    ['groups where the first-ticked item stood', 'a b c d', (all, pick) => group(all, pick('bd'), 'X'), 'a bX dX c'],
    ['groups in tick order', 'a b c d', (all, pick) => group(all, pick('da'), 'X'), 'b c dX aX'],
    ['joins the end of an existing group', 'a bX c d', (all, pick) => group(all, pick('da'), 'X'), 'bX dX aX c'],
    ['ungroups behind the other members', 'aX bX cX d', (all, pick) => ungroup(all, pick('ad')), 'bX cX a d'],
    ['reverses a group ungrouped from the top', 'd aX bX cX e', (all, pick) => ungroup(all, pick('abc')), 'd c b a e'],
    ['renames without moving', 'aX b cY', (all) => regroup(all, 'X', 'Y'), 'aY b cY'],
    ['moves a group past one entry', 'aX bX cY dY', (all) => shiftGroup(all, 'X', 1), 'cY aX bX dY'],
    ['keeps the first group from rising', 'aX bX c', (all) => shiftGroup(all, 'X', -1), 'aX bX c'],
    ['keeps the last group from sinking', 'a bX cX', (all) => shiftGroup(all, 'X', 1), 'a bX cX'],
    ['takes a dropped item into a group', 'a bX cX', (all) => moveEntry(all, 0, 1), 'bX aX cX'],
    ['takes a dropped member out', 'aX bX c', (all) => moveEntry(all, 0, 2), 'bX c a'],
    ['keeps the group at the top', 'a bX', (all) => moveEntry(all, 1, 0), 'bX a'],
  ])('%s', (_, before, change, after) => {
    expect(arranged(before, change)).toBe(after);
  });
});
