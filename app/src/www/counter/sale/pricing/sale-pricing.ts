import { inject, signal } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { StateProvider } from '@core/state/state-provider';
import { type PriceBook, termsIn } from '@model/catalogue/price-book';
import type { ContactPreferences } from '@model/contact/contact-preferences';
import type { SurchargeDiscountLabel } from '@model/discounts/surcharge-discount-label';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { firstValueFrom } from 'rxjs';
import { applyToLine, applyToSale, hasDiscount } from '../discounts/apply-label';
import { isSettled } from './agreed-prices';

/** The price book and the customer preference of the current sale, and what they do to its lines. */
export class SalePricing {
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #state = inject(StateProvider);

  readonly selectedPriceBook = signal<PriceBook | undefined>(undefined);
  selectedPreference: ContactPreferences | undefined;
  /** The sale for which a preference was last resolved, or is being resolved. */
  preferenceTransactionId: string | undefined;

  forgetPreference(): void {
    this.selectedPreference = undefined;
    this.preferenceTransactionId = undefined;
  }

  /** The customer's preference or their group's; the cashier decides when both have one. */
  async getPreference(): Promise<ContactPreferences | undefined> {
    const sale = this.#state.currentTransaction;
    const customer = sale?.Customer;
    const own = customer?.ContactPreferences;
    const groupId = customer?.ContactGroupId || sale?.CustomerGroupContactId;
    if (!groupId) return own;

    const row = this.#state.contactGroups.find(({ ContactId }) => ContactId === groupId);
    const group = filled(this.#factory.createContact(), row);
    const shared = group.ContactPreferences;
    if (customer && !shared.hasPreference()) return own;
    if (!customer || !own?.hasPreference() || customer.ContactId === group.ContactId) return shared;

    const question = 'Which preference would you like to select?';
    const answer = this.#dialogs.showYesNo('Select preference', question, group.DisplayName, customer.DisplayName);
    return (await firstValueFrom(answer)) ? shared : own;
  }

  /** The sale comes back onto the screen. Only a price book that was chosen by hand does not stay in force. */
  resume(): void {
    if (this.preferenceTransactionId !== this.#state.currentTransaction?.TransactionId) this.forgetPreference();
    this.#selectPriceBookOf(this.selectedPreference);
  }

  /**
   * Puts the preference in force for what is added next.
   * @param options `isChosen`: the customer has just been chosen, and brings it to what is on the sale already
   */
  async updatePreference({ isChosen = false } = {}): Promise<void> {
    const saleId = this.#state.currentTransaction?.TransactionId;
    // Set before the question, so that a refresh of the sale does not ask it again.
    this.preferenceTransactionId = saleId;
    const preference = this.selectedPreference ?? (await this.getPreference());
    const sale = this.#state.currentTransaction;
    if (sale?.TransactionId !== saleId) return;
    this.selectedPreference = preference;
    if (!preference) return;
    this.#selectPriceBookOf(preference);
    const isUntouched = !sale?.TransactionDetails.length && !(sale && hasDiscount(sale));
    if (sale && (isChosen || isUntouched)) this.#contactPreferencesUpdated(sale, preference);
  }

  /** Gives a line that is about to be added the price book's price, or else the preference's label. */
  priceLine(line: TransactionDetail): void {
    if (line.Item.SoldBy) line.Amount ||= 1;
    const book = this.selectedPriceBook();
    if (!book) {
      const label = this.#label(this.selectedPreference?.SurchargeDiscountId);
      if (label) applyToLine(line, label);
      return;
    }
    const terms = termsIn(book, line.ItemId);
    if (!terms) return;
    line.Price = line.OriginalPrice = terms.price;
    if (terms.minutes) line.TurnaroundTimeMinutes = terms.minutes;
  }

  #selectPriceBookOf(preference: ContactPreferences | undefined): void {
    const books = this.#state.Store?.PriceBooks;
    this.selectedPriceBook.set(books?.find(({ PriceBookId }) => PriceBookId === preference?.PriceBookId));
  }

  #contactPreferencesUpdated(sale: Transaction, preference: ContactPreferences): void {
    const lines = sale.TransactionDetails.filter((line) => !isSettled(sale, line));
    this.#updateTaxes(lines, preference);
    this.#updateSurchargeDiscount(sale, lines, preference);
    sale.refreshCalculations();
  }

  /** Whatever the line has already stays at the rate that it was rung up at. */
  #updateTaxes(lines: readonly TransactionDetail[], preference: ContactPreferences): void {
    if (preference.UseTransactionTaxes) return;
    const storeTaxes = this.#state.Store?.Taxes ?? [];
    const taxes = (preference.Taxes ?? []).flatMap((id) => storeTaxes.find(({ TaxId }) => TaxId === id) ?? []);
    for (const line of lines) {
      const own = line.TransactionDetailTaxes;
      line.TransactionDetailTaxes = taxes.map((Tax) => {
        const { TaxId, Rate, IsInclusive } = Tax;
        const recorded = own.find((tax) => tax.TaxId === TaxId);
        if (recorded) return recorded;
        return Object.assign(this.#factory.createTransactionDetailTax(), { TaxId, Rate, IsInclusive, Tax });
      });
    }
  }

  #updateSurchargeDiscount(
    sale: Transaction,
    lines: readonly TransactionDetail[],
    preference: ContactPreferences,
  ): void {
    const label = this.#label(preference.SurchargeDiscountId || preference.EntireTransactionSurchargeDiscountId);
    if (!label) return;
    if (preference.SurchargeDiscountId) for (const line of lines) applyToLine(line, label);
    else if (lines.length === sale.TransactionDetails.length) applyToSale(sale, label);
  }

  #label(id: string | undefined): SurchargeDiscountLabel | undefined {
    return this.#state.Store?.SurchargeDiscountLabels.find((label) => label.SurchargeDiscountLabelId === id);
  }
}
