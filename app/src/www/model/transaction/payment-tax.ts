import { ModelBase } from '@core/storage/model-base';
import { newGuid } from '@core/utilities/guid';
import type { Tax } from '../catalogue/tax';
import type { ModelServices } from '../model-services';
import { taxOn } from './line-amounts';
import { filled } from './rebuild';

/** The share of a payment, or of a whole transaction, that is one tax. */
export class PaymentTax extends ModelBase {
  readonly #services: ModelServices;
  PaymentTaxId?: string = newGuid();
  PaymentId?: string;
  TaxId?: string;
  Rate = 0;
  IsInclusive?: boolean;
  Amount = 0;

  constructor(services: ModelServices) {
    super(services);
    this.#services = services;
  }

  get Tax(): Tax {
    const { modelFactory, stateProvider } = this.#services;
    const storeTax = stateProvider.Store?.Taxes.find((tax) => tax.TaxId === this.TaxId);
    return filled(modelFactory.createTax(), storeTax);
  }

  calculateTax(amount: number): number {
    return taxOn(amount, { Rate: this.Rate, IsInclusive: this.IsInclusive });
  }

  updateFrom(source: object): void {
    this.copyFrom(source);
  }
}
