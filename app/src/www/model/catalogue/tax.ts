import { Entity } from '../entity';
import { taxOn } from '../transaction/line-amounts';

export class Tax extends Entity {
  override Controller = 'Taxes';
  declare TaxId: string;
  declare Name: string;
  StoreId?: string;
  /** Per cent. */
  declare Rate: number;
  IsInclusive = false;

  /** The tax contained in the amount, or for an exclusive tax the tax on top of it. Unrounded. */
  calculateTax(amount: number): number {
    return taxOn(amount, this);
  }
}
