import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { StorageProvider } from '@core/storage/storage-provider';
import type { Contact } from '@model/contact/contact';
import { ModelFactory } from '@model/model-factory';
import { toCents } from '@model/transaction/line-amounts';
import type { Transaction } from '@model/transaction/transaction';
import { ActionsProvider } from '@www/messaging/actions/actions-provider';
import { SpendableBalances } from '@www/payments/gate/spendable-balances';
import { firstValueFrom } from 'rxjs';
import { saveLocally } from '../current-sale';
import { PaymentGuard } from '../payments/payment-guard';
import { AddInStoreCredit, type CreditEntry } from './add-in-store-credit';

/** Gives the sale's customer in-store credit. The balance moves at once, and moves back if the credit is refused. */
@Injectable({ providedIn: 'root' })
export class CreditTopUp {
  readonly #actions = inject(ActionsProvider);
  readonly #balances = inject(SpendableBalances);
  readonly #busy = inject(Busy);
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #guard = inject(PaymentGuard);
  readonly #log = inject(LogProvider);
  readonly #state = inject(StateProvider);
  readonly #storage = inject(StorageProvider);
  readonly #toasts = inject(ToastProvider);

  async addInStoreCredit(): Promise<void> {
    if (!this.#guard.checkPayments('Cannot add In-Store Credit.')) return;
    const sale = this.#state.currentTransaction;
    if (!sale?.Customer) {
      this.#toasts.toast('Select a customer before adding in-store credit.');
      return;
    }
    const dialog = this.#dialogs.openNarrowVarHeight<AddInStoreCredit, CreditEntry>(AddInStoreCredit);
    const entry = await firstValueFrom(dialog.afterClosed());
    // Read again: the customer's figures may have arrived while the dialog was open.
    if (entry?.amount && sale.Customer) await this.#credit(sale, sale.Customer, entry);
  }

  async #credit(sale: Transaction, customer: Contact, { amount, notes }: CreditEntry): Promise<void> {
    const row = Object.assign(this.#factory.createInStoreCredit(), {
      ContactId: customer.ContactId,
      Amount: amount,
      AddedByUserId: this.#state.currentStoreUser?.UserId,
      Notes: notes,
    });
    moveBalance(sale, customer, amount);
    try {
      await this.#busy.during(this.#storage.saveInStoreCredit(row));
    } catch (error) {
      this.#log.handleError(error);
      moveBalance(sale, customer, -amount);
      this.#toasts.toastError('In-store credit was not added. Please try again.');
      return;
    } finally {
      // The customer's record may have been read anew while the credit was on its way.
      void this.#balances.refresh(sale.Customer);
    }
    this.#actions.processInStoreCreditActions(customer, amount, notes);
  }
}

function moveBalance(sale: Transaction, customer: Contact, amount: number): void {
  customer.InStoreCredits = toCents(customer.InStoreCredits + amount);
  customer.updateLocalDb().subscribe();
  saveLocally(sale);
}
