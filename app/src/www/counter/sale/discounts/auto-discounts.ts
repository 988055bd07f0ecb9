import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { getUnique } from '@core/utilities/lists';
import type { DiscountRuleContext } from '@model/discounts/discount-refusals';
import { DiscountRules } from '@model/discounts/discount-rules';
import type { SurchargeDiscountLabel } from '@model/discounts/surcharge-discount-label';
import { priceAtPercentage } from '@model/transaction/line-amounts';
import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { firstValueFrom } from 'rxjs';
import { saveLocally } from '../current-sale';
import { hasAgreedLine, isAgreed, isSettled } from '../pricing/agreed-prices';
import { applyToLine, applyToSale, offerToLine } from './apply-label';
import { type AutoDiscountChoice, AutoDiscountChooser } from './auto-discount-chooser';
import { autoDiscountOffer, type AutoDiscountOffer, eligibleLines } from './auto-discount-offer';
import { RegisterDiscounts } from './register-discounts';

const NO_LABEL = { Amount: 0, Percentage: 0, SurchargeDiscountLabelId: null };

/** The step between Pay and the pay page: applies the register's automatic labels, asking only on a conflict. */
@Injectable({ providedIn: 'root' })
export class AutoDiscounts {
  readonly #dialogs = inject(DialogProvider);
  readonly #discounts = inject(RegisterDiscounts);
  readonly #log = inject(LogProvider);
  readonly #state = inject(StateProvider);

  /** Never fails: a discount must not keep a sale from being paid. */
  async applyAutoDiscounts(): Promise<void> {
    const sale = this.#state.currentTransaction;
    if (!sale?.TransactionDetails.length) return;
    try {
      const context = this.#judgeAgain(sale);
      const offer = autoDiscountOffer(sale, this.#discounts.labels(), context);
      const choice = offer.needsChoice
        ? await this.#ask(offer)
        : { transactionLabel: offer.transactionCandidates.at(0), itemLabel: offer.itemCandidates.at(0) };
      if (choice?.transactionLabel || choice?.itemLabel) this.#apply(sale, choice, context);
    } catch (error) {
      this.#log.handleError(error);
    }
  }

  /**
   * Takes off what was given by rule and no longer qualifies. What a person gave stays.
   * @returns what the rules are to judge: the sale at its prices before any was applied, since a discounted line lowers
   * the total that a rule may ask for
   */
  #judgeAgain(sale: Transaction): DiscountRuleContext {
    const given = this.#discounts
      .labels()
      .filter(({ SurchargeDiscountLabelId: id }) => sale.labelsGivenByRule?.includes(id));
    const bears = (target: Transaction | TransactionDetail, label: SurchargeDiscountLabel) =>
      target.SurchargeDiscountLabelId === label.SurchargeDiscountLabelId;
    const discounted = given.flatMap((label) =>
      sale.TransactionDetails.filter(
        (line) =>
          !isAgreed(sale, line) && bears(line, label) && line.Price === priceAtPercentage(line, label.Percentage),
      ).map((line) => ({ line, label })),
    );

    for (const { line } of discounted) applyToLine(line, NO_LABEL);
    const { Id, CustomerId } = sale;
    // What is taken in exchange is judged without the goods that come back.
    const TransactionDetails = sale.TransactionDetails.filter(
      (line) => !sale.returnedSale || !isSettled(sale, line),
    ).map(({ PriceXQuantityXAmount, Item }) => ({ PriceXQuantityXAmount, Item }));
    const context = { ...this.#discounts.ruleContext(), transaction: { Id, CustomerId, TransactionDetails } };

    const qualifies = (label: SurchargeDiscountLabel, transactionDetail?: TransactionDetail) =>
      !DiscountRules.evaluate(label, { ...context, isGiven: true, transactionDetail });
    for (const { line, label } of discounted) if (qualifies(label, line)) applyToLine(line, label);
    if (!hasAgreedLine(sale) && given.some((label) => bears(sale, label) && !qualifies(label))) {
      applyToSale(sale, NO_LABEL);
    }
    if (given.length) saveLocally(sale);
    return context;
  }

  #ask(offer: AutoDiscountOffer): Promise<AutoDiscountChoice | undefined> {
    const dialog = this.#dialogs.openNarrowVarHeight<AutoDiscountChooser, AutoDiscountChoice>(AutoDiscountChooser, {
      data: offer,
    });
    return firstValueFrom(dialog.afterClosed());
  }

  #apply(sale: Transaction, { transactionLabel, itemLabel }: AutoDiscountChoice, context: DiscountRuleContext): void {
    const ids = [transactionLabel, itemLabel].flatMap((label) => label?.SurchargeDiscountLabelId ?? []);
    // A label that is on a part of the sale already was given there by a person, and is not the till's to take back.
    const own = ids.filter(
      (id) => ![sale, ...sale.TransactionDetails].some((has) => has.SurchargeDiscountLabelId === id),
    );
    if (transactionLabel) applyToSale(sale, transactionLabel);
    if (itemLabel) {
      for (const line of eligibleLines(sale, itemLabel, context)) {
        // A line that has the label already keeps its price.
        if (line.SurchargeDiscountLabelId !== itemLabel.SurchargeDiscountLabelId) offerToLine(line, itemLabel);
      }
    }
    sale.labelsGivenByRule = getUnique([...(sale.labelsGivenByRule ?? []), ...own]);
    saveLocally(sale);
  }
}
