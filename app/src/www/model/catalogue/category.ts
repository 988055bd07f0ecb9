import { Entity } from '../entity';

export class Category extends Entity {
  override Controller = 'Categories';
  declare CategoryId: string;
  declare Name: string;
  StoreId?: string;
  /** Stands before the order numbers of the category's lines. */
  Prefix?: string;
  /** The category's lines are numbered in a sequence of their own. */
  SeparateSequence?: boolean;
}

/** The last order number used in one sequence, as the store database keeps it. */
export class CategoryStore {
  /** `EmptyGuid` for the shared sequence. */
  declare CategoryId: string;
  declare MaxId: number;
}
