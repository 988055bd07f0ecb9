import { Entity } from '../entity';

/** One unit of a line handed back to the customer; `Id` is the unit's number. */
export class Collection extends Entity {
  override Controller = 'Collections';
  CollectionId?: string;
  UserId?: string;
  Notes?: string;
  /** Set by the back-end. */
  DateTimeCollected?: string;
}
