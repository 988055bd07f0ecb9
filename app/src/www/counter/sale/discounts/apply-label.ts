/*
 * Copies a chosen label's discount onto a whole sale or onto a single line, overwriting the values
 * that stood there.
 */
import type { SurchargeDiscountChoice } from '@model/transaction/offers';
import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';

export function applyToSale(sale: Transaction, label: SurchargeDiscountChoice): void {
  sale.SurchargeDiscountAmount = label.Amount;
  sale.SurchargeDiscountPercentage = label.Percentage;
  sale.SurchargeDiscountLabelId = label.SurchargeDiscountLabelId;
}

/**
 * A line takes the percentage and the label's id only; a fixed Amount is not carried over.
 */
export function applyToLine(line: TransactionDetail, label: SurchargeDiscountChoice): void {
  line.SurchargeDiscountPercentage = label.Percentage;
  line.SurchargeDiscountLabelId = label.SurchargeDiscountLabelId;
}
