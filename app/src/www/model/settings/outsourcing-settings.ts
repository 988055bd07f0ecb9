import { Entity } from '../entity';

/** The stores to which a register may hand work. */
export class OutsourcingSettings extends Entity {
  override Controller = 'OutsourcingSettings';
  StoreIds: string[] = [];
  DefaultStoreId?: string | null;
}
