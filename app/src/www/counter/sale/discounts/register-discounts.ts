/*
 * Turns the label ids of the current register into the store's labels, and gathers what
 * DiscountRules needs to judge one of them. Nothing is kept between calls: labels and context are
 * read from the state anew, so a change of register, sale or connection counts from the next call.
 * The context also carries callbacks, which look things up when a rule calls them.
 */
import { inject, Injectable } from '@angular/core';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { StateProvider } from '@core/state/state-provider';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import type { DiscountRuleContext } from '@model/discounts/discount-refusals';
import { DiscountRules } from '@model/discounts/discount-rules';
import type { SurchargeDiscountLabel } from '@model/discounts/surcharge-discount-label';
import { isOfReturnedSale } from '@model/transaction/add-line';
import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';

const MOST_LABELS_WITHOUT_SEARCH = 7;

/** The surcharges and discounts that the register offers, and what their rules are judged by. */
@Injectable({ providedIn: 'root' })
export class RegisterDiscounts {
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #state = inject(StateProvider);
  readonly #utilities = inject(UtilitiesProvider);

  /** In the register's order. */
  labels(): SurchargeDiscountLabel[] {
    const labels = this.#state.Store?.SurchargeDiscountLabels ?? [];
    const ids = this.#state.currentRegister?.RegisterDiscounturchargeLabels ?? [];
    // An id without a label in the store drops out, since the empty array flattens to nothing. Ids
    // 3, 1, 9 with labels 1, 2, 3 give labels 3, 1.
    return ids.flatMap((id) => labels.find((label) => label.SurchargeDiscountLabelId === id) ?? []);
  }

  needSearch(): boolean {
    // Seven labels still do without a search, eight bring it.
    return this.labels().length > MOST_LABELS_WITHOUT_SEARCH;
  }

  /** Why the label may not go on the line or, without one, on the whole sale. */
  ruleReason(label: SurchargeDiscountLabel, transactionDetail?: TransactionDetail): string | null {
    return DiscountRules.evaluate(label, { ...this.ruleContext(), transactionDetail });
  }

  ruleContext(): DiscountRuleContext {
    return {
      transaction: this.#state.currentTransaction,
      online: this.#connection.IsOnline,
      usage: this.#state.customerDiscountUsage,
      isOwnUse: (labelId) => this.#isOwnUse(labelId),
      categoryName: (id) => this.#state.Store?.Categories.find(({ CategoryId }) => CategoryId === id)?.Name,
      formatAmount: (amount) => this.#utilities.formatCurrency(amount, true),
    };
  }

  /** As the order was opened, or as its lines come back. */
  #isOwnUse(labelId: string): boolean {
    const { currentTransaction: sale, editAction } = this.#state;
    if (!sale) return false;
    const isCarriedBack = ({ SurchargeDiscountLabelId: id }: Transaction | TransactionDetail) => id === labelId;
    // The sale's own label counts here besides those of the lines that belong to the returned
    // sale. Lines added since are left out.
    if (sale.returnedSale)
      return [sale, ...sale.TransactionDetails.filter((line) => isOfReturnedSale(sale, line))].some(isCarriedBack);
    // Label and customer must both occur in the same entry, so one that was noted for another
    // customer does not count.
    const isOfCustomer = (goods: string) => [labelId, sale.CustomerId ?? ''].every((id) => goods.includes(id));
    return !!editAction && !!sale.knownGoods?.some(isOfCustomer);
  }
}
