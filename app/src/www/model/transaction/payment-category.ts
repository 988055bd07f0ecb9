import { ModelBase } from '@core/storage/model-base';
import type { Category } from '../catalogue/category';
import type { ModelServices } from '../model-services';

/** The share of a payment, or of a whole transaction, that falls to one item category. */
export class PaymentCategory extends ModelBase {
  readonly #services: ModelServices;
  PaymentCategoryId?: string;
  PaymentId?: string;
  CategoryId?: string;
  Amount = 0;

  constructor(services: ModelServices) {
    super(services);
    this.#services = services;
  }

  get Category(): Category | undefined {
    return this.#services.stateProvider.Store?.Categories.find((category) => category.CategoryId === this.CategoryId);
  }

  updateFrom(source: object): void {
    this.copyFrom(source);
  }
}
