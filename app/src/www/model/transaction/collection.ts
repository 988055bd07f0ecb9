import { ModelBase } from '@core/storage/model-base';

/** One unit of a line handed back to the customer; `Id` is the unit's number. */
export class Collection extends ModelBase {
  override Controller = 'Collections';
  CollectionId?: string;
  UserId?: string;
  Notes?: string;
  /** Set by the back-end. */
  DateTimeCollected?: string;

  updateFrom(source: object): void {
    this.copyFrom(source);
  }
}
