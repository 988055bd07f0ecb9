/*
 * Loads a customer's details from the server and merges them into the sale. The id of the running
 * request is remembered, so that a repeated call for the same contact is skipped, and a reply
 * counts only while the sale still has that customer. The discount usage in the shared state is
 * emptied first and filled from the reply.
 */
import { inject } from '@angular/core';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { StateProvider } from '@core/state/state-provider';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { type ContactSummary, withSummary } from '@model/contact/contact-summary';
import { balancesOf } from '@www/payments/gate/spendable-balances';
import { firstValueFrom } from 'rxjs';

interface CustomerDetails extends ContactSummary {
  Contact?: { InsertDateTime?: string };
  UsedSurchargeDiscountLabelCounts?: Record<string, number> | null;
  FirstTransactionDate?: string | null;
}

/** Fetches the figures and the discount history of the sale's customer. */
export class CustomerFigures {
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #factory = inject(ModelFactory);
  readonly #http = inject(HttpServiceProvider);
  readonly #state = inject(StateProvider);

  #loadingCustomerDetailsFor: string | undefined;

  async loadCustomerDetails(contactId: string): Promise<void> {
    if (this.#loadingCustomerDetailsFor === contactId) return;
    // Emptied before the request, so that the figures of an earlier customer do not stay while the
    // new ones load.
    this.#state.customerDiscountUsage = undefined;
    // Offline no id is marked, so a later call for the same contact is not taken for a running
    // one.
    this.#loadingCustomerDetailsFor = this.#connection.IsOnline ? contactId : undefined;
    if (!this.#connection.IsOnline) return;

    const call = this.#http.get<CustomerDetails>(`contacts/GetContactDetailsById/${contactId}`);
    const details = await firstValueFrom(call, { defaultValue: null });
    // A call for another contact may have taken the mark meanwhile. If B was asked for after A,
    // the reply for A leaves the mark of B alone.
    if (this.#loadingCustomerDetailsFor === contactId) this.#loadingCustomerDetailsFor = undefined;
    if (details?.Contact) this.#take(contactId, details);
  }

  #take(contactId: string, details: CustomerDetails): void {
    const sale = this.#state.currentTransaction;
    // The customer may have been changed or removed during the request; such a reply is dropped.
    if (sale?.CustomerId !== contactId) return;

    // The balances in the reply may lag behind.
    const row = { ...details.Contact, ...(sale.Customer && balancesOf(sale.Customer)) };
    // Later values win: a new contact, then the sale's customer, then the reply with the sale's
    // own balances on top. A balance of 15 in the sale thus replaces one of 10 in the reply's
    // contact.
    const customer = filled(filled(this.#factory.createContact(), sale.Customer), row);
    sale.Customer = withSummary(customer, details);
    this.#state.customerDiscountUsage = {
      contactId,
      counts: details.UsedSurchargeDiscountLabelCounts ?? {},
      customerSince: details.Contact?.InsertDateTime,
      firstTransactionDate: details.FirstTransactionDate,
    };
    // Comes last, when both the customer and the discount usage are in place.
    this.#state.refreshTransaction();
  }
}
