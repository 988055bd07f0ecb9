import { inject, Injectable } from '@angular/core';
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
  readonly #log = inject(LogProvider);
  readonly #state = inject(StateProvider);
  readonly #storage = inject(StorageProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #utilities = inject(UtilitiesProvider);

  async returnAll(sale: Transaction): Promise<void> {
    if (!sale.RemovedInStoreCredits.length) return;
    for (const payment of [...sale.RemovedInStoreCredits]) {
      if (!(await this.#returnCredit(sale, payment))) continue;
      sale.RemovedInStoreCredits = sale.RemovedInStoreCredits.filter(({ Id }) => Id !== payment.Id);
    }
    saveLocally(sale);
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
