import type { Category } from '../catalogue/category';
import { Entity } from '../entity';

/** The share of a payment, or of a whole transaction, that falls to one item category. */
export class PaymentCategory extends Entity {
  PaymentCategoryId?: string;
  PaymentId?: string;
  CategoryId?: string;
  Amount = 0;

  get Category(): Category | undefined {
    return this.services.stateProvider.Store?.Categories.find((category) => category.CategoryId === this.CategoryId);
  }
}
