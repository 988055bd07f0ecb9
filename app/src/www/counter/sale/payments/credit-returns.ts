import { inject, Injectable } from '@angular/core';
import { InterruptedWork } from '@core/dialogs/interrupted-work';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import { LedgerNotes } from '@model/transaction/ledger';
import type { Payment } from '@model/transaction/payment';
import type { Transaction } from '@model/transaction/transaction';
import { SpendableBalances } from '@www/payments/gate/spendable-balances';
import { saveLocally } from '../current-sale';

/** Gives back the in-store credit of saved payments that an edit took off the sale. */
@Injectable({ providedIn: 'root' })
export class CreditReturns {
  readonly #balances = inject(SpendableBalances);
  readonly #interrupted = inject(InterruptedWork);
  readonly #toasts = inject(ToastProvider);
  readonly #utilities = inject(UtilitiesProvider);

  async returnAll(sale: Transaction): Promise<void> {
    if (!sale.RemovedInStoreCredits.length) return;
    await this.giveBack(sale);
    saveLocally(sale);
  }

  /** Leaves the sale's copy on the device alone, and a warning behind if the window dies halfway. */
  async giveBack(sale: Transaction): Promise<void> {
    let credit = 0;
    for (const payment of [...sale.RemovedInStoreCredits]) {
      const money = this.#utilities.formatCurrency(payment.Amount, true);
      const text = `The window closed while ${money} of in-store credit from ${sale.TransactionIds} was being returned to ${sale.Customer?.DisplayName}. Please check the customer's credit, and add it manually if it is missing.`;
      const warning = { title: 'Credit return interrupted', text };
      if (!(await this.#interrupted.during(warning, () => this.#returnCredit(sale, payment)))) continue;
      sale.RemovedInStoreCredits = sale.RemovedInStoreCredits.filter(({ Id }) => Id !== payment.Id);
      credit += payment.Amount;
    }
    // What a payment had given to the customer may be spent by now.
    void this.#balances.check({ contactId: sale.Customer?.ContactId, credit, points: 0 }, sale);
  }

  async #returnCredit(
    { Customer: customer, TransactionId }: Transaction,
    { Amount, TenderId }: Payment,
  ): Promise<boolean> {
    if (!customer || !Amount) return false;
    // Two tills can delete the same payment. The second return is then a repeat of the first.
    const credit = { InStoreCreditId: TenderId, Amount, Notes: LedgerNotes.RETURNED_PAYMENT, TransactionId };
    if (await this.#balances.give(customer, credit)) return true;
    const money = this.#utilities.formatCurrency(Amount, true);
    this.#toasts.toastError(`Could not return ${money} of in-store credit. Please add it manually to the customer.`);
    return false;
  }
}
