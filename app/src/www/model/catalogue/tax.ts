import { Entity } from '../entity';

export class Tax extends Entity {
  override Controller = 'Taxes';
  declare TaxId: string;
  declare Name: string;
  StoreId?: string;
  /** Per cent. */
  declare Rate: number;
  declare IsInclusive: boolean;

  /** The tax contained in the amount, or for an exclusive tax the tax on top of it. Unrounded. */
  calculateTax(amount: number): number {
    return (amount * this.Rate) / (this.IsInclusive ? 100 + this.Rate : 100);
  }
}
