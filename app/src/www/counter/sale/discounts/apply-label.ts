import { priceAtPercentage } from '@model/transaction/line-amounts';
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

/** As `applyToLine`, for a label that comes by itself: its discount raises no price, though a bundle's may be lower. */
export function offerToLine(line: TransactionDetail, label: SurchargeDiscountChoice): void {
  if (label.Percentage > 0 || priceAtPercentage(line, label.Percentage) <= line.Price) applyToLine(line, label);
}

/** As `applyToSale`, for a label that comes by itself: it takes the place of no greater discount. */
export function offerToSale(sale: Transaction, label: SurchargeDiscountChoice): void {
  const base = sale.TotalCalculatedIncludingTaxBeforeSurchargeDiscount;
  const present = sale.SurchargeDiscountAmount + (base * sale.SurchargeDiscountPercentage) / 100;
  const offered = label.Amount + (base * label.Percentage) / 100;
  if (offered > 0 || offered <= present) applyToSale(sale, label);
}

/** A price that was changed by hand counts too. */
export function hasDiscount(holder: {
  SurchargeDiscountLabelId?: string | null;
  SurchargeDiscountPercentage: number;
  SurchargeDiscountAmount?: number;
}): boolean {
  return !!(holder.SurchargeDiscountLabelId || holder.SurchargeDiscountPercentage || holder.SurchargeDiscountAmount);
}
