import { inject, Injectable } from '@angular/core';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import type { CustomerDiscountUsage } from '@core/state/state-records';
import { type Dayjs, dayjs } from '@core/utilities/dates';
import { plainDate } from '@core/utilities/stored-days';
import type { Tax } from '@model/catalogue/tax';
import { isPerCustomer } from '@model/discounts/discount-refusals';
import { DiscountRules } from '@model/discounts/discount-rules';
import type { SurchargeDiscountLabel } from '@model/discounts/surcharge-discount-label';
import { startOver } from '@model/transaction/copies';
import { takeBack } from '@model/transaction/offers';
import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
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
    // Copied once more, so that the order numbers on display are worked out anew.
    const copy = withoutHistory(original.copyAsNew());
    taxAtRatesOf(this.#state.Store?.Taxes ?? [], copy);
    const sale = this.#saved.copyOf(copy);
    await this.#dropSpentDiscounts(sale);

    const methods = this.#state.currentRegister?.RegisterPaymentMethods ?? [];
    const feeItemIds = methods.flatMap(({ PaymentMethod }) => PaymentMethod?.AutoAddItemSettings.ItemIds ?? []);
    sale.TransactionDetails = sale.TransactionDetails.filter(({ ItemId = '' }) => !feeItemIds.includes(ItemId));
    return sale;
  }

  /** None that has expired stays, and one that depends on the customer's past only when that is known and allows it. */
  async #dropSpentDiscounts(sale: Transaction): Promise<void> {
    const holders = [sale, ...sale.TransactionDetails];
    if (!holders.some((holder) => this.#limitedLabelOf(holder))) return;
    const usage = await this.#usageOf(sale.CustomerId);

    const isSpent = (transactionDetail?: TransactionDetail) => {
      const label = this.#limitedLabelOf(transactionDetail ?? sale);
      const context = { transaction: sale, transactionDetail, online: true, usage };
      return !!label && (!usage || !!DiscountRules.evaluate(label, context));
    };
    if (isSpent()) takeBack(sale.SurchargeDiscountLabelId, sale);
    for (const line of sale.TransactionDetails) if (isSpent(line)) takeBack(line.SurchargeDiscountLabelId, line);
  }

  #limitedLabelOf({ SurchargeDiscountLabelId: id }: Transaction | TransactionDetail) {
    const label = this.#state.Store?.SurchargeDiscountLabels.find((entry) => entry.SurchargeDiscountLabelId === id);
    return label && (isRuleLimited(label) || hasExpired(label)) ? label : undefined;
  }

  async #usageOf(contactId: string | null | undefined): Promise<CustomerDiscountUsage | undefined> {
    if (!contactId) return undefined;
    const reply = await this.#busy.during(
      this.#http.get<ContactDetails>(`contacts/GetContactDetailsById/${contactId}`),
    );
    if (!reply?.Contact) return undefined;
    return {
      contactId,
      counts: reply.UsedSurchargeDiscountLabelCounts ?? {},
      customerSince: reply.Contact.InsertDateTime,
      firstTransactionDate: reply.FirstTransactionDate,
    };
  }
}

function hasExpired({ RulesObj: { Enabled, ExpiryDate } }: SurchargeDiscountLabel): boolean {
  return Enabled && !!ExpiryDate && ExpiryDate < plainDate(dayjs());
}

function isRuleLimited(label: SurchargeDiscountLabel): boolean {
  const rules = label.RulesObj ?? DiscountRules.parse(label.Rules);
  return rules.Enabled && isPerCustomer(rules);
}

function withoutHistory(sale: Transaction): Transaction {
  dropPastTimes(sale);
  return Object.assign(startOver(sale), {
    OutsourcedStoreId: null,
    Subscriber: null,
    SubscriberId: null,
    customerTerms: undefined,
    DueDateTime: null,
  } satisfies Partial<Transaction>);
}

/** What is sold today is taxed as today, even at the price of the original. */
function taxAtRatesOf(taxes: readonly Tax[], { TransactionDetails: lines }: Transaction): void {
  for (const tax of lines.flatMap((line) => [...line.TransactionDetailTaxes, ...(line.usualTaxes ?? [])])) {
    const { Rate, IsInclusive } = taxes.find(({ TaxId }) => TaxId === tax.TaxId) ?? tax;
    Object.assign(tax, { Rate, IsInclusive });
  }
}

/** Nobody comes for what is booked for last week. The cart and the pay page ask for what is missing. */
function dropPastTimes(sale: Transaction): void {
  const isOver = (time: Dayjs | null | undefined) => !!time?.isBefore(dayjs());
  for (const booked of [sale, ...sale.TransactionDetails]) {
    if (isOver(booked.BookingDateTime)) booked.BookingDateTime = booked.BookingWith = null;
  }
  for (const field of ['PickupDateTime', 'DeliveryDateTime', 'ExpirationDateTime'] as const) {
    if (isOver(sale[field])) sale[field] = null;
  }
}
