import type { DiscountRuleContext } from '@model/discounts/discount-refusals';
import { DiscountRules } from '@model/discounts/discount-rules';
import type { SurchargeDiscountLabel } from '@model/discounts/surcharge-discount-label';
import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { hasAgreedLine, isAgreed } from '../pricing/agreed-prices';
import { hasDiscount } from './apply-label';
import { hasOwnDiscount } from './offer-label';

export interface AutoDiscountOffer {
  transactionCandidates: SurchargeDiscountLabel[];
  itemCandidates: SurchargeDiscountLabel[];
  hasCurrentTransactionDiscount: boolean;
  hasCurrentItemDiscounts: boolean;
  /** Candidates compete with each other or with what is on the sale, so the cashier decides. */
  needsChoice: boolean;
}

export function eligibleLines(sale: Transaction, label: SurchargeDiscountLabel, context: DiscountRuleContext) {
  return sale.TransactionDetails.filter(
    (line) => !isAgreed(sale, line) && !DiscountRules.evaluate(label, { ...context, transactionDetail: line }),
  );
}

/** Which of the labels that apply by themselves the sale qualifies for, and does not carry yet. */
export function autoDiscountOffer(
  sale: Transaction,
  labels: readonly SurchargeDiscountLabel[],
  context: DiscountRuleContext,
): AutoDiscountOffer {
  const automatic = labels.filter(({ RulesObj }) => RulesObj.Enabled && RulesObj.AutoApply);
  const lacks = (target: Transaction | TransactionDetail, label: SurchargeDiscountLabel) =>
    target.SurchargeDiscountLabelId !== label.SurchargeDiscountLabelId;
  const linesToChange = (label: SurchargeDiscountLabel) =>
    eligibleLines(sale, label, context).filter((line) => lacks(line, label));

  const transactionCandidates = (hasAgreedLine(sale) ? [] : automatic).filter(
    (label) => label.EntireTransaction && lacks(sale, label) && !DiscountRules.evaluate(label, context),
  );
  // On a return, a promotion of whole sales goes to the goods that are taken in exchange.
  const isForItems = (label: SurchargeDiscountLabel) =>
    !label.Amount && (label.SingleItem || (!!sale.returnedSale && label.EntireTransaction));
  const itemCandidates = automatic.filter((label) => isForItems(label) && linesToChange(label).length);

  const hasCurrentTransactionDiscount = hasDiscount(sale);
  const saleConflict = transactionCandidates.length > (hasCurrentTransactionDiscount ? 0 : 1);
  const competes = (label: SurchargeDiscountLabel) =>
    linesToChange(label).some(label.SingleItem ? hasOwnDiscount : hasDiscount);
  const itemConflict = itemCandidates.length > 1 || itemCandidates.some(competes);
  return {
    transactionCandidates,
    itemCandidates,
    hasCurrentTransactionDiscount,
    hasCurrentItemDiscounts: sale.TransactionDetails.some(hasDiscount),
    needsChoice: saleConflict || itemConflict,
  };
}
