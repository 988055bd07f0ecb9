/*
 * Leads a store credit from the dialog to the customer's balance. The payment guard and the
 * presence of a customer are checked before the dialog opens; the entry then goes to
 * SpendableBalances, and the sale's local copy is written around that call. After a success the
 * follow-up actions run, after a refusal a toast tells of it.
 */
import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import type { Contact } from '@model/contact/contact';
import type { Transaction } from '@model/transaction/transaction';
import { ActionsProvider } from '@www/messaging/actions/actions-provider';
import { SpendableBalances } from '@www/payments/gate/spendable-balances';
import { firstValueFrom } from 'rxjs';
import { saveLocally } from '../current-sale';
import { SaleChangeGuard } from '../payments/sale-change-guard';
import { AddInStoreCredit, type CreditEntry } from './add-in-store-credit';

/** Gives the sale's customer in-store credit. The balance moves at once, and moves back if the credit is refused. */
@Injectable({ providedIn: 'root' })
export class CreditTopUp {
  readonly #actions = inject(ActionsProvider);
  readonly #balances = inject(SpendableBalances);
  readonly #busy = inject(Busy);
  readonly #dialogs = inject(DialogProvider);
  readonly #guard = inject(SaleChangeGuard);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);

  async addInStoreCredit(): Promise<void> {
    if (!this.#guard.checkPayments('Cannot add In-Store Credit.')) return;
    const sale = this.#state.currentTransaction;
    if (!sale?.Customer) {
      this.#toasts.toast('Select a customer before adding in-store credit.');
      return;
    }
    const dialog = this.#dialogs.openNarrowVarHeight<AddInStoreCredit, CreditEntry>(AddInStoreCredit);
    // Closing the dialog without applying gives undefined, and the method then ends without a
    // credit.
    const entry = await firstValueFrom(dialog.afterClosed());
    // Read again: the customer's figures may have arrived while the dialog was open.
    if (entry?.amount && sale.Customer) await this.#credit(sale, sale.Customer, entry);
  }

  async #credit(sale: Transaction, customer: Contact, { amount: Amount, notes: Notes }: CreditEntry): Promise<void> {
    // Not awaited yet, so that the sale can be saved and shown with the raised balance while the
    // request runs. With a balance of 20 and a credit of 5, the first saveLocally works with 25.
    const given = this.#busy.during(this.#balances.give(customer, { Amount, Notes }));
    saveLocally(sale);
    // The actions run only once the credit is accepted.
    if (await given) return this.#actions.processInStoreCreditActions(customer, Amount, Notes);
    // The balance has moved back by now, to 20 in the example, so the sale is recalculated and its
    // local copy written again.
    saveLocally(sale);
    this.#toasts.toastError('In-store credit was not added. Please try again.');
  }
}
