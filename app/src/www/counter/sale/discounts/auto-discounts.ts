import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { type DiscountRuleContext, isPerCustomer } from '@model/discounts/discount-refusals';
import { DiscountRules } from '@model/discounts/discount-rules';
import type { SurchargeDiscountLabel } from '@model/discounts/surcharge-discount-label';
import { isOfReturnedSale } from '@model/transaction/add-line';
import { hasAgreedLine, isAgreed, isFee } from '@model/transaction/agreed-prices';
import { type Offer, offerBy, setOffer } from '@model/transaction/offers';
import type { Transaction } from '@model/transaction/transaction';
import { firstValueFrom } from 'rxjs';
import { saveLocally } from '../current-sale';
import { type AutoDiscountChoice, AutoDiscountChooser } from './auto-discount-chooser';
import { autoDiscountOffer, type AutoDiscountOffer, linesToChange } from './auto-discount-offer';
import { RegisterDiscounts } from './register-discounts';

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
    const open = sale.TransactionDetails.filter((line) => !isAgreed(sale, line));
    const given = [...(hasAgreedLine(sale) ? [] : [sale]), ...open].flatMap((holder) => {
      const offer = offerBy('rule', holder);
      return offer ? { holder, offer } : [];
    });
    for (const { holder } of given) setOffer(holder, 'rule');

    const { Id, CustomerId, TransactionDateTime, wasMadeAt } = sale;
    // What is taken in exchange is judged without the goods that come back, and no sale by the fees of its payments.
    const TransactionDetails = sale.TransactionDetails.filter(
      (line) => !isOfReturnedSale(sale, line) && !isFee(sale, line),
    ).map(({ PriceXQuantityXAmount, Item }) => ({ PriceXQuantityXAmount, Item }));
    const judged = { Id, CustomerId, TransactionDateTime, wasMadeAt, TransactionDetails };
    const context = { ...this.#discounts.ruleContext(), transaction: judged };

    const labels = this.#discounts.labels();
    for (const { holder, offer } of given) {
      const label = labels.find((each) => each.SurchargeDiscountLabelId === offer.SurchargeDiscountLabelId);
      const transactionDetail = open.find((line) => line === holder);
      const isRefused = label && DiscountRules.evaluate(label, { ...context, isGiven: true, transactionDetail });
      if (!isRefused) setOffer(holder, 'rule', offer);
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
    if (transactionLabel) setOffer(sale, 'rule', offerOf(transactionLabel));
    if (itemLabel) {
      const offer = { ...offerOf(itemLabel), isShare: !itemLabel.SingleItem };
      for (const line of linesToChange(sale, itemLabel, context)) setOffer(line, 'rule', offer);
    }
    saveLocally(sale);
  }
}

function offerOf(label: SurchargeDiscountLabel): Omit<Offer, 'by'> {
  const { Amount, Percentage, SurchargeDiscountLabelId, RulesObj } = label;
  return { Amount, Percentage, SurchargeDiscountLabelId, isPerCustomer: isPerCustomer(RulesObj) };
}
