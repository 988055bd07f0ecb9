import { Entity } from '../entity';
import { parseList } from '../json-twins';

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

  protected override rebuild(source: Partial<PriceBook>): void {
    this.copyFrom(source);
    // A stored list may hold empty entries, which price nothing.
    if (source.Items) this.PriceBookItems = parseList<PriceBookItem | null>(source.Items).filter((entry) => !!entry);
  }
}
