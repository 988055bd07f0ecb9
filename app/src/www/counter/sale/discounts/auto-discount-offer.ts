import type { DiscountRuleContext } from '@model/discounts/discount-refusals';
import { DiscountRules } from '@model/discounts/discount-rules';
import type { SurchargeDiscountLabel } from '@model/discounts/surcharge-discount-label';
import { isAgreed, isForNewGoods, mayCome } from '@model/transaction/agreed-prices';
import { carries, hasDiscount, hasOwnDiscount, offerBy } from '@model/transaction/offers';
import type { Transaction } from '@model/transaction/transaction';

export interface AutoDiscountOffer {
  transactionCandidates: SurchargeDiscountLabel[];
  itemCandidates: SurchargeDiscountLabel[];
  hasCurrentTransactionDiscount: boolean;
  hasCurrentItemDiscounts: boolean;
  /** Candidates compete with each other or with what is on the sale, so the cashier decides. */
  needsChoice: boolean;
}

/** The lines that a label may go to, and that do not carry it yet. */
export function linesToChange(sale: Transaction, label: SurchargeDiscountLabel, context: DiscountRuleContext) {
  return sale.TransactionDetails.filter(
    (line) =>
      !isAgreed(sale, line) &&
      !carries(label.SurchargeDiscountLabelId, line) &&
      mayCome(label, sale, line) &&
      !DiscountRules.evaluate(label, { ...context, transactionDetail: line }),
  );
}

/** Which of the labels that apply by themselves the sale qualifies for, and does not carry yet. */
export function autoDiscountOffer(
  sale: Transaction,
  labels: readonly SurchargeDiscountLabel[],
  context: DiscountRuleContext,
): AutoDiscountOffer {
  const automatic = labels.filter(({ RulesObj }) => RulesObj.Enabled && RulesObj.AutoApply);
  const transactionCandidates = automatic.filter(
    (label) =>
      label.EntireTransaction &&
      !isForNewGoods(label, sale) &&
      !carries(label.SurchargeDiscountLabelId, sale) &&
      !DiscountRules.evaluate(label, context),
  );
  const hasCurrentTransactionDiscount = hasDiscount(sale);
  const isShared = (label: SurchargeDiscountLabel) =>
    label.EntireTransaction && !hasCurrentTransactionDiscount && isForNewGoods(label, sale);
  const itemCandidates = automatic.filter(
    (label) => !label.Amount && (label.SingleItem || isShared(label)) && linesToChange(sale, label, context).length,
  );

  const saleConflict = transactionCandidates.length > (hasCurrentTransactionDiscount ? 0 : 1);
  // A share of a discount on the whole sale comes on top of one on the line, as on any other sale.
  const competes = (label: SurchargeDiscountLabel) =>
    linesToChange(sale, label, context).some((line) =>
      label.SingleItem ? hasOwnDiscount(line) : offerBy('customer', line)?.isShare,
    );
  const itemConflict = itemCandidates.length > 1 || itemCandidates.some(competes);
  return {
    transactionCandidates,
    itemCandidates,
    hasCurrentTransactionDiscount,
    hasCurrentItemDiscounts: sale.TransactionDetails.some(hasDiscount),
    needsChoice: saleConflict || itemConflict,
  };
}
