/*
 * Builds a new sale from an existing one and drops what should not be carried over. If the
 * discounts depend on what the customer did before, their usage is fetched first, because `handOn`
 * needs it to decide which ones still apply. The result is returned unsaved, and making it current
 * is left to the caller.
 */
import { inject, Injectable } from '@angular/core';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import type { CustomerDiscountUsage } from '@core/state/state-records';
import { autoAddedIds } from '@model/payment-method/payment-method';
import { handOn, offersDependOnPast } from '@model/transaction/handed-on';
import type { Transaction } from '@model/transaction/transaction';
import { SavedTransactions } from '../actions/saved-transactions';

interface ContactDetails {
  Contact?: { InsertDateTime?: string };
  UsedSurchargeDiscountLabelCounts?: Record<string, number>;
  FirstTransactionDate?: string | null;
}

/** Makes a new, unsaved sale of the same things for the same customer. */
@Injectable({ providedIn: 'root' })
export class Duplicator {
  readonly #state = inject(StateProvider);
  readonly #http = inject(HttpServiceProvider);
  readonly #saved = inject(SavedTransactions);
  readonly #busy = inject(Busy);

  async newSaleLike(original: Transaction): Promise<Transaction> {
    const { Store: store, currentRegister: register } = this.#state;
    // Spares the request when no offer looks at the past. Without a customer, `usage` is undefined
    // too.
    const usage = offersDependOnPast(original, store) ? await this.#usageOf(original.CustomerId) : undefined;
    // Copied once more, so that the order numbers on display are worked out anew.
    const sale = this.#saved.copyOf(handOn(original.copyAsNew(), 'Duplicate', { store, usage }));

    const methods = register?.RegisterPaymentMethods ?? [];
    const feeItemIds = methods.flatMap(({ PaymentMethod }) => autoAddedIds(PaymentMethod));
    // Lines for items that the register's payment methods add by themselves are left out, so a fee
    // from the old payment is not copied as if it were goods.
    sale.TransactionDetails = sale.TransactionDetails.filter(({ ItemId = '' }) => !feeItemIds.includes(ItemId));
    return sale;
  }

  async #usageOf(contactId: string | null | undefined): Promise<CustomerDiscountUsage | undefined> {
    if (!contactId) return undefined;
    const reply = await this.#busy.during(
      this.#http.get<ContactDetails>(`contacts/GetContactDetailsById/${contactId}`),
    );
    // A reply without a contact counts as unknown usage, which differs from a known customer with
    // no counted uses: that one gets an empty `counts`.
    if (!reply?.Contact) return undefined;
    return {
      contactId,
      counts: reply.UsedSurchargeDiscountLabelCounts ?? {},
      customerSince: reply.Contact.InsertDateTime,
      firstTransactionDate: reply.FirstTransactionDate,
    };
  }
}
