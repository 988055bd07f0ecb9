/*
 * Checks the pure layout and numbering helpers on small hand-made entries, without Angular. The
 * entries and lines hold just the fields that the helpers read, hence the cast.
 */
import { ViewSize } from '@core/state/view-size';
import type { Item } from '@model/catalogue/item';
import { describe, expect, it } from 'vitest';
import { highestGroupId, remapGroupIds } from './group-numbers';
import { columnsFor, monogramOf, sectionAt, tilesOf } from './tiles';

const entry = (Name: string, layoutGroup = '', fields: Partial<Item> = {}) =>
  ({ Name, layoutGroup, ...fields }) as Item;
const linesIn = (groups: number[]) => groups.map((GroupId) => ({ GroupId }));

describe('tiles', () => {
  it('gives each run of a group a tile with the whole group, and none to add-ons and disabled items', () => {
    // C ends the first run of g, so D begins a second one. Both tiles still list A, B and D.
    const tiles = tilesOf([
      entry('A', 'g'),
      entry('B', 'g'),
      entry('C'),
      entry('D', 'g'),
      entry('E', '', { IsAddOn: true }),
      entry('F', 'h', { Disable: true }),
      entry('G', 'h'),
    ]);
    expect(tiles.map(({ item, members }) => [item.Name, members?.map(({ Name }) => Name).join('')])).toEqual([
      ['A', 'ABD'],
      ['C', undefined],
      ['D', 'ABD'],
    ]);
  });

  it.each([
    [ViewSize.XL, true, false, 6],
    [ViewSize.LG, false, true, 5],
    [ViewSize.MD, false, false, 4],
    [ViewSize.XS, true, false, 3],
  ])('view size %i, help %s, navigation %s: %i columns', (size, help, sideNav, columns) => {
    expect(columnsFor(size, { help, sideNav })).toBe(columns);
  });

  it('finds the section that a list is scrolled to', () => {
    // Rows are 56 high and the first section has 11 with its heading. 560 is 10 rows, still in the
    // first; 561 rounds up to 11, which is in the second; 5000 is past all 17.
    expect([0, 560, 561, 5000].map((top) => sectionAt(top, [10, 5]))).toEqual([0, 0, 1, undefined]);
  });

  it('makes initials of any name', () => {
    expect(['Shirt', 'Wash & fold', 'x', '***'].map(monogramOf)).toEqual(['Sh', 'WF', 'X', '']);
  });
});

describe('group numbers', () => {
  it.each([
    [
      [2, 2, 5, 0],
      [6, 6, 7, 0],
    ],
    [
      [1, 1, 2],
      [5, 5, 6],
    ],
  ])('renumbers %j above 4 as %j', (stored, renumbered) => {
    expect(remapGroupIds(linesIn(stored), 4)).toEqual(linesIn(renumbered));
  });

  it('counts the groups of a loaded sale whose counter is behind', () => {
    expect(highestGroupId({ LastGroupId: 1, TransactionDetails: linesIn([0, 7]) })).toBe(7);
  });
});
