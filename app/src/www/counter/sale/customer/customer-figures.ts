import { inject } from '@angular/core';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import type { CreditRow } from '@core/storage/credit-queue';
import { StorageProvider } from '@core/storage/storage-provider';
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
  readonly #log = inject(LogProvider);
  readonly #state = inject(StateProvider);
  readonly #storage = inject(StorageProvider);

  #loadingCustomerDetailsFor: string | undefined;

  async loadCustomerDetails(contactId: string): Promise<void> {
    if (this.#loadingCustomerDetailsFor === contactId) return;
    this.#state.customerDiscountUsage = undefined;
    this.#loadingCustomerDetailsFor = this.#connection.IsOnline ? contactId : undefined;
    if (!this.#connection.IsOnline) return;

    // Credit that is being given may yet be refused.
    await this.#busy.idle();
    const before = this.#balancesOf(contactId);
    const hasUnsentCredit = await this.#hasUnsentCredit(contactId);
    const call = this.#http.get<CustomerDetails>(`contacts/GetContactDetailsById/${contactId}`);
    const details = await firstValueFrom(call, { defaultValue: null });
    if (this.#loadingCustomerDetailsFor === contactId) this.#loadingCustomerDetailsFor = undefined;
    if (!details?.Contact) return;
    if (!before || before === this.#balancesOf(contactId)) {
      return this.#take(contactId, details, { keepsCredit: hasUnsentCredit });
    }

    // Credit that was given meanwhile may be missing from the reply.
    if (this.#state.currentTransaction?.CustomerId === contactId) await this.loadCustomerDetails(contactId);
  }

  #balancesOf(contactId: string): string | undefined {
    const customer = this.#state.currentTransaction?.Customer;
    return customer?.ContactId === contactId ? `${customer.InStoreCredits} ${customer.TotalPoints}` : undefined;
  }

  /** Credit that was given here, and that the back-end has yet to hear of. */
  async #hasUnsentCredit(contactId: string): Promise<boolean> {
    try {
      const credits = await this.#storage.getUnsynced<CreditRow>('InStoreCredits');
      return credits.some((credit) => credit.ContactId === contactId && !credit.RejectionReported);
    } catch (error) {
      this.#log.handleError(error);
      return false;
    }
  }

  #take(contactId: string, details: CustomerDetails, { keepsCredit }: { keepsCredit: boolean }): void {
    const sale = this.#state.currentTransaction;
    if (sale?.CustomerId !== contactId) return;

    const customer = filled(filled(this.#factory.createContact(), sale.Customer), details.Contact);
    if (keepsCredit && sale.Customer) customer.InStoreCredits = sale.Customer.InStoreCredits;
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
