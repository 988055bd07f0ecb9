import { Entity } from '../entity';
import type { Attribute } from './attribute';

export interface AttributeValue {
  AttributeId?: string;
  Value?: string;
}

/** An item's value for one attribute. */
export class ItemAttribute extends Entity {
  declare AttributeId: string;
  Value = '';

  get NumberValue(): number {
    return Number(this.Value);
  }

  get Attribute(): Attribute | undefined {
    return this.GetAttribute();
  }

  GetAttribute(): Attribute | undefined {
    return this.services.stateProvider.Store?.Attributes.find(({ AttributeId }) => AttributeId === this.AttributeId);
  }
}

/** A variant's values in its parent's order, empty where it has none. */
export function inParentOrder(own: readonly AttributeValue[], parents: readonly AttributeValue[]): AttributeValue[] {
  return parents.map(({ AttributeId }) => ({
    AttributeId,
    Value: own.find((value) => value.AttributeId === AttributeId)?.Value ?? '',
  }));
}
