import { Entity } from '../entity';
import { parseList } from '../json-twins';
import { findItem } from './list-index';
import { MeasureUnit } from './measure-unit';

export interface PriceBookItem {
  ItemId: string;
  ParentItemId?: string | null;
  Price: number;
  /** Minutes. */
  Duration?: number;
}

export class PriceBook extends Entity {
  override Controller = 'PriceBooks';
  declare PriceBookId: string;
  declare Name: string;
  CompanyId?: string;
  /** The entries' durations apply as well as their prices. */
  UseDurations?: boolean;
  Items = '';
  PriceBookItems: PriceBookItem[] = [];

  override get listKeys() {
    return { Items: 'ItemId' };
  }

  protected override rebuild(source: Partial<PriceBook>): void {
    this.copyFrom(source);
    // A stored list may hold empty entries, which price nothing.
    if (source.Items) this.PriceBookItems = parseList<PriceBookItem | null>(source.Items).filter((entry) => !!entry);
  }
}

/** What a sale under the price book charges for an item, and how long its work takes. */
export interface BookTerms {
  price: number;
  minutes?: number;
}

/** Undefined for an item that the price book leaves at its own price. What is sold by time takes the time that is sold. */
export function termsIn(
  book: PriceBook | null | undefined,
  { ItemId, SoldBy }: { ItemId?: string; SoldBy?: MeasureUnit },
): BookTerms | undefined {
  const entry = findItem(book?.PriceBookItems, ItemId);
  const hasDuration = book?.UseDurations && SoldBy !== MeasureUnit.Time;
  return entry && { price: entry.Price, minutes: (hasDuration && entry.Duration) || undefined };
}
