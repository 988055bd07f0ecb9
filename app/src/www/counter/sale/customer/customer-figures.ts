import { inject } from '@angular/core';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { type ContactSummary, withSummary } from '@www/counter/contacts/contact-summary';
import { firstValueFrom } from 'rxjs';

interface CustomerDetails extends ContactSummary {
  Contact?: { InsertDateTime?: string };
  UsedSurchargeDiscountLabelCounts?: Record<string, number> | null;
  FirstTransactionDate?: string | null;
}

/** Fetches the balances and the discount history of the sale's customer. */
export class CustomerFigures {
  readonly #busy = inject(Busy);
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #factory = inject(ModelFactory);
  readonly #http = inject(HttpServiceProvider);
  readonly #state = inject(StateProvider);

  #loadingCustomerDetailsFor: string | undefined;

  async loadCustomerDetails(contactId: string): Promise<void> {
    if (this.#loadingCustomerDetailsFor === contactId) return;
    this.#state.customerDiscountUsage = undefined;
    this.#loadingCustomerDetailsFor = this.#connection.IsOnline ? contactId : undefined;
    if (!this.#connection.IsOnline) return;

    const before = this.#balancesOf(contactId);
    const call = this.#http.get<CustomerDetails>(`contacts/GetContactDetailsById/${contactId}`);
    const details = await firstValueFrom(call, { defaultValue: null });
    if (this.#loadingCustomerDetailsFor === contactId) this.#loadingCustomerDetailsFor = undefined;
    if (!details?.Contact) return;
    if (!before || before === this.#balancesOf(contactId)) return this.#take(contactId, details);

    // Credit that was given meanwhile may be missing from the reply.
    await this.#busy.idle();
    if (this.#state.currentTransaction?.CustomerId === contactId) await this.loadCustomerDetails(contactId);
  }

  #balancesOf(contactId: string): string | undefined {
    const customer = this.#state.currentTransaction?.Customer;
    return customer?.ContactId === contactId ? `${customer.InStoreCredits} ${customer.TotalPoints}` : undefined;
  }

  #take(contactId: string, details: CustomerDetails): void {
    const sale = this.#state.currentTransaction;
    if (sale?.CustomerId !== contactId) return;

    const customer = filled(filled(this.#factory.createContact(), sale.Customer), details.Contact);
    sale.Customer = withSummary(customer, details);
    this.#state.customerDiscountUsage = {
      contactId,
      counts: details.UsedSurchargeDiscountLabelCounts ?? {},
      customerSince: details.Contact?.InsertDateTime,
      firstTransactionDate: details.FirstTransactionDate,
    };
    this.#state.refreshTransaction();
  }
}
