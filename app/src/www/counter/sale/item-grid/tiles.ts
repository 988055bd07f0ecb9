import { ViewSize } from '@core/state/view-size';
import type { Item } from '@model/catalogue/item';

export type Display = 'grid' | 'list';

export const MAX_THUMBNAILS = 16;
const LIST_ROW_HEIGHT = 56;
const TINTS = 12;

export interface Tile {
  item: Item;
  /** On a group's tile, all the items of the group. */
  members?: readonly Item[];
}

/** An item tile for each entry outside a group, and a group tile wherever a run of one group begins. */
export function tilesOf(entries: readonly Item[]): Tile[] {
  const groups = Map.groupBy(entries, ({ layoutGroup }) => layoutGroup);
  return entries.flatMap((item, index) => {
    if (item.IsAddOn || item.Disable) return [];
    if (!item.layoutGroup) return { item };
    return entries[index - 1]?.layoutGroup === item.layoutGroup ? [] : { item, members: groups.get(item.layoutGroup) };
  });
}

export function inRows(tiles: readonly Tile[], columns: number): Tile[][] {
  const length = Math.ceil(tiles.length / columns);
  return Array.from({ length }, (_, row) => tiles.slice(row * columns, (row + 1) * columns));
}

const COLUMNS: Partial<Record<ViewSize, [plain: number, withHelp: number]>> = {
  [ViewSize.XL]: [6, 4],
  [ViewSize.LG]: [5, 3],
  [ViewSize.MD]: [4, 2],
};

export function columnsFor(size: ViewSize, shown: { help: boolean; sideNav: boolean }): number {
  const [plain, withHelp] = COLUMNS[size] ?? [3, 3];
  return (shown.help ? withHelp : plain) + (!shown.sideNav && size > ViewSize.MD ? 2 : 0);
}

const THUMBNAIL_GRIDS = [
  { upTo: 0, columns: 2, ratio: '2:1' },
  { upTo: 1, columns: 1, ratio: '1:1' },
  { upTo: 2, columns: 2, ratio: '1:2' },
  { upTo: 4, columns: 2, ratio: '2:1' },
  { upTo: 6, columns: 3, ratio: '1.5:1' },
  { upTo: 9, columns: 3, ratio: '2:1' },
  { upTo: 12, columns: 4, ratio: '1.5:1' },
];

const thumbnailGrid = (count: number) =>
  THUMBNAIL_GRIDS.find(({ upTo }) => count <= upTo) ?? { columns: 4, ratio: '2:1' };

export const getCols = (count: number): number => thumbnailGrid(count).columns;

/** A thumbnail's width to its height. */
export const getRowHeight = (count: number): string => thumbnailGrid(count).ratio;

/** The position of the section that a list scrolled this far begins with; each has a heading row. */
export function sectionAt(scrollTop: number, sectionSizes: readonly number[]): number | undefined {
  const rows = Math.ceil(scrollTop / LIST_ROW_HEIGHT);
  let sum = 0;
  const index = sectionSizes.findIndex((size) => (sum += size + 1) > rows);
  return index < 0 ? undefined : index;
}

/** Degrees from the theme's hue. A name keeps its tint, so that staff can find a tile by its colour. */
export function tintOf(name: string): number {
  const hash = [...name].reduce((sum, letter) => (sum * 31 + letter.charCodeAt(0)) % 9973, 0);
  return (hash % TINTS) * (360 / TINTS);
}

/** "Sh" for Shirt, "WF" for Wash and fold. */
export function monogramOf(name: string): string {
  const words = (name.match(/[\p{L}\p{N}]+/gu) ?? []).map((word) => [...word]);
  const [first = [], ...others] = words;
  return (first[0]?.toUpperCase() ?? '') + (others.at(-1)?.[0]?.toUpperCase() ?? first[1] ?? '');
}

export function pictureOf(item: Item): string | undefined {
  const data = item.Image?.ImageData;
  return data ? `data:image/png;base64,${data}` : undefined;
}
