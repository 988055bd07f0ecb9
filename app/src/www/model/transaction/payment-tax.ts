import { newGuid } from '@core/utilities/guid';
import type { Tax } from '../catalogue/tax';
import { Entity, filled } from '../entity';
import { taxOn } from './line-amounts';

/** The share of a payment, or of a whole transaction, that is one tax. */
export class PaymentTax extends Entity {
  PaymentTaxId?: string = newGuid();
  PaymentId?: string;
  TaxId?: string;
  Rate = 0;
  IsInclusive?: boolean;
  Amount = 0;

  get Tax(): Tax {
    const { modelFactory, stateProvider } = this.services;
    const storeTax = stateProvider.Store?.Taxes.find((tax) => tax.TaxId === this.TaxId);
    return filled(modelFactory.createTax(), storeTax);
  }

  calculateTax(amount: number): number {
    return taxOn(amount, { Rate: this.Rate, IsInclusive: this.IsInclusive });
  }
}
