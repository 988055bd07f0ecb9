import { inject, Injectable } from '@angular/core';
import { InterruptedWork } from '@core/dialogs/interrupted-work';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { StorageProvider } from '@core/storage/storage-provider';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import type { Contact } from '@model/contact/contact';
import { ModelFactory } from '@model/model-factory';
import { LedgerNotes } from '@model/transaction/ledger';
import { numeric, toCents } from '@model/transaction/line-amounts';
import type { Payment } from '@model/transaction/payment';
import type { Transaction } from '@model/transaction/transaction';
import { firstValueFrom } from 'rxjs';
import { saveLocally } from '../current-sale';

/** Gives back the in-store credit of saved payments that an edit took off the sale. */
@Injectable({ providedIn: 'root' })
export class CreditReturns {
  readonly #factory = inject(ModelFactory);
  readonly #interrupted = inject(InterruptedWork);
  readonly #log = inject(LogProvider);
  readonly #state = inject(StateProvider);
  readonly #storage = inject(StorageProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #utilities = inject(UtilitiesProvider);

  async returnAll(sale: Transaction): Promise<void> {
    if (!sale.RemovedInStoreCredits.length) return;
    await this.giveBack(sale);
    saveLocally(sale);
  }

  /** Leaves the sale's copy on the device alone, and a warning behind if the window dies halfway. */
  async giveBack(sale: Transaction): Promise<void> {
    for (const payment of [...sale.RemovedInStoreCredits]) {
      const money = this.#utilities.formatCurrency(payment.Amount, true);
      const text = `The window closed while ${money} of in-store credit from ${sale.TransactionIds} was being returned to ${sale.Customer?.DisplayName}. Please check the customer's credit, and add it manually if it is missing.`;
      const warning = { title: 'Credit return interrupted', text };
      if (!(await this.#interrupted.during(warning, () => this.#returnCredit(sale, payment)))) continue;
      sale.RemovedInStoreCredits = sale.RemovedInStoreCredits.filter(({ Id }) => Id !== payment.Id);
    }
  }

  async #returnCredit({ Customer: customer, TransactionId }: Transaction, { Amount }: Payment): Promise<boolean> {
    if (!customer || !Amount) return false;
    const credit = Object.assign(this.#factory.createInStoreCredit(), {
      ContactId: customer.ContactId,
      Amount,
      AddedByUserId: this.#state.currentStoreUser?.UserId,
      Notes: LedgerNotes.RETURNED_PAYMENT,
      TransactionId,
    });
    this.#move(customer, Amount);
    try {
      await firstValueFrom(this.#storage.saveInStoreCredit(credit));
      return true;
    } catch (error) {
      this.#log.handleError(error);
      this.#move(customer, -Amount);
      const money = this.#utilities.formatCurrency(Amount, true);
      this.#toasts.toastError(`Could not return ${money} of in-store credit. Please add it manually to the customer.`);
      return false;
    }
  }

  #move(customer: Contact, amount: number): void {
    customer.InStoreCredits = toCents(numeric(customer.InStoreCredits) + amount);
    if (this.#state.Company?.CacheContacts) customer.updateLocalDb().subscribe();
  }
}
