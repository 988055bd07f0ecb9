import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';

/** A label of the store, or a value entered by hand, which has no id. Negative for a discount. */
export interface SurchargeDiscountChoice {
  Amount: number;
  Percentage: number;
  SurchargeDiscountLabelId: string | null;
}

export function applyToSale(sale: Transaction, label: SurchargeDiscountChoice): void {
  sale.SurchargeDiscountAmount = label.Amount;
  sale.SurchargeDiscountPercentage = label.Percentage;
  sale.SurchargeDiscountLabelId = label.SurchargeDiscountLabelId;
}

export function applyToLine(line: TransactionDetail, label: SurchargeDiscountChoice): void {
  line.SurchargeDiscountPercentage = label.Percentage;
  line.SurchargeDiscountLabelId = label.SurchargeDiscountLabelId;
}

/** A price that was changed by hand counts too. */
export function hasDiscount(holder: {
  SurchargeDiscountLabelId?: string | null;
  SurchargeDiscountPercentage: number;
  SurchargeDiscountAmount?: number;
}): boolean {
  return !!(holder.SurchargeDiscountLabelId || holder.SurchargeDiscountPercentage || holder.SurchargeDiscountAmount);
}
