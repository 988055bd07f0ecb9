import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Transaction } from '@model/transaction/transaction';
import { firstValueFrom } from 'rxjs';
import { saveLocally } from '../current-sale';
import { applyToLine, applyToSale } from './apply-label';
import { type AutoDiscountChoice, AutoDiscountChooser } from './auto-discount-chooser';
import { autoDiscountOffer, type AutoDiscountOffer, eligibleLines } from './auto-discount-offer';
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
    // A refund pays back what was charged.
    if (!sale?.TransactionDetails.length || sale.returnedSale) return;
    try {
      const offer = autoDiscountOffer(sale, this.#discounts.labels(), this.#discounts.ruleContext());
      const choice = offer.needsChoice
        ? await this.#ask(offer)
        : { transactionLabel: offer.transactionCandidates.at(0), itemLabel: offer.itemCandidates.at(0) };
      if (choice?.transactionLabel || choice?.itemLabel) this.#apply(sale, choice);
    } catch (error) {
      this.#log.handleError(error);
    }
  }

  #ask(offer: AutoDiscountOffer): Promise<AutoDiscountChoice | undefined> {
    const dialog = this.#dialogs.openNarrowVarHeight<AutoDiscountChooser, AutoDiscountChoice>(AutoDiscountChooser, {
      data: offer,
    });
    return firstValueFrom(dialog.afterClosed());
  }

  #apply(sale: Transaction, { transactionLabel, itemLabel }: AutoDiscountChoice): void {
    if (transactionLabel) applyToSale(sale, transactionLabel);
    if (itemLabel) {
      for (const line of eligibleLines(sale, itemLabel, this.#discounts.ruleContext())) {
        // A line that has the label already keeps its price.
        if (line.SurchargeDiscountLabelId !== itemLabel.SurchargeDiscountLabelId) applyToLine(line, itemLabel);
      }
    }
    saveLocally(sale);
  }
}
