import { Entity } from '../entity';

/** A property by which variants differ, such as colour. */
export class Attribute extends Entity {
  override Controller = 'Attributes';
  declare AttributeId: string;
  declare Name: string;
  StoreId?: string;
  DefaultValue?: string;
}
